#pragma once

#include <cstddef>

namespace zeb::mesh::contact {

/// A stretch of an array.
template <class T>
struct Span
{
    T *first, *last;

    T* begin() const { return first; }
    T* end() const { return last; }
    std::size_t size() const { return last - first; }
};

} // namespace zeb::mesh::contact
