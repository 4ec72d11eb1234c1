/*
 * Turns a module into a text listing and writes it to a file beside the module's own.
 * OrxDumpModule opens the source and the listing, binds the module and hands the source text to
 * ListingWriter, whose Write appends pools, names and procedures to one string. The methods share
 * that string, the code of the current procedure and a view of the source that only moves forward.
 * Procedures are therefore listed in the order of their first lines, and each statement first
 * copies the source up to its own line.
 */
#include <algorithm>
#include <array>
#include <cstdio>
#include <memory>
#include <numeric>
#include <span>
#include <string>
#include <string_view>

#include "core/codes/builtins.h"
#include "core/codes/opcodes.h"
#include "core/errors/error.h"
#include "core/files/file_name.h"
#include "core/instance/instance.h"
#include "core/memory/cells.h"
#include "core/orx_file_search.h"
#include "core/values/currency_text.h"
#include "core/values/number_text.h"
#include "interp/modules/module.h"
#include "interp/modules/module_manager.h"

// Writes the listing of a module: its pools and names, and the source lines with their p-code.
class ListingWriter {
public:
    // The source may be empty.
    ListingWriter(orxInstance& owner, Module& listed, std::string_view sourceText)
        : instance(owner), module(listed), source(sourceText) {}

    // Works once for each writer, as it uses up the source and moves the text out.
    std::string Write();

private:
    void WritePool(const char* title, const ModulePool& pool);
    void WriteHexRow(std::span<const uint8_t> bytes, uint32_t offset);
    template <typename Rows>
    void WriteNames(const char* title, const Rows& rows);

    void WriteProcedure(uint16_t number);
    void WriteInstruction(uint32_t offset, uint32_t end);
    void WriteOperand(OperandKind kind, uint32_t offset, uint32_t end);
    void WriteJump(uint32_t offset);
    void WriteJumpTable(uint32_t offset, uint32_t end);
    void WriteNumber(int64_t number);
    template <typename T>
    T Read(uint32_t offset) const;

    void CopySourceTo(uint32_t line);

    orxInstance& instance;
    Module& module;
    std::string_view source;  // what isn't copied yet
    // The number of lines already taken from `source`, which thus begins with the line of this
    // number, counted from 0.
    uint32_t sourceLine = 0;
    // Set by WriteProcedure before an instruction is written, as Read takes its bytes from here.
    std::span<const uint8_t> code;  // of the procedure being listed
    std::string text;
};

static constexpr const char* lineEnd = "\r\n";

std::string ListingWriter::Write() {
    WritePool("--- Constant Data ---", module.constantData);
    WritePool("--- DataType Pool ---", module.dataTypes);
    WritePool("--- Size Vector Pool ---", module.sizeVectors);
    WritePool("--- Record Offset Pool ---", module.recordOffsets);

    WriteNames("DLLs", module.libraries);
    WriteNames("DLL Functions w/o Ordinals", module.libraryFunctions);
    WriteNames("Module Vars", module.variableNames);
    WriteNames("Resources", module.procedures);
    WriteNames("Global Vars", module.globals);
    WriteNames("External Modules", module.externalModules);
    WriteNames("External ORX Functions", module.externalFunctions);

    std::vector<uint16_t> order(module.procedures.size());
    std::iota(order.begin(), order.end(), uint16_t{0});
    // Source lines can't be copied again, so a procedure that stands earlier in the source must
    // come first. Procedures with the same first line stay in the order of their numbers.
    std::ranges::stable_sort(order, {}, [&](uint16_t number) { return module.procedures[number].firstLine; });
    for (uint16_t number : order) WriteProcedure(number);
    return std::move(text);
}

// ---- Pools and names

void ListingWriter::WritePool(const char* title, const ModulePool& pool) {
    constexpr uint32_t rowLength = 16;
    text += title;
    for (uint32_t offset = 0; offset < pool.Size(); offset += rowLength) {
        // The last row may be short: a pool of 20 bytes gives rows of 16 and 4.
        uint32_t count = std::min(rowLength, pool.Size() - offset);
        WriteHexRow({pool.At(offset, count), count}, offset);
    }
    // A row begins with a line end instead of closing with one. A pool that has rows needs one
    // more to close the last of them, before the one that makes the empty line.
    if (pool.Size()) text += lineEnd;
    text += lineEnd;
}

void ListingWriter::WriteHexRow(std::span<const uint8_t> bytes, uint32_t offset) {
    char field[16];
    std::snprintf(field, sizeof field, "%08x| ", offset);
    text.append(lineEnd).append(field);
    // Missing bytes of a short row are filled with three spaces each, so that the column of
    // characters starts at the same place in every row.
    for (size_t i = 0; i < 16; i++) {
        std::snprintf(field, sizeof field, i < bytes.size() ? " %02x" : "   ",
                      i < bytes.size() ? bytes[i] : 0);
        text += field;
    }
    text += "   | ";
    for (uint8_t byte : bytes) text += byte >= 32 && byte <= 126 ? char(byte) : '.';
}

template <typename Rows>
void ListingWriter::WriteNames(const char* title, const Rows& rows) {
    if (rows.empty()) return;
    text.append("--- ").append(title).append(" ---").append(lineEnd);
    for (const auto& row : rows) {
        // The rows are either structures with a name or the names themselves.
        if constexpr (requires { row.name; })
            text += row.name;
        else
            text += row;
        text += lineEnd;
    }
    text += lineEnd;
}

// ---- Procedures

void ListingWriter::WriteProcedure(uint16_t number) {
    ModuleProcedure& procedure = module.procedures[number];
    CopySourceTo(procedure.firstLine);
    // Preparing the code may fail. The comma drops the result of getProcCode and gives 0 for
    // success; with an error, the procedure is left out after its source lines and the listing
    // goes on with the next one.
    auto makeReady = [&] { return getProcCode(instance, module, number), ORX_ERROR{0}; };
    if (resultOf(makeReady)) return;
    code = procedure.code;
    for (uint32_t offset = 0; offset < code.size();) {
        // In truncated code, the end may lie behind the last byte. WriteInstruction gets a limited
        // end, while the loop takes the full one and stops.
        uint32_t end = offset + instructionLength(code.data() + offset, uint32_t(code.size()) - offset);
        Opcode opcode = Opcode(Read<uint16_t>(offset));
        // The operand counts lines from the first line of the procedure. With a first line of 40
        // and an operand of 3, the source is copied until 43 lines are out, so that it stands
        // above the code of the statement.
        if (opcode == Opcode::STATEMENT || opcode == Opcode::BREAKPT)
            CopySourceTo(procedure.firstLine + Read<uint16_t>(offset + 2));
        WriteInstruction(offset, std::min(end, uint32_t(code.size())));
        offset = end;
    }
    text.append(lineEnd).append(lineEnd);
}

void ListingWriter::WriteInstruction(uint32_t offset, uint32_t end) {
    uint16_t opcode = Read<uint16_t>(offset);
    text += "              |     ";
    text += std::to_string(offset) + "  " + opcodeName(opcode) + " (" + std::to_string(opcode) + ")";
    // Operands follow the two bytes of the opcode without gaps, so each place results from the
    // widths of the operands before it. A skipped byte prints nothing but still counts.
    uint32_t place = offset + sizeof opcode;
    for (OperandKind kind : opcodeOperands(opcode)) {
        WriteOperand(kind, place, end);
        place += operandWidth(kind);
    }
    text += lineEnd;
}

void ListingWriter::WriteOperand(OperandKind kind, uint32_t offset, uint32_t end) {
    switch (kind) {
        case OperandKind::SkippedByte: return;
        case OperandKind::Byte:
        case OperandKind::LockByte: return WriteNumber(Read<uint8_t>(offset));
        case OperandKind::Long:
        case OperandKind::LongConstant: return WriteNumber(Read<int32_t>(offset));
        case OperandKind::Double:
            text.append(" ").append(doubleToText(Read<double>(offset), doubleDigits, '.'));
            return;
        case OperandKind::Currency:
            text.append(" ").append(currencyToText(Read<ORX_CURRENCY>(offset), '.'));
            return;
        // The number is printed with its sign, but the name is looked up with the same 16 bits
        // taken as unsigned.
        case OperandKind::Builtin:
            text += " [";
            WriteNumber(Read<int16_t>(offset));
            text.append(" ] ").append(builtinName(Read<uint16_t>(offset)));
            return;
        case OperandKind::Jump: return WriteJump(offset);
        case OperandKind::JumpTable: return WriteJumpTable(offset, end);
        // The list has no length of its own here: after its first word, all bytes up to the end of
        // the instruction belong to it.
        case OperandKind::LockList:
            WriteNumber(Read<int16_t>(offset));
            for (uint32_t place = offset + 2; place < end; place++) WriteNumber(Read<uint8_t>(place));
            return;
        default: return WriteNumber(Read<int16_t>(offset));
    }
}

// The distance counts from behind the operand, and the target is cut to 16 bits. At offset 100, a
// distance of -12 gives 102 - 12 = 90 and prints " -12 [ 90 ]".
void ListingWriter::WriteJump(uint32_t offset) {
    auto distance = Read<int16_t>(offset);
    WriteNumber(distance);
    text += " [";
    WriteNumber(uint16_t(offset + 2 + distance));
    text += " ]";
}

void ListingWriter::WriteJumpTable(uint32_t offset, uint32_t end) {
    WriteNumber(Read<int16_t>(offset));
    text += " (";
    // A first word of 8 prints (8 - 2) / 2 = 3. The entries written below are limited by the end
    // of the instruction, not by this number, and each target counts from behind its own entry.
    WriteNumber((Read<uint16_t>(offset) - 2) / 2);
    text += " )";
    for (uint32_t place = offset + 2; place + 2 <= end; place += 2) WriteJump(place);
}

// The space in front separates operands, so callers add none.
void ListingWriter::WriteNumber(int64_t number) {
    text += ' ' + std::to_string(number);
}

// Zeros follow after the end of truncated code.
template <typename T>
T ListingWriter::Read(uint32_t offset) const {
    // A value that is only partly there also reads as zero: 3 remaining bytes give 0 for a Long.
    return offset + sizeof(T) <= code.size() ? readAt<T>(code.data() + offset) : T{};
}

// ---- The source

void ListingWriter::CopySourceTo(uint32_t line) {
    for (; sourceLine < line; sourceLine++) {
        // Without a line feed, `find` gives the largest size_t, and the rest of the text is taken:
        // "abc" gives 2 + 1 = 3. For an empty source, size() - 1 wraps to that same number, and
        // adding 1 gives 0, so nothing is copied while the line counter still advances.
        size_t length = std::min(source.find('\n'), source.size() - 1) + 1;
        text += source.substr(0, length);
        source.remove_prefix(length);
    }
}

// ---- Files

// The extensions are texts of the engine.

static constexpr ORX_ERROR cannotCreate = -1;

namespace {

// A unique_ptr doesn't call this for null, so a file that couldn't be opened needs no test.
struct CloseFile {
    void operator()(orxFsFile* file) const { OrxFSCloseFile(file); }
};
using File = std::unique_ptr<orxFsFile, CloseFile>;

}  // namespace

static std::string nameWith(FileName parts, const std::string& extension) {
    // Drops the first character, so ".abc" becomes "abc". The text must not be empty, as substr
    // would throw.
    parts.extension = extension.substr(1);
    return joinPath(parts);
}

static std::string readAll(orxFsFile* file) {
    std::string text;
    std::array<char, 4096> block;
    // A null file reads as empty, and a count of 0 ends the loop.
    while (uint16_t count = file ? OrxFSReadFile(file, block.data(), uint16_t(block.size())) : 0)
        text.append(block.data(), count);
    return text;
}

// Takes over the file: it is closed here, and the result is that of closing.
static ORX_ERROR writeAll(orxFsFile* file, std::string_view text) {
    constexpr size_t largestWrite = 0x8000;
    // A piece must fit in the uint16_t length. A text of 70000 bytes goes out as 32768, 32768 and
    // 4464.
    for (; !text.empty(); text.remove_prefix(std::min(largestWrite, text.size())))
        OrxFSWriteFile(file, text.data(), uint16_t(std::min(largestWrite, text.size())));
    return OrxFSCloseFile(file);
}

ORX_ERROR OrxDumpModule(orxInstance* instance, const char* file) {
    return resultOf([&]() -> ORX_ERROR {
        FileName parts;
        if (!file || splitPath(file, parts)) return Message::BadFileName;
        // The source may be missing. The pointer is then null, and the listing is written without
        // source lines.
        File source(OrxFSOpenFile(instance, nameWith(parts, instance->Text(Message::SourceExtension)).c_str(),
                                  ORX_READ_TEXT));
        File listing(OrxFSCreatFile(
            instance, nameWith(parts, instance->Text(Message::ListingExtension)).c_str(), 0, nullptr));
        // Tested before the module is bound, so that there is nothing to unload on this way out.
        if (!listing) return cannotCreate;

        LoadGuard guard(*instance);
        Module& module = findOrBindModule(*instance, file, parts.baseName);
        std::string sourceText = readAll(source.get());
        std::string text = ListingWriter(*instance, module, sourceText).Write();
        // The unique_ptr gives up the file because writeAll closes it; otherwise it would be
        // closed twice.
        ORX_ERROR written = writeAll(listing.release(), text);
        // The module is unloaded even if writing has failed, and an error of unloading goes before
        // one of writing.
        ORX_ERROR error = unloadModule(*instance, module);
        return error ? error : written;
    });
}
