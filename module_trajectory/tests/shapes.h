#pragma once

#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tests/fixtures.h"

/// Meshes to move along paths and to stand in their way.
namespace zeb::trajectory::fixtures {

using Point = vcg::Point3<double>;

/// Collects grids, and makes a model of them as a loader would.
class Shape
{
public:
    /// Has the corners at(0, 0) and at(columns, rows), and faces to the side from which i turns left into j.
    Shape& addGrid(int columns, int rows, const std::function<Point(int i, int j)>& at)
    {
        const int first = int(m_Points.size()), width = columns + 1;
        for (int j = 0; j <= rows; ++j)
            for (int i = 0; i <= columns; ++i) {
                m_Points.push_back(at(i, j));
                if (const int v = first + j * width + i; i < columns && j < rows)
                    m_Triangles.insert(m_Triangles.end(), {{v, v + 1, v + width + 1}, {v, v + width + 1, v + width}});
            }
        return *this;
    }

    zeb::util::ZPointer<zeb::scene::SceneVCGModel> makeModel(const QString& name) const
    {
        using zeb::scene::MeshModel;
        MeshModel* const mesh = zeb::scene::fixtures::makeMesh(m_Points, m_Triangles);
        mesh->updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
        for (zeb::scene::CFaceO& face : mesh->m_Mesh.face)
            face.N() = normalized(cross(face.V(1)->P() - face.V(0)->P(), face.V(2)->P() - face.V(0)->P()));
        return new zeb::scene::SceneVCGModel(mesh, name);
    }

private:
    std::vector<Point> m_Points;
    std::vector<std::array<int, 3>> m_Triangles;
};

/// Centred, with a spacing of 0.5, and facing up.
inline Shape makeTerrain(int width, int depth, const std::function<double(double x, double y)>& height)
{
    return Shape().addGrid(2 * width, 2 * depth, [&](int i, int j) {
        const double x = (i - width) / 2.0, y = (j - depth) / 2.0;
        return Point(x, y, height(x, y));
    });
}

/// 60 × 80 in z = 0.
inline Shape makeSheet()
{
    return makeTerrain(60, 80, [](double, double) { return 0; });
}

/// Centred, with the edge 2 and a spacing of 0.25.
inline Shape makeCube()
{
    Shape cube;
    for (int axis = 0; axis < 3; ++axis)
        for (const double side : {-1.0, 1.0})
            cube.addGrid(8, 8, [&](int i, int j) {
                Point point;
                point[axis] = side;
                point[(axis + 1) % 3] = side * (i / 4.0 - 1);
                point[(axis + 2) % 3] = j / 4.0 - 1;
                return point;
            });
    return cube;
}

/// Centred, with the radius 1, and open just around its poles on the y axis.
inline Shape makeBall(int segments = 32)
{
    return Shape().addGrid(segments, segments / 2, [&](int i, int j) {
        const double around = 2 * M_PI * i / segments, up = (2.0 * j / (segments / 2) - 1) * 1.5;
        return Point(std::cos(up) * std::sin(around), std::sin(up), std::cos(up) * std::cos(around));
    });
}

} // namespace zeb::trajectory::fixtures
