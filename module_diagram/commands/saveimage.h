#pragma once

#include "module_diagram/report/form.h"

namespace zeb::commands::diagram {

/// Writes a report as an image, and returns at once. Work that takes long has a window with which it can be stopped.
void saveImage(const zeb::util::ZPointer<zeb::diagram::report::Form>& form, const QString& path, int dpi);

} // namespace zeb::commands::diagram
