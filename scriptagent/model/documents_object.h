#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class ZuDocument;

// The open documents.
class ZuDocuments : public ScriptObject {
public:
    static constexpr const char* className = "ZuDocuments";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    ZuDocument* ItemByName(const char* name, orxContext* context);
    ZuDocument* ItemByNumber(int32_t number, orxContext* context);
    ZuDocument* ItemByValue(ORX_VARIANT position, orxContext* context);
    ZuDocument* OpenChosen(orxContext* context);
    ZuDocument* Open(const char* name, orxContext* context);
    void ReceiveAll(orxContext* context);
    void Receive(const char* name, orxContext* context);
    ZuDocument* Add(orxContext* context);

private:
    void Exchange(const std::string& name, orxContext* context);
    ZuDocument* OpenFile(const std::string& path, const char* text, orxContext* context);
};
