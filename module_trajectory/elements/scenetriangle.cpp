#include "module_trajectory/elements/scenetriangle.h"

#include "kernel/main/command/undoredomanager.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/userlengths.h"
#include "module_trajectory/elements/scenetrianglepath.h"
#include "module_trajectory/elements/unlitscope.h"
#include "module_trajectory/trajectoryhandler.h"

using zeb::main::Event;
using zeb::main::UndoRedoManager;
using zeb::util::ZPointer;

namespace zeb::scene::trajectory {

const QString SceneTriangle::TypeName = "SceneTriangle";

namespace {

using Matrix = SceneElement::Matrix;
using Vector = SceneElement::Vector;

const SceneElementFactory::Register Type(SceneTriangle::TypeName, &SceneTriangle::createElement);

template <unsigned Columns>
void scaleColumn(zeb::math::Matrix<double, 4, Columns>& matrix, unsigned column, double factor)
{
    for (unsigned row = 0; row < 3; ++row)
        matrix(row, column) *= factor;
    matrix(3, column) = 1;
}

void scaleCorners(SceneTriangle::Corners& corners, double factor)
{
    for (unsigned corner = 0; corner < 3; ++corner)
        scaleColumn(corners, corner, factor);
}

void scaleTranslation(Matrix& matrix, double factor)
{
    scaleColumn(matrix, 3, factor);
}

/// The identity where the direction lies along the z axis, or is none.
Matrix turnZOnto(const Vector& direction)
{
    const Vector axis = Vector(0, 0, 1, 0).cross(direction);
    if (axis.length() == 0)
        return Matrix::createIdentity();
    // createRotation() turns clockwise.
    return Matrix::createRotation(axis.normalized(), -std::atan2(axis.length(), direction[2]));
}

/// The models whose poses a move of the triangle records.
SceneElement::List getModelsOf(SceneElement& owner)
{
    if (owner.getTypeName() == SceneVCGModel::TypeName)
        return {&owner};
    return owner.findAllChildsOfType(SceneVCGModel::TypeName, true);
}

/// Whether a selection of several elements moves the owner, or a part of it, by itself.
bool isInMultipleSelection(SceneElement& owner)
{
    const auto selection = _GlobalScene()->getSelectionNode();
    if (!selection || !selection->isFocused())
        return false;
    const auto isMember = [&](const auto& element) { return selection->hasAsChild(element, false); };
    const SceneElement::List models = getMovingModels(owner);
    return isMember(&owner) || std::any_of(models.begin(), models.end(), isMember);
}

} // namespace

/// A triangle's place, what it has recorded of its owner, and where that stands.
class SceneTriangle::Undo : public zeb::main::Memento
{
public:
    explicit Undo(const SceneTriangle& triangle)
        : m_Triangle(triangle.getWeakHandle())
        , m_Transform(triangle.getTransformMatrix())
        , m_Origin(triangle.getOrigin())
    {
        const auto owner = triangle.getMovableOwner();
        const List models = owner ? getModelsOf(*owner) : List();
        m_Recorded.set(selectPoses(triangle.getElementMatrices(), models));
        m_Standing.set(getPoses(models));
    }

    void setState() override
    {
        const auto element = m_Triangle.lock();
        if (!element)
            return;
        auto& triangle = static_cast<SceneTriangle&>(*element);
        triangle.placeAlone(m_Transform, m_Origin);
        triangle.record(m_Recorded.get());
        takePoses(m_Standing.get());
    }

    Memento* clone() override
    {
        const auto element = m_Triangle.lock();
        return element ? new Undo(static_cast<SceneTriangle&>(*element)) : nullptr;
    }

private:
    WeakHandle m_Triangle;
    Matrix m_Transform;
    Matrix m_Origin;
    RecordedPoses m_Recorded;
    RecordedPoses m_Standing;
};

SceneTriangle::SceneTriangle(const QString& name)
    : SceneElement(name)
{
    m_Serializable = true;
    m_Reparentable = false;
    m_OriginChangeable = true;
}

void SceneTriangle::setPoints(const Vector& a, const Vector& b, const Vector& c)
{
    const Vector centroid = (a + b + c) / 3;
    const Vector pivot = (a + b) / 2;
    const Matrix turn = turnZOnto((c - a).cross(b - a).normalized());
    const auto frameAt = [&turn](const Vector& at) { return Matrix::createTranslation(at[0], at[1], at[2]) * turn; };

    const Matrix toLocal = frameAt(centroid).getInverse();
    Corners corners;
    double diameter = 0;
    double* next = corners.data();
    for (const Vector& corner : {a, b, c}) {
        next = std::copy_n((toLocal * corner).data(), 4, next);
        diameter = std::max(diameter, 2 * (corner - centroid).length());
    }
    m_Points = corners;
    m_BoundingSphereDiameter = diameter;

    const Vector offset = -(toLocal * pivot);
    placeAlone(frameAt(pivot), Matrix::createTranslation(offset[0], offset[1], offset[2]));
}

SceneTriangle::Corners SceneTriangle::getTransformedPoints() const
{
    return getCompleteTransformMatrix() * m_Points.get();
}

SceneTriangle::Corners SceneTriangle::getMeasuredPoints() const
{
    return toUserLengths(getTransformedPoints());
}

SceneTriangle::Corners SceneTriangle::toUserLengths(Corners corners)
{
    scaleCorners(corners, 1 / toSceneLength(*_GlobalScene(), 1));
    std::transform(corners.data(), corners.data() + 12, corners.data(), &Vector::clean);
    return corners;
}

Poses SceneTriangle::getElementMatrices() const
{
    return m_ElementMatrices.get().get();
}

void SceneTriangle::setElementMatrices(const Poses& poses)
{
    RecordedPoses recorded;
    recorded.set(poses);
    m_ElementMatrices = recorded;
    m_AssignedTransform = std::nullopt;
}

void SceneTriangle::record(const Poses& poses)
{
    m_ElementMatrices.with([&poses](RecordedPoses& recorded) { recorded.set(poses); });
}

/// Takes the pose of a model that has none here yet.
void SceneTriangle::recordFirst(const SceneElement& element, const Pose& pose)
{
    if (element.getTypeName() == SceneVCGModel::TypeName)
        m_ElementMatrices.with([&](RecordedPoses& recorded) { recorded.add(element, pose); });
}

ZPointer<SceneTrianglePath> SceneTriangle::getPath() const
{
    return dynamic_cast<SceneTrianglePath*>(getParentSceneElement().get());
}

ZPointer<SceneElement> SceneTriangle::getOwnerElement() const
{
    const auto parent = getParentSceneElement();
    return parent ? parent->getParentSceneElement() : parent;
}

ZPointer<SceneElement> SceneTriangle::getMovableOwner() const
{
    const auto owner = getOwnerElement();
    return owner && owner->isTransformable() ? owner : ZPointer<SceneElement>();
}

bool SceneTriangle::haveModelsLeft() const
{
    const Poses poses = getElementMatrices();
    return countStanding(poses) < poses.size();
}

/// Not when some members of a group still stand there.
bool SceneTriangle::hasOwnerLeft() const
{
    const auto owner = getMovableOwner();
    const Poses poses = owner ? selectPoses(getElementMatrices(), getMovingModels(*owner)) : Poses();
    return !poses.empty() && countStanding(poses) == 0;
}

bool SceneTriangle::areConstraintsFulfilled() const
{
    if (const auto path = getPath())
        path->checkConstraints();
    return m_ConstraintsFulfilled;
}

void SceneTriangle::setTransformMatrix(const Matrix& transform)
{
    // Throws before anything has changed: no movement leads on from a singular place.
    static_cast<void>(getTransformMatrix().getInverse());
    SceneElement::setTransformMatrix(transform);
}

void SceneTriangle::followScale(const Matrix& transform, double factor)
{
    m_BoundingSphereDiameter = m_BoundingSphereDiameter * factor;
    m_Points.with([factor](Corners& corners) { scaleCorners(corners, factor); });
    m_AssignedTransform.with([factor](std::optional<Matrix>& pose) {
        if (pose)
            scaleTranslation(*pose, factor);
    });
    m_ElementMatrices.with([factor](RecordedPoses& poses) { poses.rescale(factor); });
    Matrix origin = getOrigin();
    scaleTranslation(origin, factor);
    placeAlone(transform, origin);
}

/// Neither the owner nor a recorded pose goes along.
void SceneTriangle::placeAlone(const Matrix& transform, const Matrix& origin)
{
    m_FollowedPlace = transform * origin;
    placeAt(transform);
    setOrigin(origin);
}

/// What the corners have done since the last call that gave a result; none when only the pivot has moved.
std::optional<Matrix> SceneTriangle::takeMovement()
{
    const Matrix place = getCompleteTransformMatrix();
    if (isSamePlace(place, m_FollowedPlace.get()))
        return std::nullopt;
    return place * m_FollowedPlace.exchange(place).getInverse();
}

/// Every change of transform or origin ends here, and a refused step never does.
void SceneTriangle::setChanged(CHANGECAUSE cause)
{
    if (const auto path = getPath())
        path->doubtConstraints();
    const auto movement = cause == CHANGED_TRANSFORM ? takeMovement() : std::nullopt;
    if (const auto owner = getMovableOwner()) {
        if (!movement)
            owner->setChanged(cause);
        else if (m_HeldOwner.get().lock() == owner)
            moveOwner(*owner, *movement);
        else
            carryPoses(*owner, *movement);
    }
    SceneElement::setChanged(cause);
}

void SceneTriangle::moveOwner(SceneElement& owner, const Matrix& movement)
{
    owner.setTransformMatrix(movement * owner.getTransformMatrix());
    record(getPoses(getModelsOf(owner)));
}

/// For a triangle that is placed from outside, as by a selection or the undo of its move. Those place further
/// triangles and the owner too, so the owner goes along only with the triangle in whose pose it stands.
void SceneTriangle::carryPoses(SceneElement& owner, const Matrix& movement)
{
    Poses poses = selectPoses(getElementMatrices(), getMovingModels(owner));
    if (countStanding(poses) == poses.size() && !isInMultipleSelection(owner))
        return moveOwner(owner, movement);
    for (auto& [model, pose] : poses)
        pose.transform = movement * pose.transform;
    record(poses);
}

void SceneTriangle::transformStart(bool withUndo)
{
    if (withUndo) {
        // A look at a step, or undo, may have taken the owner elsewhere since the triangle was chosen. The caller may
        // keep the first undo step to itself, until the triangle has moved.
        auto look = UndoRedoManager::withholdMemento([this] {
            if (hasOwnerLeft())
                showPoses();
        });
        UndoRedoManager::addMemento(new Undo(*this));
        if (look)
            UndoRedoManager::addMemento(look.release());
    }
    SceneElement::transformStart(false);
    if (const auto owner = getMovableOwner()) {
        m_HeldOwner = owner->getWeakHandle();
        owner->transformStart(false);
    }
}

/// Also comes when anything above the triangle has been moved.
void SceneTriangle::transformFinished(SceneElement* initiator)
{
    SceneElement::transformFinished(initiator);
    if (const auto owner = m_HeldOwner.exchange({}).lock())
        owner->transformFinish(getParentSceneElement().get());
}

void SceneTriangle::forget(const SceneElement& model)
{
    m_ElementMatrices.with([&model](RecordedPoses& poses) { poses.remove(model); });
}

void SceneTriangle::elementFocused(const Event* event)
{
    if (event->getData() == static_cast<SceneElement*>(this))
        showPoses();
}

void SceneTriangle::showPoses()
{
    if (arePosesInUse())
        return;
    lookAtPoses(getElementMatrices(), &areAnyStoredPosesTaken);
    zeb::trajectory::TrajectoryHandler::getInstance()->followModels();
}

void SceneTriangle::drawGL()
{
    const Corners corners = m_Points.get();
    const double* const a = &corners(0, 0);
    const double* const b = &corners(0, 1);
    const double* const c = &corners(0, 2);
    const QColor axisColor = areConstraintsFulfilled() ? Qt::cyan : Qt::red;
    const QColor apexColor = axisColor.darker(150);

    const UnlitScope unlit;
    setDrawingColor(axisColor);
    useLineWidth(3);
    glBegin(GL_LINES);
    glVertex3dv(a);
    glVertex3dv(b);
    glEnd();

    useLineWidth(1);
    glBegin(GL_LINE_STRIP);
    glVertex3dv(b);
    setDrawingColor(apexColor);
    glVertex3dv(c);
    setDrawingColor(axisColor);
    glVertex3dv(a);
    glEnd();

    setDrawingColor(apexColor.darker(150));
    glBegin(GL_LINES);
    glVertex3d(0, 0, 0);
    glVertex3d(0, 0, 0.3 * getBoundingSphereDiameter());
    glVertex3dv(c);
    glVertex3d((a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2);
    glEnd();
}

} // namespace zeb::scene::trajectory
