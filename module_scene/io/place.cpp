#include "module_scene/io/place.h"

#include <cmath>

namespace zeb::scene {

/// By the determinant of the columns, each with length 1, so that neither tiny models nor survey coordinates matter.
bool isPlace(const zeb::math::Matrix4& matrix)
{
    constexpr double Rounding = 1e-15;
    zeb::math::Vector4 columns[4];
    for (unsigned column = 0; column < 4; ++column)
        columns[column] =
            zeb::math::Vector4(matrix(0, column), matrix(1, column), matrix(2, column), matrix(3, column)).normalized();
    double determinant = 0;
    for (unsigned i = 0; i < 4; ++i) {
        // The cross product leaves out the last component, as the minor does.
        const double minor = columns[(i + 1) % 4].cross(columns[(i + 2) % 4]).dot(columns[(i + 3) % 4]);
        determinant += (i % 2 == 0 ? minor : -minor) * columns[i][3];
    }
    return std::abs(determinant) > Rounding;
}

bool isPlace(const Pose& pose)
{
    return isPlace(pose.transform) && isPlace(pose.origin);
}

bool isPlace(const xml::StoredPose& pose)
{
    return isPlace(pose.transform) && (!pose.origin || isPlace(*pose.origin));
}

PlaceRefused::PlaceRefused(const SceneElement& element, zeb::log::Place place)
    : Exception(QObject::tr("A place of '%1' is left out, because its matrix has no inverse").arg(element.getName()),
                place)
{
}

} // namespace zeb::scene
