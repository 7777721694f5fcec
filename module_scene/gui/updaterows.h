#pragma once

#include "module_scene/gui/shownelement.h"

#include <QListWidget>

#include <list>

namespace zeb::gui {

/// Gives the list one row for each object, in their order; a row tells its object by a member "shown",
/// which for an element is a ShownElement.
/// While objects only go and are appended, the other rows stay, and so does what the user has selected.
template <class Row, class Handle, class CreateRow>
void updateRows(QListWidget& list, const std::list<Handle>& objects, const CreateRow& createRow)
{
    const QSignalBlocker blocker(list);
    if (objects.empty())
        list.clear();
    auto next = objects.begin();
    for (int row = 0; row < list.count();) {
        if (next != objects.end() && *next == static_cast<Row*>(list.item(row))->shown) {
            ++next;
            ++row;
        } else {
            delete list.item(row);
        }
    }
    for (; next != objects.end(); ++next)
        list.addItem(createRow(*next));
    list.viewport()->update();
}

} // namespace zeb::gui
