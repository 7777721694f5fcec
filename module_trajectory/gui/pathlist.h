#pragma once

#include "module_scene/gui/refresher.h"

#include <QListWidget>

namespace zeb::gui::trajectory {

/// The points or triangles of the scene's path in their order, which the user changes by dragging. The selected
/// row is the focused element.
class PathList : public QListWidget
{
    Q_OBJECT
public:
    /// The context menu offers the entries of these commands.
    PathList(const QString& pathType, const QString& childType, const QStringList& menuCommands);

protected:
    void changeEvent(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    class ListItem;

    zeb::util::ZPointer<zeb::scene::SceneElement> getElement(const QListWidgetItem* row) const;
    void updateList();
    void showFocus();
    void focusSelected();
    void reordered();

    const QString m_PathType;
    const QString m_ChildType;
    const QStringList m_MenuCommands;
    Refresher m_Refresher;
};

} // namespace zeb::gui::trajectory
