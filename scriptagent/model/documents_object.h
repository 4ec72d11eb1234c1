/*
 * Declares the script collection of open documents, which adds no fields of its own: the documents
 * are looked up in the current application at each count or search.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

class DocumentObject;

// The open documents.
class DocumentsObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuDocuments";
    static std::vector<OrxRow> Members();

    int32_t Count(orxContext* context);
    DocumentObject* ItemByName(const char* name, orxContext* context);
    DocumentObject* ItemByNumber(int32_t number, orxContext* context);
    DocumentObject* ItemByValue(ORX_VARIANT position, orxContext* context);
    DocumentObject* OpenChosen(orxContext* context);
    DocumentObject* Open(const char* name, orxContext* context);
    void ReceiveAll(orxContext* context);
    void Receive(const char* name, orxContext* context);
    DocumentObject* Add(orxContext* context);

private:
    void Exchange(const std::string& name, orxContext* context);
    // The caller must have made sure of an application. A null text leaves the choice of the error
    // to the kind of failure.
    DocumentObject* OpenFile(const std::string& path, const char* text, orxContext* context);
};
