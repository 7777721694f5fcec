#pragma once

#include "kernel/main/event/event.h"
#include "module_collision/state/contactappearance.h"
#include "module_collision/state/contactstore.h"
#include "module_collision/state/detectionswitches.h"
#include "module_collision/state/watchedelements.h"
#include "module_history/savepoint.h"

namespace zeb::gui::collision {
class CollisionGui;
}
namespace zeb::io {
class ZTarFile;
}

namespace zeb::collision {

class CollisionHistory;
class DetectionTrigger;
class SceneTracker;

/// The contacts of the global scene, as commands, windows and other modules reach them. Its bases hold the
/// state, one purpose each; the class itself adds what has to be told to others.
///
/// Any thread. The operations declared here may wait for the application thread, so they are called with no
/// lock held. Locks are taken in this order: the scene's, getGuiDeleteLock(), those of the CollisionGroups.
class Handler : public ContactStore, public ContactAppearance, public DetectionSwitches, public WatchedElements
{
public:
    /// For exportTimesteps().
    enum StepSelector { AllTimeSteps = -1, CurrentTimeStep = -2 };

    /// Made when the module starts.
    static Handler* getInstance();
    ~Handler();
    Handler(const Handler&) = delete;
    Handler& operator=(const Handler&) = delete;

    /// Returns when the detections that moves have started are closed. Comes before all that reads or changes the
    /// steps for the user, so that a script gives what the hand gives. Not for listeners of a run's events.
    void waitForDetections();

    /// Tells the views that the number of steps has changed. A new one comes into view, unless the user has chosen an
    /// older one.
    void syncTimeT();
    /// After models were placed in other ways than by hand, as by undo: the step in which they now stand comes into
    /// view, if there is one. Otherwise the present one stays there.
    void followModels();
    /// In all models; later comments move down. Fires TIMESTEP_DELETED, or warns that there is no such step. The step
    /// in view stays there with its new number; in place of that one itself the next is chosen, or else the last.
    void deleteTimestep(unsigned long t);
    /// For a calculation that gives up its last steps: keeps the first so many, and tells the views as syncTimeT()
    /// does.
    void cutTimesteps(unsigned long count);
    /// With their comments. Fires ALLTIMESTEPS_DELETED.
    void deleteAllTimesteps();

    /// Made when first asked for; it belongs to the application thread.
    zeb::gui::collision::CollisionGui* getCollisionGui();
    bool isCollisionGuiAvailable() const { return mp_Gui != nullptr; }
    /// Opens the window and selects the group. False when it is not there, or while the tools are locked.
    bool showCollisionGroupInTimeT(const CollisionGroup* group, int t);

    /// Writes a table of the groups of a step, or of a StepSelector: of all models, or of the named model or unit.
    /// False, with a warning, when the file could not be written; the old one then stays. A name that no
    /// element has gives a warning and the header alone.
    bool exportTimesteps(int step, bool rfcCompliant, const QString& fileName, const QString& modelName);

    /// Write and read the entries that a project file has for contacts. False when that failed in part.
    bool save(zeb::io::ZTarFile* archive);
    /// Elements may have got new names since.
    bool load(zeb::io::ZTarFile* archive, const zeb::history::NewNames& names = {});

private:
    friend class CollisionHistory;
    friend class DetectionTrigger;
    friend class SceneTracker;

    Handler();

    /// Drops the distances of all groups when the project has got a collision distance for which they were not found.
    void followCollisionDistance();
    /// After all steps have been replaced.
    void showCurrentStep();
    /// Older files do not tell where the models stood: they then stand in the step in view.
    void completeStepInView();
    void showStepOfModels();
    void announceStep(unsigned long t);
    /// After a model has come or gone. Fires nothing, since the scene may be locked.
    void forgetDroppedSteps();
    bool answerSaving(const zeb::main::Event* event);
    bool answerLoading(const zeb::main::Event* event, const zeb::history::NewNames& names = {});

    void projectSave(const zeb::main::Event* event);
    void projectLoading(const zeb::main::Event* event);
    void settingsChanged(const zeb::main::Event* event);
    void measuringChanged(const zeb::main::Event* event);
    void rescaleData(const zeb::main::Event* event);
    void collisionActivationChanged(const zeb::main::Event* event);
    void currentCollisionTimeChanged(const zeb::main::Event* event);
    void openCollisionGUI(const zeb::main::Event* event);
    void showCollisionGroup(const zeb::main::Event* event);

    static Handler* mp_This;
    /// The project's collision distance as it was followed last. That of restored contacts may differ, and they keep
    /// their distances until the project's is changed.
    std::atomic<double> m_SeenDistance{-1};
    /// The same in the units of the models, on which the contacts depend.
    std::atomic<double> m_SeenReach{-1};
    /// How many steps there were when the views were told last.
    std::atomic<unsigned long> m_ToldSteps{0};
    /// Whether the step in view was chosen. Who has chosen an older one stays there while others are found.
    std::atomic<bool> m_IsStepChosen{false};
    std::atomic<zeb::gui::collision::CollisionGui*> mp_Gui{nullptr};
    std::once_flag m_GuiMade;
    std::unique_ptr<DetectionTrigger> mp_Trigger;
    std::unique_ptr<SceneTracker> mp_Tracker;
    std::unique_ptr<CollisionHistory> mp_History;
};

} // namespace zeb::collision
