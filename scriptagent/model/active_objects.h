#pragma once

#include <memory>

#include "reporting/documents/document.h"

// What the globals ActiveDocument, ActiveReport and ActiveDataProvider stand for.
struct ActiveObjects {
    std::weak_ptr<mavik::Document> document;
    std::weak_ptr<mavik::Report> report;
    std::weak_ptr<mavik::Document> reportOwner;  // scripts may activate a report of another document
    std::weak_ptr<mavik::DataProvider> dataProvider;

    void ShowDocument(const std::shared_ptr<mavik::Document>& shown);  // null: nothing is active
    void Bind();  // to the application's active document, just before a script runs
};

ActiveObjects& activeObjects();
