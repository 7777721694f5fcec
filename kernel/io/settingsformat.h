#pragma once

#include <QSettings>

namespace zeb::io {

/// The text files of QSettings, also those of older versions. In its own formats QSettings does not notice when the end
/// of a file finds no room on the disk, and replaces a good one by a part; in this one the old file stays.
QSettings::Format getSettingsFormat();

} // namespace zeb::io
