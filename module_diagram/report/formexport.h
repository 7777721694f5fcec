#pragma once

#include "module_diagram/report/form.h"

namespace zeb::diagram::report {

// An old file is replaced only by a complete new one; what fails is false, with a warning. Any thread. goOn is told
// from time to time what percentage is painted; when it says no, that is false without a warning.

/// Every page on a sheet of its own size.
bool exportPdf(const Form& form, const QString& path, const Progress& goOn = {});
/// As the user has set the printer up, which may be for a PDF.
bool printForm(const Form& form, QPrinter& printer, const Progress& goOn = {});
/// The pages one below the other. The suffix, in any case, chooses among SVG, PDF and the raster formats.
bool exportImage(const Form& form, const QString& path, int dpi, const Progress& goOn = {});

/// The size of the pages one below the other.
QSizeF getSizeInInches(const Form& form);
/// The bytes that a raster image of this size takes.
double estimateImageMemory(const QSizeF& inches, int dpi);

} // namespace zeb::diagram::report
