/*
 * Holds the windows of one open universe together: the class window, the structure window and the
 * property sheets. Changes of the document come in through a subscription and renew titles and
 * commands. Saving and closing first apply what is still being typed, and go on if nothing
 * refuses. Closing the class window closes the universe, while the structure window can be closed
 * and made again. The places of both windows are kept in the view settings of the document.
 */
#include "designeragent/windows/universe_windows.h"

#include <QDir>
#include <QEvent>
#include <QFileInfo>
#include <QMainWindow>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <algorithm>
#include <stdexcept>

#include "designeragent/document/file_names.h"
#include "designeragent/document/window_placement.h"
#include "designeragent/windows/classes/class_tree_pane.h"
#include "designeragent/windows/database_question.h"
#include "designeragent/windows/designer_questions.h"
#include "designeragent/windows/element_icons.h"
#include "designeragent/windows/parameters/universe_parameters_sheet.h"
#include "designeragent/windows/property_sheet.h"
#include "designeragent/windows/structure/structure_pane.h"
#include "platform/files.h"
#include "reporting/application/progress.h"
#include "reporting/files/file_kinds.h"
#include "windows/file_to_save.h"

UniverseWindows::UniverseWindows(DesignerFrame& programFrame, std::unique_ptr<UniverseDocument> openDocument)
    : frame(programFrame),
      document(std::move(openDocument)),
      subscription(document->Listen([this](DocumentChange change) {
          if (change == DocumentChange::contents) frame.ShowStatus("");  // which may tell that it is saved
          ShowTitles();
          frame.UpdateCommands();
      })),
      classes(new ClassTreePane(*this)) {
    // The document calls these two functions when it needs the user or the database, so it has no
    // need to know the windows.
    document->formula.onStore = [this](const FormulaText::Check& check) {
        checkWhereWanted(*this, "the text", check);
    };
    document->askDatabase = [this](const DatabaseQuestion& ask) {
        // A failure ends here, so the code that asked for a type goes on without an answer.
        try {
            ::askDatabase(*this, "Asking the database for a type...", ask);
        } catch (const std::runtime_error&) {  // also without a password
        }
    };
    AddCommands();
    QMdiSubWindow& window = AddWindow(*classes, "");
    // The filter catches the request to close, before the window is gone and while it can still be
    // refused.
    window.installEventFilter(this);
    place = new WindowPlace(window);
    PlaceUniverseWindow();
}

UniverseWindows::~UniverseWindows() {
    // Sheets that were closed before are null in the list, and deleting null does nothing.
    for (PropertySheet* sheet : sheets) delete sheet;
    for (const Window& shown : windows) delete shown.window;
}

void UniverseWindows::AddCommands() {
    using enum DesignerCommand;
    commands.Add(showStructure, [this] { ShowStructure(); });
    // The menu offers these also while the class window is active.
    for (DesignerCommand command : {showStructureLists, splitStructure, showGrid, showPageBreaks, showColumns,
                                    arrangeTables, zoomIn, zoomOut}) {
        commands.Add(
            command, [this, command] { structure->commands.Execute(command); },
            [this, command] {
                // The state is asked of the structure after the check that there is one. Otherwise
                // the command is disabled, and structure is not used while it is null.
                return IsStructureInSight() ? structure->commands.StateOf(command)
                                            : CommandState{.isEnabled = false};
            });
    }
    auto addSheet = [this](DesignerCommand command, UniverseParametersSheet::Page page) {
        commands.Add(command, [this, page] { UniverseParametersSheet(*this, page).exec(); });
    };
    addSheet(universeParameters, UniverseParametersSheet::definitionPage);
    addSheet(showLinks, UniverseParametersSheet::linksPage);
    commands.Add(save, [this] { Save(); });
    commands.Add(saveAs, [this] { SaveAs(); });
    commands.Add(closeUniverse, [this] {
        if (MayClose()) Close();
    });
    commands.Add(
        undo,
        [this] {
            // Applying the sheets can itself change the universe. With an unapplied change in a
            // sheet, the first Undo applies it and stops there, and the next one takes it back.
            // Without this comparison, one command would both apply and remove what was just
            // typed.
            reporting::UniverseSnapshot before = document->Universe().TakeSnapshot();
            // Changes that were applied just now are kept.
            if (MaybeApplySheets() && document->Universe().TakeSnapshot().HasSameContent(before))
                document->Undo();
        },
        [this] {
            std::string name = document->UndoName();
            return CommandState{.isEnabled = !name.empty(), .menuText = "&Undo " + name};
        });
    commands.Add(
        redo,
        [this] {
            // A sheet that refuses its contents stops the command, and the user can correct them
            // first.
            if (MaybeApplySheets()) document->Redo();
        },
        [this] {
            std::string name = document->RedoName();
            return CommandState{.isEnabled = !name.empty(), .menuText = "&Redo " + name};
        });
}

QMdiSubWindow& UniverseWindows::AddWindow(QWidget& content, const QString& title) {
    QMdiSubWindow& window = frame.AddWindow(content);
    // Closing destroys the window with its contents, so entries in windows can become null and are
    // checked before use.
    window.setAttribute(Qt::WA_DeleteOnClose);
    window.setWindowIcon(classIcon());
    // All windows of the universe come to the front together: those of another one may lie in the same
    // places.
    connect(&window, &QMdiSubWindow::aboutToActivate, this, [this] {
        for (QMdiSubWindow* shown : Windows()) shown->raise();
    });
    // The constructor adds the class window first, and other methods rely on finding it at the
    // front of this list.
    windows.push_back({&window, title});
    ShowTitles();
    return window;
}

QWidget* UniverseWindows::DialogParent() {
    return &frame.Window();
}

void UniverseWindows::AddSheet(PropertySheet& sheet) {
    // Drops the entries of sheets that are gone, so the list does not grow with each sheet opened.
    std::erase(sheets, nullptr);
    sheets.push_back(&sheet);
}

bool UniverseWindows::MaybeApplySheets() {
    // A name still being typed in the class tree is stored before the sheets are asked.
    classes->View().StoreTypedName();
    // Goes over a copy, since applying a sheet may change the list. The first sheet that refuses
    // ends the search, and those after it are not asked.
    return std::ranges::all_of(std::vector(sheets), [](const QPointer<PropertySheet>& sheet) {
        return !sheet || sheet->MaybeApply();
    });
}

static void bringToFront(QMdiSubWindow& window) {
    window.mdiArea()->setActiveSubWindow(&window);
    // A minimised window has to be restored, while show leaves a maximised one as it is.
    if (window.isMinimized())
        window.showNormal();
    else
        window.show();
}

void UniverseWindows::Show() {
    bringToFront(*windows.front().window);
    classes->setFocus();
}

static Rectangle placeBeside(const WindowPlacement& universeWindow) {
    constexpr int whole = WindowPlacement::wholeArea;
    // A maximised or minimised universe window leaves no useful edge to start from, so the
    // structure gets the whole area.
    if (universeWindow.state != WindowState::normal) return {0, 0, whole, whole};
    const Rectangle& beside = universeWindow.place;
    // The structure fills the space to the right, but at least a twentieth of the width. If the
    // whole were 1000, a universe window ending at 300 gives 300 to 1000, and one ending at 990
    // gives 950 to 1000.
    return {std::min(beside.right, whole * 19 / 20), beside.top, whole, beside.bottom};
}

QMdiSubWindow& UniverseWindows::StructureWindow() {
    // Makes the pane when there is none. One closed before returns to its former place, because
    // closing it stored the place in the document.
    if (!structure) {
        structure = new StructurePane(*this);
        QMdiSubWindow& added = AddWindow(*structure, "Structure");
        added.installEventFilter(this);
        structurePlace = new WindowPlace(added);
        WindowPlacement stored = StoredPlace(UniverseView::structureWindow);
        // An empty place means that none is stored, so the window is put beside the universe
        // window.
        if (stored.place.IsEmpty()) stored.place = placeBeside(place->Placement());
        structurePlace->Put(stored);
    }
    return *qobject_cast<QMdiSubWindow*>(structure->parentWidget());
}

// False also if the window is minimised, or behind a maximised one.
bool UniverseWindows::IsStructureInSight() const {
    const auto* window = structure ? qobject_cast<const QMdiSubWindow*>(structure->parentWidget()) : nullptr;
    if (!window) return false;
    const QMdiSubWindow* front = window->mdiArea()->activeSubWindow();
    // Without an active window nothing can cover the structure maximised, so it counts as in
    // sight.
    return !window->isMinimized() && (!front || front == window || !front->isMaximized());
}

void UniverseWindows::ShowStructure() {
    bringToFront(StructureWindow());
    structure->setFocus();
}

StructurePane* UniverseWindows::Structure() const {
    return structure;
}

void UniverseWindows::SelectInStructure(reporting::Selection elements) {
    // The document holds the selection, so this works without a structure window too. The canvas
    // then just has to bring it into view.
    document->Select(std::move(elements));
    if (!structure) return;
    // Deferred, so that the elements are shown beside a dialog that opens now.
    QMetaObject::invokeMethod(&structure->Canvas(), &StructureCanvas::ShowSelection, Qt::QueuedConnection);
}

// Closing the universe window closes the universe.
bool UniverseWindows::eventFilter(QObject* window, QEvent* event) {
    // Close sets isClosing before it closes the windows, and their events then pass through here
    // without questions.
    if (event->type() != QEvent::Close || isClosing) return QObject::eventFilter(window, event);
    // The event starts as refused, so the window stays open unless the code below accepts it.
    event->ignore();
    if (window != windows.front().window) {
        // A formula that cannot be accepted keeps the window open, and returning true ends the
        // event here.
        if (!frame.Attempt([&] { document->formula.Accept(); })) return true;
        event->accept();
        // The pane and its place have to be read now, as the window is destroyed after this event.
        StoreStructureLayout();
        // Activates the class window. Qt would choose any window, also one of another universe.
        QMetaObject::invokeMethod(
            this,
            [this] {
                QMdiSubWindow* classWindow = windows.front().window;
                if (!isClosing) classWindow->mdiArea()->setActiveSubWindow(classWindow);
            },
            Qt::QueuedConnection);
        return false;
    }
    if (MayClose()) Close();
    // The request itself is swallowed even if the universe closes: Close has then closed the
    // windows by events of its own.
    return true;
}

std::vector<QMdiSubWindow*> UniverseWindows::Windows() const {
    std::vector<QMdiSubWindow*> shown;
    for (const Window& window : windows) {
        if (window.window) shown.push_back(window.window);
    }
    return shown;
}

WindowPlacement UniverseWindows::StoredPlace(UniverseView view) const {
    const auto& views = document->Universe().view;
    auto stored = views.find(int(view));
    // Without a stored text the result has an empty place, which callers replace with a usual one.
    return stored == views.end() ? WindowPlacement() : WindowPlacement::FromText(stored->second);
}

void UniverseWindows::PlaceUniverseWindow() {
    constexpr int whole = WindowPlacement::wholeArea;
    const QMdiSubWindow* window = windows.front().window;
    WindowPlacement stored = StoredPlace(UniverseView::universeWindow);
    const int usualWidth = std::max(window->sizeHint().width(), 260);
    // The area counts as at least as wide as the window, which also avoids a division by 0 before
    // the area has a size.
    const int areaWidth = std::max(window->mdiArea()->viewport()->width(), usualWidth);
    // Places are parts of the whole area, not pixels. A width of 260 in an area of 1300 becomes a
    // fifth of the whole, at full height.
    if (stored.place.IsEmpty()) stored.place = {0, 0, usualWidth * whole / areaWidth, whole};
    place->Put(stored);
}

void UniverseWindows::StoreLayout() {
    if (windows.front().window)
        document->SetView(int(UniverseView::universeWindow), place->Placement().ToText());
    // An empty text stands for a closed structure, and ReopenStructure reads it that way.
    document->SetView(int(UniverseView::isStructureOpen), structure ? "1" : "");
    if (structure) StoreStructureLayout();
}

void UniverseWindows::ReopenStructure() {
    const auto& views = document->Universe().view;
    auto isOpen = views.find(int(UniverseView::isStructureOpen));
    // A new universe shows its structure too. The drawing of another universe would seem to be its own
    // otherwise.
    const bool hasFile = !document->Path().empty();
    // For a universe with a file, the stored setting decides. A missing or empty one leaves the
    // structure closed.
    if (hasFile && (isOpen == views.end() || isOpen->second.empty())) return;
    // The call makes the window with its stored place. If that is minimised, it stays so and does
    // not get the focus.
    if (!StructureWindow().isMinimized()) ShowStructure();  // it may have been saved minimised
}

// Needs an open structure window, since it reads both the pane and its place.
void UniverseWindows::StoreStructureLayout() {
    document->SetView(int(UniverseView::structureWindow), structurePlace->Placement().ToText());
    structure->Views().StoreLayout();
}

QString UniverseWindows::Name() const {
    return QString::fromStdString(document->Name());
}

QString UniverseWindows::File() const {
    return QString::fromStdString(document->Path().empty() ? document->Name() : document->Path());
}

QString UniverseWindows::FileInTitle() const {
    if (isFileInTitles) return " (" + File() + ")";
    // After Save As, the file may have another name than the universe.
    const QString file = QString::fromStdString(reporting::nameOfFile(document->Path()));
    // The file is shown when its name tells something new. A universe without a file, or with one
    // named after it, gets no addition, whatever the letter case.
    const QStringList usual{"", Name(), QString::fromStdString(proposedFileName(document->Name()))};
    return usual.contains(file, Qt::CaseInsensitive) ? "" : " (" + file + ")";
}

void UniverseWindows::ShowFileInTitles(bool isShown) {
    if (std::exchange(isFileInTitles, isShown) != isShown) ShowTitles();
}

void UniverseWindows::ShowTitles() {
    for (const Window& shown : windows) {
        if (!shown.window) continue;
        // Qt replaces [*] with its mark for unsaved changes, as set by setWindowModified below.
        QString name = Name() + "[*]" + FileInTitle();
        if (document->isReadOnly) name += " (read-only)";
        shown.window->setWindowTitle(shown.title.isEmpty() ? name : name + " - " + shown.title);
        shown.window->setWindowModified(document->IsModified());
    }
}

// ---- Saving and closing

bool UniverseWindows::ApplyAll() {
    // The sheets come first. If one refuses, the formula is not touched.
    return MaybeApplySheets() && frame.Attempt([this] { document->formula.Accept(); });
}

bool UniverseWindows::IsFileGone() const {
    return !document->Path().empty() && !QFileInfo::exists(File());
}

bool UniverseWindows::Save() {
    // What is still being typed belongs in the file, so nothing is saved while a part of it is
    // refused.
    if (!ApplyAll()) return false;
    const QString path = QString::fromStdString(document->Path());
    if (IsFileGone())
        frame.Ask().ShowMessage(path + " has been moved or deleted. Choose where to save the universe.");
    else if (!document->CanBeWritten())
        frame.Ask().ShowMessage(path + " is write-protected. Choose where to save the universe.");
    if (path.isEmpty() || !document->CanBeWritten() || document->isReadOnly) return SaveAs();
    const QString question = "Another program has changed %1 since it was opened here. Replace it?";
    // Saying no leaves the other program's file alone. The false result also stops a universe from
    // closing when the save was part of that.
    if (document->HasChangedOnDisk() && !frame.Ask().ConfirmLoss(question.arg(path), "&Replace"))
        return false;
    return SaveIn(document->Path());
}

QString UniverseWindows::FolderOfFile() const {
    const QFileInfo file(QString::fromStdString(document->Path()));
    // A relative path, or one whose folder is gone, is no use as a proposal, so the general folder
    // for universes is taken.
    return file.isAbsolute() && file.dir().exists() ? file.path() : frame.UniversesFolder();
}

bool UniverseWindows::SaveAs() {
    if (!ApplyAll()) return false;
    std::string name = reporting::withExtension(document->ProposedFileName(), reporting::FileKind::universe);
    auto complete = [&](const QString& typed) {
        // The extension is added before the checks, so that they look at the path that would
        // really be written.
        NameToSave file{QString::fromStdString(
            reporting::withExtension(typed.toStdString(), reporting::FileKind::universe))};
        // The universe may replace its own file, but not one open in another window or one that it
        // links.
        const UniverseWindows* owner = frame.OpenUniverseAt(file.path);
        if (owner && owner != this)
            file.refusal = file.path + " is open in another window. Close it first, or choose another name.";
        else if (std::ranges::count(reporting::linkedFiles(document->File()),
                                    platform::realPath(file.path.toStdString())))
            file.refusal = file.path + " is linked by this universe, so it has to stay. Choose another name.";
        return file;
    };
    const QString proposed = QDir(FolderOfFile()).filePath(QString::fromStdString(name));
    auto chosen = frame.Ask().ChooseFileToSave(proposed, complete);
    return chosen && SaveIn(chosen->toStdString());
}

bool UniverseWindows::SaveIn(const std::string& path) {
    // The layout is part of the document, so it has to be stored before the file is written.
    StoreLayout();
    bool isSaved = frame.Attempt([&] {
        // Thrown inside Attempt, this ends like a failed write: the save returns false and the
        // universe stays open.
        if (document->isReadOnly && path == document->Path())
            throw reporting::UniverseError(document->Name() +
                                           " is open for reading only. Save it under another name.");
        // Lasts until the end of this block, and so covers the writing.
        reporting::BusyTime saving(frame.Progress());
        document->Save(path);
    });
    if (!isSaved) return false;
    frame.RememberFile(QString::fromStdString(document->Path()));
    frame.ShowStatus(File() + " is saved.");
    return true;
}

bool UniverseWindows::MayClose() {
    if (!ApplyAll()) return false;
    // An unchanged universe whose file has vanished also leads to the question, as closing it
    // would lose what is in memory.
    if (!document->IsModified() && !IsFileGone()) return true;
    switch (frame.Ask().AskToSave(Name() + FileInTitle())) {
        // A save that fails or is called off returns false, so the universe stays open.
        case SaveAnswer::save: return Save();
        case SaveAnswer::discard: return true;
        case SaveAnswer::cancel: break;
    }
    return false;
}

void UniverseWindows::Close() {
    // The flag stops a second call, and lets the close events of the windows below pass the event
    // filter.
    if (std::exchange(isClosing, true)) return;
    // The places are read from the windows, so this has to come before they close.
    StoreLayout();
    for (PropertySheet* sheet : sheets) delete sheet;
    for (const Window& shown : windows) {
        // The structure window may have been closed earlier and left a null entry.
        if (shown.window) shown.window->close();
    }
    Q_EMIT closed();
    deleteLater();  // the command that closes it is still running
}
