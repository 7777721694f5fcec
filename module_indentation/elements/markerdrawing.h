#pragma once

#include "kernel/math/matrix.h"
#include "module_scene/gl/glscopes.h"

#include <array>
#include <vector>

namespace zeb::scene::indentation {

/// Draws round markers that face the viewer and that nothing hides, in the frame of the scene. It lives while an
/// element draws itself. The markers share one vertex array, for a grid may have millions of them.
class MarkerDrawing
{
public:
    using Color = std::array<std::uint8_t, 3>;

    /// The radius is in scene units.
    explicit MarkerDrawing(double radius);
    /// Draws what has not been drawn yet.
    ~MarkerDrawing();

    void add(const zeb::math::Vector4& center, const Color& color);

    /// The look of all markers, made once. With an OpenGL context current.
    static void createTexture();

private:
    /// As GL_T2F_C4UB_V3F has it.
    struct Vertex
    {
        float texture[2];
        std::uint8_t color[4];
        float position[3];
    };

    void draw();

    const AttributeScope m_State;
    /// From a marker's centre, counter-clockwise.
    std::array<std::array<float, 3>, 4> m_Corners;
    /// The centre from which the vertices count, so that these are exact wherever the grid lies.
    zeb::math::Vector4 m_First;
    std::vector<Vertex> m_Vertices;
};

} // namespace zeb::scene::indentation
