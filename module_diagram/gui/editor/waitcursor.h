#pragma once

#include <QCursor>
#include <QGuiApplication>
#include <QScopeGuard>

namespace zeb::diagram::report::gui {

/// For as long as the result lives.
[[nodiscard]] inline auto showWaitCursor()
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    return qScopeGuard([] { QGuiApplication::restoreOverrideCursor(); });
}

} // namespace zeb::diagram::report::gui
