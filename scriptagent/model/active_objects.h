#pragma once

#include <memory>

#include "orx.h"
#include "reporting/documents/document.h"

// What the globals ActiveDocument, ActiveReport and ActiveDataProvider stand for.
struct ActiveObjects {
    std::weak_ptr<reporting::Document> document;
    std::weak_ptr<reporting::Report> report;
    std::weak_ptr<reporting::Document> reportOwner;  // scripts may activate a report of another document
    std::weak_ptr<reporting::DataProvider> dataProvider;

    void ShowDocument(const std::shared_ptr<reporting::Document>& shown);  // null: nothing is active
};

const ActiveObjects& activeObjects();
// The globals get other objects. So a variable that was set to one of them keeps what it had.
void setActiveObjects(const ActiveObjects& objects);
void bindActiveObjects();  // to the application's active document, just before a script runs

// Gives an engine the globals, until it is forgotten.
ORX_ERROR shareActiveObjects(orxInstance* engine);
void forgetEngine(orxInstance* engine);
