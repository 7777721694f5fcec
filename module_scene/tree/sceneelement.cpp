/*
 * Keeps the links, shared properties, drawing and stored form of a scene element. One mutex covers
 * the parent and child links of all elements; it is not recursive, so code that holds it reads
 * m_Parent and m_Childs directly, while other code works on copies made under it. Property setters
 * store the value first and then call setChanged(), which informs the scene's observer before the
 * attached ones. Drawing goes from draw() through drawAt() to either the type's own geometry or
 * its bounding box. Destruction clears the weak handles before it fires its first event.
 */
#include "module_scene/tree/sceneelement.h"

#include "kernel/events/eventhandler.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/zobserver.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/gl/glscopes.h"
#include "module_scene/io/place.h"
#include "module_scene/tree/handlelist.h"
#include "module_scene/tree/pose.h"
#include "module_scene/tree/sceneevents.h"

#include <QCoreApplication>

#include <algorithm>
#include <set>

using zeb::log::warn;
using zeb::main::EventManager;
using zeb::main::fire;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

// Incremented before use, so the first element gets 1 and 0 stays free for null in ByCreation.
std::atomic<std::uint64_t> g_LastSerialNumber{0};

/// Held only while links between elements are read or changed; no element may die meanwhile.
std::mutex g_TreeMutex;

void writeMatrix(QXmlStreamWriter& writer, const char* tag, const SceneElement::Matrix& matrix)
{
    writer.writeStartElement(tag);
    xml::writeEntries(writer, matrix);
    writer.writeEndElement();
}

/// From the start tag to the end tag of the same name; entries that are missing stay as they are.
SceneElement::Matrix readMatrix(QXmlStreamReader& reader, SceneElement::Matrix matrix)
{
    // A copy, because reader.name() refers to the current token and changes with readNext().
    const QString tag = reader.name().toString();
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isEndElement() && reader.name() == tag)
            break;
        if (reader.isStartElement() && reader.name() == "entry")
            xml::readEntry(reader, matrix);
    }
    return matrix;
}

/// The first element below the parent that matches, depth first.
template <class Match>
ZPointer<SceneElement> findChild(const SceneElement& parent, bool recursive, const Match& matches)
{
    // getChilds() returns a copy, so the mutex is free while matches() runs and when the recursion
    // locks it again.
    for (const auto& child : parent.getChilds()) {
        if (matches(*child))
            return child;
        if (!recursive)
            continue;
        if (const auto found = findChild(*child, true, matches))
            return found;
    }
    return {};
}

} // namespace

ZPointer<SceneElement> SceneElement::WeakHandle::lock() const
{
    // Runs inside the guard, so the target cannot be cleared between the null check and
    // tryAddReference(). That reference keeps the element alive until the handle has taken its
    // own; the extra one is then given back.
    const auto hold = [](SceneElement* element) { return element && element->tryAddReference() ? element : nullptr; };
    const ZPointer<SceneElement> handle(mp_Target ? mp_Target->with(hold) : nullptr);
    if (handle)
        handle->releaseReference();
    return handle;
}

SceneElement::SceneElement(const QString& name)
    : m_SerialNumber(++g_LastSerialNumber)
    , m_Name(name)
{
    // All copies of the weak handle share this one guarded pointer, so clearing it once reaches
    // them all.
    m_Self.mp_Target = std::make_shared<zeb::util::Guarded<SceneElement*>>(this);
}

SceneElement::~SceneElement()
{
    announceDeletion();
    // The posted call captures the shared pointer and not the element, which is gone by the time
    // it may run. The QPointer inside is null if Qt has already deleted the panel.
    if (const auto gui = m_CustomGUI.get())
        zeb::util::postToApplicationThread([gui] {
            if (*gui)
                (*gui)->deleteLater();
        });
    fire(events::SCENE_ELEMENT_DELETED, nullptr, this);
    // The next element may get this address.
    EventManager::unregisterAllListenTo(this);
}

void SceneElement::announceDeletion()
{
    // A derived destructor may have called this already; the call from the base destructor then
    // does nothing.
    if (std::exchange(m_DeletionAnnounced, true))
        return;
    *m_Self.mp_Target = nullptr;
    // The weak handles are cleared by now, so a listener that locks one gets null and cannot
    // revive the dying element.
    fire(events::SCENE_ELEMENT_BEFORE_DELETED, nullptr, this);
}

void SceneElement::setName(QString name)
{
    // Swapping in one step gives each of two renaming threads the name that it really replaced.
    QString oldName = m_Name.exchange(name);
    if (oldName == name)
        return;
    // The title is computed here and travels by value, so the posted call does not touch the
    // element.
    if (const auto gui = m_CustomGUI.get())
        zeb::util::postToApplicationThread([gui, title = getCustomTitle()] {
            if (*gui)
                (*gui)->setWindowTitle(title);
        });
    setChanged(CHANGED_PROPERTY);
    // Listeners get a pointer to a local variable and must copy the old name if they want to keep
    // it.
    fire(events::SCENE_ELEMENT_RENAMED, &oldName, this);
}

void SceneElement::setVisible(bool visible)
{
    // The exchange makes one thread alone see the change: if two threads hide a visible element at
    // once, a single hidden event is fired.
    if (m_Visible.exchange(visible) == visible)
        return;
    setChanged(CHANGED_PROPERTY);
    fire(visible ? events::SCENE_ELEMENT_SHOWN : events::SCENE_ELEMENT_HIDDEN, this, this);
}

void SceneElement::showBoundingBox(bool show)
{
    if (m_BoundingBoxVisible.exchange(show) == show)
        return;
    setChanged(CHANGED_PROPERTY);
    fire(show ? events::SCENE_ELEMENT_BBOX_SHOWN : events::SCENE_ELEMENT_BBOX_HIDDEN, this);
}

// Informs the observers even when the value stays the same, and fires no event of its own.
void SceneElement::setOpacity(double opacity)
{
    m_Opacity = opacity;
    setChanged(CHANGED_PROPERTY);
}

QWidget* SceneElement::getCustomGUI()
{
    QWidget* result = nullptr;
    // The lambda writes to a local variable by reference, so this call has to last until the
    // lambda is done.
    zeb::util::runOnApplicationThread([&] {
        if (!m_CustomGUI.get())
            m_CustomGUI = std::make_shared<QPointer<QWidget>>();
        QPointer<QWidget>& gui = *m_CustomGUI.get();
        // Also true when an earlier panel has been deleted, since the QPointer turns null by
        // itself; a new panel is made then. A type without a panel is asked again at each call.
        if (!gui) {
            gui = createCustomGUI();
            if (gui)
                gui->setWindowTitle(getCustomTitle());
        }
        result = gui;
    });
    return result;
}

QWidget* SceneElement::createCustomGUI()
{
    return nullptr;
}

QString SceneElement::getCustomTitle()
{
    return QCoreApplication::translate("SceneElement", "%1 [Element setup]").arg(getName());
}

void SceneElement::informObservers(void* data)
{
    // Loaded once, so that the test and the call use the same pointer even if the scene lets go of
    // the element in between.
    if (zeb::util::ZObserver* const scene = mp_SceneObserver)
        scene->update(data, this);
    ZObservedClass::informObservers(data);
}

void SceneElement::setChanged(CHANGECAUSE cause)
{
    // The cause is the pointer's value itself, so CHANGED_PROPERTY arrives as address 2. Observers
    // must cast it back and never dereference it.
    informObservers(reinterpret_cast<void*>(static_cast<std::intptr_t>(cause)));
}

void SceneElement::updateData() {}

SceneElement::List SceneElement::getChilds() const
{
    const std::lock_guard guard(g_TreeMutex);
    return m_Childs;
}

ZPointer<SceneElement> SceneElement::getParentSceneElement() const
{
    const std::lock_guard guard(g_TreeMutex);
    return m_Parent;
}

/// The caller holds the tree's mutex.
bool SceneElement::isOrLeadsTo(const SceneElement* element) const
{
    // Follows children that are merely listed as well, so a cycle through such a link is found
    // too. An element leads to itself.
    return this == element || std::any_of(m_Childs.begin(), m_Childs.end(),
                                          [element](const auto& child) { return child->isOrLeadsTo(element); });
}

/// Checks and links in one step, so that two threads can make neither a cycle nor a child of two parents.
bool SceneElement::link(SceneElement* child, bool setParent)
{
    const std::lock_guard guard(g_TreeMutex);
    const bool isOwn = child->m_Parent.get() == this;
    // With setParent, a child of P is refused by Q until P has let go of it; without setParent, Q
    // may list it while P remains its parent.
    const bool isTaken = setParent && child->m_Parent && !isOwn;
    if (isTaken || (isOwn && contains(m_Childs, child)) || child->isOrLeadsTo(this))
        return false;
    if (setParent)
        child->m_Parent = this;
    m_Childs.push_back(child);
    return true;
}

void SceneElement::addChild(SceneElement* child, bool setParent)
{
    // Tested before the former parent loses the child; link() tests again under the lock.
    if (child == this || child->hasAsChild(this, true))
        return;

    // Once the former parent has removed the child, this handle may be the last thing that keeps
    // it alive.
    const ZPointer<SceneElement> handle(child);
    const ZPointer<SceneElement> formerParent = child->getParentSceneElement();
    const bool changesParent = setParent && formerParent && formerParent.get() != this;
    if (changesParent)
        formerParent->removeChild(child);
    // A child that already hangs here is refused as well; it has not been taken from anyone, so
    // there is nothing to restore.
    if (!link(child, setParent)) {
        // Another thread has made it a cycle meanwhile.
        if (changesParent && !child->getParentSceneElement())
            formerParent->addChild(child, true);
        return;
    }
    if (setParent)
        updateChildAParentSceneElementIsAModifier(child);

    if (!m_NotifyChildChanges)
        return;
    // A move is reported in order: removed by the former parent, added here, then reparented. Each
    // parent's own m_NotifyChildChanges decides about its events.
    fire(events::SCENE_ELEMENT_CHILD_ADDED, child, this);
    if (changesParent)
        fire(events::SCENE_ELEMENTS_REPARENTED, child, this);
}

void SceneElement::removeChild(SceneElement* child)
{
    // Parent and child may be held by nothing but each other, so both live until the end of this call.
    ZPointer<SceneElement> self;
    List removed;
    {
        // Both references are moved out rather than dropped under the lock. Dropping the last one
        // runs a destructor, whose listeners may ask for the tree and would then wait for this
        // mutex forever. A child that was only listed here keeps its real parent.
        const std::lock_guard guard(g_TreeMutex);
        if (child->m_Parent.get() == this)
            std::swap(self, child->m_Parent);
        removed = takeOutOne(m_Childs, child);
    }
    updateChildAParentSceneElementIsAModifier(child);
    if (m_NotifyChildChanges)
        fire(events::SCENE_ELEMENT_CHILD_REMOVED, child, this);
}

void SceneElement::clearChilds()
{
    // Walks over a copy, since removeChild() changes the list itself.
    for (const auto& child : getChilds())
        removeChild(child.get());
}

void SceneElement::listAsChilds(List elements)
{
    // Has to come before the lock, because hasAsChild() takes the same mutex.
    elements.remove_if(
        [this](const auto& element) { return element.get() == this || element->hasAsChild(this, true); });
    const std::lock_guard guard(g_TreeMutex);
    // The former children end up in the parameter, which outlives the guard, so their handles are
    // released after unlocking.
    m_Childs.swap(elements);
}

void SceneElement::reorderChilds(const List& order)
{
    {
        const std::lock_guard guard(g_TreeMutex);
        // What has not been placed yet. With children a, b, c, d and the order c, x, c, a, the
        // result is c, a, b, d: erase() finds neither the stranger x nor the second c.
        std::set<ZPointer<SceneElement>> remaining(m_Childs.begin(), m_Childs.end());
        List reordered;
        const auto takeOver = [&](const List& elements) {
            for (const auto& element : elements)
                if (remaining.erase(element))
                    reordered.push_back(element);
        };
        takeOver(order);
        takeOver(m_Childs);
        m_Childs.swap(reordered);
    }
    // Outside the block, so that observers and listeners can query the tree.
    setChanged(CHANGED_PROPERTY);
    fire(events::SCENE_ELEMENT_CHILDS_REORDERED, nullptr, this);
}

bool SceneElement::isChildOf(const SceneElement* parent) const
{
    return parent->hasAsChild(this, false);
}

bool SceneElement::hasAsChild(const SceneElement* element, bool recursive) const
{
    const std::lock_guard guard(g_TreeMutex);
    return recursive ? this != element && isOrLeadsTo(element) : contains(m_Childs, element);
}

ZPointer<SceneElement> SceneElement::findFirstChildOfType(const QString& type, bool recursive) const
{
    const auto hasType = [&](const auto& child) { return child->getTypeName() == type; };
    // Must return before the guard below, since findChild() locks the mutex through getChilds().
    if (recursive)
        return findChild(*this, true, [&](const SceneElement& child) { return hasType(&child); });
    // In place, since paths with thousands of children ask at every drawing.
    const std::lock_guard guard(g_TreeMutex);
    // getTypeName() runs under the mutex here, so an override must not ask for parents or
    // children.
    const auto found = std::find_if(m_Childs.begin(), m_Childs.end(), hasType);
    return found == m_Childs.end() ? ZPointer<SceneElement>() : *found;
}

ZPointer<SceneElement> SceneElement::findChildWithName(const QString& name, bool recursive) const
{
    return findChild(*this, recursive, [&](const SceneElement& child) { return child.getName() == name; });
}

SceneElement::List SceneElement::findAllChildsOfType(const QString& type, bool recursive) const
{
    List result;
    for (const auto& child : getChilds()) {
        if (child->getTypeName() == type)
            result.push_back(child);
        // Splicing right behind the child keeps the order depth first: a with child a1, followed
        // by b, gives a, a1, b.
        if (recursive)
            result.splice(result.end(), child->findAllChildsOfType(type, true));
    }
    return result;
}

ZPointer<SceneElement> SceneElement::findFirstParentOfType(const QString& type) const
{
    ZPointer<SceneElement> parent = getParentSceneElement();
    // The search starts above this element, which is not tested itself, and ends with null past
    // the root.
    while (parent && parent->getTypeName() != type)
        parent = parent->getParentSceneElement();
    return parent;
}

void SceneElement::updateChildAParentSceneElementIsAModifier(SceneElement* child)
{
    const std::lock_guard guard(g_TreeMutex);
    const SceneElement* ancestor = this;
    // This element counts too. The walk reads m_Parent directly, as getParentSceneElement() would
    // lock again.
    while (ancestor && !ancestor->m_Modifier)
        ancestor = ancestor->m_Parent.get();
    child->m_AParentSceneElementIsAModifier = ancestor != nullptr;
}

void SceneElement::initialize()
{
    if (m_Initialized)
        return;
    initializeGL();
    // Read after initializeGL(), so a type can still fill its box there.
    const zeb::math::Box4 box = m_BoundingBox.get();
    double diameter = 0;
    // Twice the distance from the centre to the farthest corner: a box from -1 to 1 on each axis
    // gives 2 × √3, about 3.46.
    for (unsigned i = 0; i < 8; ++i)
        diameter = std::max(diameter, 2 * (box.getVertex(i) - box.getCenter()).length());
    double unknown = 0;
    // Stores the result only if the diameter is still 0, so one that the type has set itself is
    // kept.
    m_BoundingSphereDiameter.compare_exchange_strong(unknown, diameter);
    m_Initialized = true;
}

void SceneElement::draw()
{
    drawAt(getPose(*this));
}

void SceneElement::drawAt(const Pose& pose)
{
    if (!m_Visible)
        return;
    const MatrixScope matrix;
    // The transform is multiplied first, so a vertex passes through the origin matrix before the
    // transform.
    multiplyModelView(pose.transform);
    multiplyModelView(pose.origin);
    if (m_BoundingBoxVisible)
        drawBoundingBox();
    else
        drawGL();
}

void SceneElement::drawBoundingBox()
{
    if (!m_HasBoundingBox)
        return warn("Element has no bounding box!");
    // Saves colour, enabled states and lighting before usePlainColors() changes them; each path
    // from here on must reach glPopAttrib().
    glPushAttrib(GL_CURRENT_BIT | GL_ENABLE_BIT | GL_LIGHTING_BIT);
    usePlainColors();
    glColor3f(1, 0, 1);
    drawBoxEdges(getBoundingBox(true));
    glPopAttrib();
}

void drawBoxEdges(const zeb::math::Box4& box)
{
    const MatrixScope matrix;
    moveTo(box.getCenter());
    const auto drawCorners = [&box](std::initializer_list<unsigned> corners) {
        for (const unsigned corner : corners)
            glVertex3dv((box.getVertex(corner) - box.getCenter()).data());
    };
    glBegin(GL_LINE_STRIP);
    // Ten corners make a strip of nine edges. The three pairs below, 1-7, 2-4 and 3-5, complete
    // the twelve edges of the box.
    drawCorners({0, 1, 2, 3, 0, 6, 7, 4, 5, 6});
    glEnd();
    glBegin(GL_LINES);
    drawCorners({1, 7, 2, 4, 3, 5});
    glEnd();
}

void SceneElement::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile*, const std::atomic<bool>&)
{
    writer->writeTextElement("name", getName());
    // Six significant digits, so a third is stored as 0.333333.
    writer->writeTextElement("opacity", QString::number(m_Opacity, 'g', 6));
    writer->writeTextElement("visible", m_Visible ? "1" : "0");
    writer->writeTextElement("boundingboxshown", m_BoundingBoxVisible ? "1" : "0");
    // One copy for both matrices, so that they belong to the same moment even if another thread
    // moves the element.
    const Placement placement = m_Placement.get();
    writeMatrix(*writer, "transform", placement.transform);
    writeMatrix(*writer, "origin", placement.origin);
}

// Sets the fields directly, without events or observers. A tag that is not known here is left
// unread, so a derived type can handle it.
void SceneElement::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile*, Scene*, std::atomic<bool>&)
{
    // Refers to the reader's current token, so it must not be compared any more once a branch has
    // read on.
    const auto tag = reader->name();
    if (tag == "name") {
        m_Name = reader->readElementText();
    } else if (tag == "opacity") {
        m_Opacity = reader->readElementText().toDouble();
    } else if (tag == "visible") {
        m_Visible = reader->readElementText().toInt() != 0;
    } else if (tag == "boundingboxshown") {
        m_BoundingBoxVisible = reader->readElementText().toInt() != 0;
    } else if (tag == "transform") {
        // Starts from the present transform, which supplies the entries that are missing in the
        // file.
        const Matrix transform = readMatrix(*reader, getTransformMatrix());
        if (!isPlace(transform))
            throw PlaceRefused(*this);
        // Reached only by an accepted matrix, so a refused one changes nothing. The future
        // transform follows, which leaves no proposed change pending.
        m_Placement.with([&](Placement& placement) { placement.transform = placement.future = transform; });
    } else if (tag == "origin") {
        const Matrix origin = readMatrix(*reader, getOrigin());
        if (!isPlace(origin))
            throw PlaceRefused(*this);
        m_Placement.with([&](Placement& placement) { placement.origin = origin; });
    }
}

} // namespace zeb::scene
