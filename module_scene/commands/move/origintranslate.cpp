/*
 * Sets the position part of the focused element's origin matrix to three given coordinates.
 * execute reads and converts the numbers, checks the element, and only then locks the scene and
 * makes the change as one user move. focusChanged keeps the command available just while the
 * focused element allows a change of its origin.
 */
#include "module_scene/commands/move/origintranslate.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_scene/tree/usermove.h"

using namespace zeb::main;
using namespace zeb::scene;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<OriginTranslate>();

} // namespace

const QString OriginTranslate::CommandName = "origintranslate";

OriginTranslate::OriginTranslate()
    : SceneCommand(new CommandDescriptor(QObject::tr("Translates the local origin of an element"), CommandName),
                   nullptr)
{
    m_ExecutionMode = Ordered;
    const QString description = QObject::tr("%1 part of the absolute origin position in the model coordinatesystem");
    ParameterSet set(0, QString());
    for (const QString& axis : {QObject::tr("x"), QObject::tr("y"), QObject::tr("z")})
        set.addParameter(new Parameter<double>(axis, description.arg(axis)));
    getParameterSets() = {set};
    // Nothing is known to be focused yet; focusChanged enables the command later.
    disableCommand(true);
}

void OriginTranslate::execute()
{
    const auto scene = _GlobalScene();
    zeb::math::Vector3 given;
    const bool isRead = readParameters(mp_SelectedParameterSet, given[0], given[1], given[2]);
    const zeb::math::Vector3 position = toSceneLengths(*scene, given);
    // One look at the length finds a coordinate that is infinite or not a number, including one
    // that became so in the conversion. The position is computed before isRead is tested, but not
    // used if reading failed.
    if (!isRead || !std::isfinite(position.length()))
        return refuse(QObject::tr("Parameter failure"));
    const auto element = getFocusedElement();
    if (!element)
        return refuse(QObject::tr("No selected element"));
    if (!element->isOriginChangeable())
        return refuse(QObject::tr("Origin of the element %1 cannot changed!").arg(element->getName()));

    const SceneLocker locker(scene.get(), SceneLocker::LOCK_TRANSFORM);
    // Begun before the origin changes and finished after it, so the change lies between the two.
    UserMove move(element);
    SceneElement::Matrix origin = element->getOrigin();
    // Only the last column is replaced, and the rest of the origin stays. The values are absolute:
    // giving 1, 2, 3 twice leaves the origin at 1, 2, 3.
    for (unsigned row = 0; row < 3; ++row)
        origin(row, 3) = position[row];
    element->setOrigin(origin);
    move.finish();
}

void OriginTranslate::focusChanged()
{
    const auto element = getFocusedElement();
    disableCommand(!element || !element->isOriginChangeable());
}

} // namespace zeb::commands::scene
