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

} // namespace zeb::scene
