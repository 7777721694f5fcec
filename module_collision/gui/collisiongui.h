#pragma once

#include "kernel/gui/deferredupdate.h"
#include "kernel/main/event/event.h"
#include "kernel/util/guarded.h"

#include <QObject>
#include <QPointer>

#include <boost/function.hpp>

#include <atomic>
#include <list>
#include <memory>

class QMdiSubWindow;

namespace zeb::scene {
class SceneElement;
}

namespace zeb::collision {
class CollisionGroup;
class CollisionGroups;
class Handler;
} // namespace zeb::collision

namespace zeb::gui::collision {

class CollisionWindow;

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
        /// Shown over the title.
        QString toolTip = {};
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

    /// Rebuilds the table: models came or went, or the texts of additional columns have changed. Does not wait, so it
    /// may be called under the scene's lock.
    void fillTable();

    /// Refused with a warning once the window is built.
    void registerAdditionalTableColumn(AdditionalTableColumn column);
    std::list<AdditionalTableColumn> getAdditionalTableColumns() const;

private:
    void build();
    /// Runs the function on the application thread and waits, unless the window has not been built.
    void whenBuilt(const std::function<void()>& function);
    /// Does not wait, and keeps its place among the calls that do. For a window that has been built.
    void post(const std::function<void()>& function);
    void setValue(unsigned long t);
    void setValueInternal(unsigned long t);
    void follow(unsigned long t);

    void timeTChanged(const zeb::main::Event* event);
    void timeStepsDeleted(const zeb::main::Event* event);
    void modelsChanged(const zeb::main::Event* event);
    void lockCollisionTools(const zeb::main::Event* event);

    zeb::collision::Handler& m_Handler;
    zeb::util::Guarded<std::list<AdditionalTableColumn>> m_Columns;
    /// Null until it is built.
    std::atomic<CollisionWindow*> mp_Window{nullptr};
    /// Holds the window, and goes with this object.
    QPointer<QMdiSubWindow> mp_Frame;
    /// Goes to the handler's current step.
    std::unique_ptr<DeferredUpdate> mp_CatchUp;
    unsigned long m_Step = 0;
    /// Of the last choice of a step.
    quint64 m_MacroLine = 0;
};

} // namespace zeb::gui::collision
