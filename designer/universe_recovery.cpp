#include "designer/universe_recovery.h"

#include <filesystem>
#include <utility>

#include "reporting/files/file_error.h"
#include "reporting/files/universe_links.h"

// Additional entries of the universe's view: the path of the copied file, and its version.
constexpr int copiedPathView = 1001;
constexpr int copiedVersionView = 1004;

static const QString program = "plinth";

UniverseRecovery::UniverseRecovery(UniverseDocument& copiedDocument, const std::function<void()>& onChange)
    : document(copiedDocument),
      copy(program),
      isOutdated(document.IsModified()),
      subscription(document.Listen([this, onChange](DocumentChange change) {
          if (change == DocumentChange::selection) return;
          isOutdated = true;
          if (change == DocumentChange::file)
              Update();  // removes the copy of a saved universe
          else
              onChange();
      })) {}

void UniverseRecovery::GoOnWith(RecoveryCopy recovered) {
    copy = std::move(recovered);
    isOutdated = false;
}

std::string UniverseRecovery::Update() {
    if (!std::exchange(isOutdated, false)) return "";
    if (!document.IsModified()) {
        copy.Remove();
        return "";
    }
    reporting::UniverseFile file;
    file.Universe().Restore(document.Universe().TakeSnapshot());
    file.Universe().view = document.Universe().view;
    file.Universe().view[copiedPathView] = document.Path();
    file.Universe().view[copiedVersionView] = document.VersionOfFile().Text();
    const std::string problem = copy.Write([&](const std::string& path) -> std::string {
        try {
            file.Save(path);
            return "";
        } catch (const reporting::FileError& error) {
            return error.what();
        }
    });
    isOutdated = !problem.empty();
    return problem;
}

// ---- At the next start

// A new universe if the file is missing or can't be read.
static std::unique_ptr<UniverseDocument> documentAt(const std::string& path) {
    try {
        if (std::filesystem::exists(path)) return std::make_unique<UniverseDocument>(path);
    } catch (const reporting::FileError&) {
        // its changes are recovered all the same
    }
    return std::make_unique<UniverseDocument>();
}

static std::unique_ptr<UniverseDocument> documentIn(const RecoveryCopy& copy) {
    reporting::UniverseFile file(copy.Path().toStdString());
    auto& view = file.Universe().view;
    const std::string path = view[copiedPathView];
    auto document = documentAt(path);
    // A new universe has no folder, so relative paths of files are made absolute.
    if (document->Path().empty() && !path.empty())
        file.Universe().ModifyDefinition([&](reporting::UniverseDefinition& definition) {
            reporting::makePathsAbsolute(definition, std::filesystem::path(path).parent_path());
        });
    for (const auto& [number, value] : view)
        if (number < copiedPathView) document->SetView(number, value);
    document->Recover(file.Universe().TakeSnapshot(),
                      platform::FileVersion::FromText(view[copiedVersionView]));
    return document;
}

std::vector<LostUniverse> findLostUniverses() {
    std::vector<LostUniverse> lost;
    for (RecoveryCopy& copy : RecoveryCopy::LeftBehind(program)) {
        try {
            auto document = documentIn(copy);
            lost.push_back({std::move(copy), std::move(document)});
        } catch (const reporting::FileError&) {
            // The copy stays for a later version that can read it.
        }
    }
    return lost;
}
