/*
 * Lends memory blocks in sizes of powers of two, keeps returned ones for reuse under a mutex, and
 * touches the pages of large buffers in parallel before use.
 */
#include "mesh/contact/buffer.h"

#include "mesh/parallel.h"

#include <sanitizer/asan_interface.h>
#include <sys/mman.h>

namespace zeb::mesh::contact {

Workshop::Block Workshop::borrow(std::size_t bytes)
{
    std::size_t size = 1;
    while (size < bytes)
        size *= 2;
    const std::lock_guard guard(m_Mutex);
    Shelf& shelf = m_Shelves[size];
    if (shelf.spare.empty()) {
        // Leaves room for all blocks made in this size, so push_back in giveBack never allocates
        // and cannot throw.
        shelf.spare.reserve(++shelf.made);
        shelf.spare.emplace_back(size);
    }
    Block block = std::move(shelf.spare.back());
    shelf.spare.pop_back();
    ASAN_POISON_MEMORY_REGION(block.begin() + bytes, size - bytes);
    return block;
}

void Workshop::giveBack(Block block) noexcept
{
    ASAN_UNPOISON_MEMORY_REGION(block.begin(), block.size());
    const std::lock_guard guard(m_Mutex);
    m_Shelves[block.size()].spare.push_back(std::move(block));
}

void warmUp(std::byte* begin, std::size_t bytes)
{
    constexpr std::size_t PageSize = 4096, HugePageSize = 2 << 20, Portion = 32 * PageSize;
    if (bytes < HugePageSize / 2)
        return;
    void* huge = begin;
    std::size_t rest = bytes;
    // Where no aligned huge page fits, std::align leaves rest unchanged: head becomes 0 and all
    // pages count as small.
    const std::size_t hugeCount = std::align(HugePageSize, HugePageSize, huge, rest) ? rest / HugePageSize : 0;
    const std::size_t hugeBytes = hugeCount * HugePageSize, head = bytes - rest;
    if (hugeCount > 0)
        madvise(huge, hugeBytes, MADV_HUGEPAGE);
    // Overwrites a byte in each page, so the buffer must not hold data yet.
    parallel::run(hugeCount, [&](std::size_t page) { begin[head + page * HugePageSize] = {}; });
    const auto touchSmallPages = [&](std::size_t first, std::size_t last, std::size_t) {
        // Skips the huge pages: with head 1 MiB and hugeBytes 4 MiB, i = 1 MiB touches byte 5 MiB.
        for (std::size_t i = first; i < last; i += PageSize)
            begin[i < head ? i : i + hugeBytes] = {};
    };
    parallel::forBlocks(bytes - hugeBytes, touchSmallPages, Portion);
}

} // namespace zeb::mesh::contact
