#pragma once

#include <memory>

#include "reporting/documents/document.h"

// What the globals ActiveDocument, ActiveReport and ActiveDataProvider stand for.
struct ActiveObjects {
    std::weak_ptr<reporting::Document> document;
    std::weak_ptr<reporting::Report> report;
    std::weak_ptr<reporting::Document> reportOwner;  // scripts may activate a report of another document
    std::weak_ptr<reporting::DataProvider> dataProvider;

    void ShowDocument(const std::shared_ptr<reporting::Document>& shown);  // null: nothing is active
    void Bind();  // to the application's active document, just before a script runs
};

ActiveObjects& activeObjects();
