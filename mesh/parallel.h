#pragma once

#include "mesh/memory.h"

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <utility>
#include <vector>

/// Loops on all cores, for work on meshes.
///
/// Work is cut into blocks whose borders depend on its size alone, and what blocks find out is joined in their order.
/// So results never depend on the number of threads. Several callers may run at once, also from inside such a loop:
/// a thread that waits for its loop never picks up work of another caller.
namespace zeb::mesh::parallel {

/// task(i) for every i below count, each worth a thread's while. All other loops are made of this one.
void run(std::size_t count, const std::function<void(std::size_t)>& task);

/// Like run(), but on the calling thread alone unless the work is large.
template <class Task>
void runIf(bool isLarge, std::size_t count, const Task& task)
{
    if (isLarge)
        return run(count, task);
    for (std::size_t i = 0; i < count; ++i)
        task(i);
}

/// Only for work whose result is the same however it is divided.
std::size_t threadCount();

struct Stopped
{
};

/// Asked on any thread, several at a time and very often.
using StopQuestion = std::function<bool()>;

/// While it lives, the loops that its thread starts ask a question. Once the answer is yes, they leave by throwing
/// Stopped.
class StopScope
{
public:
    /// Null for loops that run to their end.
    explicit StopScope(const StopQuestion* isStopped);
    ~StopScope();
    StopScope(const StopScope&) = delete;
    StopScope& operator=(const StopScope&) = delete;

private:
    const StopQuestion* const m_Outer;
};

/// For long work between these loops, or within one task.
void throwIfStopped();

/// Does the work under a StopScope. False when it was stopped; then it has ended somewhere within its loops.
template <class Work>
bool runUnlessStopped(const StopQuestion& isStopped, const Work& work)
{
    const StopScope stoppable(&isStopped);
    try {
        work();
        return true;
    } catch (const Stopped&) {
        return false;
    }
}

constexpr std::size_t BlockSize = 1 << 14;

inline std::size_t blockCount(std::size_t count, std::size_t blockSize = BlockSize)
{
    return (count + blockSize - 1) / blockSize;
}

/// body(begin, end, block) for every block of 0 … count.
template <class Body>
void forBlocks(std::size_t count, const Body& body, std::size_t blockSize = BlockSize)
{
    run(blockCount(count, blockSize),
        [&](std::size_t block) { body(block * blockSize, std::min(count, (block + 1) * blockSize), block); });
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

/// For every number below count its place in a list of such numbers; 0 when it is not there.
inline Numbers placesIn(const Numbers& list, std::size_t count)
{
    Numbers places(count);
    forEach(list.size(), [&](std::size_t i) { places[list[i]] = std::uint32_t(i); });
    return places;
}

/// Sorts values of which no two are equal.
///
/// Samples divide the range of the values into groups of about the same size. Every block counts what it has for each
/// group, and so finds the places to put it; then each group is sorted on its own.
template <class T>
void sort(memory::Scratch<T>& values)
{
    constexpr std::size_t Block = 1 << 16;
    constexpr std::size_t Groups = 1 << 9;
    if (values.size() <= Block)
        return std::sort(values.begin(), values.end());

    std::vector<T> samples(16 * Groups);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = values[i * values.size() / samples.size()];
    std::sort(samples.begin(), samples.end());
    std::vector<T> lowest(Groups);
    for (std::size_t group = 0; group < Groups; ++group)
        lowest[group] = samples[16 * group];
    const auto groupOf = [&](const T& value) {
        std::size_t group = 0;
        for (std::size_t step = Groups / 2; step > 0; step /= 2)
            group += step * (lowest[group + step] < value); // no branch to guess wrongly
        return std::uint16_t(group);
    };

    const std::size_t blocks = blockCount(values.size(), Block);
    memory::Scratch<std::uint16_t> groups(values.size());
    std::vector<std::size_t> places(Groups * blocks); // group after group
    run(blocks, [&](std::size_t block) {
        std::size_t counts[Groups] = {};
        for (std::size_t i = block * Block; i < std::min(values.size(), (block + 1) * Block); ++i)
            ++counts[groups[i] = groupOf(values[i])];
        for (std::size_t group = 0; group < Groups; ++group)
            places[group * blocks + block] = counts[group];
    });
    places.push_back(sumUp(places));

    memory::Scratch<T> sorted(values.size());
    run(blocks, [&](std::size_t block) {
        T* next[Groups];
        for (std::size_t group = 0; group < Groups; ++group)
            next[group] = sorted.begin() + places[group * blocks + block];
        for (std::size_t i = block * Block; i < std::min(values.size(), (block + 1) * Block); ++i)
            *next[groups[i]]++ = values[i];
    });
    run(Groups, [&](std::size_t group) {
        std::sort(sorted.begin() + places[group * blocks], sorted.begin() + places[(group + 1) * blocks]);
    });
    values = std::move(sorted);
}

} // namespace zeb::mesh::parallel
