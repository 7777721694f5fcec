#pragma once

#include "module_indentation/search/gridsearch.h"

namespace zeb::indentation {

/// Refines the best placements of a job in rounds. Each round tries a fine grid around every candidate, and the best
/// placements of all these grids are the candidates of the next round, which takes smaller steps.
///
/// The caller drives it: it has the grids tried, and decides which rounds become a job.
class Refinement
{
public:
    struct Settings
    {
        /// To another lattice position, direction or self angle. The first comes from the job; angles are degrees.
        double degreeStepping = 0;
        double selfStepping = 0;
        /// By which part the steps shrink from round to round; that of the distance also before the first.
        double distanceReduction = 0;
        double degreeReduction = 0;
        double selfReduction = 0;
        /// How many steps are taken to each side of a candidate.
        int distanceMultiplier = 0;
        int degreeMultiplier = 0;
        int selfMultiplier = 0;
        int mostCandidates = 0;
    };

    /// The grids of a round in one, with results of it.
    struct Outcome
    {
        GridPointer grid;
        GridJob::Results results;
    };

    /// The candidates of the first round are the first of these results. Those without a place in their grid are
    /// passed over. The lattices of positions lie in the frame of the static element.
    Refinement(const Settings& settings, GridPointer refined, const zeb::math::Matrix4& staticTransform,
               const GridJob::Results& results);

    std::size_t countCandidates() const { return m_Candidates.size(); }
    /// Throws zeb::Exception when the steps give no grid, or when the round would have too many placements.
    GridPointer createGrid(std::size_t candidate) const;
    /// What there is in the grid of the next candidate, in the order of placements.
    void add(const GridPointer& grid, std::vector<Finding> found);

    /// Whether there is anything in the grids of this round.
    bool hasFound() const;
    /// The largest contacts of the round, or all when there is no limit. Of equal ones, those of later candidates
    /// come first.
    Outcome merge(const GridSearch& search, std::optional<std::size_t> limit) const;
    void beginNextRound();

private:
    /// A placement around which others are tried.
    struct Candidate
    {
        bool isSameAs(const Candidate& other) const;

        Vector4 position;
        Vector4 direction;
        double selfAngle;
        double area;
        /// Tells places apart.
        QString positionText;
    };

    /// The grid of a candidate, and what there is in it.
    struct Trial
    {
        GridPointer grid;
        std::vector<Finding> found;
    };

    /// A finding of the round.
    struct Choice
    {
        std::size_t trial;
        const Finding* finding;
    };

    Grid::Points createPositions(const Candidate& candidate) const;
    Grid::Points createDirections(const Candidate& candidate) const;
    Grid::ShieldInfo createShieldInfo(const Candidate& candidate) const;
    std::shared_ptr<Grid> createGrid(const Candidate& candidate, Grid::Points positions, Grid::Points directions) const;
    std::vector<Choice> sortByArea() const;
    std::vector<Candidate> chooseCandidates() const;
    Candidate toCandidate(const Choice& choice) const;
    QString describePlace(const Vector4& position) const;

    const Settings m_Settings;
    const GridPointer m_Refined;
    const zeb::math::Matrix4 m_StaticTransform;
    const zeb::math::Matrix4 m_ToStatic;
    double m_Distance;
    double m_Degrees;
    double m_SelfStepping;
    std::vector<Candidate> m_Candidates;
    /// One for each of the first candidates, in their order.
    std::vector<Trial> m_Trials;
};

} // namespace zeb::indentation
