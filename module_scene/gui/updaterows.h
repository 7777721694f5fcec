#pragma once

#include <QListWidget>

#include <algorithm>
#include <list>

namespace zeb::gui {

/// Takes the rows of objects that are gone out of the list, and appends rows for new ones. A row
/// tells its object by a member "shown".
template <class Row, class Handle, class CreateRow>
void updateRows(QListWidget& list, std::list<Handle> objects, const CreateRow& createRow)
{
    if (objects.empty())
        list.clear();
    for (int row = 0; row < list.count();) {
        const auto found = std::find(objects.begin(), objects.end(), static_cast<Row*>(list.item(row))->shown);
        if (found == objects.end()) {
            delete list.item(row);
        } else {
            objects.erase(found);
            ++row;
        }
    }
    for (const Handle& object : objects)
        list.addItem(createRow(object));
}

} // namespace zeb::gui
