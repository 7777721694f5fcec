/*
 * Implements the nodes of the scene tree: their links to parent and children, their display
 * properties, their drawing and their XML form. Children are held by counted handles and point
 * back to their parent, and addChild() and removeChild() keep both directions in step. Property
 * setters store the value first, then inform the observers through setChanged(), and several also
 * fire an event. loadFrom() writes the fields directly and does neither. Drawing and the XML form
 * cover one element; its children are not visited there.
 */
#include "module_scene/sceneelement.h"

#include "kernel/events/eventhandler.h"
#include "kernel/log/logger.h"
#include "kernel/main/eventmanager.h"
#include "kernel/util/workerdelegate.h"
#include "module_scene/handlelist.h"
#include "module_scene/sceneevents.h"

#include <QCoreApplication>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <GL/gl.h>

#include <algorithm>
#include <cmath>
#include <set>

using zeb::log::Logger;
using zeb::main::Event;
using zeb::main::EventManager;
using zeb::util::ZPointer;

namespace zeb::scene {

namespace {

void writeMatrix(QXmlStreamWriter& writer, const QString& tag, const SceneElement::Matrix& matrix)
{
    writer.writeStartElement(tag);
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column) {
            // Each entry names its own column and row, so readMatrix() does not depend on the
            // order of the entries.
            writer.writeStartElement("entry");
            writer.writeAttribute("col", QString::number(column));
            writer.writeAttribute("row", QString::number(row));
            writer.writeCharacters(QString::number(matrix(row, column), 'g', 16));
            writer.writeEndElement();
        }
    writer.writeEndElement();
}

void readMatrixEntry(QXmlStreamReader& reader, SceneElement::Matrix& matrix)
{
    // The attributes belong to the start tag and have to be fetched before readElementText() moves
    // the reader on to the end tag.
    const int column = reader.attributes().value("col").toInt();
    const int row = reader.attributes().value("row").toInt();
    const double value = reader.readElementText().toDouble();
    // Indices outside the 4 x 4 matrix would write beyond it, and an infinite or NaN value would
    // spread through later products; such an entry is dropped.
    if (row >= 0 && row <= 3 && column >= 0 && column <= 3 && std::isfinite(value))
        matrix(row, column) = value;
}

/// From the start tag to the end tag of the same name; entries that are missing stay as they are.
void readMatrix(QXmlStreamReader& reader, SceneElement::Matrix& matrix)
{
    // Copied because name() is only a view that the next read invalidates.
    const QString tag = reader.name().toString();
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isEndElement() && reader.name() == tag)
            return;
        if (reader.isStartElement() && reader.name() == "entry")
            readMatrixEntry(reader, matrix);
    }
}

/// The first element below the parent that matches, depth first.
template <class Match>
ZPointer<SceneElement> findChild(const SceneElement& parent, bool recursive, const Match& matches)
{
    // A child is tested before its own children, and its whole subtree before the next sibling:
    // with A holding A1, followed by B, the order is A, A1, B. The parent itself is not tested.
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

SceneElement::SceneElement(const QString& name)
    : m_Name(name)
{
}

// The parts of derived classes are already gone here, so listeners to these events reach only the
// base behaviour. The deletion event has to go out before the listeners of this element are
// unregistered, or they would miss it.
SceneElement::~SceneElement()
{
    announceDeletion();
    if (QWidget* gui = mp_CustomGUI)
        gui->deleteLater();
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_DELETED, nullptr, this));
    // The next element may get this address.
    EventManager::unregisterAllListenTo(this);
}

void SceneElement::announceDeletion()
{
    // The flag is set before the event goes out, so neither a call from a listener nor the later
    // one from the destructor announces twice.
    if (!std::exchange(m_DeletionAnnounced, true))
        EventManager::fireEvent(Event(events::SCENE_ELEMENT_BEFORE_DELETED, nullptr, this));
}

void SceneElement::setName(QString name)
{
    // Swapping first and comparing afterwards gets the old name and sets the new one in a single
    // step.
    QString oldName = m_Name.exchange(name);
    if (oldName == name)
        return;
    // Widgets may be touched only in the application thread. The title is fetched now, so the
    // posted call does not need the element, which may be gone by then; the widget is checked
    // again when the call runs.
    if (mp_CustomGUI)
        zeb::util::postToApplicationThread([gui = mp_CustomGUI, title = getCustomTitle()] {
            if (gui)
                gui->setWindowTitle(title);
        });
    setChanged(CHANGED_PROPERTY);
    // The data is the address of a local variable, so a listener has to copy the old name if it
    // needs it after the event. getName() already gives the new one.
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_RENAMED, &oldName, this));
}

void SceneElement::setVisible(bool visible)
{
    if (m_Visible == visible)
        return;
    m_Visible = visible;
    setChanged(CHANGED_PROPERTY);
    EventManager::fireEvent(Event(visible ? events::SCENE_ELEMENT_SHOWN : events::SCENE_ELEMENT_HIDDEN, this, this));
}

// draw() shows the box instead of the geometry, not in addition to it. Listeners find the element
// in the event's data, as the sender is null.
void SceneElement::showBoundingBox(bool show)
{
    if (m_BoundingBoxVisible == show)
        return;
    m_BoundingBoxVisible = show;
    setChanged(CHANGED_PROPERTY);
    EventManager::fireEvent(
        Event(show ? events::SCENE_ELEMENT_BBOX_SHOWN : events::SCENE_ELEMENT_BBOX_HIDDEN, this, nullptr));
}

void SceneElement::setOpacity(double opacity)
{
    m_Opacity = opacity;
    setChanged(CHANGED_PROPERTY);
}

// The widget is made on first request and then reused. While createCustomGUI() gives null, as it
// does here in the base class, each call asks again.
QWidget* SceneElement::getCustomGUI()
{
    if (mp_CustomGUI)
        return mp_CustomGUI;
    mp_CustomGUI = createCustomGUI();
    if (mp_CustomGUI)
        mp_CustomGUI->setWindowTitle(getCustomTitle());
    return mp_CustomGUI;
}

QWidget* SceneElement::createCustomGUI()
{
    return nullptr;
}

QString SceneElement::getCustomTitle()
{
    return QCoreApplication::translate("SceneElement", "%1 [Element setup]").arg(getName());
}

void SceneElement::setChanged(CHANGECAUSE cause)
{
    // The cause itself travels as the pointer value. Observers have to convert it back to a number
    // and must not dereference it.
    informObservers(reinterpret_cast<void*>(static_cast<std::intptr_t>(cause)));
}

void SceneElement::updateData() {}

void SceneElement::addChild(SceneElement* child, bool setParent)
{
    if (child->m_Parent.get() == this && contains(m_Childs, child))
        return;
    // Taking itself or one of its ancestors as a child would close a ring, and the recursive
    // searches and the walks up to the root would not end.
    if (setParent && (child == this || child->hasAsChild(this, true)))
        return;

    // The former parent may hold the last reference to the child, and removeChild() clears
    // child->m_Parent; these two handles keep both objects alive until the end.
    const ZPointer<SceneElement> handle(child);
    const ZPointer<SceneElement> formerParent = child->m_Parent;
    const bool changesParent = setParent && formerParent && formerParent.get() != this;
    if (changesParent)
        formerParent->removeChild(child);
    if (setParent) {
        child->m_Parent = this;
        updateChildAParentSceneElementIsAModifier(child);
    }
    m_Childs.push_back(handle);

    if (!m_NotifyChildChanges)
        return;
    // When an element moves from A to B and both notify, the order is: removed from A, added to B,
    // reparented to B. The first event comes from removeChild() above.
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_CHILD_ADDED, child, this));
    if (changesParent)
        EventManager::fireEvent(Event(events::SCENE_ELEMENTS_REPARENTED, child, this));
}

void SceneElement::removeChild(SceneElement* child)
{
    // Parent and child may be held by nothing but each other, so both live until the end of this call.
    ZPointer<SceneElement> self;
    if (child->m_Parent.get() == this) {
        self = child->m_Parent;
        child->m_Parent = {};
    }
    // Not read again; the handles in it keep the child alive for the calls below.
    const List removed = takeOut(m_Childs, child);
    updateChildAParentSceneElementIsAModifier(child);
    if (m_NotifyChildChanges)
        EventManager::fireEvent(Event(events::SCENE_ELEMENT_CHILD_REMOVED, child, this));
}

void SceneElement::clearChilds()
{
    // removeChild() changes the list, so an iterator over it would not hold; taking the front
    // until nothing is left does.
    while (!m_Childs.empty())
        removeChild(m_Childs.front().get());
}

void SceneElement::reorderChilds(const List& order)
{
    // Holds the children not yet placed. With children A, B, C and the order C, X, A, C the result
    // is C, A, B: the unknown X and the second C find nothing to erase, and the second pass
    // appends B, which the order did not name.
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
    setChanged(CHANGED_PROPERTY);
    EventManager::fireEvent(Event(events::SCENE_ELEMENT_CHILDS_REORDERED, nullptr, this));
}

bool SceneElement::isChildOf(const SceneElement* parent) const
{
    // Asks the parent's list rather than m_Parent, so an element added without setParent counts
    // too.
    return parent->hasAsChild(this, false);
}

bool SceneElement::hasAsChild(const SceneElement* element, bool recursive) const
{
    return bool(findChild(*this, recursive, [element](const SceneElement& child) { return &child == element; }));
}

ZPointer<SceneElement> SceneElement::findFirstChildOfType(const QString& type, bool recursive) const
{
    return findChild(*this, recursive, [&](const SceneElement& child) { return child.getTypeName() == type; });
}

ZPointer<SceneElement> SceneElement::findChildWithName(const QString& name, bool recursive) const
{
    return findChild(*this, recursive, [&](const SceneElement& child) { return child.getName() == name; });
}

SceneElement::List SceneElement::findAllChildsOfType(const QString& type, bool recursive) const
{
    List result;
    for (const auto& child : m_Childs) {
        if (child->getTypeName() == type)
            result.push_back(child);
        // Splicing moves the list nodes over without copying the handles; the result has the same
        // depth-first order as findChild().
        if (recursive)
            result.splice(result.end(), child->findAllChildsOfType(type, true));
    }
    return result;
}

const SceneElement* SceneElement::findFirstParentOfType(const QString& type) const
{
    const SceneElement* parent = m_Parent.get();
    while (parent && parent->getTypeName() != type)
        parent = parent->m_Parent.get();
    return parent;
}

ZPointer<SceneElement> SceneElement::findFirstParentOfType(const QString& type)
{
    // Without as_const this would pick the non-const overload and call itself forever.
    return const_cast<SceneElement*>(std::as_const(*this).findFirstParentOfType(type));
}

void SceneElement::updateChildAParentSceneElementIsAModifier(SceneElement* child)
{
    // The search starts with this element, the parent of the child, and goes up until it meets a
    // modifier or runs past the root.
    const SceneElement* ancestor = this;
    while (ancestor && !ancestor->m_Modifier)
        ancestor = ancestor->m_Parent.get();
    child->m_AParentSceneElementIsAModifier = ancestor != nullptr;
}

void SceneElement::initialize()
{
    if (m_Initialized)
        return;
    initializeGL();
    // A diameter that is already set is kept. Otherwise it is twice the largest distance from the
    // centre to a corner: for a box of 2 x 2 x 1 that is 2 * 1.5 = 3.
    if (m_BoundingSphereDiameter == 0)
        for (unsigned i = 0; i < 8; ++i)
            m_BoundingSphereDiameter = std::max(m_BoundingSphereDiameter,
                                                2 * (m_BoundingBox.getVertex(i) - m_BoundingBox.getCenter()).length());
    m_Initialized = true;
}

void SceneElement::draw()
{
    if (!m_Visible)
        return;
    glPushMatrix();
    // OpenGL applies the last matrix first, so a point passes through the origin and then the
    // transform, in agreement with modifyToCompleteTransformMatrix(). The scaling factor is not
    // applied here, so drawBoundingBox() asks for the scaled box.
    glMultMatrixd(m_Transform.data());
    glMultMatrixd(m_Origin.data());
    if (m_BoundingBoxVisible)
        drawBoundingBox();
    else
        drawGL();
    glPopMatrix();
}

void SceneElement::drawBoundingBox()
{
    if (!m_HasBoundingBox) {
        Logger::log(2000, "module_scene/sceneelement", __LINE__, __func__, nullptr, "Element has no bounding box!");
        return;
    }
    glPushAttrib(GL_ALL_ATTRIB_BITS);
    glDisable(GL_LIGHTING);
    glEnable(GL_COLOR_MATERIAL);
    glColor3f(1, 0, 1);
    drawBoxEdges(getBoundingBox(true));
    glPopAttrib();
}

void drawBoxEdges(const zeb::math::Box4& box)
{
    const auto drawCorners = [&box](std::initializer_list<unsigned> corners) {
        for (const unsigned corner : corners)
            glVertex3dv(box.getVertex(corner).data());
    };
    glBegin(GL_LINE_STRIP);
    // The strip draws nine of the twelve edges, the four around 0, 1, 2, 3 included; the three
    // pairs below add 1-7, 2-4 and 3-5.
    drawCorners({0, 1, 2, 3, 0, 6, 7, 4, 5, 6});
    glEnd();
    glBegin(GL_LINES);
    drawCorners({1, 7, 2, 4, 3, 5});
    glEnd();
}

void SceneElement::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile*, const bool&)
{
    writer->writeTextElement("name", getName());
    writer->writeTextElement("opacity", QString::number(m_Opacity, 'g', 6));
    writer->writeTextElement("visible", m_Visible ? "1" : "0");
    writer->writeTextElement("boundingboxshown", m_BoundingBoxVisible ? "1" : "0");
    writeMatrix(*writer, "transform", m_Transform);
    writeMatrix(*writer, "origin", m_Origin);
}

void SceneElement::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile*, Scene*, bool&)
{
    // Only a view into the reader. Each branch compares before it reads on, and the else chain
    // makes sure that nothing is compared afterwards.
    const auto tag = reader->name();
    if (tag == "name") {
        m_Name.exchange(reader->readElementText());
    } else if (tag == "opacity") {
        m_Opacity = reader->readElementText().toDouble();
    } else if (tag == "visible") {
        m_Visible = reader->readElementText().toInt() != 0;
    } else if (tag == "boundingboxshown") {
        m_BoundingBoxVisible = reader->readElementText().toInt() != 0;
    } else if (tag == "transform") {
        readMatrix(*reader, m_Transform);
        // The planned transform has to follow, or it would still tell the place from before
        // loading.
        m_FutureTransform = m_Transform;
    } else if (tag == "origin") {
        readMatrix(*reader, m_Origin);
    }
}

} // namespace zeb::scene
