#pragma once

#include <memory>

#include "orx.h"
#include "reporting/documents/document.h"

// The objects of the globals ActiveDocument, ActiveReport and ActiveDataProvider.
struct ActiveObjects {
    std::weak_ptr<reporting::Document> document;
    std::weak_ptr<reporting::Report> report;
    std::weak_ptr<reporting::Document> reportOwner;  // scripts may activate a report of another document
    std::weak_ptr<reporting::DataProvider> dataProvider;

    void ShowDocument(const std::shared_ptr<reporting::Document>& shown);  // null: nothing is active
};

const ActiveObjects& activeObjects();
// Binds the globals to new script objects, so that variables which were set to the former ones keep those.
void setActiveObjects(const ActiveObjects& objects);
void bindActiveObjects();  // to the application's active document, just before a script runs

// Registers the globals in an engine, until forgetEngine.
ORX_ERROR shareActiveObjects(orxInstance* engine);
void forgetEngine(orxInstance* engine);
