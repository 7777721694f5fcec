#pragma once

#include "kernel/main/usersettings.h"
#include "module_scene/tree/sceneelement.h"

#include <QString>

namespace zeb::collision {
class CollisionGroup;
}
namespace zeb::scene::diagram {
class SceneReferencePlane;
}
namespace zeb::scene::fittingtools {
class SceneFittingPlane;
}

namespace zeb::util::diagram {

/// How steeply a surface slopes against the reference plane (dip) and which way (dip direction), in degrees.
///
/// It copies the plane's orientation and the user's style when it is made, and keeps nothing alive. Any thread; the
/// caller that asks about a group holds the read lock of its CollisionGroups.
class Angles
{
public:
    enum DIP_DIRECTION_STYLE { STYLE_SIGNED = 0, STYLE_FULL_CIRCLE = 1 };
    static constexpr zeb::main::UserSetting<int> Style{"settings/dipdirectionstyle", STYLE_SIGNED};

    /// Against the plane of the global scene.
    Angles();
    /// Without a plane all angles are NaN.
    explicit Angles(const zeb::scene::diagram::SceneReferencePlane* plane);

    /// The angles of a region of the model, as model and plane stood in its time step; NaN when that is not known. A
    /// plane goes with the model that carries it, and counts as it is now otherwise. See calculate().
    void getAnglesFor(double* dip, double* dipDirection, const zeb::collision::CollisionGroup* group,
                      const zeb::scene::SceneElement* model, unsigned long step, bool* upward = nullptr) const;
    /// The angles of a fitting plane where it is now.
    void getAnglesFor(double* dip, double* dipDirection, const zeb::scene::fittingtools::SceneFittingPlane* plane,
                      bool* upward = nullptr) const;

    /// The same as texts.
    void getAnglesFor(QString* dip, QString* dipDirection, const zeb::collision::CollisionGroup* group,
                      const zeb::scene::SceneElement* model, unsigned long step) const;
    void getAnglesFor(QString* dip, QString* dipDirection,
                      const zeb::scene::fittingtools::SceneFittingPlane* plane) const;
    /// With one decimal, or "nan". What rounds to a whole turn is "0.0", and half a turn has no sign.
    static QString toText(double angle);
    /// For the titles of columns.
    static QString explainDip();
    static QString explainDipDirection();

    /// For a normal in the frame of an element with that transform. A dip above 90° loses 90°. The dip direction grows
    /// from the plane's direction counter-clockwise about its normal, or the other way when right aligned, and is NaN
    /// for a level surface. Upward, which may be null: whether a sloping surface faces the side of the plane's normal.
    void calculate(double* dip, double* dipDirection, const zeb::math::Vector4& normal, bool rightAligned,
                   const zeb::math::Matrix4& transform, bool* upward = nullptr) const;

private:
    double getDipDirection(const zeb::math::Vector4& projection, bool rightAligned) const;

    zeb::math::Vector4 m_ReferenceNormal;
    zeb::math::Vector4 m_ReferenceDirection;
    /// In the plane, a quarter turn from its direction.
    zeb::math::Vector4 m_ReferenceSide;
    DIP_DIRECTION_STYLE m_DipDirectionStyle = STYLE_SIGNED;
    /// Takes the plane along.
    zeb::scene::SceneElement::WeakHandle m_Carrier;
};

/// Where the surface of a model was in a time step, seen from where the carrier of the reference plane is now; that may
/// be null. A matrix of zeros when it is not known.
zeb::math::Matrix4 getPlaceIn(unsigned long step, const zeb::scene::SceneElement& model,
                              const zeb::scene::SceneElement* carrier);

} // namespace zeb::util::diagram
