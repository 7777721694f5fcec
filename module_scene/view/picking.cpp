#include "module_scene/view/picking.h"

#include "kernel/util/parameterstringanalyzer.h"
#include "module_scene/model/scenevcgmodel.h"

#include <limits>

namespace zeb::scene {

namespace {

vcg::Point3<double> pointOf(const Camera::Vector& vector)
{
    return {vector[0], vector[1], vector[2]};
}

} // namespace

Pick pick(const Scene::List& elements, const Camera::Ray& ray, Scene::SELECTIONCOMMANDTYPE wanted)
{
    Pick nearest;
    double nearestDistance = std::numeric_limits<double>::max();
    const vcg::Line3<double> line{pointOf(ray.near), pointOf(ray.far)};

    for (const auto& element : elements) {
        if (!element->isIntersectable() || !element->isVisible())
            continue;
        double distance = nearestDistance;
        Pick met;
        met.element = element;
        if (element->getTypeName() == SceneVCGModel::TypeName) {
            auto& model = static_cast<SceneVCGModel&>(*element);
            const CFaceO* face = nullptr;
            if (!model.intersect(line, &face, met.point, distance, wanted == Scene::SELECT_NEAREST_VERTEX))
                continue;
            if (face)
                met.face = model.getMeshModel()->m_Mesh.face.indexOf(face);
        } else if (wanted != Scene::SELECT_ELEMENT || !element->intersect(ray.near, ray.far, &distance)) {
            continue;
        }
        if (distance < nearestDistance) {
            nearest = met;
            nearestDistance = distance;
        }
    }
    return nearest;
}

QString selectionCommand(const QString& command, Scene::SELECTIONCOMMANDTYPE wanted, const Pick& met)
{
    if (!met.element)
        return {};
    const QString name = zeb::util::quoteArgument(met.element->getName());
    if (wanted == Scene::SELECT_ELEMENT)
        return QString("%1([%2])").arg(command, name);

    if (met.face == SelectedPoint::NoFace)
        return {};
    const QString face = QString::number(met.face);
    if (wanted == Scene::SELECT_FACE)
        return QString("%1(%2,%3)").arg(command, name, face);
    const auto coordinate = [&met](int axis) { return zeb::util::exactArgument(met.point[axis]); };
    return QString("%1(%2,[%3,%4,%5],%6)").arg(command, name, coordinate(0), coordinate(1), coordinate(2), face);
}

} // namespace zeb::scene
