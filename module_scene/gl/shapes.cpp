/*
 * Draws spheres and a grid plane vertex by vertex around the current origin. Both spheres take
 * their points and normals from one function of two angles.
 */
#include "module_scene/gl/shapes.h"

#include "module_scene/gl/glscopes.h"

#include <cmath>

namespace zeb::scene {

namespace {

// Here latitude counts from the pole at +z, not from the equator: 0 gives z = 1, a third of M_PI
// gives z = 0.5, and M_PI gives z = -1. The unscaled point serves as the normal, since its length
// is 1.
void addSpherePoint(double longitude, double latitude, double radius)
{
    const double x = std::cos(longitude) * std::sin(latitude);
    const double y = std::sin(longitude) * std::sin(latitude);
    const double z = std::cos(latitude);
    glNormal3d(x, y, z);
    glVertex3d(x * radius, y * radius, z * radius);
}

} // namespace

void drawUnitSphere()
{
    constexpr int Slices = 8;
    constexpr int Stacks = 3;
    for (int stack = 0; stack < Stacks; ++stack) {
        glBegin(GL_TRIANGLE_STRIP);
        // Slice 8 repeats the longitude of slice 0 to close the band, so each strip has 9 pairs of
        // points.
        for (int slice = 0; slice <= Slices; ++slice) {
            const double longitude = 2 * M_PI * slice / Slices;
            addSpherePoint(longitude, M_PI * stack / Stacks, 1);
            addSpherePoint(longitude, M_PI * (stack + 1) / Stacks, 1);
        }
        glEnd();
    }
}

void drawWireSphere(double radius, int slices, int stacks)
{
    // The poles are left out, as a circle there would be a mere point: 4 stacks give circles at
    // 45, 90 and 135 degrees.
    for (int stack = 1; stack < stacks; ++stack) {
        glBegin(GL_LINE_LOOP);
        for (int slice = 0; slice < slices; ++slice)
            addSpherePoint(2 * M_PI * slice / slices, M_PI * stack / stacks, radius);
        glEnd();
    }
    for (int slice = 0; slice < slices; ++slice) {
        glBegin(GL_LINE_STRIP);
        for (int stack = 0; stack <= stacks; ++stack)
            addSpherePoint(2 * M_PI * slice / slices, M_PI * stack / stacks, radius);
        glEnd();
    }
}

void drawPlane(const QColor& color, const QColor& normalColor)
{
    constexpr int Extent = 1000;
    constexpr int Step = 10;
    const AttributeScope state;
    glDisable(GL_LIGHTING);
    glDepthFunc(GL_LEQUAL); // a new plane lies on the grid of the scene
    setDrawingColor(color);
    glBegin(GL_LINES);
    for (int i = -Extent; i <= Extent; i += Step) {
        glVertex2i(i, -Extent);
        glVertex2i(i, Extent);
        glVertex2i(-Extent, i);
        glVertex2i(Extent, i);
    }
    glEnd();
    useLineWidth(2);
    setDrawingColor(normalColor);
    glBegin(GL_LINES);
    glVertex3i(0, 0, 0);
    glVertex3i(0, 0, 100);
    glEnd();
}

} // namespace zeb::scene
