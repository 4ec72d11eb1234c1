// A text editor whose menu Macros runs the macros of the folder `macros`. They change its text, and show
// message boxes and dialogs that belong to its window.

#include <orx_class.h>

#include <QApplication>
#include <QDir>
#include <QMainWindow>
#include <QMenuBar>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QTextBlock>

// Macros have texts of their own, in code page 1252.
static std::string toMacro(const QString& text) {
    // Kept in a variable because both calls below read it: the first, without a buffer, tells the
    // length, the second writes the text and its terminating zero, for which a std::string has
    // room.
    const QByteArray utf8 = text.toUtf8();
    std::string result(OrxTextFromUtf8(utf8, nullptr, 0), '\0');
    OrxTextFromUtf8(utf8, result.data(), uint32_t(result.size() + 1));
    return result;
}

// The way back from toMacro, with the same two calls. Given relies on the pair to notice lost
// letters.
static QString fromMacro(const char* text) {
    std::string utf8(OrxTextToUtf8(text, nullptr, 0), '\0');
    OrxTextToUtf8(text, utf8.data(), uint32_t(utf8.size() + 1));
    return QString::fromStdString(utf8);
}

// Set in main before a macro can run. Document works on it, and runMacro's message box belongs to
// it.
static QPlainTextEdit* editor;

// What macros see as `Document`. Their Strings end at 32767 characters, so they change long texts line by
// line.
class Document : public OrxObject {
public:
    static constexpr const char* className = "Document";

    OrxText Text() { return Given(editor->toPlainText()); }
    void SetText(const char* text) { editor->setPlainText(fromMacro(text)); }
    // A block of the document is a line; an empty text still has one.
    int32_t LineCount() { return editor->blockCount(); }
    OrxText Line(int32_t number) { return Given(Block(number).text()); }
    void SetLine(int32_t number, const char* text) {
        // The cursor starts at the beginning of the line, and keeping the anchor selects up to its
        // end without the line break. The insertion replaces this selection, so the lines around
        // it stay apart. A text with line breaks of its own makes more lines.
        QTextCursor cursor(Block(number));
        cursor.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
        cursor.insertText(fromMacro(text));
    }

private:
    // Throws an error into the macro for letters that macros can't have, which would become question marks.
    static OrxText Given(const QString& text) {
        const std::string given = toMacro(text);
        // Text is whole if it survives the way to the macro and back. A euro sign does, being in
        // code page 1252, but a Greek omega comes back as a question mark and differs.
        if (fromMacro(given.c_str()) != text)
            throw std::range_error("Macros lack letters of this text: " + text.left(40).toStdString());
        return OrxText(given.c_str());
    }
    static QTextBlock Block(int32_t number) {
        // Macros count lines from 1, the document counts blocks from 0. In a text of two lines, 2
        // asks for block 1, while 3 asks for block 2, which isn't valid and throws.
        const QTextBlock block = editor->document()->findBlockByNumber(number - 1);
        if (!block.isValid()) throw std::out_of_range("There is no line " + std::to_string(number));
        return block;
    }
};

static QString problem;  // with the macro that runs

static ORX_ERROR noteCompileError(int16_t, ORX_ERROR, int32_t line, const char*, const char* text) {
    // Keeps the first error of a compilation and drops those that follow.
    if (problem.isEmpty()) problem = QString("Line %1: %2").arg(line).arg(fromMacro(text));
    return 0;
}

// Compiles and runs one macro. Whatever goes wrong on the way is gathered in `problem` and shown
// in a single message box at the end.
static void runMacro(orxInstance* instance, const QString& path) {
    // The variable outlives a run, so an old error would otherwise be shown again and keep
    // noteCompileError from noting a new one.
    problem.clear();
    // Takes off the four characters of ".orx", which the filter in main guarantees: tidy.orx gets
    // the module tidy.orb beside it.
    const std::string source = toMacro(path), module = toMacro(path.chopped(4) + ".orb");
    if (OrxCompile(instance, source.c_str(), module.c_str(), noteCompileError, nullptr, nullptr, nullptr) ==
        0) {
        orxThread* thread = nullptr;
        OrxCreateThread(instance, &thread);
        ORX_ERROR error = OrxRun(thread, module.c_str(), "");
        // An error that the macro didn't handle has a line, which the thread knows, so it is read
        // before OrxKillThread. For other errors the instance gives a text without a line.
        if (error == ORX_NOT_HANDLED) {
            ORX_ERROR_INFO info{};
            OrxGetErrorInfo(thread, &info, sizeof info);
            problem = QString("Line %1: %2").arg(info.line).arg(fromMacro(info.text));
        } else if (error) {
            char text[256];
            OrxGetInstanceError(instance, &error, text, sizeof text);
            problem = fromMacro(text);
        }
        OrxKillThread(thread);
    }
    if (!problem.isEmpty()) QMessageBox::warning(editor, "Macro", problem);
}

int main(int count, char** arguments) {
    QApplication application(count, arguments);
    QMainWindow window;
    // The window is the parent and deletes the editor.
    editor = new QPlainTextEdit(&window);
    editor->setPlainText("The text of this editor\nis what macros change.");
    window.setCentralWidget(editor);
    window.resize(600, 400);

    orxInstance* instance = nullptr;
    // The engine gets the native handle of the window, so the window has to exist before the
    // engine starts.
    if (OrxInitiate(&instance, ORX_WINDOW(window.winId()))) return 1;
    OrxAllowWindows(instance);
    // Macros from strangers can't reach anything outside of the text.
    for (const char* word :
         {"Shell",    "Declare",     "CreateObject", "GetObject", "DDEInitiate",  // programs
          "Open",     "Kill",        "Name",         "FileCopy",  "MkDir",
          "RmDir",    "ChDir",       "SetAttr",      "$Include",                   // files
          "Dir",      "CurDir",      "GetAttr",      "FileLen",   "FileDateTime",  // what there is
          "SQLOpen",  "SQLRequest",                                                // databases
          "SendKeys", "AppActivate", "Clipboard",                                  // the desktop
          "Environ",  "Date_St",     "Time_St"})                                   // settings and the clock
        if (OrxForbid(instance, word)) qFatal("%s can't be forbidden", word);
    // The class comes first, then its members, then the one object that macros know by name.
    OrxRegisterObjects<Document>(instance);
    // `Document` alone means its text. Text and Line are registered twice, for reading and for
    // setting; the value that is set isn't listed among the names, so Line names just its number.
    OrxRegisterMembers<Document>(instance, {OrxPropertyGet<&Document::Text>("Text").Default(),
                                            OrxPropertySet<&Document::SetText>("Text"),
                                            OrxPropertyGet<&Document::LineCount>("LineCount"),
                                            OrxPropertyGet<&Document::Line>("Line", {"number"}),
                                            OrxPropertySet<&Document::SetLine>("Line", {"number"})});
    OrxShareObject(instance, "Document", new Document);

    QMenu* menu = window.menuBar()->addMenu("&Macros");
    // Without an argument, the folder is looked up from the current directory.
    const QDir folder(count > 1 ? arguments[1] : "macros");
    // The folder is read once, at the start, so a macro added later needs a restart to appear. A
    // file sort_lines.orx becomes the entry "sort lines". The action copies what it needs, as it
    // is called long after this loop has ended.
    for (const QFileInfo& macro : folder.entryInfoList({"*.orx"}, QDir::Files, QDir::Name))
        menu->addAction(macro.completeBaseName().replace('_', ' '),
                        [=] { runMacro(instance, macro.absoluteFilePath()); });
    window.show();
    // Macros run inside this call, from the menu, so the engine may be terminated only after it
    // returns.
    const int result = QApplication::exec();
    OrxTerminate(instance);
    return result;
}
