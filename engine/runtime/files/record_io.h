#pragma once

#include "core/values/typed_data.h"

// What the instructions of Put # and Get # do with one value. Errors are raised.
//
// Numbers, dates and fixed-length Strings stand in the file as in memory. Variants have their type before the
// value. Strings have their length before the text, but not in Binary files, where Get # reads as many
// characters as the variable holds.

enum orxStringFlag : uint16_t {
    orxWithLength = 1,  // in Binary files too
};

void orxGetBytes(orxContext& context, uint16_t count, void* to, int16_t fileNumber);
void orxGetString(orxContext& context, uint16_t flags, ORX_DESCR& string, int16_t fileNumber);
void orxGetVariant(orxContext& context, ORX_VARIANT& variant, int16_t fileNumber);
void orxGetTerm(orxContext& context, int16_t fileNumber);

void orxPutBytes(orxContext& context, uint16_t count, const void* from, int16_t fileNumber);
void orxPutString(orxContext& context, uint16_t flags, const ORX_DESCR& string, int16_t fileNumber);
void orxPutVariant(orxContext& context, const ORX_VARIANT& variant, int16_t fileNumber);
void orxPutTerm(orxContext& context, int16_t fileNumber);

// For orxTransferRecord. Strings in records have their length.
class orxRecordReader final : public orxRecordStream {
public:
    orxRecordReader(orxContext& callersContext, int16_t number)
        : context(callersContext), fileNumber(number) {}
    void TransferBytes(void* value, uint16_t size) override { orxGetBytes(context, size, value, fileNumber); }
    void TransferString(ORX_DESCR& string) override {
        orxGetString(context, orxWithLength, string, fileNumber);
    }
    void TransferVariant(ORX_VARIANT& variant) override { orxGetVariant(context, variant, fileNumber); }

private:
    orxContext& context;
    int16_t fileNumber;
};

class orxRecordWriter final : public orxRecordStream {
public:
    orxRecordWriter(orxContext& callersContext, int16_t number)
        : context(callersContext), fileNumber(number) {}
    void TransferBytes(void* value, uint16_t size) override { orxPutBytes(context, size, value, fileNumber); }
    void TransferString(ORX_DESCR& string) override {
        orxPutString(context, orxWithLength, string, fileNumber);
    }
    void TransferVariant(ORX_VARIANT& variant) override { orxPutVariant(context, variant, fileNumber); }

private:
    orxContext& context;
    int16_t fileNumber;
};
