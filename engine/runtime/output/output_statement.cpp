/*
 * Collects the text of one Print, Write or Emit statement and sends it in one piece. Begin makes
 * the statement pending in the current activation, the item methods add to `text` while `column`
 * follows the position, and Send delivers the result. Whatever is added passes through Append,
 * which enforces the length limit. For files, the column and width come from the open file, and
 * the column is stored back after writing so that the next statement continues on the same line.
 * End sends the text of a statement that was left unfinished.
 */
#include "runtime/output/output_statement.h"

#include <cmath>
#include <typeinfo>

#include "core/errors/error.h"
#include "core/instance/instance.h"
#include "core/threads/thread.h"
#include "core/values/currency_text.h"
#include "core/values/object_reference.h"
#include "core/values/serial_date.h"
#include "core/values/string.h"
#include "core/values/value_text.h"
#include "core/values/variant.h"
#include "runtime/console/user_io.h"
#include "runtime/files/file_table.h"

// Limit for the whole collected text in bytes, line ends included.
static constexpr std::size_t longestText = 65535;
static constexpr int zoneWidth = 14;
static constexpr std::string_view nullText = "#NULL#";

// ---- The statement

OutputStatement::OutputStatement(orxThread& runningThread, int destinationNumber)
    : thread(runningThread), destination(destinationNumber) {
    // The screen and Emit keep the default values of the members; only a file brings its own line
    // end, column and width.
    if (!IsFile()) return;
    OpenFile file(thread.instance, destination);
    if (!file->WritesText()) throw orxError(Message::BadFileMode);
    if (file->hasPlainLines) lineEnd = "\n";
    column = file->column;
    width = file->width;
}

void OutputStatement::Begin(orxContext& context, int destination) {
    orxThread* thread = context.Thread();
    if (!thread) throw orxError(Message::InternalError);
    // The new statement is built before reset drops the old one, so if the constructor throws, the
    // previous pending statement stays.
    thread->interpreter->activation->pending.reset(new OutputStatement(*thread, destination));
}

OutputStatement& OutputStatement::Running(orxContext& context) {
    orxThread* thread = context.Thread();
    PendingStatement* pending = thread ? thread->interpreter->activation->pending.get() : nullptr;
    // Other kinds of statement can be pending too, so the exact type is checked before the cast.
    if (!pending || typeid(*pending) != typeid(OutputStatement))
        throw orxError(Message::InternalError, "This routine works inside a Print or Write statement only");
    return static_cast<OutputStatement&>(*pending);
}

void OutputStatement::End(orxContext&) {
    // A statement that has reached the screen or Emit is not sent a second time.
    if (isShown) return;
    try {
        Send(0);
    } catch (const std::exception&) {
        // The macro has another error already.
    }
}

ORX_ERROR OutputStatement::Send(uint16_t emitFlags) {
    if (IsFile()) {
        SendToFile();
        return 0;
    }
    // Set before the delivery, so that an error or interruption during it doesn't make End repeat
    // the text.
    isShown = true;
    bool keepsLineEnd = thread.instance.callbacks.userIo && thread.instance.HasFlag(ORX_INSTANCE_LINE_ENDS);
    std::string_view shown = text;
    // The receiver normally gets the text without its last line end. It stays only if there is a
    // userIo callback and the instance asks for it. At most one is removed.
    if (shown.ends_with(lineEnd) && !keepsLineEnd) shown.remove_suffix(lineEnd.size());
    if (destination != toEmit) return userIO(thread, shown);
    emitText(thread, shown, emitFlags);
    return 0;
}

void OutputStatement::SendToFile() {
    // Write never adds its own line end through a separator, so it is added here. A statement
    // without any text writes an empty line.
    if (hasWriteItems || text.empty()) Append(lineEnd);
    OpenFile file(thread.instance, destination);
    file->Write(text.data(), text.size());
    // PrintSeparator appends a line end without resetting `column`, so the text itself decides
    // whether the next statement starts at 0.
    file->column = text.ends_with(lineEnd) ? 0 : column;
}

// ---- Text and lines

void OutputStatement::Append(std::string_view added) {
    // Written as a subtraction so that the sum can't overflow; `text` never exceeds the limit, so
    // the difference isn't negative.
    if (added.size() > longestText - text.size()) throw orxError(Message::OutOfStringSpace);
    text += added;
    column += static_cast<int>(added.size());
}

void OutputStatement::BreakLine() {
    Append(lineEnd);
    // Outside files `column` runs on across the break and counts the line end too.
    if (IsFile()) column = 0;
}

void OutputStatement::WrapBefore(std::size_t length) {
    // A width of 0 means no limit. With width 80 and column 75, an item of 6 characters moves to a
    // new line, one of 5 stays. At column 0 nothing is broken, so an item longer than the line
    // doesn't cause an empty one.
    if (width != 0 && column != 0 && column + length > static_cast<std::size_t>(width)) BreakLine();
}

void OutputStatement::PrintSeparator(int16_t code) {
    constexpr int16_t comma = 1, endOfLine = 3;
    if (code == endOfLine) Append(lineEnd);
    if (code != comma) return;
    // Fills up to the next zone: column 5 gives 9 blanks, and column 14, already at a boundary,
    // gives a full 14.
    int blanks = zoneWidth - column % zoneWidth;
    // May set the column of a file to 0, and then the check below drops the blanks.
    WrapBefore(static_cast<std::size_t>(blanks));
    // In a file a comma at the start of a line adds nothing.
    if (!IsFile() || column != 0) AppendBlanks(blanks);
}

// Blanks that don't fit continue on the next line. With width 20 and column 15, a count of 8
// leaves 8 + 15 - 20 = 3 blanks after the break. A count of 45 is first reduced to 45 % 20 = 5,
// which just fits.
void OutputStatement::Spc(int count) {
    if (count <= 0) return;
    if (width != 0 && column + count > width) {
        if (count > width) count %= width;
        if (column + count > width) {
            count += column - width;
            BreakLine();
        }
    }
    AppendBlanks(count);
}

// `target` counts from 1, `column` from 0. From column 4, Tab(10) adds 5 blanks, so the next
// character is the tenth. Once the column has reached the target, the line breaks first and 9
// blanks follow. With width 20, a target of 45 becomes 5, and 40 becomes 0 and then 1.
void OutputStatement::Tab(int target) {
    if (width != 0 && target > width) target %= width;
    if (target <= 0) target = 1;
    if (column >= target) {
        BreakLine();
        AppendBlanks(target - 1);
    } else {
        AppendBlanks(target - column - 1);
    }
}

// ---- Print

void OutputStatement::Print(ORX_VARTYPE type, const void* value) {
    TextBuffer number;
    appendValue(number, type, value, thread.instance);
    bool isNegative = number.Text().starts_with('-');
    // Reserves room for the blank after the number and, without a minus sign, the one before it:
    // 12 takes four characters as " 12 ", -5 takes three as "-5 ". Measured before anything is
    // appended, so a number isn't split across lines.
    WrapBefore(number.Text().size() + (isNegative ? 1 : 2));
    if (!isNegative) Append(" ");
    Append(number.Text());
    Append(" ");
}

void OutputStatement::PrintText(std::string_view value) {
    WrapBefore(value.size());
    Append(value);
}

void OutputStatement::PrintVariant(const ORX_VARIANT& value) {
    switch (value.type) {
        case ORX_VT_EMPTY: return PrintText("");
        case ORX_VT_NULL: return PrintText(nullText);
        case ORX_VT_INTEGER:
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY: return Print(ORX_VARTYPE(value.type), valueOf(value));
        case ORX_VT_STRING: return PrintText(textOf(value.asString));
        case ORX_VT_DATE: {
            TextBuffer date;
            appendValue(date, ORX_VT_DATE, valueOf(value), thread.instance);
            // Printed as text, so a date gets no blanks around it, unlike a number.
            return PrintText(date.Text());
        }
        case ORX_VT_OBJECT: {
            // Holds the default value until the nested call has appended its text.
            ScopedVariant defaultValue(thread);
            if (!getObjectDefaultValue(thread, value, defaultValue.variant)) break;
            return PrintVariant(defaultValue.variant);
        }
    }
    throw orxError(Message::TypeMismatch);
}

// ---- Write

void OutputStatement::BeginWriteItem() {
    if (hasWriteItems) Append(",");
    hasWriteItems = true;
}

void OutputStatement::Write(ORX_VARTYPE type, const void* value) {
    // Write uses a point whatever the decimal separator of the instance is.
    constexpr char point = '.';
    BeginWriteItem();
    switch (type) {
        case ORX_VT_SINGLE: return Append(doubleToText(readAt<float>(value), singleDigits, point));
        case ORX_VT_DOUBLE: return Append(doubleToText(readAt<double>(value), doubleDigits, point));
        case ORX_VT_CURRENCY: return Append(currencyToText(readAt<ORX_CURRENCY>(value), point));
        default: break;
    }
    TextBuffer number;
    appendValue(number, type, value, thread.instance);
    Append(number.Text());
}

void OutputStatement::WriteText(std::string_view value) {
    BeginWriteItem();
    Append("\"");
    Append(value);
    Append("\"");
}

// Adds no comma itself, so the caller must have called BeginWriteItem.
void OutputStatement::WriteDate(ORX_DATE date) {
    DissectedDate parts = dissectSerialDate(date);
    NumberText digits;
    auto append = [&](int year, int month, int day, char separator) {
        digits.AppendNumber(year, 2);
        digits.Append(separator);
        digits.AppendNumber(month, 2);
        digits.Append(separator);
        digits.AppendNumber(day, 2);
    };
    // A value between -1 and 1 has no date part: 0.5 is written as a time alone, and 0 as
    // midnight. Otherwise the date is written, and the time follows after a blank only if there is
    // one.
    bool hasDate = std::fabs(date) >= 1;
    if (hasDate) append(parts.year, parts.month, parts.day, '-');
    if (hasDate && parts.HasTime()) digits.Append(' ');
    if (!hasDate || parts.HasTime()) append(parts.hour, parts.minute, parts.second, ':');
    Append("#");
    Append(digits);
    Append("#");
}

void OutputStatement::WriteVariant(const ORX_VARIANT& value) {
    switch (value.type) {
        // Writes nothing but the comma that may be due: 1, Empty and 2 give "1,,2".
        case ORX_VT_EMPTY: return BeginWriteItem();
        case ORX_VT_NULL: BeginWriteItem(); return Append(nullText);
        case ORX_VT_INTEGER:
        case ORX_VT_LONG:
        case ORX_VT_SINGLE:
        case ORX_VT_DOUBLE:
        case ORX_VT_CURRENCY: return Write(ORX_VARTYPE(value.type), valueOf(value));
        case ORX_VT_STRING: return WriteText(textOf(value.asString));
        case ORX_VT_DATE: BeginWriteItem(); return WriteDate(value.asDate);
        case ORX_VT_OBJECT: {
            ScopedVariant defaultValue(thread);
            if (!getObjectDefaultValue(thread, value, defaultValue.variant)) break;
            // The nested call begins the item itself; beginning it here as well would add a second
            // comma.
            return WriteVariant(defaultValue.variant);
        }
    }
    throw orxError(Message::TypeMismatch);
}
