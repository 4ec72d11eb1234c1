#pragma once

#include "examples/hosts/phonebook/phone_book.h"
#include "orx_automation.h"

// The phone book as an automation object: the class Phonebook.Directory of the library libphonebook.so.
class ORX_API Directory : public OrxAutomationObject {
public:
    // What a host registers so that macros are compiled for the members.
    static orxTypeInfo* Description();

    OrxAutomationObject* GetInterface(const ORX_GUID& id) override;
    ORX_MEMBER_RESULT FindIds(std::span<const char* const> names, int32_t* ids) override;
    ORX_MEMBER_RESULT Invoke(const ORX_MEMBER_CALL& call) override;
    ORX_LOAD_RESULT Load(const char* path) override;  // lines such as Ann=555-0142, in UTF-8

private:
    PhoneBook book;
};
