/*
 * Sends the contact triangles and highlighted borders of one model at one time step to OpenGL in
 * immediate mode. drawContactFaces picks one of four colourings and opens the primitive; the
 * sending helpers only emit colours, normals and corners, so they must run between its glBegin and
 * glEnd. Comparing two looks tells whether a picture drawn for one can stand for the other.
 */
#include "module_collision/elements/contactdrawing.h"

#include <GL/gl.h>

#include <algorithm>
#include <array>
#include <tuple>

using namespace zeb::collision;

namespace zeb::scene::collision {

namespace {

using Color = std::array<GLfloat, 4>;

// The colour's own alpha is ignored; the given one takes its place.
Color withAlpha(const QColor& color, double alpha)
{
    return {GLfloat(color.redF()), GLfloat(color.greenF()), GLfloat(color.blueF()), GLfloat(alpha)};
}

void sendFaces(const CollisionGroup& group, const QColor& color, double alpha)
{
    glColor4fv(withAlpha(color, alpha).data());
    for (const CFaceO* face : group.getFaces())
        if (!face->isDeleted())
            for (int corner = 0; corner < 3; ++corner)
                glVertex3dv(face->V(corner)->P().v);
}

void sendInOneColor(const GroupList& step, const QColor& color, double alpha)
{
    for (const CollisionGroup* group : step)
        sendFaces(*group, color, alpha);
}

/// The oldest first, so that the newer ones cover it.
void sendByAge(const CollisionGroups& groups, const ContactLook& look)
{
    // The cap at step + 1 keeps look.step - age from falling below zero. At step 7 with 3 gradient
    // steps, ages 2, 1 and 0 draw steps 5, 6 and 7; at step 1 only ages 1 and 0 are left.
    const unsigned long steps = std::min<unsigned long>(look.step + 1, look.values.gradientSteps);
    for (unsigned long age = steps; age-- > 0;)
        sendInOneColor(*groups.getCollisionGroupTimeT(look.step - age), look.values.gradient.interpolate(age),
                       look.values.alpha);
}

/// The faces outside of the group that share an edge with it.
FaceSet findRim(const CollisionGroup& group)
{
    std::vector<const CFaceO*> rim;
    for (const CFaceO* face : group.getFaces())
        for (int edge = 0; edge < 3; ++edge)
            if (const CFaceO* other = face->neighbour(edge).face; other && !group.isCollisionGroupMember(other))
                rim.push_back(other);
    // A face that touches the group along two edges was noted twice; the set keeps it once.
    return FaceSet(rim.begin(), rim.end());
}

/// Vertices without a distance are transparent, so the group and its rim fade out towards them.
void sendByDistance(const CollisionGroup& group, const ContactLook& look)
{
    const DistanceField& distances = group.getDistanceField();
    if (distances.empty())
        return;
    // Runs parallel to the distances, with one more entry at the end: with 4 distances, a vertex
    // that has none gets index 4, the transparent colour.
    std::vector<Color> colors;
    colors.reserve(distances.size() + 1);
    for (const auto& [vertex, distance] : distances)
        colors.push_back(withAlpha(look.values.gradient.interpolate(distance), 1));
    // Where a search that finds nothing ends.
    colors.push_back(withAlpha(look.modelColor, 0));

    // Normals are sent here because this colouring is drawn lit.
    const auto send = [&](const FaceSet& faces) {
        for (const CFaceO* face : faces)
            for (int corner = 0; corner < 3; ++corner) {
                const CVertexO* const vertex = face->V(corner);
                glColor4fv(colors[distances.find(vertex) - distances.begin()].data());
                glNormal3dv(vertex->N().v);
                glVertex3dv(vertex->P().v);
            }
    };
    send(findRim(group));
    send(group.getFaces());
}

} // namespace

bool ContactLook::operator==(const ContactLook& other) const
{
    // Whatever changes the picture must be in this tuple, or a picture kept for an equal look
    // would go stale.
    const auto tied = [](const ContactLook& look) {
        return std::tie(look.step, look.revision, look.values.alpha, look.values.gradientSteps,
                        look.values.showDistanceField, look.values.gradient, look.modelColor);
    };
    return tied(*this) == tied(other);
}

void drawContactFaces(const CollisionGroups& groups, const ContactLook& look)
{
    const GroupList* const step = groups.getCollisionGroupTimeT(look.step);
    if (!step)
        return;
    const bool isOverlay = groups.overlayColorEnabled();
    const bool isByDistance = !isOverlay && look.values.showDistanceField;
    // Set before glBegin, as OpenGL refuses glEnable inside a primitive. The colour material lets
    // glColor act under lighting, and rescaling evens out the normals under a uniform model scale.
    if (isByDistance) {
        glEnable(GL_LIGHTING);
        glEnable(GL_COLOR_MATERIAL);
        glEnable(GL_RESCALE_NORMAL);
    }

    glBegin(GL_TRIANGLES);
    if (isOverlay) {
        sendInOneColor(*step, groups.getOverlayColorTimeT(look.step), look.values.alpha);
    } else if (isByDistance) {
        for (const CollisionGroup* group : *step)
            sendByDistance(*group, look);
    } else if (look.values.gradientSteps > 0) {
        sendByAge(groups, look);
    } else {
        for (const CollisionGroup* group : *step)
            sendFaces(*group, group->getColor(), look.values.alpha);
    }
    glEnd();
}

void drawContactBorders(const CollisionGroups& groups, unsigned long step)
{
    const GroupList* const list = groups.getCollisionGroupTimeT(step);
    if (!list)
        return;
    glBegin(GL_LINES);
    // The borders are computed anew on each call, but only for highlighted groups.
    for (const CollisionGroup* group : *list)
        if (group->isHighLighted())
            for (const auto& [from, to] : group->getBorder()) {
                glVertex3dv(from->P().v);
                glVertex3dv(to->P().v);
            }
    glEnd();
}

} // namespace zeb::scene::collision
