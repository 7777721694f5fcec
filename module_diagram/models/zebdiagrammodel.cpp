/*
 * Measures the contact groups of a mesh model as diagram values and keeps these in step with the
 * scene. Event handlers only set flags and request a deferred update. catchUpAll() then compares
 * each follower's stored state with a fresh one, drops values that no longer hold, and emits at
 * most one signal for a model. Reading a value, colour or text locks the step for that time. The
 * list of followers is changed without a lock in follow() and in the destructor, so both belong on
 * the application thread.
 */
#include "module_diagram/models/zebdiagrammodel.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/deferredupdate.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/overseer.h"
#include "module_collision/collisionevents.h"
#include "module_collision/handler.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/models/groupmodels.h"
#include "module_fittingtools/scenefittingplane.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"

#include <QPointer>
#include <QThread>

using namespace zeb::collision;
using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::scene::fittingtools::SceneFittingPlane;
using zeb::util::MeasureSystem;

namespace zeb::diagram::model {

namespace {

/// The models that follow the scene; application thread.
std::vector<ZebDiagramModel*> g_Followers;

bool isStereoPlot(int option)
{
    return option == ZebDiagramModel::STEREOPLOT || option == ZebDiagramModel::STEREOPLOT_FITTING_PLANES;
}

} // namespace

/// Observes an element without keeping it alive.
class ZebDiagramModel::Watch : public zeb::util::ZObserver
{
public:
    Watch(ZebDiagramModel& model, SceneElement& element)
        : m_Model(model)
        , m_Element(element.getWeakHandle())
    {
        element.attachObserver(this);
    }
    ~Watch() override
    {
        // The weak handle gives nothing once the element is gone, and then there is nothing to
        // detach from.
        if (const auto element = m_Element.lock())
            element->detachObserver(this);
    }

    void update(void* data, void*) override
    {
        // The kind of change arrives as a number in the pointer itself, which must not be
        // dereferenced.
        if (reinterpret_cast<std::intptr_t>(data) == SceneElement::CHANGED_PROPERTY)
            m_Model.anglesMayHaveChanged(nullptr);
    }

private:
    ZebDiagramModel& m_Model;
    SceneElement::WeakHandle m_Element;
};

ZebDiagramModel::ZebDiagramModel(const CollisionGroupsPtr& groups, int selectOption)
    : m_Source(groups)
    , m_SelectOption(selectOption)
{
    // A model without groups, or made on another thread, gets no deferred update. From here on a
    // null mp_Update marks it as one that does not follow.
    if (groups && QThread::currentThread() == Overseer::getApplicationThread())
        follow();
    // Read after follow() has registered the handlers: a change before this line is part of the
    // state, and a later one requests a catch-up. The other way round, a change between the two
    // would go unnoticed.
    m_State = readState();
}

ZebDiagramModel::~ZebDiagramModel()
{
    // The sources of calls go first, as the handlers use mp_Update and each watch refers to this
    // model.
    EventManager::unregisterAllEventFunctionsOf(this);
    m_Watches.clear();
    // Only followers are in the list. For another model find() would give end(), which must not be
    // erased.
    if (mp_Update)
        g_Followers.erase(std::find(g_Followers.begin(), g_Followers.end(), this));
}

ZebDiagramModel::FittingPlanes ZebDiagramModel::getFittingPlanes() const
{
    FittingPlanes planes;
    if (const CollisionGroupsPtr groups = getCollisionGroups())
        for (const auto& element : groups->getSceneElement()->findAllChildsOfType(SceneFittingPlane::TypeName, true))
            planes.emplace_back(static_cast<SceneFittingPlane*>(element.get()));
    return planes;
}

void ZebDiagramModel::setSelectOption(int option)
{
    m_SelectOption = option;
    // What was read so far belongs to the old option, and so does the scale rate. The new option
    // is already set, so values read from now on are of the new measure.
    forgetValues();
    resetScaleRate();
}

void ZebDiagramModel::useGroupColors()
{
    // getQuotient() goes by this flag: here each group gets a quotient of its own.
    m_ShowsSums = false;
    setModelColor(new GroupColorModel(getCollisionGroups()));
    setModelInfoText(new ZebGroupModelInfoText(getCollisionGroups()));
}

void ZebDiagramModel::useSingleColor(const QColor& color)
{
    m_ShowsSums = true;
    setModelColor(new SingleModelColor(color));
    if (const CollisionGroupsPtr groups = getCollisionGroups())
        setModelInfoText(new ZebSingleInfoText(groups->getSceneElement()));
}

int ZebDiagramModel::getStepCount() const
{
    // The source is asked at once, while m_State waits for the next catchUp(). So the count falls
    // to 0 as soon as the groups are gone, but new steps show only after the catch-up.
    return getCollisionGroups() ? m_State.steps : 0;
}

/// The lock keeps the group from going between the question whether it is there and the answer.
QBrush ZebDiagramModel::getColor(int step, int subStep) const
{
    const LockedStep locked(getCollisionGroups(), step);
    return DiagramModel::getColor(m_SelectOption == STEREOPLOT_FITTING_PLANES ? 0 : step, subStep);
}

QString ZebDiagramModel::getText(int step, int subStep) const
{
    const LockedStep locked(getCollisionGroups(), step);
    return DiagramModel::getText(m_SelectOption == STEREOPLOT_FITTING_PLANES ? 0 : step, subStep);
}

int ZebDiagramModel::getInternalValueCountForStep(int step) const
{
    if (m_SelectOption != STEREOPLOT_FITTING_PLANES)
        return LockedStep(getCollisionGroups(), step).getCount();
    const FittingPlanes planes = getFittingPlanes();
    return int(std::count_if(planes.begin(), planes.end(), [](const auto& plane) { return plane->isVisible(); }));
}

float ZebDiagramModel::getInternalValue(int step, int subStep) const
{
    const LockedStep locked(getCollisionGroups(), step);
    // One copy serves the whole call, so that a change of the atomic option on another thread
    // cannot mix two measures.
    const int option = m_SelectOption;
    // This comes before the range check, as the sub-step does not matter here: in a step of 7
    // groups, sub-steps 0 and 3 both give 7.
    if (option == HIERARCHY || isStereoPlot(option))
        return locked.getCount();
    if (subStep < 0 || subStep >= locked.getCount())
        return 0;

    const CollisionGroup& group = *locked.getGroups()[subStep];
    const MeasureSystem& units = *MeasureSystem::getInstance();
    switch (option) {
    case AREA:
        // An area takes the factor twice and a length once. With a factor of 2, an area of 3 is
        // passed on as 12, and a perimeter of 3 as 6.
        return units.measureArea(group.getArea() * (m_State.measuring * m_State.measuring));
    case FACES:
        return group.getNumberOfFaces();
    case PERIMETER:
        return units.measure(group.getPerimeter() * m_State.measuring);
    case PERIMETER_AREA_QUOTIENT:
        return getQuotient(locked.getGroups(), subStep);
    }
    warn("Unknown selectoption");
    return 0;
}

/// Quotients don't add up. Where the sums of steps are shown, the first sub-step stands for all regions together.
float ZebDiagramModel::getQuotient(const GroupList& groups, int subStep) const
{
    // The other sub-steps give 0, so that adding up the step yields the common quotient once. For
    // perimeters 4 and 6 with areas 1 and 4, and all factors 1, sub-step 0 gives 10 / 5 = 2, where
    // the single quotients would add up to 5.5.
    if (m_ShowsSums && subStep > 0)
        return 0;
    const auto first = groups.begin() + subStep;
    double area = 0, perimeter = 0;
    for (auto group = first; group != (m_ShowsSums ? groups.end() : first + 1); ++group) {
        area += (*group)->getArea();
        perimeter += (*group)->getPerimeter();
    }
    const MeasureSystem& units = *MeasureSystem::getInstance();
    area = units.measureArea(area * (m_State.measuring * m_State.measuring));
    // Groups may have lost all their faces.
    return area > 0 ? units.measure(perimeter * m_State.measuring) / area : 0;
}

bool ZebDiagramModel::saveSource(QXmlStreamWriter* writer) const
{
    const CollisionGroupsPtr groups = getCollisionGroups();
    writer->writeStartElement("zebdiagrammodel");
    writer->writeAttribute("modelname", groups ? groups->getSceneElement()->getName() : QString());
    writer->writeAttribute("option", QString::number(m_SelectOption));
    const bool areColorsSaved = !getModelColor() || getModelColor()->save(writer);
    writer->writeEndElement();
    // A model whose groups are gone still writes a complete element, with an empty name, but
    // reports failure. Having no colour model does not count as one.
    return groups && areColorsSaved;
}

// Following the scene

void ZebDiagramModel::follow()
{
    // Each follower has its own update, but all of them lead to the same function. When one has
    // run, the next finds the flags cleared and the states equal, and emits nothing unless
    // something has changed since.
    mp_Update = std::make_unique<zeb::gui::DeferredUpdate>(&ZebDiagramModel::catchUpAll);
    g_Followers.push_back(this);

    using namespace zeb::events;
    // These events only ask for a catch-up. Whether a signal follows is decided there, by
    // comparing the states.
    for (const unsigned long event :
         {COLLISION_TIMET_CHANGED, COLLISIONGROUPS_CHANGED, ALLTIMESTEPS_DELETED, COLLISIONGROUPS_REMOVED,
          COLLISIONGROUP_DELETED, COLLISIONGROUP_RENAMED, COLLISIONGROUP_NORMAL_CHANGED, COLLISION_APPEARANCE_CHANGED,
          UNLOCK_COLLISIONTOOLS, SCENE_MEASURING_CHANGED})
        listen(this, event, &ZebDiagramModel::stateMayHaveChanged);
    for (const unsigned long event : {SETTINGS_CHANGED, SCENE_REFERENCEPLANE_TRANSFORMED,
                                      SCENE_ELEMENT_TRANSFORM_FINISHED, SCENE_ELEMENT_ADDED, SCENE_ELEMENTS_REPARENTED})
        listen(this, event, &ZebDiagramModel::anglesMayHaveChanged);
    listen(this, TIMESTEP_DELETED, &ZebDiagramModel::stepDeleted);
    listen(this, COLLISIONGROUPS_DATA_CHANGED, &ZebDiagramModel::groupsEdited);
    listen(this, SCENE_ELEMENT_RENAMED, &ZebDiagramModel::elementRenamed);
    listen(this, SCENE_ELEMENT_REMOVED, &ZebDiagramModel::elementRemoved);
}

void ZebDiagramModel::triggerDataChanged()
{
    if (!mp_Update)
        return;
    // Set before the request, so that the catch-up which it brings about finds the flag.
    m_IsChanged = true;
    mp_Update->request();
}

void ZebDiagramModel::watchElementChange(SceneElement* element)
{
    // One watch for each serial number: a repeated call for the same element does not attach a
    // second observer.
    if (mp_Update && !m_Watches.count(element->getSerialNumber()))
        m_Watches[element->getSerialNumber()] = std::make_unique<Watch>(*this, *element);
}

void ZebDiagramModel::watchElementRemoval(const SceneElement* element)
{
    // Only the number is kept, so no pointer to an element that may be gone is left behind.
    m_NeededElement = element->getSerialNumber();
}

void ZebDiagramModel::stateMayHaveChanged(const Event*)
{
    mp_Update->request();
}

void ZebDiagramModel::stepDeleted(const Event* event)
{
    // The event carries an unsigned int and must be read as one. Where unsigned long is wider,
    // reading that type would take in bytes that do not belong to the number.
    const unsigned long step = *static_cast<const unsigned int*>(event->getData());
    m_DeletedSteps.with([step](auto& steps) { steps.push_back(step); });
    // The steps may have been counted already.
    triggerDataChanged();
}

void ZebDiagramModel::anglesMayHaveChanged(const Event*)
{
    // Only stereo plots depend on angles. The other options still catch up, but emit a signal only
    // if their state differs.
    if (isStereoPlot(m_SelectOption))
        m_IsChanged = true;
    mp_Update->request();
}

void ZebDiagramModel::groupsEdited(const Event*)
{
    triggerDataChanged();
}

/// A stereo plot also shows the names of fitting planes.
void ZebDiagramModel::elementRenamed(const Event* event)
{
    const CollisionGroupsPtr groups = getCollisionGroups();
    if (isStereoPlot(m_SelectOption) ||
        (groups && event->getSender() == static_cast<SceneElement*>(groups->getSceneElement())))
        triggerDataChanged();
}

void ZebDiagramModel::elementRemoved(const Event* event)
{
    // The flag has to be set before anglesMayHaveChanged() requests the update. The removal of any
    // other element merely counts as a change of angles.
    if (m_SelectOption == STEREOPLOT_FITTING_PLANES &&
        static_cast<const SceneElement*>(event->getData())->getSerialNumber() == m_NeededElement)
        m_IsNeededElementRemoved = true;
    anglesMayHaveChanged(event);
}

ZebDiagramModel::State ZebDiagramModel::readState() const
{
    const CollisionGroupsPtr groups = getCollisionGroups();
    if (!groups)
        return {};
    const double measuring = _GlobalScene()->getMeasuring();
    const double unit = MeasureSystem::getInstance()->measure(1);
    // The step count and the revision are read under one lock, because catchUp() weighs the growth
    // of one against that of the other.
    const std::shared_lock reading(groups->getLock());
    return {true, int(groups->getCollisionTimes()), groups->getRevision(), measuring, unit};
}

/// All in one go, so that the sub-models of a proxy always agree on their steps, also when a listener looks.
void ZebDiagramModel::catchUpAll()
{
    // Signals are emitted after the walk through the followers, so a listener may make or delete
    // models without disturbing it. A model that a listener deletes turns its QPointer null and is
    // passed over.
    std::vector<std::pair<QPointer<ZebDiagramModel>, Signal>> pending;
    {
        // Held until every follower has read its state, and let go before the first signal, so
        // listeners do not run under it.
        const auto held = Handler::getInstance()->holdSteps();
        for (ZebDiagramModel* model : g_Followers)
            if (const Signal signal = model->catchUp())
                pending.emplace_back(model, signal);
    }
    for (const auto& [model, signal] : pending)
        if (model)
            (model->*signal)();
}

/// Returns the signal that tells of the change; null when there was none.
ZebDiagramModel::Signal ZebDiagramModel::catchUp()
{
    // The flags are taken and cleared before the state is read. A change that arrives later sets
    // them again and is dealt with by the update it requests.
    const bool isChanged = m_IsChanged.exchange(false);
    const bool isNeededElementRemoved = m_IsNeededElementRemoved.exchange(false);
    const State before = std::exchange(m_State, readState());
    // A model that had no source at the last catch-up stays silent, so the loss of its groups is
    // told only once.
    if (!before.hasSource)
        return nullptr;

    // Each new step raises the revision, so if that is all, what was read of the older ones still holds.
    const int added = m_State.steps - before.steps;
    // From 10 steps at revision 40 to 12 steps at revision 42, two were added and the values stay.
    // At revision 43 something else has changed as well, and they are forgotten. If a step is
    // gone, added is negative and they are forgotten in any case.
    const bool areValuesKept = m_State.hasSource && added >= 0 && m_State.revision == before.revision + added &&
                               m_State.measuring == before.measuring && m_State.unit == before.unit;
    if (!areValuesKept)
        forgetValues();

    if (!m_State.hasSource || isNeededElementRemoved)
        return &DiagramModel::dataSourceRemoved;
    // There is one signal at most, and the weightier news wins: a lost source before a new number
    // of steps, and that before changed data. A pending change is thus covered by dataAdded() or
    // dataDeleted().
    if (added != 0)
        return added > 0 ? &DiagramModel::dataAdded : &DiagramModel::dataDeleted;
    return isChanged || !areValuesKept ? &DiagramModel::dataChanged : nullptr;
}

// Null groups keep the base class from following the scene, so the count of steps stays 0 and
// triggerDataChanged() does nothing.
ZebTemplateStub::ZebTemplateStub(int selectOption, bool single)
    : ZebDiagramModel(nullptr, selectOption)
    , m_IsSingle(single)
{
    setUseScalling(true, LARGEST_VALUE, DefaultNormMax);
}

bool ZebTemplateStub::saveSource(QXmlStreamWriter* writer) const
{
    writer->writeEmptyElement("zebtemplatestub");
    writer->writeAttribute("option", QString::number(getSelectOption()));
    writer->writeAttribute("single", QString::number(m_IsSingle));
    return true;
}

} // namespace zeb::diagram::model
