#pragma once

#include "kernel/math/matrix.h"
#include "kernel/util/guarded.h"

#include <QString>

#include <cmath>
#include <memory>
#include <optional>
#include <vector>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::indentation {

using zeb::math::Vector4;

// The angles of a grid are radians; commands and fields have degrees.

constexpr double toRadians(double degrees)
{
    return degrees / 180 * M_PI;
}

constexpr double toDegrees(double radians)
{
    return radians / M_PI * 180;
}

/// How many steps lead from an angle to the last of a range. Degrees that divide without a rest do so in radians too,
/// although their quotient is rounded.
inline double countAngleSteps(double range, double stepping)
{
    return std::floor(range / stepping + 1e-9);
}

/// The placements at which a job tries its moving element: each position with each self angle and each rotation
/// direction. Lengths are scene lengths, angles radians.
///
/// Results and events know a position or a direction by its place in the list or by its address, so the lists never
/// change once the grid is shared. It is shared as `std::shared_ptr<const Grid>`, and so may be read on any thread.
class Grid
{
public:
    using Points = std::vector<Vector4>;

    /// Stored in files and sent to peers.
    enum GridType : int {
        NoType = 0,
        FullSphere = 1,
        HalfSphere = 2,
        TrajectoryGroupPlane = 4,
        /// Without a name; loaded and saved, never offered.
        Unnamed = 8,
        CenterCenterCylinder = 16,
        IndentationPlane = 32,
        BoundingBoxStatic = 64,
        BoundingBoxMobile = 128
    };

    struct ShieldInfo
    {
        double radianPolarStepping = 0;
        double radianAzimuthalStepping = 0;
        double polarStart = 0;
        double polarEnd = 0;
        double azimuthalStart = 0;
        double azimuthalEnd = 0;
        double directionStepping = 0;
        double directionSteppingStart = 0;
        double directionSteppingEnd = 0;
        /// Where +Y of the rotation directions is turned to; the axis of the self angles.
        Vector4 sphereDirection;
    };

    /// More would fill the memory. Builders throw, and load() refuses.
    static constexpr std::size_t MostPoints = 5'000'000;
    static constexpr std::size_t MostSelfAngles = 100'000;

    Grid() = default;
    /// Throws zeb::Exception when there would be too many self angles. Symmetric ones are 0 and its multiples to both
    /// sides; others begin at the start of their range.
    Grid(GridType type, Points positions, Points rotations, int parallel, bool symmetric, const ShieldInfo& info,
         const QString& indentationPlaneName, double distance, double combinedRadius, double offset);

    GridType getType() const { return m_Type; }
    const Points& getPositions() const { return m_Positions; }
    const Points& getRotations() const { return m_Rotations; }
    const std::vector<double>& getSelfAngles() const { return m_SelfAngles; }
    const ShieldInfo& getShieldInfo() const { return m_Info; }
    QString getIndentationPlaneName() const { return mp_IndentationPlaneName->get(); }
    /// The plane has got another name. Nothing else of a shared grid ever changes.
    void followName(const QString& oldName, const QString& newName) const;
    double getDistance() const { return m_Distance; }
    double getCombinedRadius() const { return m_CombinedRadius; }
    double getOffset() const { return m_Offset; }
    int getParallel() const { return m_Parallel; }

    /// By address; none for a vector of another grid.
    std::optional<std::size_t> findPosition(const Vector4* position) const;
    /// With all lengths multiplied, as a scene does that changes its scale.
    std::shared_ptr<const Grid> createRescaled(double factor) const;

    /// Before the grid is shared.
    void setPositions(Points positions) { m_Positions = std::move(positions); }

    /// The element "grid" in a document that the caller has begun.
    void save(QXmlStreamWriter* writer) const;
    /// From the start of "grid" to its end. Null, with a message, when that holds no usable grid.
    static std::shared_ptr<Grid> load(QXmlStreamReader* reader);

    /// What the user calls a type; null for one that is not offered.
    static QString getTypeName(GridType type);
    /// NoType for any other text.
    static GridType findType(const QString& name);
    static bool isStorable(int type);

private:
    static std::vector<double> calculateSelfAngles(const ShieldInfo& info, bool symmetric);

    GridType m_Type = NoType;
    Points m_Positions;
    Points m_Rotations;
    std::vector<double> m_SelfAngles;
    ShieldInfo m_Info;
    /// Shared with rescaled copies.
    std::shared_ptr<zeb::util::Guarded<QString>> mp_IndentationPlaneName =
        std::make_shared<zeb::util::Guarded<QString>>();
    double m_Distance = 0;
    double m_CombinedRadius = 0;
    double m_Offset = 0;
    int m_Parallel = 0;
    bool m_IsSymmetric = true;
};

using GridPointer = std::shared_ptr<const Grid>;

} // namespace zeb::indentation
