#include "module_indentation/gridbuilder.h"

/// The lattices and directions of which grids are made. How many positions there are follows from the arithmetic to the
/// last bit, and stored results refer to them by number.
namespace zeb::indentation {

namespace {

/// How many places lie between the middle of the lattice and its rim; -1 when not even the middle is inside.
int countSteps(double length, double distance)
{
    const double steps = length / distance;
    return steps >= 0 && distance > 0 ? int(std::min<double>(steps, Grid::MostPoints)) : -1;
}

/// 0, 1, 2 … last, and then -1, -2 … -last.
template <class Visit>
void visitSteps(int last, const Visit& visit)
{
    for (int i = 0; i <= last; ++i)
        visit(i);
    for (int i = 1; i <= last; ++i)
        visit(-i);
}

/// Calls visit(y, last) for each row of a disc, which has the places -last … last.
template <class Visit>
void visitRows(double radius, double distance, const Visit& visit)
{
    visitSteps(countSteps(radius, distance), [&](int row) {
        const double y = row * distance;
        if (const int last = countSteps(std::sqrt(radius * radius - y * y), distance); last >= 0)
            visit(y, last);
    });
}

/// Counts up, and throws before there are more than a grid may have.
class Counter
{
public:
    Counter(std::size_t count, const char* what)
        : m_Count(count)
        , m_What(what)
    {
    }

    void add(std::size_t count)
    {
        m_Count += count;
        if (m_Count > Grid::MostPoints)
            throw zeb::Exception(QString("the grid would have more than %1 %2").arg(Grid::MostPoints).arg(m_What));
    }

private:
    std::size_t m_Count;
    const char* m_What;
};

void appendDisc(Grid::Points& positions, double radius, double height, double distance,
                const GridBuilder::Matrix& transform)
{
    visitRows(radius, distance, [&](double y, int last) {
        visitSteps(last, [&](int place) { positions.push_back(transform * Vector4(place * distance, y, height, 1)); });
    });
}

/// Brings +Y onto the direction.
GridBuilder::Matrix createTurnFromY(const Vector4& direction)
{
    const float cosine = Vector4::clean(direction[1]);
    const float angle = std::acos(cosine / direction.length());
    // Undefined for one so close to the y axis that the cosine was rounded beyond 1. Towards -Y any axis across will
    // do.
    if (std::isnan(angle) || (direction[0] == 0 && direction[2] == 0))
        return direction[1] < 0 ? GridBuilder::Matrix::createFromQuaternion(1, 0, 0, 0)
                                : GridBuilder::Matrix::createIdentity();
    return GridBuilder::Matrix::createRotation(Vector4(direction[2], 0, -direction[0], 0).normalized(), -angle);
}

/// Calls visit(angle) from the start to the end, which is met exactly where the steps lead to it.
template <class Visit>
void visitAngles(double start, double end, double stepping, const Visit& visit)
{
    const double last = countAngleSteps(end - start, stepping);
    for (double i = 0; i <= last; ++i) {
        const double angle = start + i * stepping;
        visit(std::abs(end - angle) < 1e-9 * stepping ? end : angle);
    }
}

/// One direction stands for all azimuths there.
bool isPole(double polar)
{
    return polar == 0 || polar == M_PI;
}

void checkAngles(double polarStepping, double azimuthalStepping, const Vector4& direction, double polarStart,
                 double polarEnd, double azimuthalStart, double azimuthalEnd)
{
    const auto require = [](bool condition, const char* message) {
        if (!condition)
            throw zeb::Exception(message);
    };
    // Written so that what is no number fails.
    require(polarStepping != 0 && azimuthalStepping != 0,
            "you have to specify a polar and atimuthal stepping - return");
    require(polarEnd <= M_PI && polarEnd >= 0 && polarStart <= polarEnd,
            "polar end should be <= PI and >= 0 and polar end > polar start");
    require(polarStart >= 0 && polarStart < M_PI, "polar start should be >= 0 and <= PI and polar start < polar end");
    require(azimuthalEnd <= M_PI && azimuthalEnd >= 0 && azimuthalStart <= azimuthalEnd,
            "azimuthal end should be <= PI and >= 0 and azimuthal end > azimuthal start");
    require(azimuthalStart >= 0 && azimuthalStart < M_PI,
            "azimuthal start should be >= 0 and <= PI and azimuthal start < polarEnd");
    require(direction.length() > 0, "your rotation direction points to nowhere... return");
    require(polarStepping > 0, "degree polar has to be greater then zero");
    require(azimuthalStepping > 0, "degree azimuthal has to be greater then zero");
}

} // namespace

void GridBuilder::buildSpherePositions(Grid::Points& positions, double radius, const Matrix& transform, double distance)
{
    if (!(distance > 0))
        throw zeb::Exception("distance has to be greater then 0");
    const int discs = countSteps(radius, distance);
    if (discs <= 0)
        throw zeb::Exception("distance is to small");

    const auto getDiscRadius = [&](double height) { return std::sqrt(radius * radius - height * height); };
    Counter counter(positions.size(), "positions");
    visitSteps(discs, [&](int disc) {
        visitRows(getDiscRadius(disc * distance), distance, [&](double, int last) { counter.add(2 * last + 1); });
    });
    visitSteps(discs, [&](int disc) {
        const double height = disc * distance;
        appendDisc(positions, getDiscRadius(height), height, distance, transform);
    });
}

Grid::Points GridBuilder::buildLayerPositions(double radius, double distance, int parallel)
{
    const std::size_t discs = std::size_t(std::max(parallel, 0)) + 1;
    Counter counter(0, "positions");
    visitRows(radius, distance, [&](double, int last) { counter.add(discs * (2 * last + 1)); });
    Grid::Points positions;
    for (std::size_t disc = 0; disc < discs; ++disc)
        appendDisc(positions, radius, disc * distance, distance, Matrix::createIdentity());
    return positions;
}

void GridBuilder::buildRotations(Grid::Points& rotations, double polarStepping, double azimuthalStepping,
                                 const Vector4& direction, double polarStart, double polarEnd, double azimuthalStart,
                                 double azimuthalEnd)
{
    checkAngles(polarStepping, azimuthalStepping, direction, polarStart, polarEnd, azimuthalStart, azimuthalEnd);
    const auto visitRings = [&](const auto& visit) { visitAngles(polarStart, polarEnd, polarStepping, visit); };
    const auto visitRing = [&](double polar, const auto& visit) {
        visitAngles(azimuthalStart, isPole(polar) ? azimuthalStart : azimuthalEnd, azimuthalStepping, visit);
    };
    // Ends the way through too many.
    Counter counter(rotations.size(), "directions");
    visitRings([&](double polar) { visitRing(polar, [&](double) { counter.add(1); }); });

    const Matrix turn = createTurnFromY(direction);
    visitRings([&](double polar) {
        visitRing(polar, [&](double azimuth) {
            rotations.push_back(turn * Vector4(std::sin(polar) * std::cos(azimuth), std::sin(polar) * std::sin(azimuth),
                                               std::cos(polar), 0));
        });
    });
}

} // namespace zeb::indentation
