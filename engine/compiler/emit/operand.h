#pragma once

#include <cstdint>

#include "core/orx.h"

struct NamePart;
struct SavedOperand;

template <class Item>
struct ListCell {
    Item* item;
    ListCell* next;
};
using ArgumentList = ListCell<SavedOperand>;  // last argument first

enum OperandFlag : uint16_t {
    operandName = 0x0001,  // a name chain whose code is not written yet
    operandParenthesised = 0x0002,
    operandConstant = 0x0004,     // the value is in `constant`, no code is written
    operandPassingForm = 0x0008,  // the value lies on the stack as it is passed
    operandLoaded = 0x0010,  // loaded from a variable: copy a String or record before passing it by reference
    operandArgument = 0x0020,    // a name in argument position, which may go by reference
    operandObject = 0x0040,      // object context: right of Set, Is, or the target of Set
    operandNeverClass = 0x0080,  // class operators don't apply
    operandNeedsLock = 0x0100,
    operandSpecialTarget = 0x0200,  // redirected to a class operator member
    operandUnaryMember = 0x0400,
    operandNewArguments = 0x0800,  // New with arguments for the constructor
    operandLateBound = 0x1000,
};

// Locks of shared variables: a parameter's number, or one of these.
enum LockId : uint8_t { lockGlobal = 255, lockModule = 254, lockNone = 253 };

// The value of a grammar symbol. Expressions fill the upper fields; other rules leave what they say they
// leave in `number` or `item`. Records are copied whole and own nothing.
struct Operand {
    ORX_DATATYPE type;    // of the value; of an identifier, the type of its suffix character (0 none)
    uint16_t codeOffset;  // where the operand's code begins
    uint16_t flags;
    uint8_t lockId;
    uint8_t lockLevel;  // a lock is taken only while this is at least the level asked for
    uint8_t keywordId;  // of a reserved word
    bool dollarSuffix;  // a reserved word written with "$"
    int32_t number;     // a count, label number, code offset or token
    const char* name;   // of an identifier or a label; the text of a string literal, whose length is `number`
    NamePart* path;     // first part of a name
    ORX_VARIANT constant;
    ArgumentList* newArguments;
    void* item;  // a list, a symbol or what else a rule says

    bool Is(uint16_t wanted) const { return (flags & wanted) != 0; }
    template <class T>
    T* Item() const {
        return static_cast<T*>(item);
    }
    SavedOperand* Argument() const { return Item<SavedOperand>(); }
    ArgumentList* Arguments() const { return Item<ArgumentList>(); }
};
static_assert(sizeof(Operand) == 64, "copied for every token and rule");
