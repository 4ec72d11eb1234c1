/*
 * Gives scripts one open document to save, send, print, export and look into. The object refers to
 * its document weakly, and Wrapped turns that reference into a shared one for the time of a call.
 * The actions on sheets and the texts of the summary are templates, so one body serves several
 * script members. The methods take the script context last, through which errors are reported.
 */
#pragma once

#include <vector>

#include "scriptagent/model/script_object.h"

struct ExchangeRequest;
class DataProvidersObject;
class ReportsObject;
class VennickOptionObject;
class WindowsObject;

// A document. The global ActiveDocument is the active one.
class DocumentObject : public ScriptObject {
public:
    static constexpr const char* className = "ZuDocument";
    static std::vector<OrxRow> Members();

    explicit DocumentObject(const std::shared_ptr<reporting::Document>& wrapped) : document(wrapped) {}
    static DocumentObject* Activated(const std::shared_ptr<reporting::Document>& wrapped,
                                     orxContext* context);

    // The field is chosen at compile time, so each text of the summary gets its own function that
    // can stand in a row of Members.
    template <std::string reporting::Summary::*field>
    OrxText SummaryText(orxContext* context);
    template <std::string reporting::Summary::*field>
    void SetSummaryText(const char* text, orxContext* context);
    template <std::optional<reporting::DateTime> reporting::Summary::*field>
    OrxText SummaryDate(orxContext* context);

    OrxText Name(orxContext* context);
    OrxText FullName(orxContext* context);
    OrxText Path(orxContext* context);
    int32_t Saved(orxContext* context);
    ORX_VARIANT Evaluate(const char* formula, orxContext* context);
    void Activate(orxContext* context);
    void Refresh(orxContext* context);
    void Close(orxContext* context);
    void Save(orxContext* context);
    void Send(orxContext* context);
    void SendTo(const char* users, orxContext* context);
    void SendAndNotify(const char* users, int32_t notify, orxContext* context);
    void SendInFormat(const char* users, int32_t notify, int32_t format, orxContext* context);
    void SaveAs(const char* name, orxContext* context);
    void SaveAsChosen(orxContext* context);
    void LuskSave(int32_t format, orxContext* context);
    void PrintOut(orxContext* context);
    void PrintTo(const char* file, orxContext* context);
    ReportsObject* Reports(orxContext* context);
    DataProvidersObject* DataProviders(orxContext* context);
    WindowsObject* Windows(orxContext* context);
    VennickOptionObject* VennickOption(orxContext* context);

    // `sheets` are the names of reports; empty: all. The options of web pages are ignored.
    template <typename... Options>
    int32_t ExportSheetsIn(const char* folder, const char* name, const char* sheets, Options...,
                           orxContext* context);
    // Options isn't the last parameter, so it can't be deduced from a call: its types have to be
    // named explicitly.
    template <typename... Options>
    int32_t ExportSheets(const char* name, const char* sheets, Options..., orxContext* context);

private:
    void SendRequest(const ExchangeRequest& request, const char* refusal, orxContext* context);
    // Keep the returned pointer for the whole method: it is what keeps the document alive while it
    // is in use.
    std::shared_ptr<reporting::Document> Wrapped(orxContext* context) const {
        return Existing(document, context);
    }
    void SaveNew(orxContext* context);
    bool SaveTo(const std::string& path, const char* failureText, orxContext* context);
    int32_t ExportAsHtml(const std::string& path, const char* sheets, orxContext* context);

    // Weak, so that a script variable doesn't keep alive a document that the application has let
    // go.
    std::weak_ptr<reporting::Document> document;
};
