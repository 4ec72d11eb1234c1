// Takes the place of pdf_file.cpp in builds without the headers of Pango.

#include "platform/pdf/pdf_file.h"

std::unique_ptr<platform::PdfFile> platform::PdfFile::Create(std::ostream&, const std::string&) {
    return nullptr;
}
