#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculationevents.h"
#include "kernel/math/quaternion.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_scene/tree/usermove.h"

#include <algorithm>
#include <mutex>
#include <optional>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::math::Vector3;
using zeb::math::Vector4;
using Quaternion = zeb::math::Quaternion<double>;

namespace zeb::commands::scene {

namespace {

constexpr char Name[] = "alignmodels";
constexpr std::size_t PointsPerModel = 3;
constexpr std::size_t PointsInAll = 2 * PointsPerModel;
/// Picked points have six digits, so a smaller angle between them tells nothing about their plane.
constexpr double SmallestSine = 1e-6;

struct PickedModel
{
    zeb::util::ZPointer<SceneElement> element;
    /// In the order of picking, in the units of the element's matrix.
    std::vector<Vector3> points;
};

struct Plane
{
    /// The middle of the circle through the three points.
    Vector3 center;
    Vector3 normal;
};

/// Models in the order of their first points; points whose element has left the scene do not count. Warns and
/// gives nothing for too many models or points.
std::optional<std::vector<PickedModel>> groupByModel(const Scene& scene, const Scene::PointList& points)
{
    std::vector<PickedModel> models;
    for (const auto& point : points) {
        const auto element = scene.getSceneElement(point->getElementName());
        if (point->isElementDeleted() || !element || element.get() != point->getElement())
            continue;
        auto model = std::find_if(models.begin(), models.end(),
                                  [&element](const PickedModel& known) { return known.element == element; });
        if (model == models.end())
            model = models.insert(model, {element, {}});
        // The point comes without the scaling of its element.
        model->points.push_back(point->getPoint() * element->getScalingFactor());
        if (models.size() > 2 || model->points.size() > PointsPerModel) {
            warn(models.size() > 2 ? "Only two models are allowed" : "Only 3 points per model are allowed");
            return std::nullopt;
        }
    }
    return models;
}

/// Nothing for too few points and for points on one line.
std::optional<Plane> getPlane(const std::vector<Vector3>& points)
{
    if (points.size() != PointsPerModel)
        return std::nullopt;
    const Vector3 a = points[2] - points[0];
    const Vector3 b = points[1] - points[0];
    const Vector3 normal = a.cross(b);
    if (!(normal.length() > SmallestSine * a.length() * b.length()))
        return std::nullopt;
    // Cross products, because the weights from the squared sides cancel in a slim triangle.
    const auto weight = [&normal](const Vector3& side) { return std::pow(side.length() / normal.length(), 2) / 2; };
    return Plane{points[0] + b.cross(normal) * weight(a) + normal.cross(a) * weight(b), normal.normalized()};
}

/// The shortest turn that brings one unit vector onto another.
Quaternion getTurn(const Vector3& from, const Vector3& to)
{
    Vector3 axis = from.cross(to);
    // The arc cosine alone loses half of the digits for planes that are nearly parallel.
    const double angle = std::atan2(axis.length(), from.dot(to));
    if (Vector3::clean(axis.length()) == 0) // parallel or opposite
        axis = std::abs(from[0]) == 1 ? Vector3(0, 1, 0) : Vector3(1, 0, 0);
    // Only about an axis within the plane does half a turn leave the plane parallel to itself.
    const Vector3 part = from.cross(axis.cross(from)).normalized() * std::sin(-angle / 2);
    return {part[0], part[1], part[2], std::cos(-angle / 2)};
}

/// About its own position.
Matrix4 turned(const Matrix4& transform, const Quaternion& turn)
{
    const Quaternion q = Quaternion(transform) * turn;
    const auto clean = &Vector3::clean;
    Matrix4 result = Quaternion(clean(q.x()), clean(q.y()), clean(q.z()), clean(q.w())).getMatrix();
    for (unsigned row = 0; row < 4; ++row)
        result(row, 3) = transform(row, 3);
    return result;
}

Vector3 moved(const Matrix4& by, const Vector3& point)
{
    const Vector4 result = by * Vector4(point[0], point[1], point[2], 1);
    return {result[0], result[1], result[2]};
}

/// The normal of the plane on the side that looks away from the centre of the element.
Vector3 getOutwards(const Plane& plane, const SceneElement& element)
{
    const Vector4 center = getPlacedBox(element).getCenter();
    const Vector3 inwards = Vector3(center[0], center[1], center[2]) - plane.center;
    return plane.normal.dot(inwards) >= 0 ? -plane.normal : plane.normal;
}

/// The order in which the points were picked decides which way the model is turned, and few expect that.
void tellIfBetween(const SceneElement& model, const Vector3& pickedSide, const SceneElement& reference,
                   const Vector3& outwards)
{
    const Vector4 center = getPlacedBox(model).getCenter();
    const double height = outwards.dot(Vector3(center[0], center[1], center[2]) - pickedSide);
    if (height < -0.1 * model.getBoundingSphereDiameter())
        Overseer::getOutputConsole()->appendText(
            QObject::tr("'%1' lies between its picked side and '%2'. To have it beyond, pick its points the other way "
                        "round.")
                .arg(model.getName(), reference.getName()));
}

} // namespace

/// Turns the model with the first selected point until the plane through its three points is parallel
/// to the one through three points of another model; with a distance, also puts the centre of its three
/// points there before that plane.
class AlignModels : public Command
{
public:
    AlignModels();
    ~AlignModels() override { EventManager::unregisterAllEventFunctionsOf(this); }

    void execute() override;

private:
    enum SetID { WithDistance = 0, TurnOnly = 1 };

    /// A move would wait for a calculation, and spoil it otherwise. Events come on several threads, and the last one
    /// has to see everything.
    void showAvailability(const Event*)
    {
        const std::lock_guard lock(m_Mutex);
        disableCommand(isCalculating() || _GlobalScene()->getSelectedPoints().size() != PointsInAll);
    }

    std::mutex m_Mutex;
};

AlignModels::AlignModels()
    : Command(new CommandDescriptor(QObject::tr("Aligns a model to another model based on two planes"), Name),
              new CommandGUIDescriptor(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"), 40, Name,
                                       QObject::tr("Aligns a model to another model"),
                                       new QIcon(":/module_scene/image/alignmodels.png")))
{
    m_ExecutionMode = Ordered;
    ParameterSet withDistance(WithDistance, QString());
    withDistance.addParameter(new Parameter<double>(
        QObject::tr("distance"), QObject::tr("distance between the planes setup up by selected points, in mm")));
    getParameterSets() = {withDistance, ParameterSet(TurnOnly, QString())};
    for (const unsigned long event : {events::POINTS_SELECTED, events::POINTS_DESELECTED, events::POINTS_REPLACED,
                                      events::CALCULATION_STARTED, events::CALCULATION_ENDED})
        listen(this, event, &AlignModels::showAvailability);
    disableCommand(true);
}

void AlignModels::execute()
{
    const auto scene = _GlobalScene();
    const SceneLocker locker(scene.get(), SceneLocker::LOCK_TRANSFORM);
    const Scene::PointList points = scene->getSelectedPoints();
    if (points.size() > PointsInAll)
        warn("Too much points selected - only 6 points for two planes allowed");

    const bool hasDistance = getSelectedID() == WithDistance;
    double distance = 0;
    if (hasDistance &&
        !(readParameter(mp_SelectedParameterSet, 0, distance) && std::isfinite(toSceneLength(*scene, distance))))
        return warn("Parameter failure");
    auto models = groupByModel(*scene, points);
    if (!models)
        return;
    models->resize(2);
    const std::optional<Plane> plane = getPlane(models->front().points);
    const std::optional<Plane> referencePlane = getPlane(models->back().points);
    if (!plane || !referencePlane)
        return warn("You have to select 3 Points per model for 2 models");
    SceneElement& model = *models->front().element;
    if (!model.isTransformable())
        return warn(QString("Element '%1' is not transformable").arg(model.getName()));

    const Matrix4 present = model.getTransformMatrix();
    Matrix4 place = turned(present, getTurn(plane->normal, referencePlane->normal));
    const SceneElement& reference = *models->back().element;
    const Vector3 outwards = getOutwards(*referencePlane, reference);
    const Vector3 target = referencePlane->center + outwards * toSceneLength(*scene, distance);
    if (hasDistance) {
        const Vector3 way = target - moved(place * present.getInverse(), plane->center);
        place = Matrix4::createTranslation(way[0], way[1], way[2]) * place;
    }

    UserMove move(&model);
    model.setTransformMatrix(place);
    move.finish();
    if (hasDistance)
        tellIfBetween(model, target, reference, outwards);
}

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<AlignModels>();

} // namespace

} // namespace zeb::commands::scene
