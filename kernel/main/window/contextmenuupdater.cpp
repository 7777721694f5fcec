/*
 * Fills a menu with the entries of one context menu group, and fills it anew whenever the manager
 * informs its observers. The nested observer attaches itself and does the work; the outer class
 * only owns it, so deleting the updater also ends the updates.
 */
#include "kernel/main/window/contextmenuupdater.h"

#include "kernel/main/command/commandguidescriptor.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/window/mainwindow.h"
#include "kernel/main/window/menuandtoolbarmanager.h"

#include <QMenu>
#include <QPointer>

namespace zeb::main {

class ContextMenuUpdater::Observer : public zeb::util::ZObserver
{
public:
    Observer(QMenu* menu, const QString& group)
        : mp_Menu(menu)
        , m_Group(group)
    {
        MenuAndToolbarManager::getInstance()->attachObserver(this);
        fill();
    }

    ~Observer() override { MenuAndToolbarManager::getInstance()->detachObserver(this); }

    void update(void*, void*) override { fill(); }

private:
    void fill()
    {
        // The QPointer turns null when the menu is deleted, which may happen while this observer
        // is still attached.
        if (!mp_Menu)
            return;
        mp_Menu->clear();
        for (const auto& group : MenuAndToolbarManager::getGroups(CommandGUIDescriptor::CONTEXTMENU))
            if (group.title == m_Group)
                addEntries(mp_Menu, group.entries, true);
    }

    QPointer<QMenu> mp_Menu;
    const QString m_Group;
};

ContextMenuUpdater::ContextMenuUpdater(QMenu* menu, const QString& group)
    : mp_Observer(new Observer(menu, group))
{
}

ContextMenuUpdater::~ContextMenuUpdater()
{
    delete mp_Observer;
}

} // namespace zeb::main
