/*
 * Keeps a set of elements together under a box computed from theirs. Members enter through
 * insert(), which refuses cycles and duplicates and sets the back pointer; the callers then bring
 * the box up to date, by one member or by a pass over all. Resizing changes the members first and
 * derives the box from them afterwards, so the result can differ from the size asked for. Loading
 * and saving recurse through the element list into inner groups.
 */
#include "module_diagram/report/elements/elementgroup.h"

#include "module_diagram/graphics/graphicsgroup.h"
#include "module_diagram/report/channels.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QScopedValueRollback>

#include <algorithm>

using zeb::util::ZPointer;

namespace zeb::diagram::report {

ElementGroup::ElementGroup(const QString& id)
    : Element("Group", id)
{
}

ElementGroup::ElementGroup(const ElementGroup& other)
    : Element(other)
    , m_Elements(other.m_Elements.clone())
{
    // The copies must point back to this group, not to the source. The stored bounds are not
    // copied: m_HasChangedMembers starts as true, so the first addElement() on the copy measures
    // all members again.
    for (const auto& member : m_Elements)
        member->mp_Group = this;
}

ElementGroup::~ElementGroup()
{
    // Members can outlive the group when something else holds them, and would then keep a pointer
    // to a destroyed group.
    for (const auto& member : m_Elements)
        member->mp_Group = nullptr;
}

graphics::GraphicsElement* ElementGroup::createGraphics()
{
    return new graphics::GraphicsGroup(this);
}

ZPointer<Element> ElementGroup::findElement(const QString& id) const
{
    // A group is searched before the members that follow it, so of two equal ids the one inside an
    // earlier group wins. The id of this group itself is not tested.
    for (const auto& member : m_Elements) {
        if (member->getId() == id)
            return member;
        if (!member->isGroup())
            continue;
        if (const auto found = static_cast<const ElementGroup&>(*member).findElement(id))
            return found;
    }
    return nullptr;
}

bool ElementGroup::insert(const ZPointer<Element>& element)
{
    // If B lies in A, then B.insert(A) meets A on the way up and is refused. A cycle would make
    // recursive walks such as findElement() endless. The box is left to the caller.
    for (const Element* around = this; around; around = around->getGroup()) {
        if (around == element.get())
            return false;
    }
    if (!m_Elements.add(element))
        return false;
    element->setGroup(this);
    return true;
}

void ElementGroup::addElement(ZPointer<Element> element)
{
    if (!insert(element))
        return;
    // After a removal, or before the first member, the stored bounds cannot be extended and all
    // members are measured. Otherwise one comparison is enough: with a right edge at 100, a member
    // at 90 that is 30 wide moves it to 120.
    if (m_HasChangedMembers) {
        adjustSize();
        return;
    }
    extendBounds(*element);
    takeBounds();
}

void ElementGroup::addElements(const std::vector<ZPointer<Element>>& elements)
{
    // Refused elements are skipped, and the box is computed once for the whole batch.
    for (const auto& element : elements)
        insert(element);
    adjustSize();
}

void ElementGroup::removeElement(ZPointer<Element> element)
{
    // The parameter is a pointer by value, so the element is still alive for setGroup() after the
    // list has let go of it.
    if (m_Elements.remove(element.get())) {
        element->setGroup(nullptr);
        m_HasChangedMembers = true;
        // Without members the box stays, but the last one is gone.
        if (m_Elements.empty())
            informChanged();
    }
    adjustSize();
}

void ElementGroup::moveContent(float dx, float dy)
{
    for (const auto& member : m_Elements)
        member->setPosition(member->getX() + dx, member->getY() + dy);
}

void ElementGroup::setWidth(float width)
{
    // Taken once, before the members change. From 100 to 80 the growth is -20: a member of 50
    // becomes 30, while one of 15 stays.
    const float growth = width - getWidth();
    if (growth == 0)
        return;
    for (const auto& member : m_Elements) {
        if (member->getWidth() + growth > 0)
            member->setWidth(member->getWidth() + growth);
    }
    adjustSize();
}

void ElementGroup::setHeight(float height)
{
    const float growth = height - getHeight();
    if (growth == 0)
        return;
    for (const auto& member : m_Elements) {
        // Growing reaches all members, shrinking only those whose height was set explicitly and
        // stays above 0.
        if (growth > 0 || (member->isExplicitHeight() && member->getHeight() + growth > 0))
            member->setHeight(member->getHeight() + growth);
    }
    adjustSize();
}

void ElementGroup::setSize(float width, float height)
{
    const float dw = width - getWidth();
    const float dh = height - getHeight();
    if (dw == 0 && dh == 0)
        return;
    for (const auto& member : m_Elements) {
        if (dw > 0 && member->isExplicitHeight() && !member->isExplicitWidth())
            member->setWidth(member->getWidth() + dw);
        else if (dh > 0 && member->isExplicitWidth() && !member->isExplicitHeight())
            member->setHeight(member->getHeight() + dh);
    }
    // A 0 stands for a side that is not explicit and keeps its present length. This box lasts only
    // in a group without members, where adjustSize() returns at once; otherwise the members' box
    // replaces it.
    storeBox(getX(), getY(), width != 0 ? width : getWidth(), height != 0 ? height : getHeight());
    m_Values.isExplicitWidth = width != 0;
    m_Values.isExplicitHeight = height != 0;
    adjustSize();
}

void ElementGroup::adjustSize()
{
    if (m_Elements.empty())
        return;
    m_Bounds = {m_Elements[0]->getX(), m_Elements[0]->getY(), 0, 0};
    for (const auto& member : m_Elements)
        extendBounds(*member);
    m_HasChangedMembers = false;
    takeBounds();
}

void ElementGroup::extendBounds(const Element& member)
{
    m_Bounds.left = std::min(m_Bounds.left, member.getX());
    m_Bounds.top = std::min(m_Bounds.top, member.getY());
    m_Bounds.right = std::max(m_Bounds.right, member.getX() + member.getWidth());
    m_Bounds.bottom = std::max(m_Bounds.bottom, member.getY() + member.getHeight());
}

void ElementGroup::takeBounds()
{
    storeBox(m_Bounds.left, m_Bounds.top, m_Bounds.right - m_Bounds.left, m_Bounds.bottom - m_Bounds.top);
    informChanged();
}

void ElementGroup::setModified(bool modified)
{
    Element::setModified(modified);
    // Setting the mark stays with the group, clearing it goes down to the members.
    if (modified)
        return;
    for (const auto& member : m_Elements)
        member->setModified(false);
}

bool ElementGroup::loadInternal(ReportReader& reader)
{
    // Skipping moves the reader past the whole group, so that reading goes on with what follows.
    // The false makes loadElement() drop this group.
    if (reader.groupDepth >= MaxDepth) {
        warnInReport(QString("Groups are nested more than %1 deep").arg(MaxDepth));
        reader.skipCurrentElement();
        return false;
    }
    // Restores the depth on leaving, so that groups side by side do not add up.
    const QScopedValueRollback depth(reader.groupDepth, reader.groupDepth + 1);
    if (reader.has("id"))
        setId(reader.getText("id"));
    // Uses insert() and not addElement(), as the box is needed only once, after the last member.
    reader.readChildren([&] { return loadElement(reader, nullptr, [this](Element* member) { insert(member); }); },
                        [] { warnInReport("Wrong stack size, tag must be on level 1"); });
    adjustSize();
    // The qualified call leaves the members out; otherwise deeply nested ones would be visited
    // again at every level.
    Element::setModified(false);
    return true;
}

bool ElementGroup::saveInternal(QXmlStreamWriter& writer) const
{
    if (m_Elements.empty())
        return true;
    writer.writeStartElement("group");
    if (!getId().isEmpty())
        writeText(writer, "id", getId());
    // A member that fails ends the save with the group's tag still open, and the false is passed
    // on. No visitor is given, so only the group as a whole is reported.
    if (!m_Elements.save(writer, nullptr))
        return false;
    writer.writeEndElement();
    return true;
}

} // namespace zeb::diagram::report
