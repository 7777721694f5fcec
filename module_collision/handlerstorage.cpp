/*
 * Brings the contacts into a project archive and back. A project event and a direct save() or
 * load() meet in the same answering method, for which the direct calls build an event of their
 * own. Loading first has a command collect everything in a StoredContacts and only then, with the
 * scene locked, moves it into the groups of the models. load() also clears the old steps before
 * and shows a step afterwards, which the listener does not.
 */
#include "kernel/main/running/eventanswer.h"
#include "module_collision/collisionsettings.h"
#include "module_collision/commands/load.h"
#include "module_collision/commands/save.h"
#include "module_collision/detection/detectionrequest.h"
#include "module_collision/handler.h"
#include "module_collision/scenetracker.h"
#include "module_project/projectevents.h"
#include "module_scene/tree/scenelocker.h"

using zeb::io::ZTarFile;
using zeb::main::Event;
using zeb::scene::_GlobalScene;
using zeb::scene::SceneLocker;

namespace zeb::collision {

namespace {

ZTarFile* archiveOf(const Event* event)
{
    return static_cast<ZTarFile*>(event->getData());
}

void fill(CollisionGroups& groups, StoredContacts::Model& stored)
{
    groups.reset();
    // The steps go in first, since overlay colours and poses are set by step number. They are
    // moved, so the stored entry is spent afterwards.
    for (GroupList& step : stored.entry.steps)
        groups.addCollisionGroupsAndIncTimeT(std::move(step));
    for (std::size_t t = 0; t < stored.overlayColors.size(); ++t)
        groups.setOverlayColorTimeT(t, stored.overlayColors[t]);
    for (std::size_t t = 0; t < stored.poses.size(); ++t)
        groups.setPoseTimeT(t, stored.poses[t]);
    groups.setGroupNameCounter(stored.entry.freeID);
    if (stored.entry.needsSorting)
        groups.sort();
}

} // namespace

void Handler::projectSave(const Event* event)
{
    answerSaving(event);
}

bool Handler::save(ZTarFile* archive)
{
    const Event saving(events::PROJECT_SAVING, archive, nullptr, true);
    return answerSaving(&saving);
}

bool Handler::answerSaving(const Event* event)
{
    waitForDetections();
    return answerEvent(event, new commands::collision::Save(archiveOf(event), *this));
}

void Handler::projectLoading(const Event* event)
{
    answerLoading(event);
}

bool Handler::load(ZTarFile* archive, const zeb::history::NewNames& names)
{
    waitForDetections();
    deleteAllTimesteps();
    const ElementHandle root = _GlobalScene()->getRootNode();
    // The root travels as the sender, because answerLoading() takes the element from there.
    const Event loading(events::PROJECT_LOADING, archive, root.get(), true);
    const bool isComplete = answerLoading(&loading, names);
    showCurrentStep();
    return isComplete;
}

bool Handler::answerLoading(const Event* event, const zeb::history::NewNames& names)
{
    StoredContacts stored;
    // These values stay in force wherever the command sets no others.
    stored.display.gradient = getGradient();
    stored.display.collisionDistance = settings::Distance.read();
    auto* const root = static_cast<zeb::scene::SceneElement*>(event->getSender());
    const bool isComplete = answerEvent(event, new commands::collision::Load(archiveOf(event), root, stored, names));

    // Taken before getGuiDeleteLock(), as the order of locks demands, and held to the end, so that
    // the models found here still exist when their groups are filled.
    const SceneLocker sceneLock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
    // Another command may have removed a model while the entries were read.
    stored.models.remove_if([](const auto& one) { return !_GlobalScene()->isExisting(one.model.get()); });
    for (const StoredContacts::Model& one : stored.models)
        if (one.entry.visible)
            SceneTracker::setContactsVisible(*one.model, *one.entry.visible);
    setDisplayValues(stored.display);
    setCurrentTimeStep(stored.currentStep);
    // Marks the project's values as followed already; otherwise the next call of
    // followCollisionDistance() would take them for a change and replace the distance of the
    // restored contacts.
    m_SeenDistance = settings::Distance.read();
    m_SeenReach = getModelCollisionDistance();

    const std::unique_lock lock(getGuiDeleteLock());
    for (StoredContacts::Model& one : stored.models)
        fill(*addModel(one.model.get()), one);
    fillUpSteps();
    for (const auto& [model, groups] : getCollisionGroups())
        for (const quint32 t : stored.outdatedSteps)
            groups->outdate(t);
    // A stored reach is compared in units of the models. An entry without one can only be judged
    // by its collision distance.
    if (stored.reach ? *stored.reach != m_SeenReach : stored.display.collisionDistance != m_SeenDistance)
        outdateAllSteps();
    setComments(std::move(stored.comments));
    return isComplete;
}

} // namespace zeb::collision
