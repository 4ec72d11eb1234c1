#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "compiler/advice/advice.h"
#include "compiler/advice/reading_stop.h"
#include "compiler/compiler_part.h"
#include "compiler/emit/operand.h"
#include "core/codes/types.h"
#include "core/orx.h"

class HostClass;
class Symbol;
class SymbolTable;
class VariableSymbol;

// Completes the messages of a compile: where reading stopped, which block is still open, what to write
// instead. It knows all lines by their Scanner::LinesRead.
class ErrorAdvice : private CompilerPart {
public:
    using CompilerPart::CompilerPart;

    void NoteError(int16_t code);  // of this line
    void BeginProcedure() { inBadProcedure = false; }
    void NoteStop();  // the token that was read fits nowhere; one message of this line is about it
    bool IsStopped() const;
    std::string NameToDeclare() const;  // that a declaration was to have where reading stopped
    Advice For(int16_t code);
    Advice AboutRepeatedFile(int16_t code) const;  // empty: the error has another reason

    // The innermost block that earlier lines have opened.
    struct Block {
        int token = 0;  // that begins it; 0: none is open
        uint32_t line = 0;
    };
    Block OpenBlock() const;
    Advice Unclosed(const Block& block) const;
    std::string UnclosedAbove(const Block& block) const;
    // A block whose first line has an error, or that was reported as unclosed, says no more.
    bool IsReported(const Block& block) const;
    // The line doesn't fit because of such a block.
    bool IsKnownFault();
    bool IsInBadProcedure();
    bool IsAtProcedureEnd() const;  // the line is End Sub or End Function
    bool IsLineIf() const;          // it has a statement behind Then

    // About an unknown name: where its procedure stands, or a similar name.
    std::string AboutUnknownName(std::string_view name,
                                 const char* otherwise = "nothing above has that name") const;
    void ReportUnknownName(int16_t code, const char* name);  // unless it was declared, with an error
    std::string AboutUnknownType(std::string_view name) const;
    bool IsOfFailedDeclaration(std::string_view name) const;
    bool IsFailedType(std::string_view name) const;
    static std::string FieldsOf(const SymbolTable& record);
    // About a member that doesn't exist, or that can't be used in this way.
    static std::string AboutMember(const HostClass& type, std::string_view name, bool isSet);
    static const char* AboutNoMembers(const Symbol* owner, ORX_DATATYPE type);  // that has none
    std::string AboutNewVariable(std::string_view name) const;
    static std::string AboutConversion(ORX_DATATYPE from, ORX_DATATYPE to);
    // Why the constant can't have that type. Empty for other operands.
    std::string AboutConstant(const Operand& operand, TypeCode wanted) const;
    std::string AboutMissingParentheses(std::string_view name) const;  // around the arguments of that call
    std::string AboutTakenName(const Symbol& earlier) const;
    std::string AboutNoArray(const VariableSymbol& variable) const;
    static const char* AboutOverflow(ORX_DATATYPE type);  // into which a constant doesn't fit
    std::string AboutObject(ORX_DATATYPE type) const;     // which its variable can't hold
    std::string AboutParameter(ORX_DATATYPE wanted, ORX_DATATYPE given) const;
    static const char* AboutOperands(ORX_DATATYPE left, ORX_DATATYPE right);
    static const char* AboutNumbers(int16_t error, std::string_view operation);  // which has numbers alone

private:
    std::string TextOfUnclosed(const Block& block, uint32_t place) const;
    std::string TypeName(ORX_DATATYPE type) const;
    std::string WholeLine() const;
    bool IsAtProcedureWord() const;
    bool IsInProcedure() const;
    std::string AboutStop(int16_t code);
    std::string AboutMisplacedWord() const;
    std::string AboutLoopEnd() const;
    std::string AboutOtherBlock();
    std::string AboutFunctionBeforeStop() const;
    std::string ReservedName() const;
    Advice AboutMissingEndType();
    std::string AboutAssignedWord();
    std::string AboutItem();
    std::string AboutReservedWord(std::string_view word);
    void NoteFailedDeclaration();

    ReadingStop stop;
    std::vector<uint32_t> reportedLines;
    std::vector<std::string> misusedWords;  // reserved, and taken for names
    struct FailedDeclaration {
        uint32_t line;
        std::string text;
    };
    std::vector<FailedDeclaration> failedDeclarations;
    bool inBadProcedure = false;
    bool inBadSelect = false;
};
