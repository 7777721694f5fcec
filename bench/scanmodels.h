/*
 * Brings generated scans into the global scene and readies two of them for the search for
 * contacts. The surfaces are stored turned, so each model needs the matrix of its scan to stand
 * upright.
 */
#pragma once

#include "bench/scans.h"
#include "bench/scripting.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_scene/tests/fixtures.h"

/// Scans as models of the scene.
namespace zeb::bench {

inline zeb::util::ZPointer<zeb::scene::SceneElement> addScan(const Scan& scan, const QString& name)
{
    // Takes over the points as they are stored, still turned. Setting the matrix is left to the
    // caller.
    const zeb::util::ZPointer<zeb::scene::SceneElement> model = new zeb::scene::SceneVCGModel(
        zeb::scene::fixtures::makeMesh(scan.surface.points, scan.surface.triangles), name);
    zeb::scene::_GlobalScene()->addElement(model.get());
    return model;
}

/// The two balls, of 200,000 and 980,000 triangles, unless they are there.
inline void setUpBalls()
{
    // Looking for the mover is enough, because it is added last: if it is there, so is the
    // obstacle.
    if (zeb::scene::_GlobalScene()->getSceneElement("mover"))
        return;
    for (const auto& [role, name] : {std::pair(Role::Obstacle, "obstacle"), {Role::Mover, "mover"}}) {
        const Scan scan = ball(role);
        zeb::math::Matrix4 upright;
        scan.matrix.toColumns(upright.data());
        addScan(scan, name)->setTransformMatrix(upright);
    }
    run(QString("setcollisionhandler(%1,%2)")
            .arg(zeb::collision::CollisionTypes::DefaultHandlerName)
            .arg(ContactDistance));
}

} // namespace zeb::bench
