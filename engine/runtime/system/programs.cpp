/*
 * Starts another program for a macro and returns a number made from its process id. The command
 * arrives as one text, which wordsOf splits into the program and its arguments; shell checks the
 * style and the length before that. The style is only checked, and isn't passed on to the start.
 */
#include <algorithm>

#include "core/errors/error.h"
#include "core/files/held_files.h"
#include "core/files/paths.h"
#include "core/instance/context.h"
#include "core/values/object_reference.h"
#include "core/values/string.h"
#include "core/values/variant.h"
#include "platform/process.h"
#include "platform/text.h"
#include "platform/text_parts.h"
#include "runtime/builtins/adapter.h"
#include "runtime/builtins/arguments.h"
#include "runtime/files/file_names.h"

// Shell.

namespace {

constexpr size_t longestCommand = 384;
constexpr int16_t normalWindow = 1;

bool isWindowStyle(int16_t style) {
    return (style >= 1 && style <= 4) || style == 7;
}

// The words of a command, which may be quoted. A program with a folder is converted to its native path.
std::vector<std::string> wordsOf(std::string_view command) {
    // Quotes group blanks into a word and are dropped: a "b c"d gives the two words a and b cd. A
    // quote that isn't closed reaches to the end of the command.
    std::vector<std::string> words;
    bool isQuoted = false, isInWord = false;
    for (char character : command) {
        bool isBlank = !isQuoted && (character == ' ' || character == '\t');
        // A quote also opens a word, so a pair of quotes with nothing between them gives an empty
        // argument.
        if (!isBlank && !isInWord) words.emplace_back();
        isInWord = !isBlank;
        if (character == '"')
            isQuoted = !isQuoted;
        else if (!isBlank)
            words.back() += character;
    }
    for (std::string& word : words) {
        // The filling goes first, so that the next line rejects only zeros that remain in the
        // word.
        word.resize(platform::withoutFilling(word).size());
        if (word.find('\0') != word.npos) throw orxError(Message::IllegalFunctionCall);
    }
    bool hasFolder = !words.empty() && std::ranges::any_of(words[0], isSeparator);
    std::optional<std::string> program = hasFolder ? nativePath(words[0]) : std::nullopt;
    for (std::string& word : words) word = platform::toUtf8(word);
    // Set after the loop, so that the native path isn't converted to UTF-8 a second time. Without
    // a native path the word stays as it was given.
    if (program) words[0] = *program;
    return words;
}

// Results up to 32 mean failures to macros.
int16_t resultFor(int program) {
    constexpr int firstGood = 33;
    // The remainder keeps the result between 33 and 32767, so it fits into 16 bits. The id 40000
    // leaves 7265 and gives 7298; different ids can give the same result.
    return int16_t(firstGood + program % (32768 - firstGood));
}

int16_t shell(orxContext& context, const ORX_VARIANT& command, const ORX_VARIANT& windowStyle) {
    if (command.type == ORX_VT_OBJECT) {
        ScopedVariant value(context);
        if (!getObjectDefaultValue(context, command, value.variant))
            throw orxError(Message::IllegalFunctionCall);
        return shell(context, value.variant, windowStyle);
    }
    int16_t style = isOmitted(windowStyle) ? normalWindow : integerArgument(context, windowStyle);
    if (!isWindowStyle(style)) throw illegalCall("the style is 1 to 4 or 7");
    if (command.type != ORX_VT_STRING) throw orxError(Message::IllegalFunctionCall);
    std::string_view text = textOf(command.asString);
    if (text.size() > longestCommand)
        throw illegalCall("a command has up to " + std::to_string(longestCommand) +
                          " characters; put a longer one into a file, and run that by sh");
    // Comes before the start, so that the new program can read what was written to open files so
    // far.
    flushFiles(*context.Instance());
    platform::StartedProgram program = platform::startProgram(wordsOf(text));
    if (program.failure == platform::StartFailure::notFound) raiseNotFound(context, text);
    if (program.failure != platform::StartFailure::none) throw orxError(Message::OperatingSystemError);
    return resultFor(program.id);
}

const BuiltinHandlers handlers{
    builtinHandler<BuiltinId::Shell, shell>,
};

}  // namespace
