/*
 * Declares the script object for one report. It holds the report and its document weakly, so a
 * script's object keeps neither alive, and every use has to allow for both being gone.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

// A report of a document; the global ActiveReport stands for the one that is active at the moment.
class ZuReport : public ScriptObject {
public:
    static constexpr const char* className = "ZuReport";
    static std::vector<OrxRow> Members();

    ZuReport(const std::shared_ptr<mavik::Document>& owner, const std::shared_ptr<mavik::Report>& wrapped)
        : document(owner), report(wrapped) {}
    static ZuReport* Activated(const std::shared_ptr<mavik::Document>& owner,
                               const std::shared_ptr<mavik::Report>& wrapped, orxContext* context);

    OrxText Name(orxContext* context);
    void SetName(const char* name, orxContext* context);
    void Activate(orxContext* context);
    int32_t ExportAsTextIn(const char* folder, const char* name, orxContext* context);
    int32_t ExportAsText(const char* name, orxContext* context);

protected:
    // Virtual, so that a derived class can answer with another target on each call; the methods
    // above should use these two and not the fields.
    virtual std::weak_ptr<mavik::Document> Document() const { return document; }
    virtual std::weak_ptr<mavik::Report> Report() const { return report; }

private:
    int32_t ExportTo(const std::string& path, orxContext* context);

    std::weak_ptr<mavik::Document> document;
    std::weak_ptr<mavik::Report> report;
};
