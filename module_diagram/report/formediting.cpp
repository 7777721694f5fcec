/*
 * Edits the pages of a form: elements are placed, deleted, grouped and released from groups. Apart
 * from placeElement, the functions look up the page through the form first and return without a
 * change when there is none. dissolveGroup ends in deleteElement, so a group leaves its page or
 * outer group in one place.
 */
#include "module_diagram/report/formediting.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "module_diagram/diagramevents.h"

using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

void placeElement(Page& page, Element* element, const QPointF& position)
{
    element->setPosition(position);
    // The position has to be set before, since getX() enters here. With the content ending at 200
    // and x at 150, an element 80 wide becomes 50 wide. One placed at or beyond the margin keeps
    // its width.
    const float room = page.getContentRect().right() - element->getX();
    if (room > 0 && element->getWidth() > room)
        element->setWidth(room);
    page.addElement(element);
}

void deleteElement(const Form& form, Element* element)
{
    const ZPointer<Page> page = form.findPageFor(element->getOutermost());
    if (!page)
        return;
    ElementGroup* const group = element->getGroup();
    if (!group) {
        page->removeElement(element);
    } else if (group->getElements().size() == 1) {
        deleteElement(form, group);
    } else {
        group->removeElement(element);
        for (Element* around = group->getGroup(); around; around = around->getGroup())
            around->adjustSize();
    }
}

void makeGroup(const Form& form, const QList<const Element*>& elements)
{
    ZPointer<Page> page;
    QSet<const Element*> chosen;
    for (const Element* const element : elements) {
        const ZPointer<Element> known = form.findElement(element);
        if (!known)
            continue;
        if (!page)
            page = form.findPageFor(known);
        if (page->hasElement(element))
            chosen << element;
        else
            warn("You can only group elements on the same page");
    }
    if (!page)
        return;

    // A QSet has no order, so the members are copied in the order of the page, lowest first.
    std::vector<ZPointer<Element>> members;
    std::copy_if(page->getElements().begin(), page->getElements().end(), std::back_inserter(members),
                 [&chosen](const auto& element) { return chosen.contains(element.get()); });
    for (const auto& member : members)
        page->removeElement(member.get());
    const ZPointer<ElementGroup> group = new ElementGroup;
    group->addElements(members);
    page->addElement(group.get());
    GroupAdded added{group.get(), page.get()};
    zeb::main::fire(zeb::events::GROUP_ADDED, &added, &form);
}

void dissolveGroup(const Form& form, ElementGroup* group)
{
    const ZPointer<Page> page = form.findPageFor(group->getOutermost());
    if (!page)
        return;
    // The loop runs over a copy, because moving a member may change the group's own list.
    for (const auto& member : ElementList(group->getElements())) {
        if (ElementGroup* const around = group->getGroup())
            around->addElement(member);
        else
            page->addElement(member.get());
    }
    // Comes after the moves: an outer group that held just this one now has its members too, so
    // deleteElement does not take the outer group away as well.
    deleteElement(form, group);
}

} // namespace zeb::diagram::report
