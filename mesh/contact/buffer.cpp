#include "mesh/contact/buffer.h"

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

void preferHugePages(void* begin, std::size_t bytes)
{
    constexpr std::size_t HugePageSize = 2 << 20;
    if (std::align(HugePageSize, HugePageSize, begin, bytes))
        madvise(begin, bytes - bytes % HugePageSize, MADV_HUGEPAGE);
}

} // namespace zeb::mesh::contact
