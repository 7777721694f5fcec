#pragma once

#include "kernel/util/zpointer.h"

#include <algorithm>
#include <list>

namespace zeb::scene {

template <class T>
bool contains(const std::list<zeb::util::ZPointer<T>>& handles, const T* target)
{
    return std::any_of(handles.begin(), handles.end(), [target](const auto& handle) { return handle.get() == target; });
}

/// Removes every handle to the target and returns them: so the caller decides when it may die.
template <class T>
std::list<zeb::util::ZPointer<T>> takeOut(std::list<zeb::util::ZPointer<T>>& handles, const T* target)
{
    std::list<zeb::util::ZPointer<T>> taken;
    for (auto it = handles.begin(); it != handles.end();) {
        const auto entry = it++;
        if (entry->get() == target)
            taken.splice(taken.end(), handles, entry);
    }
    return taken;
}

/// Does the same for a target that is there once at most. Looks from both ends, since lists are mostly emptied from one
/// of them.
template <class T>
std::list<zeb::util::ZPointer<T>> takeOutOne(std::list<zeb::util::ZPointer<T>>& handles, const T* target)
{
    std::list<zeb::util::ZPointer<T>> taken;
    for (auto first = handles.begin(), last = handles.end(); first != last; ++first) {
        const auto found = first->get() == target ? first : --last;
        if (found->get() == target) {
            taken.splice(taken.end(), handles, found);
            break;
        }
        if (first == last)
            break;
    }
    return taken;
}

} // namespace zeb::scene
