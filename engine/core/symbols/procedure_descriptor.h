#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/codes/calls.h"
#include "core/codes/keyword_ids.h"
#include "core/orx.h"

enum ProcedureFlag : uint16_t {
    procedureObsolete = 0x0001,
    procedureNeedsMark = 0x0002,  // is written with "!"
    procedureAsksHost = 0x0008,   // about the arguments of each call
    procedureProtected = 0x0020,
    procedureTemporary = 0x0040,  // forgotten at the end of the compile
    procedureForBinary = 0x0080,  // not under Option Compare Text
    procedureForText = 0x0100,    // only there
    procedurePrivate = 0x0200,
    procedureFillsParameter = 0x0400,  // with its result
    procedureOfClass = 0x0800,
    procedureHasKeyword = 0x1000,  // that can switch it off
    procedureTakesObject = 0x2000,
    procedurePreferred = 0x4000,
    procedureReturnsError = 0x8000,  // a result other than 0 is an error's number
};

// The prototype of a registered method, a declared library function, a compiled procedure or a built-in row.
struct ProcDescriptor {
    static constexpr uint16_t notReferenced = 0xffff;

    // What a library is asked for: the entry's name, or "@n" for one that has only an ordinal.
    std::string EntryText() const {
        return entryName.empty() && ordinal >= 0 ? "@" + std::to_string(ordinal) : entryName;
    }
    // Takes the value that is assigned to a property.
    bool IsPropertyPut() const {
        return invokeKind == uint16_t(InvokeKind::PropertySet) ||
               invokeKind == uint16_t(InvokeKind::PropertyPutReference);
    }

    std::unique_ptr<ProcDescriptor> next;  // form of the same name, the older one
    ORX_DATATYPE resultType = 0;
    int32_t convention = 0;  // before the instance's map
    uint16_t invokeKind = 1;
    uint16_t bindingKind = 0;
    uint16_t flags = 0;
    std::vector<ORX_DATATYPE> parameters;     // with the hidden ones
    std::vector<std::string> parameterNames;  // of the parameters that take an argument; empty when unnamed
    ORX_DATATYPE classType = 0;               // 0 for a plain function
    uint32_t memberId = 0;                    // or the row of a built-in routine
    ORX_ENTRY entry = nullptr;                // adapter or function
    void* extra = nullptr;
    std::string library, entryName;
    int32_t ordinal = -1;
    uint16_t keywordId = keywordId::AlwaysOn;

    // Bound by the compile in progress.
    uint16_t moduleIndex = notReferenced;  // procedure, external function or call descriptor
    uint16_t memberReference = notReferenced;
};
