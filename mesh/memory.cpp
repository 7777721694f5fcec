#include "mesh/memory.h"

#include <sanitizer/asan_interface.h>
#include <sys/mman.h>

#include <cstdint>
#include <new>

namespace zeb::mesh::memory {
namespace {

constexpr std::size_t PageSize = 4096;
constexpr std::size_t HugePageSize = 2 << 20;

/// A huge page of which a quarter is used is taken whole: so many small ones would be much slower to touch.
std::size_t wholePages(std::size_t bytes)
{
    const std::size_t page = bytes % HugePageSize >= HugePageSize / 4 ? HugePageSize : PageSize;
    return (bytes + page - 1) / page * page;
}

char* mapped(std::size_t bytes)
{
    void* block = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (block == MAP_FAILED)
        throw std::bad_alloc();
    return static_cast<char*>(block);
}

void unmap(char* begin, char* end)
{
    if (begin < end)
        munmap(begin, end - begin);
}

/// Huge pages need a block that begins at a multiple of their size: take more and give back what sticks out.
char* mappedForHugePages(std::size_t bytes)
{
    char* const begin = mapped(bytes + HugePageSize);
    char* const aligned =
        begin + (HugePageSize - reinterpret_cast<std::uintptr_t>(begin) % HugePageSize) % HugePageSize;
    unmap(begin, aligned);
    unmap(aligned + bytes, begin + bytes + HugePageSize);
    madvise(aligned, bytes, MADV_HUGEPAGE);
    return aligned;
}

/// The address sanitizer knows where a block ends within its last page only when it is told.
void* withGuardedEnd(void* block, std::size_t bytes)
{
    ASAN_POISON_MEMORY_REGION(static_cast<char*>(block) + bytes, wholePages(bytes) - bytes);
    return block;
}

void unguardEnd(void* block, std::size_t bytes)
{
    ASAN_UNPOISON_MEMORY_REGION(static_cast<char*>(block) + bytes, wholePages(bytes) - bytes);
}

char* mappedPages(std::size_t bytes)
{
    if (bytes > PTRDIFF_MAX - 2 * HugePageSize)
        throw std::bad_alloc();
    const std::size_t size = wholePages(bytes);
    return size < HugePageSize ? mapped(size) : mappedForHugePages(size);
}

} // namespace

void* allocate(std::size_t bytes)
{
    return bytes ? withGuardedEnd(mappedPages(bytes), bytes) : nullptr;
}

void release(void* block, std::size_t bytes) noexcept
{
    if (!block)
        return;
    unguardEnd(block, bytes);
    munmap(block, wholePages(bytes));
}

void* resized(void* block, std::size_t oldBytes, std::size_t newBytes)
{
    if (!block)
        return allocate(newBytes);
    unguardEnd(block, oldBytes);
    const std::size_t oldSize = wholePages(oldBytes);
    const std::size_t newSize = wholePages(newBytes);
    if (newSize <= oldSize) {
        unmap(static_cast<char*>(block) + newSize, static_cast<char*>(block) + oldSize);
        return newSize ? withGuardedEnd(block, newBytes) : nullptr;
    }
    char* const place = mappedPages(newBytes);
    if (mremap(block, oldSize, newSize, MREMAP_MAYMOVE | MREMAP_FIXED, place) == MAP_FAILED) {
        unmap(place, place + newSize);
        throw std::bad_alloc();
    }
    if (newSize >= HugePageSize)
        madvise(place, newSize, MADV_HUGEPAGE);
    return withGuardedEnd(place, newBytes);
}

} // namespace zeb::mesh::memory
