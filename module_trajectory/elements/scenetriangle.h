#pragma once

#include "kernel/main/event/event.h"
#include "module_scene/tree/scalefollower.h"
#include "module_trajectory/elements/poses.h"
#include "module_trajectory/elements/recordedposes.h"

#include <atomic>
#include <optional>

namespace zeb::scene::trajectory {

class SceneTrianglePath;

/// One station of a SceneTrianglePath: two joints and an apex, and the poses that the models have there.
///
/// It is a handle of its owner, the model or group above the path. Moving the triangle moves the owner just as
/// the corners go, and records its new pose; focusing it puts all models into their recorded poses. It keeps
/// no model alive.
class SceneTriangle : public SceneElement, public ScaleFollower
{
public:
    /// Joint one, joint two and apex as columns.
    using Corners = zeb::math::Matrix<double, 4, 3>;

    static const QString TypeName;
    static SceneElement* createElement() { return new SceneTriangle(QString()); }

    explicit SceneTriangle(const QString& name);

    QString getTypeName() const override { return TypeName; }

    /// In scene coordinates. The pivot comes to lie between the joints; no model moves.
    void setPoints(const Vector& a, const Vector& b, const Vector& c);
    /// In scene coordinates.
    Corners getTransformedPoints() const;
    /// In the user's lengths.
    Corners getMeasuredPoints() const;
    static Corners toUserLengths(Corners corners);

    Poses getElementMatrices() const;
    /// Drops the assigned transform.
    void setElementMatrices(const Poses& poses);
    /// Whether any model stands elsewhere than recorded, as after a look at a step.
    bool haveModelsLeft() const;
    /// The one pose that old files have in place of the recorded ones.
    std::optional<Matrix> getAssignedTransform() const { return m_AssignedTransform.get(); }

    /// Null outside a path that has a parent.
    zeb::util::ZPointer<SceneElement> getOwnerElement() const;
    /// Whether it keeps the limits of its path; the first triangle always does.
    bool areConstraintsFulfilled() const;

    void setTransformMatrix(const Matrix& transform) override;
    /// With its corners and recorded poses.
    void followScale(const Matrix& transform, double factor) override;
    void setChanged(CHANGECAUSE cause) override;
    void transformStart(bool withUndo) override;
    void transformFinished(SceneElement* initiator) override;

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;
    void drawGL() override;
    void initializeGL() override {}

private:
    friend class SceneTrianglePath;
    class Undo;

    zeb::util::ZPointer<SceneTrianglePath> getPath() const;
    zeb::util::ZPointer<SceneElement> getMovableOwner() const;
    bool hasOwnerLeft() const;
    void showPoses();
    void record(const Poses& poses);
    void recordFirst(const SceneElement& element, const Pose& pose);

    void placeAlone(const Matrix& transform, const Matrix& origin);
    std::optional<Matrix> takeMovement();
    void moveOwner(SceneElement& owner, const Matrix& movement);
    void carryPoses(SceneElement& owner, const Matrix& movement);

    void readElementMatrices(QXmlStreamReader& reader, Scene& scene);

    // The path calls them, since events that reach every triangle would make thousands of them slow.
    void forget(const SceneElement& model);
    void elementFocused(const zeb::main::Event* event);

    /// In the triangle's own frame.
    zeb::util::Guarded<Corners> m_Points;
    zeb::util::Guarded<RecordedPoses> m_ElementMatrices;
    zeb::util::Guarded<std::optional<Matrix>> m_AssignedTransform;
    /// The complete transform up to which the owner has followed.
    zeb::util::Guarded<Matrix> m_FollowedPlace{Matrix::createIdentity()};
    /// The owner, from the triangle's own transformStart() to the end of that move.
    zeb::util::Guarded<WeakHandle> m_HeldOwner;
    std::atomic<bool> m_ConstraintsFulfilled{true};
};

} // namespace zeb::scene::trajectory
