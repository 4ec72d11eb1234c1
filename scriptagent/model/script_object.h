#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "orx_class.h"
#include "reporting/application/application.h"

// Base of the script objects. They hold the application's objects weakly: when these are closed or deleted,
// the members fail.
//
// A member that fails reports an error, which the script can trap, and returns an empty result.
class ScriptObject : public OrxObject {
protected:
    static constexpr int invalid = 2012;  // the code of most errors

    static void ReportScriptError(orxContext* context, const char* text, int code = invalid);

    // Reports that no document is open, for a script that uses ActiveDocument.
    static void ReportMissingObject(orxContext* context, const char* text);

    // Whether the user has the right. Otherwise the text is reported.
    static bool HasRight(int right, orxContext* context, const char* refusal, int code = invalid);

    // The name of a file in UTF-8. Nothing, and reported: it has a "?".
    static std::optional<std::string> FileName(const char* name, orxContext* context);

    // Null, and reported: there is no application, or the object is gone.
    static reporting::Application* CurrentApplication(orxContext* context);
    template <typename T>
    static std::shared_ptr<T> Existing(const std::weak_ptr<T>& object, orxContext* context,
                                       const char* text = "Invalid object ") {
        std::shared_ptr<T> existing = object.lock();
        if (!existing) ReportMissingObject(context, text);
        return existing;
    }
};

// Scripts have texts in code page 1252, the application in UTF-8.
OrxText scriptText(const std::string& text);
void tellLostCharacters(std::string_view text);   // once; scripts read "?" in their places
OrxText scriptFileName(const std::string& path);  // which leads back to the file, whatever its characters
std::string applicationText(const char* text);
