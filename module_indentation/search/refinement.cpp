/*
 * Searches in rounds ever more closely around the best placements found so far. createGrid() makes
 * a small grid around one candidate, add() keeps what was found in it, and merge() joins the
 * trials of a round into one grid with its results. beginNextRound() then chooses new candidates
 * from the same trials and makes the steps smaller. Trials and candidates are matched by index, so
 * grids must be added in the order of their candidates. Since beginNextRound() clears the trials,
 * merge() has to come before it.
 */
#include "module_indentation/search/refinement.h"

#include "module_indentation/gridbuilder.h"

#include <map>
#include <set>

using zeb::math::Matrix4;

namespace zeb::indentation {

namespace {

/// Smaller differences are no improvement.
double roundArea(double area)
{
    // To four decimals: 2.00004 counts as 2, but 2.00006 as 2.0001.
    return std::round(area * 10000) / 10000;
}

void checkCount(std::size_t ofCandidate, std::size_t candidates, const char* what)
{
    if (ofCandidate * candidates > Grid::MostPoints)
        throw zeb::Exception(QString("the refinement would have more than %1 %2").arg(Grid::MostPoints).arg(what));
}

} // namespace

// The distance is reduced before the first round already: a grid distance of 2 and a reduction of
// 0.25 give 1.5. The two angle steps start as they are set and shrink only from the second round
// on. Candidates are taken from the front of the results, so the order of these decides which ones
// are refined.
Refinement::Refinement(const Settings& settings, GridPointer refined, const Matrix4& staticTransform,
                       const GridJob::Results& results)
    : m_Settings(settings)
    , m_Refined(std::move(refined))
    , m_StaticTransform(staticTransform)
    , m_ToStatic(staticTransform.getInverse())
    , m_Distance((1 - settings.distanceReduction) * m_Refined->getDistance())
    , m_Degrees(settings.degreeStepping)
    , m_SelfStepping(toRadians(settings.selfStepping))
{
    for (const GridJob::Result& result : results) {
        if (m_Candidates.size() == std::size_t(settings.mostCandidates))
            break;
        // An entry without a position or direction is passed over and does not count towards the
        // limit.
        if (result->position && result->direction)
            m_Candidates.push_back({*result->position, *result->direction, result->selfAngle, result->area,
                                    describePlace(*result->position)});
    }
}

GridPointer Refinement::createGrid(std::size_t candidate) const
{
    const Candidate& centre = m_Candidates[candidate];
    Grid::Points positions = createPositions(centre);
    Grid::Points directions = createDirections(centre);
    // A merged grid has those of all candidates.
    checkCount(positions.size(), countCandidates(), "positions");
    checkCount(directions.size(), countCandidates(), "directions");
    return createGrid(centre, std::move(positions), std::move(directions));
}

Grid::Points Refinement::createPositions(const Candidate& candidate) const
{
    // The last places of a row lie on the rim, and must not be rounded out.
    const double radius = (m_Settings.distanceMultiplier + 1e-9) * m_Distance;
    Grid::Points positions;
    // Built about the origin, along the axes of the static element; the loop below moves the
    // points to the candidate and then into the scene. The first point must be the centre, because
    // it is overwritten at the end with the candidate's exact position.
    GridBuilder::buildSpherePositions(positions, radius, Matrix4::createIdentity(), m_Distance);
    const Vector4 centre = m_ToStatic * candidate.position;
    for (Vector4& position : positions) {
        position += centre;
        // The sum may have left another value here, and the transform would then add its
        // translation more or less than once.
        position[3] = 1;
        position = m_StaticTransform * position;
    }
    // The way to the static element and back has rounded it.
    positions.front() = candidate.position;
    return positions;
}

/// Its own direction comes last.
Grid::Points Refinement::createDirections(const Candidate& candidate) const
{
    // The fourth component is 0, as for a direction, which no translation may move.
    const Vector4 own(candidate.direction[0], candidate.direction[1], candidate.direction[2], 0);
    Grid::Points directions;
    if (m_Settings.degreeMultiplier != 0 && m_Degrees != 0) {
        const double stepping = toRadians(m_Degrees);
        // A multiplier of 2 and a stepping of 5 degrees give the range from 80 to 100 degrees.
        const double start = toRadians(90 - m_Settings.degreeMultiplier * m_Degrees);
        const double end = toRadians(90 + m_Settings.degreeMultiplier * m_Degrees);
        GridBuilder::buildRotations(directions, stepping, stepping, own, start, end, start, end);
    }
    // Added even if nothing was built above, so the list is never empty and the candidate's old
    // direction is tried again.
    directions.push_back(own);
    return directions;
}

Grid::ShieldInfo Refinement::createShieldInfo(const Candidate& candidate) const
{
    Grid::ShieldInfo info = m_Refined->getShieldInfo();
    info.directionStepping = m_SelfStepping;
    // With a self angle of 0.5, a multiplier of 3 and a step of 0.1 radians, the range goes from
    // 0.2 to 0.8.
    info.directionSteppingStart = candidate.selfAngle - m_Settings.selfMultiplier * m_SelfStepping;
    info.directionSteppingEnd = candidate.selfAngle + m_Settings.selfMultiplier * m_SelfStepping;
    return info;
}

std::shared_ptr<Grid> Refinement::createGrid(const Candidate& candidate, Grid::Points positions,
                                             Grid::Points directions) const
{
    return std::make_shared<Grid>(Grid::FullSphere, std::move(positions), std::move(directions),
                                  m_Refined->getParallel(), false, createShieldInfo(candidate), QString(), m_Distance,
                                  m_Settings.distanceMultiplier * m_Distance, m_Refined->getOffset());
}

void Refinement::add(const GridPointer& grid, std::vector<Finding> found)
{
    m_Trials.push_back({grid, std::move(found)});
}

bool Refinement::hasFound() const
{
    return std::any_of(m_Trials.begin(), m_Trials.end(), [](const Trial& trial) { return !trial.found.empty(); });
}

/// In the order of merge().
std::vector<Refinement::Choice> Refinement::sortByArea() const
{
    std::vector<Choice> choices;
    // The last trial comes first, and the stable sort keeps it so among equal areas. The choices
    // point into m_Trials and are valid only until that changes.
    for (std::size_t trial = m_Trials.size(); trial-- > 0;)
        for (const Finding& finding : m_Trials[trial].found)
            choices.push_back({trial, &finding});
    std::stable_sort(choices.begin(), choices.end(),
                     [](const Choice& a, const Choice& b) { return a.finding->area > b.finding->area; });
    return choices;
}

Refinement::Outcome Refinement::merge(const GridSearch& search, std::optional<std::size_t> limit) const
{
    std::vector<Choice> choices = sortByArea();
    // Without a limit all stay; a limit above their number changes nothing, as resize() must not
    // add empty choices.
    choices.resize(std::min(choices.size(), limit.value_or(choices.size())));
    // Sorted by trial again, since createResults() needs the findings together with the grid they
    // belong to.
    std::vector<Findings> chosen(m_Trials.size());
    for (const Choice& choice : choices)
        chosen[choice.trial].add({*choice.finding});

    Grid::Points positions, directions;
    for (const Trial& trial : m_Trials) {
        const Grid::Points &ofTrial = trial.grid->getPositions(), &directionsOfTrial = trial.grid->getRotations();
        positions.insert(positions.end(), ofTrial.begin(), ofTrial.end());
        directions.insert(directions.end(), directionsOfTrial.begin(), directionsOfTrial.end());
    }
    Outcome outcome;
    // Needs at least one trial. The merged grid gets the range of self angles of the last trial's
    // candidate, while each result keeps the angle it was found with. It must be complete before
    // the loop below, which takes pointers into its lists.
    outcome.grid = createGrid(m_Candidates[m_Trials.size() - 1], std::move(positions), std::move(directions));

    // The trials were appended from first to last and are now visited backwards, so subtracting
    // gives the start of each. With 7, 9 and 5 positions, 21 in all, the starts are 16, 7 and 0.
    std::size_t positionsBefore = outcome.grid->getPositions().size();
    std::size_t directionsBefore = outcome.grid->getRotations().size();
    for (std::size_t trial = m_Trials.size(); trial-- > 0;) {
        positionsBefore -= m_Trials[trial].grid->getPositions().size();
        directionsBefore -= m_Trials[trial].grid->getRotations().size();
        GridJob::Results ofTrial = search.createResults(m_Trials[trial].grid, chosen[trial]);
        GridJob::sortByArea(ofTrial);
        for (const GridJob::Result& result : ofTrial) {
            // A copy, whose indices and pointers are changed from the trial's grid to the merged
            // one. outcome.grid must live as long as these results.
            const auto moved = std::make_shared<GridJob::GridResultEntry>(*result);
            moved->positionIndex += positionsBefore;
            moved->directionIndex += directionsBefore;
            moved->position = &outcome.grid->getPositions()[moved->positionIndex];
            moved->direction = &outcome.grid->getRotations()[moved->directionIndex];
            outcome.results.push_back(moved);
        }
    }
    return outcome;
}

void Refinement::beginNextRound()
{
    // Comes first, since the choice compares the trials with the old candidates. The steps then
    // shrink by a factor: with a reduction of 0.5, 8 degrees become 4, then 2.
    m_Candidates = chooseCandidates();
    m_Trials.clear();
    m_Distance *= 1 - m_Settings.distanceReduction;
    m_Degrees *= 1 - m_Settings.degreeReduction;
    m_SelfStepping *= 1 - m_Settings.selfReduction;
}

/// The best placement at each position. At those that were refined in this round, there must have been an improvement;
/// otherwise the old placement comes again.
std::vector<Refinement::Candidate> Refinement::chooseCandidates() const
{
    // Only candidates with a trial are entered, by the text of their place. If two share a place,
    // the first one stays.
    std::map<QString, const Candidate*> refined;
    for (std::size_t i = 0; i < m_Trials.size(); ++i)
        refined.emplace(m_Candidates[i].positionText, &m_Candidates[i]);

    std::vector<Candidate> chosen;
    std::set<QString> positions;
    for (const Choice& choice : sortByArea()) {
        if (chosen.size() == std::size_t(m_Settings.mostCandidates))
            break;
        const Candidate candidate = toCandidate(choice);
        const auto old = refined.find(candidate.positionText);
        // If the old area was 3.2, another placement there with 3.20004 is skipped, while one with
        // 3.2001 is taken. The old placement itself passes, and at a position that was not refined
        // there is nothing to compare.
        if (old != refined.end() && !candidate.isSameAs(*old->second) &&
            roundArea(candidate.area) <= roundArea(old->second->area))
            continue;
        // The choices come by falling area, so the first one accepted at a place is its best, and
        // later ones there are left out.
        if (positions.insert(candidate.positionText).second)
            chosen.push_back(candidate);
    }
    return chosen;
}

Refinement::Candidate Refinement::toCandidate(const Choice& choice) const
{
    const Grid& grid = *m_Trials[choice.trial].grid;
    const auto& [position, selfAngle, direction] = choice.finding->attempt;
    return {grid.getPositions()[position], grid.getRotations()[direction], grid.getSelfAngles()[selfAngle],
            choice.finding->area, describePlace(grid.getPositions()[position])};
}

/// Seen from the static element: in survey coordinates, six digits are the same for all places.
QString Refinement::describePlace(const Vector4& position) const
{
    // The unit comes from the grid that is refined, not from the shrinking m_Distance, so texts
    // from different rounds can be compared. With a grid distance of 1, an offset of 2.000004
    // becomes 2.
    const double unit = 1e-5 * m_Refined->getDistance();
    Vector4 place;
    for (unsigned i = 0; i < 3; ++i)
        place[i] = Vector4::clean(std::round((position[i] - m_StaticTransform(i, 3)) / unit) * unit);
    return GridJob::describe(place);
}

/// Apart from rounding, at the same position.
bool Refinement::Candidate::isSameAs(const Candidate& other) const
{
    // The largest of four differences counts: the self angle and the three components of the
    // direction. Positions are not compared, so the caller must have matched them.
    double difference = std::abs(selfAngle - other.selfAngle);
    for (unsigned i = 0; i < 3; ++i)
        difference = std::max(difference, std::abs(direction[i] - other.direction[i]));
    return difference < 1e-6;
}

} // namespace zeb::indentation
