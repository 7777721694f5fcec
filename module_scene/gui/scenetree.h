#pragma once

#include "module_scene/gui/refresher.h"

#include <QTreeWidget>

#include <unordered_map>

namespace zeb::main {
class ContextMenuUpdater;
}

namespace zeb::gui {

/// The elements of a scene below their parents. All that the user does here becomes a command.
class SceneTree : public QTreeWidget
{
    Q_OBJECT
public:
    explicit SceneTree(const zeb::util::ZPointer<zeb::scene::Scene>& scene, QWidget* parent = nullptr);
    ~SceneTree() override;

    /// Takes in that an element was added or removed; null builds the whole tree anew. Application thread.
    void updateTree(const zeb::scene::Scene::sChangeInfos* change);

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    QStringList mimeTypes() const override;

private:
    class Item;
    class SceneObserver;
    using Element = zeb::scene::SceneElement;

    void orderChanged(const zeb::main::Event* event);
    void nameChanged(const zeb::main::Event* event);

    /// With all that is shown below it.
    Item* createItem(Element* element);
    /// False for an element that is not to be shown.
    bool addElement(Element* element);
    Item* findItem(const Element* element) const;
    /// Null for no item, and for one whose element is gone.
    static zeb::util::ZPointer<Element> elementOf(const QTreeWidgetItem* item);

    /// What is selected, but for what goes along with its group, or cannot go there because the target is in it. Null
    /// stands for any target.
    QList<QTreeWidgetItem*> getItemsToDrop(const QTreeWidgetItem* target) const;
    bool canDrop(const QTreeWidgetItem* target) const;

    void requestRebuild();
    void refresh();
    void rebuild();
    void showSelection();

    void selectElements();
    void rename(const zeb::util::ZPointer<Element>& element, const QString& name);

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    /// By the serial numbers of their elements. Items enter and leave it themselves.
    std::unordered_map<std::uint64_t, Item*> m_Items;
    std::unique_ptr<SceneObserver> mp_SceneObserver;
    QMenu* mp_ContextMenu;
    std::unique_ptr<zeb::main::ContextMenuUpdater> mp_MenuUpdater;
    Refresher m_Refresher;
    std::atomic<bool> m_IsOutdated{false};
    std::atomic<bool> m_ExpandsAll{false};
};

} // namespace zeb::gui
