#include "mesh/contact/ordering.h"

#include "mesh/parallel.h"

namespace zeb::mesh::contact {
namespace {

constexpr std::size_t WordSize = 64;
constexpr std::size_t BucketSize = WordSize * WordSize; // indices
constexpr std::size_t MostBlocks = 64;

/// visit(bit) from the lowest on; leaves the word empty.
template <class Visit>
void takeBits(std::uint64_t& word, const Visit& visit)
{
    for (std::uint64_t bits = std::exchange(word, 0); bits; bits &= bits - 1)
        visit(std::uint32_t(__builtin_ctzll(bits)));
}

/// Sorts the entries of one bucket after another: each goes to the place of its index, and bits tell which are taken.
class BucketSorter
{
public:
    void sort(Entry* first, Entry* last)
    {
        const std::uint32_t base = first->index - first->index % BucketSize;
        std::uint64_t usedWords = 0;
        for (const Entry* entry = first; entry != last; ++entry) {
            const std::uint32_t place = entry->index - base;
            m_Values[place] = entry->value;
            m_Taken[place / WordSize] |= std::uint64_t(1) << place % WordSize;
            usedWords |= std::uint64_t(1) << place / WordSize;
        }
        takeBits(usedWords, [&](std::uint32_t word) {
            takeBits(m_Taken[word], [&](std::uint32_t bit) {
                const std::uint32_t place = word * WordSize + bit;
                *first++ = {base + place, m_Values[place]};
            });
        });
    }

private:
    std::uint64_t m_Taken[WordSize] = {};
    std::uint32_t m_Values[BucketSize];
};

} // namespace

/// Every block counts what it has for each bucket, and so finds the places to put it. Then it sorts the buckets that
/// begin within its own stretch of the result.
Entries sortedByIndex(const Entries& entries, std::size_t limit)
{
    const std::size_t blockSize = std::max(parallel::BlockSize, entries.size() / MostBlocks + 1);
    const std::size_t blocks = parallel::blockCount(entries.size(), blockSize);
    const std::size_t buckets = parallel::blockCount(limit, BucketSize);
    const auto inBlocks = [&](const auto& body) { parallel::forBlocks(entries.size(), body, blockSize); };

    std::vector<std::uint32_t> places(blocks * buckets); // block after block
    inBlocks([&](std::size_t begin, std::size_t end, std::size_t block) {
        std::uint32_t* const counts = &places[block * buckets];
        for (std::size_t i = begin; i < end; ++i)
            ++counts[entries[i].index / BucketSize];
    });
    std::vector<std::uint32_t> begins(buckets + 1);
    for (std::size_t bucket = 0; bucket < buckets; ++bucket) {
        std::uint32_t sum = begins[bucket];
        for (std::size_t block = 0; block < blocks; ++block)
            sum += std::exchange(places[block * buckets + bucket], sum);
        begins[bucket + 1] = sum;
    }

    Entries sorted(entries.size(), entries.workshop());
    inBlocks([&](std::size_t begin, std::size_t end, std::size_t block) {
        std::uint32_t* const next = &places[block * buckets];
        for (std::size_t i = begin; i < end; ++i)
            sorted[next[entries[i].index / BucketSize]++] = entries[i];
    });
    inBlocks([&](std::size_t begin, std::size_t end, std::size_t) {
        BucketSorter sorter;
        for (auto bucket = std::lower_bound(begins.begin(), begins.end(), begin); *bucket < end; ++bucket) {
            if (bucket[1] > bucket[0])
                sorter.sort(sorted.begin() + bucket[0], sorted.begin() + bucket[1]);
        }
    });
    return sorted;
}

} // namespace zeb::mesh::contact
