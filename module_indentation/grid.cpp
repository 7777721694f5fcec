/*
 * Holds the placements a job walks through and derives what follows from them. The constructor
 * takes finished positions and rotations and works out the self angles itself; once the grid is
 * shared, only the plane's name changes, behind a guard that rescaled copies share. One table
 * serves the names of types, their reverse lookup and the check of stored numbers.
 */
#include "module_indentation/grid.h"

#include "kernel/exception.h"

#include <cmath>
#include <functional>

namespace zeb::indentation {

namespace {

constexpr std::pair<Grid::GridType, const char*> TypeNames[] = {
    {Grid::FullSphere, "full sphere"},
    {Grid::HalfSphere, "half sphere above indentation plane"},
    {Grid::TrajectoryGroupPlane, "trajectory group plane based"},
    {Grid::CenterCenterCylinder, "center center cylinder"},
    {Grid::IndentationPlane, "indentation plane based"},
    {Grid::BoundingBoxStatic, "center center bounding box static"},
    {Grid::BoundingBoxMobile, "center center bounding box mobile"},
};

} // namespace

// The self angles are worked out from the parameters, because m_Info and m_IsSymmetric are
// initialized after m_SelfAngles.
Grid::Grid(GridType type, Points positions, Points rotations, int parallel, bool symmetric, const ShieldInfo& info,
           const QString& indentationPlaneName, double distance, double combinedRadius, double offset)
    : m_Type(type)
    , m_Positions(std::move(positions))
    , m_Rotations(std::move(rotations))
    , m_SelfAngles(calculateSelfAngles(info, symmetric))
    , m_Info(info)
    , mp_IndentationPlaneName(std::make_shared<zeb::util::Guarded<QString>>(indentationPlaneName))
    , m_Distance(distance)
    , m_CombinedRadius(combinedRadius)
    , m_Offset(offset)
    , m_Parallel(parallel)
    , m_IsSymmetric(symmetric)
{
}

void Grid::followName(const QString& oldName, const QString& newName) const
{
    mp_IndentationPlaneName->with([&](QString& name) {
        if (name == oldName)
            name = newName;
    });
}

std::optional<std::size_t> Grid::findPosition(const Vector4* position) const
{
    // std::less orders pointers into different arrays too, where a plain < would be unspecified.
    // In an empty grid nothing is found.
    const std::less<const Vector4*> isBefore;
    if (isBefore(position, m_Positions.data()) || !isBefore(position, m_Positions.data() + m_Positions.size()))
        return std::nullopt;
    return position - m_Positions.data();
}

std::shared_ptr<const Grid> Grid::createRescaled(double factor) const
{
    const auto grid = std::make_shared<Grid>(*this);
    // The fourth component stays as it is, and so do rotations and angles, which are no lengths.
    for (Vector4& position : grid->m_Positions)
        for (unsigned i = 0; i < 3; ++i)
            position[i] *= factor;
    for (double* const length : {&grid->m_Distance, &grid->m_CombinedRadius, &grid->m_Offset})
        *length *= factor;
    return grid;
}

std::vector<double> Grid::calculateSelfAngles(const ShieldInfo& info, bool symmetric)
{
    const double stepping = info.directionStepping;
    const double start = info.directionSteppingStart, end = info.directionSteppingEnd;
    const auto refuse = [] { throw zeb::Exception(QString("more than %1 self angles").arg(MostSelfAngles)); };
    std::vector<double> angles;
    if (symmetric) {
        // In degrees, a stepping of 10 from -20 to 30 gives 0, -10, -20, 10, 20, 30. The sign of
        // the start is dropped, and without a positive stepping 0 stays alone.
        angles.push_back(0);
        if (!(stepping > 0))
            return angles;
        const double below = countAngleSteps(std::abs(start), stepping);
        const double above = countAngleSteps(end, stepping);
        // Negated so that NaN is refused too. The max keeps a negative end from making up for
        // steps below 0.
        if (!(below + std::max(above, 0.0) < MostSelfAngles))
            refuse();
        for (int i = 1; i <= below; ++i)
            angles.push_back(-i * stepping);
        for (int i = 1; i <= above; ++i)
            angles.push_back(i * stepping);
    } else if (stepping > 0) {
        // An end before the start gives a negative count and thus no angles.
        const double last = countAngleSteps(end - start, stepping);
        if (!(last < MostSelfAngles))
            refuse();
        for (int i = 0; i <= last; ++i)
            angles.push_back(start + i * stepping);
    } else if (stepping == 0 && start == end) {
        angles.push_back(start);
    }
    return angles;
}

QString Grid::getTypeName(GridType type)
{
    for (const auto& [known, name] : TypeNames)
        if (known == type)
            return name;
    return {};
}

Grid::GridType Grid::findType(const QString& name)
{
    for (const auto& [type, known] : TypeNames)
        if (name == known)
            return type;
    return NoType;
}

bool Grid::isStorable(int type)
{
    // GridType has a fixed underlying int, so any stored number may be cast; unknown ones and
    // NoType find no name.
    return type == Unnamed || !getTypeName(GridType(type)).isNull();
}

} // namespace zeb::indentation
