#pragma once

#include "module_indentation/gridjob.h"

#include <tuple>

namespace zeb::indentation {

/// One placement of a grid, by its places in the three lists. Placements come in the order in which a single worker
/// would try them, however many threads or machines take part.
struct Attempt
{
    std::uint32_t position = 0;
    std::uint32_t selfAngle = 0;
    std::uint32_t direction = 0;

    bool operator<(const Attempt& other) const
    {
        return std::tie(position, selfAngle, direction) < std::tie(other.position, other.selfAngle, other.direction);
    }
};

/// A placement with contact and without penetration.
struct Finding
{
    Attempt attempt;
    /// As GridJob::reCalculateArea() would give it.
    double area = 0;
    /// Ready when it comes from another machine.
    GridJob::Result result = nullptr;
    /// How many are in contact, of all models together; not counted in a result that is ready.
    std::size_t faces = 0;
};

/// The findings of a run, or the best of them: by area, equal ones in the order of their placements. Any thread.
class Findings
{
public:
    /// Keeps all without a limit.
    explicit Findings(std::optional<std::size_t> limit = std::nullopt);

    void add(const std::vector<Finding>& found);
    std::optional<std::size_t> getLimit() const { return m_Limit; }
    std::size_t count() const;
    /// In the order of placements.
    std::vector<Finding> inOrder() const;

private:
    const std::optional<std::size_t> m_Limit;
    mutable std::mutex m_Mutex;
    /// With a limit a heap, the worst on top.
    std::vector<Finding> m_Found;
};

} // namespace zeb::indentation
