/*
 * Moves one scene element, either by a vector or to a position. The numbers are read in the user's
 * lengths, converted to the scene's under the transform lock, and for a relative move added to the
 * element's centre, so that translate() is given a target position in both cases. All refusals
 * come before the element is touched.
 */
#include "module_scene/commands/move/translate.h"

#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/userlengths.h"
#include "module_scene/tree/usermove.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::util::exactArgument;

namespace zeb::commands::scene {

namespace {

const bool m_registered = ModuleScene::ModuleSceneFactory::registerCommand<Translate>();

} // namespace

const QString Translate::CommandName = "translate";

Translate::Translate()
    : MoveCommand(
          new CommandDescriptor(QObject::tr("Translates a scene element to the given coordinates"), CommandName), 60,
          QObject::tr("Translate element"))
{
    addParameterSets(QObject::tr("The name of the scene element to translate"),
                     {createParameter<double>("x", QObject::tr("The x coordinate, in mm"), "0"),
                      createParameter<double>("y", QObject::tr("The y coordinate, in mm"), "0"),
                      createParameter<double>("z", QObject::tr("The z coordinate, in mm"), "0"),
                      createParameter<bool>("absolute", QObject::tr("An absolute or relative translation"))});
}

QString Translate::buildCommandString(const QString& element, double x, double y, double z, bool absolute)
{
    // The arg() overload with several strings fills all places in one pass, so a percent sign in
    // the element's name is not taken for a place. The flag is written as 1 or 0.
    return QString("%1(%2,%3,%4,%5,%6)")
        .arg(CommandName, element, exactArgument(x), exactArgument(y), exactArgument(z), QString::number(absolute));
}

void Translate::execute()
{
    zeb::math::Vector3 given;
    bool isAbsolute = false;
    if (!readMove(given[0], given[1], given[2], isAbsolute))
        return refuse(4000, "Parameter failure");
    const auto element = findElement();
    if (!element)
        return refuse(4000, "No selected element");
    if (!canBeMoved(*element))
        return refuse(4000, QString("Element '%1' is not transformable").arg(element->getName()));

    const auto scene = _GlobalScene();
    // Taken before the centre is read, so that the sum and the move fall under the same lock.
    const SceneLocker locker(scene.get(), SceneLocker::LOCK_TRANSFORM);
    zeb::math::Vector3 position = toSceneLengths(*scene, given);
    // A centre at (10,0,0) and a given (5,0,0), in the scene's lengths, make the target (15,0,0);
    // an absolute move takes (5,0,0) as it is.
    if (!isAbsolute)
        for (unsigned i = 0; i < 3; ++i)
            position[i] += element->getCenter()[i];
    // Tested after the conversion and the sum, as either can overflow for finite input. One
    // infinite or NaN coordinate makes the length not finite, so a single test covers all three.
    if (!std::isfinite(position.length()))
        return refuse(4000, "Parameter failure");
    // Has to exist before the element changes and be finished after it; no return lies between.
    UserMove move(element);
    element->translate(position);
    move.finish();
}

} // namespace zeb::commands::scene
