#pragma once

#include <QString>
#include <QStringList>

#include <algorithm>
#include <array>
#include <functional>

/// Texts of PLY files.
namespace zeb::test {

/// From lines such as "0 0 1" and "3 0 1 2".
inline QByteArray makePly(const QStringList& vertices, const QStringList& faces)
{
    const QString header = "ply\nformat ascii 1.0\nelement vertex %1\nproperty float x\nproperty float y\n"
                           "property float z\nelement face %2\nproperty list uchar int vertex_indices\nend_header\n";
    return (header.arg(vertices.size()).arg(faces.size()) + (vertices + faces).join('\n') + '\n').toUtf8();
}

/// Grids of squares that become one mesh.
class Grids
{
public:
    using Point = std::array<double, 3>;

    /// Has the corners at(0, 0) and at(columns, rows).
    Grids& add(int columns, int rows, const std::function<Point(int i, int j)>& at)
    {
        for (int j = 0; j <= rows; ++j)
            for (int i = 0; i <= columns; ++i) {
                const int v = m_Vertices.size(), above = v + columns + 1;
                const auto [x, y, z] = at(i, j);
                m_Vertices << QString("%1 %2 %3").arg(x).arg(y).arg(z);
                if (i < columns && j < rows)
                    m_Faces << QString("4 %1 %2 %3 %4").arg(v).arg(v + 1).arg(above + 1).arg(above);
            }
        return *this;
    }

    QByteArray toPly() const { return makePly(m_Vertices, m_Faces); }

private:
    QStringList m_Vertices, m_Faces;
};

/// A square around the origin, of squares of 0.125.
inline QByteArray makeTerrain(int width, const std::function<double(double x, double y)>& getHeight)
{
    const auto at = [&](int i, int j) {
        const double x = i / 8.0 - width / 2.0, y = j / 8.0 - width / 2.0;
        return Grids::Point{x, y, getHeight(x, y)};
    };
    return Grids().add(8 * width, 8 * width, at).toPly();
}

/// 60 × 80 in z = 0, around the origin, of squares of 0.5.
inline QByteArray makeSheet()
{
    return Grids().add(120, 160, [](int i, int j) { return Grids::Point{i / 2.0 - 30, j / 2.0 - 40, 0}; }).toPly();
}

/// Around the origin, with the edge 2, of squares of 0.25.
inline QByteArray makeCube()
{
    Grids cube;
    for (int axis = 0; axis < 3; ++axis)
        for (const double side : {-1.0, 1.0})
            cube.add(8, 8, [&](int i, int j) {
                Grids::Point point{side, side * (i / 4.0 - 1), j / 4.0 - 1};
                std::rotate(point.begin(), point.begin() + axis, point.end());
                return point;
            });
    return cube.toPly();
}

} // namespace zeb::test
