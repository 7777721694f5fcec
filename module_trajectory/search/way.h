#pragma once

#include <deque>
#include <optional>
#include <vector>

namespace zeb::trajectory {

/// The steps from some place through the vertices of a path, made as they are asked for. See Walker for
/// what a Path is.
template <class Path>
class Way
{
public:
    using Step = typename Path::Step;

    /// The whole path, with its first vertex as first step. The vertices must outlive it.
    Way(const std::vector<Step>& vertices, double lambda)
        : m_Vertices(vertices)
        , m_Lambda(lambda)
        , m_StepsBehind(vertices.size())
    {
        for (std::size_t i = vertices.size() - 1; i > 0; --i)
            m_StepsBehind[i - 1] = m_StepsBehind[i] + Path::countSteps(vertices[i - 1], vertices[i], lambda);
        restart(vertices.front(), 1);
        m_Ready.push_back(vertices.front());
        ++m_Count;
    }

    /// From behind `from` through this vertex and all later ones.
    void restart(const Step& from, std::size_t vertex)
    {
        m_From = from;
        m_Target = vertex;
        m_Stretch.reset();
        m_Ready.clear();
        m_Count = vertex < m_Vertices.size()
                      ? Path::countSteps(from, m_Vertices[vertex], m_Lambda) + m_StepsBehind[vertex]
                      : 0;
    }

    /// Whether so many steps are left. It makes them.
    bool has(std::size_t count)
    {
        while (m_Ready.size() < count && makeStep()) {
        }
        return m_Ready.size() >= count;
    }

    /// After has(1).
    Step take()
    {
        Step step = std::move(m_Ready.front());
        m_Ready.pop_front();
        return step;
    }

    /// How many steps the way had at its restart. Rounding may add one to a stretch.
    double getRoughCount() const { return m_Count; }

private:
    bool makeStep()
    {
        while (!m_Stretch || m_Stretch->isAtEnd()) {
            if (m_Target == m_Vertices.size())
                return false;
            const Step& to = m_Vertices[m_Target++];
            if (Path::countSteps(m_From, to, m_Lambda) == 0)
                Path::passOver(m_From, to);
            else
                m_Stretch.emplace(m_From, to, m_Lambda);
            m_From = to;
        }
        m_Ready.push_back(m_Stretch->nextOnWay());
        return true;
    }

    const std::vector<Step>& m_Vertices;
    const double m_Lambda;
    /// For each vertex, up to the end of the path.
    std::vector<double> m_StepsBehind;
    double m_Count = 0;

    /// The ends of the stretch after the present one.
    Step m_From;
    std::size_t m_Target = 0;
    std::optional<typename Path::Steps> m_Stretch;
    std::deque<Step> m_Ready;
};

} // namespace zeb::trajectory
