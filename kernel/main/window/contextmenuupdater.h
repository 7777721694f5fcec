#pragma once

class QMenu;
class QString;

namespace zeb::main {

/// Keeps a menu filled with the context menu entries of one group.
class ContextMenuUpdater
{
public:
    ContextMenuUpdater(QMenu* menu, const QString& group);
    ~ContextMenuUpdater();
    ContextMenuUpdater(const ContextMenuUpdater&) = delete;
    ContextMenuUpdater& operator=(const ContextMenuUpdater&) = delete;

private:
    class Observer;
    Observer* mp_Observer;
};

} // namespace zeb::main
