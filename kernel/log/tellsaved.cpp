/*
 * Makes the path of a saved file absolute and appends it, in a translated line, to the output
 * console.
 */
#include "kernel/log/tellsaved.h"

#include "kernel/main/overseer.h"

#include <QFileInfo>

namespace zeb::log {

void tellSaved(const QString& path)
{
    const QString place = QFileInfo(path).absoluteFilePath();
    zeb::main::Overseer::getOutputConsole()->appendText(QObject::tr("Saved: %1").arg(place));
}

} // namespace zeb::log
