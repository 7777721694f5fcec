#pragma once

#include "mesh/memory.h"

#include <tbb/parallel_for.h>
#include <tbb/parallel_sort.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

/// Loops on all cores, for this library's own sources.
///
/// Work is cut into blocks whose borders depend on its size alone, and what blocks find out is joined in their order.
/// So results never depend on the number of threads. Several callers may run at once, also from inside such a loop:
/// a thread that waits for its loop never picks up work of another caller.
namespace zeb::mesh::parallel {

constexpr std::size_t BlockSize = 1 << 14;

inline std::size_t blockCount(std::size_t count, std::size_t blockSize = BlockSize)
{
    return (count + blockSize - 1) / blockSize;
}

/// body(begin, end, block) for every block of 0 … count.
template <class Body>
void forBlocks(std::size_t count, const Body& body, std::size_t blockSize = BlockSize)
{
    const auto runBlock = [&](std::size_t block) {
        body(block * blockSize, std::min(count, (block + 1) * blockSize), block);
    };
    const std::size_t blocks = blockCount(count, blockSize);
    if (blocks <= 1) {
        if (blocks == 1)
            runBlock(0);
        return;
    }
    tbb::this_task_arena::isolate([&] { tbb::parallel_for(std::size_t(0), blocks, runBlock); });
}

/// body(i) for every i below count.
template <class Body>
void forEach(std::size_t count, const Body& body)
{
    forBlocks(count, [&](std::size_t begin, std::size_t end, std::size_t) {
        for (std::size_t i = begin; i < end; ++i)
            body(i);
    });
}

/// What inBlock(begin, end) answers for each block, in order.
template <class InBlock>
auto collect(std::size_t count, const InBlock& inBlock)
{
    std::vector<decltype(inBlock(count, count))> results(blockCount(count));
    forBlocks(count,
              [&](std::size_t begin, std::size_t end, std::size_t block) { results[block] = inBlock(begin, end); });
    return results;
}

/// Replaces each size by the sum of those before it; returns the sum of all.
template <class Sizes>
std::size_t sumUp(Sizes& sizes)
{
    std::size_t sum = 0;
    for (auto& size : sizes)
        sum += std::exchange(size, sum);
    return sum;
}

/// Numbers of vertices or faces.
using Numbers = memory::Scratch<std::uint32_t>;

/// All i below count for which holds(i) is true, ascending.
template <class Condition>
Numbers numbersWhere(std::size_t count, const Condition& holds)
{
    std::vector<std::size_t> places = collect(count, [&](std::size_t begin, std::size_t end) {
        std::size_t found = 0;
        for (std::size_t i = begin; i < end; ++i)
            found += holds(i);
        return found;
    });
    const std::size_t total = sumUp(places);
    Numbers numbers(total);
    forBlocks(count, [&](std::size_t begin, std::size_t end, std::size_t block) {
        std::uint32_t* place = numbers.begin() + places[block];
        for (std::size_t i = begin; i < end; ++i) {
            if (holds(i))
                *place++ = std::uint32_t(i);
        }
    });
    return numbers;
}

template <class Iterator, class Less>
void sort(Iterator begin, Iterator end, const Less& less)
{
    tbb::this_task_arena::isolate([&] { tbb::parallel_sort(begin, end, less); });
}

} // namespace zeb::mesh::parallel
