/*
 * Holds models together as one element that moves them along, fits its box around them and keeps
 * values of proper motion for each. Direct children come and go through addChild() and
 * removeChild(), deeper ones through events; both ways lead to join() and leave(), which tend the
 * records and observers, and on to membersChanged(), which announces the new map and refits the
 * box. One model, the propagation source, can pass its looks on to the others. Between
 * transformStart() and transformFinished() the group does not refit when a member finishes moving.
 */
#include "module_trajectory/elements/scenetrajectorygroup.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/event/zobserver.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/gui/scenetrajectorygroupgui.h"
#include "module_trajectory/io/xmltools.h"
#include "module_trajectory/trajectoryevents.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::collision::ElementHandle;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::math::Box4;

namespace zeb::scene::trajectory {

namespace {

using Matrix = SceneElement::Matrix;

bool isModel(const SceneElement& element)
{
    return element.getTypeName() == SceneVCGModel::TypeName;
}

Matrix translationTo(const SceneElement::Vector& position)
{
    return Matrix::createTranslation(position[0], position[1], position[2]);
}

bool isGroup(const SceneElement& element)
{
    return element.getTypeName() == SceneTrajectoryGroup::TypeName;
}

/// Elements that hang below a parent node, and below those in it that the function lets pass, each before its own
/// children.
template <class Condition>
void appendBelow(const SceneElement& parent, const Condition& mayPass, SceneElement::List& out)
{
    for (const auto& child : parent.getChilds()) {
        out.push_back(child);
        if (child->isAParentNode() && mayPass(*child))
            appendBelow(*child, mayPass, out);
    }
}

/// Lights and clipping planes hand on to their group what hangs below them; a group keeps its own.
void appendMembers(const SceneElement& parent, SceneElement::List& out)
{
    appendBelow(
        parent, [](const SceneElement& child) { return !isGroup(child); }, out);
}

/// The models that come and go with this child.
SceneElement::List getModelsOf(const SceneElement& child)
{
    // The child itself comes first, as it may be a model. A light with two models below it gives
    // those two, whereas a nested group gives none, since it keeps its own.
    SceneElement::List elements{const_cast<SceneElement*>(&child)};
    if (child.isAParentNode() && !isGroup(child))
        appendMembers(child, elements);
    elements.remove_if([](const auto& element) { return !isModel(*element); });
    return elements;
}

double readLength(const QXmlStreamReader& reader, const char* attribute)
{
    return xml::toNumber(reader.attributes().value(attribute));
}

/// With the 16 digits that a project keeps.
Matrix asStored(Matrix matrix)
{
    // A double can need 17 digits to come back unchanged, so the last bits may differ after
    // loading. Rounding here lets the saved transform be worked out from the same numbers that
    // loading will see.
    for (unsigned i = 0; i < 16; ++i)
        matrix[i] = QString::number(matrix[i], 'g', 16).toDouble();
    return matrix;
}

/// The transform that loading gives a group around these elements.
Matrix getTransformAfterLoading(const SceneElement::List& boxed)
{
    std::vector<Box4> boxes;
    for (const auto& element : boxed) {
        // Each matrix is rounded by itself before they are multiplied; rounding the product could
        // give other last digits.
        const Matrix place = asStored(element->getTransformMatrix()) * asStored(element->getOrigin());
        if (const Box4 box = element->getBoundingBox(true).transformed(place); !box.isEmpty())
            boxes.push_back(box);
    }
    return translationTo(getUnion(boxes).getCenter());
}

} // namespace

// Watches the models of a group and has the looks passed on when the source reports a changed
// property. It is attached to every model that joins, so another model can become the source
// without attaching anything. Notices from the others are dropped, which also keeps
// propagateSettingsFromSource() from setting itself off again through the models it writes to.
class SceneTrajectoryGroup::PropagationObserver : public zeb::util::ZObserver
{
public:
    explicit PropagationObserver(SceneTrajectoryGroup& group)
        : m_Group(group)
    {
    }

    void update(void* data, void* observed) override
    {
        // The data is no address here but the cause of the change, carried as a number in the
        // pointer.
        if (reinterpret_cast<std::intptr_t>(data) == CHANGED_PROPERTY &&
            observed == m_Group.getPropagationSource().get())
            m_Group.propagateSettingsFromSource();
    }

private:
    SceneTrajectoryGroup& m_Group;
};

const QString SceneTrajectoryGroup::TypeName = "Trajectorygroup";
// TypeName has to be defined above both registrations, which read it while statics are being
// initialised in the order of the file.
const bool SceneTrajectoryGroup::m_Registered =
    SceneElementFactory::getInstance()->registerElement(TypeName, &SceneTrajectoryGroup::createElement);
const bool SceneTrajectoryGroup::m_RegisteredType =
    zeb::collision::CollisionTypes::getInstance()->registerAdditionalTypesForCollision(TypeName);

SceneTrajectoryGroup::SceneTrajectoryGroup()
    : SceneElement(QCoreApplication::translate("SceneTrajectoryGroup", "TrajectoryGroup"))
    , mp_PropagationObserver(new PropagationObserver(*this))
{
    m_HasBoundingBox = true;
    m_HasCustomGUI = true;
    m_AParentNode = true;
    m_Serializable = true;
    m_Reparentable = false;
    zeb::main::listen(this, events::SCENE_ELEMENT_TRANSFORM_FINISHED, &SceneTrajectoryGroup::elementTransformFinished);
    // These two events serve the elements deeper down; direct children are dealt with in
    // addChild() and removeChild().
    zeb::main::listen(this, events::SCENE_ELEMENT_CHILD_ADDED, &SceneTrajectoryGroup::childAddedBelow);
    zeb::main::listen(this, events::SCENE_ELEMENT_CHILD_REMOVED, &SceneTrajectoryGroup::childRemovedBelow);
    zeb::main::listen(this, events::SCENE_GLOBALSCALING_CHANGED, &SceneTrajectoryGroup::scalingChanged);
    zeb::main::listen(this, events::RESCALE_DATA, &SceneTrajectoryGroup::scalingChanged);
}

SceneTrajectoryGroup::~SceneTrajectoryGroup()
{
    announceDeletion();
    // The handlers go first, so that no event reaches a group that is being taken apart. The
    // models may outlive the group and would otherwise go on informing an observer that no longer
    // exists.
    EventManager::unregisterAllEventFunctionsOf(this);
    for (const auto& model : getModels())
        model->detachObserver(mp_PropagationObserver.get());
}

SceneElement* SceneTrajectoryGroup::createElement()
{
    return new SceneTrajectoryGroup;
}

QWidget* SceneTrajectoryGroup::createCustomGUI()
{
    return (new zeb::gui::trajectory::SceneTrajectoryGroupGUI(this))->getDockWidget();
}

QString SceneTrajectoryGroup::getCustomTitle()
{
    return QCoreApplication::translate("SceneTrajectoryGroup", "%1 [Trajectory Group]").arg(getName());
}

void SceneTrajectoryGroup::addChild(SceneElement* child, bool setParent)
{
    SceneElement::addChild(child, setParent);
    // The child joins only if the base class has really taken it in.
    if (hasAsChild(child, false))
        join(*child);
}

void SceneTrajectoryGroup::removeChild(SceneElement* child)
{
    // The two may be held by nothing but each other.
    const ElementHandle self = getWeakHandle().lock();
    const ElementHandle member = child;
    SceneElement::removeChild(child);
    // This comes after the removal, so that the new box and the choice of a new source no longer
    // count the child.
    leave(*child);
}

void SceneTrajectoryGroup::childAddedBelow(const Event* event)
{
    auto* const parent = static_cast<SceneElement*>(event->getSender());
    // For a direct child the group itself is the parent, and addChild() has that case; without the
    // first test the child would join twice.
    if (parent != this && isMembersParent(parent))
        join(*static_cast<const SceneElement*>(event->getData()));
}

void SceneTrajectoryGroup::childRemovedBelow(const Event* event)
{
    auto* const parent = static_cast<SceneElement*>(event->getSender());
    if (parent != this && isMembersParent(parent))
        leave(*static_cast<const SceneElement*>(event->getData()));
}

/// Whether what hangs directly below the element is a member.
bool SceneTrajectoryGroup::isMembersParent(ElementHandle element) const
{
    // Climbs until it meets this group, a nested group, an element that is no parent node, or the
    // top. For a model below a light in this group it starts at the light and arrives here, so the
    // answer is yes. Below a nested group it stops there, and the answer is no. A null element
    // gives no as well.
    while (element && element.get() != this && element->isAParentNode() && !isGroup(*element))
        element = element->getParentSceneElement();
    return element.get() == this;
}

void SceneTrajectoryGroup::join(const SceneElement& child)
{
    const List models = getModelsOf(child);
    // What the latest leaving models had is kept, so that a model which comes back, for example
    // through undo, regains its radius and stepping instead of starting from the defaults.
    const Records left = m_LeftRecords.get();
    for (const auto& model : models) {
        model->attachObserver(mp_PropagationObserver.get());
        const auto former = left.find(model->getSerialNumber());
        const ProperMotion motion = former == left.end() ? ProperMotion() : former->second.motion;
        m_Records.with([&](Records& records) {
            // A record that is there already wins over the one offered here.
            records.try_emplace(model->getSerialNumber(), Record{model->getWeakHandle(), motion});
        });
    }
    // The first model to arrive becomes the source, even while propagation is off, since
    // propagateSettingsFromSource() checks that itself. If there is a source already, nothing is
    // passed on here, and the newcomer keeps its looks until the source next changes.
    if (!models.empty() && !getPropagationSource()) {
        m_PropagationSource = models.front()->getWeakHandle();
        propagateSettingsFromSource();
    }
    membersChanged(child.hasBoundingBox() || !models.empty());
}

void SceneTrajectoryGroup::leave(const SceneElement& child)
{
    const List models = getModelsOf(child);
    Records left;
    for (const auto& model : models) {
        model->detachObserver(mp_PropagationObserver.get());
        // extract() moves the record over without copying it. For a model without a record it
        // gives an empty node, and inserting that does nothing.
        m_Records.with([&](Records& records) { left.insert(records.extract(model->getSerialNumber())); });
    }
    // A child without models, such as a bare light, leaves the records of the last models to go
    // untouched. Otherwise they are replaced, not added to.
    if (!models.empty())
        m_LeftRecords = std::move(left);
    if (const ElementHandle source = getPropagationSource();
        source && std::find(models.begin(), models.end(), source) != models.end()) {
        // The choice falls on the first of the models that remain, whose looks then go to the
        // rest; with none left, the source becomes null.
        choosePropagationSource();
        propagateSettingsFromSource();
    }
    membersChanged(child.hasBoundingBox() || !models.empty());
}

void SceneTrajectoryGroup::membersChanged(bool areAnyBoxed)
{
    // Listeners get a pointer to this local map, so it is valid only until this method returns.
    const ProperMotionMap motions = getProperMotionMap();
    zeb::main::fire(events::PROPERMOTIONMAP_CHANGED, &motions, this);
    if (areAnyBoxed)
        updateBoundingBox();
}

SceneElement::List SceneTrajectoryGroup::getMembers() const
{
    List members;
    appendMembers(*this, members);
    return members;
}

SceneElement::List SceneTrajectoryGroup::getModels() const
{
    List models = getMembers();
    models.remove_if([](const auto& member) { return !isModel(*member); });
    return models;
}

// A nested group stands in this list for its own members, which it takes along itself. Passing
// them on here as well would move them twice.
SceneElement::List SceneTrajectoryGroup::getTransformableMembers() const
{
    List members = getMembers();
    members.remove_if([](const auto& member) { return !member->isTransformable(); });
    return members;
}

std::shared_ptr<zeb::collision::ElementSet> SceneTrajectoryGroup::getVCGModelPartSet() const
{
    const List models = getModels();
    return std::make_shared<zeb::collision::ElementSet>(models.begin(), models.end());
}

// Unlike getMembers(), this goes into nested groups too, so the bounding box takes in what they
// hold.
SceneElement::List SceneTrajectoryGroup::getAllChilds() const
{
    List descendants;
    appendBelow(
        *this, [](const SceneElement&) { return true; }, descendants);
    return descendants;
}

void SceneTrajectoryGroup::setVisible(bool visible)
{
    SceneElement::setVisible(visible);
    // Members of other types, such as lights, keep their own visibility, though the models below
    // them follow the group.
    for (const auto& member : getMembers())
        if (isModel(*member) || isGroup(*member))
            member->setVisible(visible);
}

Matrix SceneTrajectoryGroup::getMemberTransform(const Matrix& transform, const SceneElement& member) const
{
    // Takes the member into the frame of the group as it stands now and back out with the new
    // transform. If the group moves from x = 10 to x = 15, a member at x = 12 comes to x = 17. It
    // has to be called before the group takes on its new transform, or the member would stay where
    // it is.
    return transform * getTransformMatrix().getInverse() * member.getTransformMatrix();
}

void SceneTrajectoryGroup::setTransformMatrix(const Matrix& transform)
{
    // The places are all worked out against the same present transform before the first model
    // moves. The group's own transform is set last, because getMemberTransform() divides by it.
    std::vector<std::pair<ElementHandle, Matrix>> places;
    for (const auto& model : getModels())
        if (model->isTransformable())
            places.emplace_back(model, getMemberTransform(transform, *model));
    for (const auto& [model, place] : places)
        model->setTransformMatrix(place);
    SceneElement::setTransformMatrix(transform);
}

void SceneTrajectoryGroup::modifyToCompleteTransformMatrix(const Matrix& transform,
                                                           zeb::collision::ElementMatrixMap& out)
{
    // This only works out where things would be and moves nothing. The group's entry carries its
    // scaling, and each model completes its own matrix. An entry that the map already has is kept.
    out.emplace(this, transform * Matrix::createScaling(getScalingFactor()));
    for (const auto& model : getModels())
        out.emplace(model, model->modifyToCompleteTransformMatrix(getMemberTransform(transform, *model)));
}

void SceneTrajectoryGroup::setFutureTransform(const Matrix& change)
{
    SceneElement::setFutureTransform(change);
    // The change acts about the centre of the group, not about the origin. With the centre at x =
    // 10, half a turn about z takes a member from x = 12 to 2 beside the centre, then to -2, and
    // so to x = 8.
    const Matrix around = translationTo(getCenter()) * change * translationTo(-getCenter());
    for (const auto& member : getTransformableMembers())
        member->setFutureTransformMatrix(around * member->getTransformMatrix());
}

void SceneTrajectoryGroup::shiftMatrices()
{
    for (const auto& member : getTransformableMembers())
        member->shiftMatrices();
    SceneElement::shiftMatrices();
}

// Members hear of the change too. Where only a value of the group itself has changed,
// SceneElement::setChanged() is called directly instead.
void SceneTrajectoryGroup::setChanged(CHANGECAUSE cause)
{
    for (const auto& member : getTransformableMembers())
        member->setChanged(cause);
    SceneElement::setChanged(cause);
}

void SceneTrajectoryGroup::transformStart(bool withUndo)
{
    SceneElement::transformStart(withUndo);
    // From here on elementTransformFinished() ignores the members, so the box is not fitted anew
    // for each of them; transformFinished() does it once for all. The members start without undo,
    // whatever the group was told.
    m_IsMoving = true;
    for (const auto& member : getTransformableMembers())
        member->transformStart(false);
}

void SceneTrajectoryGroup::transformFinished(SceneElement* initiator)
{
    SceneElement::transformFinished(initiator);
    m_IsMoving = false;
    refit();
}

void SceneTrajectoryGroup::followScale(const Matrix& transform, double)
{
    // The base version sets the matrix of the group alone; the group's own setTransformMatrix()
    // would drag the models along.
    SceneElement::setTransformMatrix(transform);
}

void SceneTrajectoryGroup::refit()
{
    updateBoundingBox();
    informObservers(nullptr);
}

void SceneTrajectoryGroup::elementTransformFinished(const Event* event)
{
    const auto* const moved = static_cast<const SceneElement*>(event->getSender());
    // Skips what cannot alter the box through this path: members moved by the group itself,
    // elements without a box and those that belong elsewhere.
    if (m_IsMoving || !moved->hasBoundingBox() || !isMembersParent(moved->getParentSceneElement()))
        return;
    updateBoundingBox();
    triggerPropertyChange();
}

void SceneTrajectoryGroup::scalingChanged(const Event*)
{
    updateBoundingBox();
}

SceneElement::List SceneTrajectoryGroup::getBoxedChilds() const
{
    List boxed = getAllChilds();
    boxed.remove_if([](const auto& element) { return !element->hasBoundingBox(); });
    return boxed;
}

// Fits the group to the boxes of everything below it, nested groups included. The transform
// becomes a mere translation to the middle, so a turn that the group had is dropped while the
// models stay put. Boxes from 0 to 4 and from 6 to 10 along x put the group at x = 5 with a size
// of 10.
void SceneTrajectoryGroup::updateBoundingBox()
{
    const List boxed = getBoxedChilds();
    // Scaling comes from the last element that has one, in the order of the tree. Without such an
    // element the group keeps the factor it had.
    const auto lastScaled =
        std::find_if(boxed.rbegin(), boxed.rend(), [](const auto& element) { return element->hasScalingFactor(); });
    if (lastScaled != boxed.rend())
        setScalingFactor((*lastScaled)->getScalingFactor());

    const Box4 box = getUnion(getPlacedBoxes(boxed));
    // setTransformMatrix() would be wrong here, as it carries the models along with the group.
    replaceTransform(translationTo(box.getCenter()));
    m_BoundingBox = Box4({0, 0, 0, 1}, box.getSize());
    // The sphere encloses the box, so its diameter is the diagonal: a size of 2, 3 and 6 gives 7.
    m_BoundingSphereDiameter = box.getSize().length();
}

SceneTrajectoryGroup::ProperMotionMap SceneTrajectoryGroup::getProperMotionMap() const
{
    ProperMotionMap motions;
    // Records of models that have gone are passed over but not erased.
    for (const auto& [serialNumber, record] : m_Records.get())
        if (const ElementHandle model = record.model.lock())
            motions.emplace(model, record.motion);
    return motions;
}

std::optional<SceneTrajectoryGroup::ProperMotion>
SceneTrajectoryGroup::findProperMotion(const SceneElement& model) const
{
    return m_Records.with([&](const Records& records) {
        const auto found = records.find(model.getSerialNumber());
        return found == records.end() ? std::nullopt : std::optional(found->second.motion);
    });
}

template <class Change>
bool SceneTrajectoryGroup::changeRecord(const SceneElement& model, const Change& change)
{
    // The result tells whether the model has a record; without one the change is not called and
    // nothing is added.
    return m_Records.with([&](Records& records) {
        const auto found = records.find(model.getSerialNumber());
        if (found != records.end())
            change(found->second.motion);
        return found != records.end();
    });
}

bool SceneTrajectoryGroup::setStoredValue(const SceneElement& model, double ProperMotion::*value, double to)
{
    // The member pointer picks which value to set, so that radius and stepping share this path.
    // The notice goes out after the change to the records is complete.
    const bool isKnown = changeRecord(model, [&](ProperMotion& motion) { motion.*value = to; });
    // Not to the members: nothing of theirs has changed.
    if (isKnown)
        SceneElement::setChanged(CHANGED_PROPERTY);
    return isKnown;
}

bool SceneTrajectoryGroup::setRadius(const SceneElement& model, double radius)
{
    return setStoredValue(model, &ProperMotion::radius, radius);
}

bool SceneTrajectoryGroup::setStepping(const SceneElement& model, double stepping)
{
    return setStoredValue(model, &ProperMotion::stepping, stepping);
}

bool SceneTrajectoryGroup::stackStep(const SceneElement& model)
{
    // Each call adds one stepping, so three calls with 0.5 stack up to 1.5 until resetStacking()
    // sets it back to 0. Nobody is informed, unlike with setStoredValue().
    return changeRecord(model, [](ProperMotion& motion) { motion.stacking += motion.stepping; });
}

void SceneTrajectoryGroup::resetStacking()
{
    m_Records.with([](Records& records) {
        for (auto& [serialNumber, record] : records)
            record.motion.stacking = 0;
    });
}

void SceneTrajectoryGroup::storeRecord(const SceneElement& model, const ProperMotion& motion)
{
    // Replaces a record that is there, whereas join() leaves it. Values from a file thus win over
    // the defaults that a model got when it joined.
    m_Records.with([&](Records& records) { records[model.getSerialNumber()] = {model.getWeakHandle(), motion}; });
}

void SceneTrajectoryGroup::setSettingsPropagationEnabled(bool enabled)
{
    // Switching off forgets the source, and switching on picks the first model if there is none.
    // Enabling it twice passes the looks on again, but observers are told only of a real switch.
    const bool wasEnabled = m_SettingsPropagationEnabled.exchange(enabled);
    if (wasEnabled && !enabled)
        m_PropagationSource = WeakHandle();
    if (enabled && !getPropagationSource())
        choosePropagationSource();
    propagateSettingsFromSource();
    if (wasEnabled != enabled)
        SceneElement::setChanged(CHANGED_PROPERTY);
}

void SceneTrajectoryGroup::choosePropagationSource()
{
    const List models = getModels();
    m_PropagationSource = models.empty() ? WeakHandle() : models.front()->getWeakHandle();
}

void SceneTrajectoryGroup::propagateSettingsFromSource()
{
    const ElementHandle source = getPropagationSource();
    if (!source || !m_SettingsPropagationEnabled)
        return;
    const SceneVCGModel::Settings settings = static_cast<SceneVCGModel&>(*source).getSettings();
    // The casts hold because the source and these elements are chosen by the type name of
    // SceneVCGModel.
    for (const auto& model : getModels())
        if (model != source)
            static_cast<SceneVCGModel&>(*model).setSettings(settings);
}

void SceneTrajectoryGroup::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    // Loading refits the group, whereas a run may have left it turned; so a second save gives the same file.
    const Matrix present = getTransformMatrix();
    replaceTransform(getTransformAfterLoading(getBoxedChilds()));
    // The base class writes the transform that is set at this moment, hence the exchange before
    // and the return to the present one after.
    SceneElement::saveTo(writer, archive, abort);
    replaceTransform(present);

    writer->writeTextElement("propagation", m_SettingsPropagationEnabled ? "1" : "0");
    writer->writeStartElement("propermotions");
    // Sorting by name gives the file a steady order. Stacking is not written, so it does not
    // survive saving and loading.
    for (const auto& [name, motion] : zeb::trajectory::sortByName(getProperMotionMap())) {
        writer->writeEmptyElement("propermotion");
        writer->writeAttribute("ref", name);
        writer->writeAttribute("radius", QString::number(motion.radius, 'g', 16));
        writer->writeAttribute("stepping", QString::number(motion.stepping, 'g', 16));
    }
    writer->writeEndElement();
}

void SceneTrajectoryGroup::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                                    std::atomic<bool>& abort)
{
    if (reader->name() == "propagation") {
        // Nothing is passed on now: every model has its own stored looks.
        m_SettingsPropagationEnabled = reader->readElementText().toInt() != 0;
    } else if (reader->name() == "propermotions") {
        while (reader->readNextStartElement()) {
            if (reader->name() == "propermotion")
                readProperMotion(*reader, *scene);
            // readProperMotion() reads attributes only and leaves the reader on the start of the
            // element. Without this skip the next call would meet its end tag, return false and
            // end the loop after the first entry.
            reader->skipCurrentElement();
        }
    } else {
        SceneElement::loadFrom(reader, archive, scene, abort);
    }
    updateBoundingBox();
}

void SceneTrajectoryGroup::readProperMotion(QXmlStreamReader& reader, Scene& scene)
{
    const QString name = reader.attributes().value("ref").toString();
    const ProperMotion motion{readLength(reader, "radius"), readLength(reader, "stepping")};
    // While a project is read, the members are there already, but not yet in the scene.
    const ElementHandle member = findChildWithName(name, true);
    if (const ElementHandle model = member ? member : scene.getSceneElement(name))
        return storeRecord(*model, motion);
    // The model has not turned up yet, so the values wait until the scene has an element of this
    // name. The group is held weakly, as it may be gone by then.
    const auto storeLater = [self = getWeakHandle(), motion](SceneElement* model, void*) {
        if (const ElementHandle group = self.lock())
            static_cast<SceneTrajectoryGroup&>(*group).storeRecord(*model, motion);
    };
    scene.registerInitFunctionForElementName(name, storeLater, nullptr);
}

} // namespace zeb::scene::trajectory
