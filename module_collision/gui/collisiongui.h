#pragma once

#include <QObject>

#include <boost/function.hpp>

#include <list>

namespace zeb::scene {
class SceneElement;
}

namespace zeb::collision {
class CollisionGroup;
class CollisionGroups;
class Handler;
} // namespace zeb::collision

namespace zeb::gui::collision {

/// The window "Collision groups": the groups of one time step, their edits, and how contacts are drawn.
///
/// Any thread may make it and call it; it belongs to the application thread, and is destroyed there.
/// Operations that are said to wait hand their work to that thread, so call them with no lock held.
class CollisionGui : public QObject
{
public:
    struct AdditionalTableColumn
    {
        QString title;
        /// Called with the groups locked for reading, by the export on any thread.
        boost::function<QString(const zeb::scene::SceneElement*, zeb::collision::CollisionGroups*,
                                zeb::collision::CollisionGroup*)>
            function;
    };

    /// Builds no widget, and does not call the handler yet.
    explicit CollisionGui(zeb::collision::Handler& handler);
    ~CollisionGui() override;

    /// Builds the window the first time. Waits.
    void show();
    /// Whether the window has been built.
    bool isInitialized() const;

    /// Nothing for a step that does not exist. Waits.
    void showTimestep(unsigned long t);
    /// Goes to the first step that has the group and selects its row; false when no row shows it. Waits.
    bool showCollisionGroup(const zeb::collision::CollisionGroup* group);
    bool showCollisionGroup(const zeb::collision::CollisionGroup* group, int t);

    /// Steps were added or removed; a window that showed the newest step follows to the new one. Waits.
    void timeCountChanged();
    /// Models came or went. Does not wait, so it may be called under the scene's lock.
    void numberOfElementsChanged();
    /// A project was loaded. Waits.
    void reinitialize();
    /// Rebuilds the table, for additional columns whose texts have changed. Does not wait.
    void fillTable();

    /// Refused with a warning once the window is built.
    void registerAdditionalTableColumn(AdditionalTableColumn column);
    std::list<AdditionalTableColumn> getAdditionalTableColumns() const;

private:
    std::list<AdditionalTableColumn> m_Columns;
};

} // namespace zeb::gui::collision
