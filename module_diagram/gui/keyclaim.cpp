#include "module_diagram/gui/keyclaim.h"

#include <QKeyEvent>

namespace zeb::diagram {

namespace {

bool isGlobal(const QKeyEvent& key)
{
    return key.matches(QKeySequence::Quit) || key.matches(QKeySequence::Close) ||
           (key.key() == Qt::Key_S && key.modifiers() == (Qt::ControlModifier | Qt::ShiftModifier));
}

} // namespace

bool claimKey(QEvent* event)
{
    if (event->type() != QEvent::ShortcutOverride || isGlobal(*static_cast<QKeyEvent*>(event)))
        return false;
    event->accept();
    return true;
}

} // namespace zeb::diagram
