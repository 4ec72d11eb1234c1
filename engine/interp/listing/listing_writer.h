#pragma once

#include <span>
#include <string>
#include <string_view>

#include "core/codes/opcodes.h"
#include "core/orx.h"
#include "interp/modules/module.h"

// Writes the listing of a module: its pools and names, the source lines with their p-code, and the prepared
// code.
class ListingWriter {
public:
    // The source may be empty.
    ListingWriter(orxInstance& owner, Module& listed, std::string_view sourceText)
        : instance(owner), module(listed), source(sourceText) {}

    std::string Write();

private:
    void WritePool(const char* title, const ModulePool& pool);
    void WriteHexRow(std::span<const uint8_t> bytes, uint32_t offset);
    template <typename Rows>
    void WriteNames(const char* title, const Rows& rows);

    void WriteProcedure(uint16_t number);
    void WriteOperations(uint16_t number);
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
    uint32_t sourceLine = 0;
    std::span<const uint8_t> code;  // of the procedure being listed
    std::string text;
};
