/*
 * Samples a height function into an ASCII PLY mesh of quads. Vertices are numbered row by row as
 * they are appended, and faces refer to those numbers.
 */
#pragma once

#include <QString>

#include <functional>

namespace zeb::test {

/// The text of a PLY file with a square terrain, of squares of 0.125, around the origin.
inline QByteArray makeTerrain(int width, const std::function<double(double x, double y)>& getHeight)
{
    const int cells = 8 * width;
    QStringList vertices, faces;
    for (int j = 0; j <= cells; ++j)
        for (int i = 0; i <= cells; ++i) {
            const double x = i / 8.0 - width / 2.0, y = j / 8.0 - width / 2.0;
            // Taken before the vertex is appended. For width 1 a row has 9 vertices, so vertex 0
            // has 9 above it: face 4 0 1 10 9.
            const int v = vertices.size(), above = v + cells + 1;
            vertices << QString("%1 %2 %3\n").arg(x).arg(y).arg(getHeight(x, y));
            if (i < cells && j < cells)
                faces << QString("4 %1 %2 %3 %4\n").arg(v).arg(v + 1).arg(above + 1).arg(above);
        }
    const QString header = "ply\nformat ascii 1.0\nelement vertex %1\nproperty float x\nproperty float y\n"
                           "property float z\nelement face %2\nproperty list uchar int vertex_indices\nend_header\n";
    return (header.arg(vertices.size()).arg(faces.size()) + vertices.join("") + faces.join("")).toUtf8();
}

} // namespace zeb::test
