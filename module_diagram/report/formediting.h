#pragma once

#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/form.h"

/// What the design view does to a form. Elements that are not in the form are left alone.
namespace zeb::diagram::report {

/// Adds a new element, which is made narrower if it would reach into the right margin.
void placeElement(Page& page, Element* element, const QPointF& position);
/// Also out of a group, at any depth; a group goes with its last member.
void deleteElement(const Form& form, Element* element);
/// Groups those on the page of the first, stacked as before, and fires GROUP_ADDED.
void makeGroup(const Form& form, const QList<const Element*>& elements);
/// Its members go to the page or the group that it is in.
void dissolveGroup(const Form& form, ElementGroup* group);

} // namespace zeb::diagram::report
