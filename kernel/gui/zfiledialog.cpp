#include "kernel/gui/zfiledialog.h"

#include "kernel/main/overseer.h"

namespace zeb::util {

/// The same dialog on every desktop: native ones ignore some of what modules set.
ZFileDialog::ZFileDialog(QWidget* parent)
    : QFileDialog(parent ? parent : zeb::main::Overseer::getMainWindow())
{
    setOption(DontUseNativeDialog);
    setViewMode(Detail);
    resize(860, 540);
}

} // namespace zeb::util
