#pragma once

#include "module_diagram/report/form.h"

#include <memory>

namespace zeb::commands::diagram {

// These return at once. Work that takes long has a window with which it can be stopped.

void saveImage(const zeb::util::ZPointer<zeb::diagram::report::Form>& form, const QString& path, int dpi);
void savePdf(const zeb::util::ZPointer<zeb::diagram::report::Form>& form, const QString& path);
/// As the user has set the printer up, which may be for a PDF.
void print(const zeb::util::ZPointer<zeb::diagram::report::Form>& form, std::unique_ptr<QPrinter> printer);

} // namespace zeb::commands::diagram
