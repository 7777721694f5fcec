#pragma once

#include "kernel/main/overseer.h"

namespace zeb::gui {

/// Puts the properties of an element into a new dock, which is hidden until the user asks for it.
inline QDockWidget* createElementDock(const QString& title, QWidget* content)
{
    QDockWidget* const dock = zeb::main::Overseer::registerDockWidget(title, Qt::LeftDockWidgetArea);
    dock->hide();
    dock->setWidget(content);
    return dock;
}

} // namespace zeb::gui
