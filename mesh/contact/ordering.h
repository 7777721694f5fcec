#pragma once

#include "mesh/contact/buffer.h"

#include <cstdint>

namespace zeb::mesh::contact {

/// A vertex or a face by its index in the mesh, with a number that goes along.
struct Entry
{
    std::uint32_t index, value;
};

using Entries = Buffer<Entry>;

/// In linear time, whatever their order. No two indices are equal, and all are below the limit.
Entries sortedByIndex(const Entries& entries, std::size_t limit);

} // namespace zeb::mesh::contact
