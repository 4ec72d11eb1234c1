#pragma once

#include "core/values/typed_data.h"

// Put # and Get # of one value. Errors are raised.
//
// Numbers, dates and fixed-length Strings are stored as in memory, Variants behind their type, and Strings
// behind their length. In Binary files Strings have no length, and Get # reads as many characters as the
// variable holds.

enum StringFlag : uint16_t {
    withLength = 1,  // in Binary files too
};

void getBytes(orxContext& context, uint16_t count, void* to, int16_t fileNumber);
void getString(orxContext& context, uint16_t flags, ORX_DESCR& string, int16_t fileNumber);
void getVariant(orxContext& context, ORX_VARIANT& variant, int16_t fileNumber);
void getTerm(orxContext& context, int16_t fileNumber);

void putBytes(orxContext& context, uint16_t count, const void* from, int16_t fileNumber);
void putString(orxContext& context, uint16_t flags, const ORX_DESCR& string, int16_t fileNumber);
void putVariant(orxContext& context, const ORX_VARIANT& variant, int16_t fileNumber);
void putTerm(orxContext& context, int16_t fileNumber);

// For transferRecord. Strings in records have their length.
class RecordReader final : public RecordStream {
public:
    RecordReader(orxContext& callersContext, int16_t number) : context(callersContext), fileNumber(number) {}
    void TransferBytes(void* value, uint16_t size) override { getBytes(context, size, value, fileNumber); }
    void TransferString(ORX_DESCR& string) override { getString(context, withLength, string, fileNumber); }
    void TransferVariant(ORX_VARIANT& variant) override { getVariant(context, variant, fileNumber); }

private:
    orxContext& context;
    int16_t fileNumber;
};

class RecordWriter final : public RecordStream {
public:
    RecordWriter(orxContext& callersContext, int16_t number) : context(callersContext), fileNumber(number) {}
    void TransferBytes(void* value, uint16_t size) override { putBytes(context, size, value, fileNumber); }
    void TransferString(ORX_DESCR& string) override { putString(context, withLength, string, fileNumber); }
    void TransferVariant(ORX_VARIANT& variant) override { putVariant(context, variant, fileNumber); }

private:
    orxContext& context;
    int16_t fileNumber;
};
