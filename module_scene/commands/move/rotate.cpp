/*
 * Turns an element about an axis, either by an angle on top of its present placement or to an
 * absolute orientation. The two buildCommandString functions write the command as text, and
 * execute reads it back, checks element and axis, converts degrees to radians and makes the turn
 * as one user move. All checks come before the lock, so a rejected command changes nothing.
 */
#include "module_scene/commands/move/rotate.h"

#include "kernel/log/warn.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/usermove.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::math::Vector4;
using zeb::util::exactArgument;

namespace zeb::commands::scene {

namespace {

const bool m_registered = ModuleScene::ModuleSceneFactory::registerCommand<Rotate>();

} // namespace

const QString Rotate::CommandName = "rotate";

Rotate::Rotate()
    : MoveCommand(new CommandDescriptor(
                      QObject::tr("Rotates a scene element around the given vector by degree or radian"), CommandName),
                  70, QObject::tr("Rotate element"))
{
    // The order here is the order in which execute reads the values and buildCommandString writes
    // them. The default axis 0, 0, 0 is no direction, so execute rejects a command that leaves it
    // out.
    addParameterSets(
        QObject::tr("The name of the scene element to rotate"),
        {createParameter<double>("x", QObject::tr("Specifies the x-coordinate of the rotation vector"), "0"),
         createParameter<double>("y", QObject::tr("Specifies the y-coordinate of the rotation vector"), "0"),
         createParameter<double>("z", QObject::tr("Specifies the z-coordinate of the rotation vector"), "0"),
         createParameter<double>("angle", QObject::tr("Angle in radian or degree, selected by the last parameter"),
                                 "0"),
         createParameter<bool>("degree", QObject::tr("Angle in radian (0) or degree (1)"), "1"),
         createParameter<bool>("absolute", QObject::tr("An absolute or relative rotation"))});
}

QString Rotate::buildCommandString(const QString& element, double x, double y, double z, double angle, bool absolute)
{
    // The fixed 1 says that the angle is in degrees. A relative turn therefore ends in ",1,0)" and
    // an absolute one in ",1,1)".
    return QString("%1(%2,%3,%4,%5,%6,1,%7)")
        .arg(CommandName, element, exactArgument(x), exactArgument(y), exactArgument(z), exactArgument(angle),
             QString::number(absolute));
}

QString Rotate::buildCommandString(const QString& element, bool x, bool y, bool z, double angle, bool absolute)
{
    // The casts choose the overload for numbers; without them this function would call itself
    // without end. Choosing x and y gives the axis 1, 1, 0.
    return buildCommandString(element, double(x), double(y), double(z), angle, absolute);
}

void Rotate::execute()
{
    Vector4 axis;
    double angle = 0;
    bool isInDegrees = false;
    bool isAbsolute = false;
    if (!readMove(axis[0], axis[1], axis[2], angle, isInDegrees, isAbsolute))
        return warn("Parameter failure");
    const auto element = findElement();
    if (!element)
        return warn("No selected scene element");
    // Also one whose length underflows or overflows.
    if (!std::isnormal(axis.length()))
        return warn("Not a valid rotation axis");
    if (!canBeMoved(*element))
        return warn(QString("Element '%1' is not transformable").arg(element->getName()));
    // 90 becomes 90 / 180 * pi, about 1.5708.
    if (isInDegrees)
        angle = angle / 180 * M_PI;

    const SceneLocker locker(_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM);
    UserMove move(element);
    // An absolute turn is carried out for the angle 0 too, because that is an orientation of its
    // own. A relative turn by 0 would change nothing and is left out.
    if (isAbsolute)
        element->rotate(axis, angle);
    else if (angle != 0)
        *element += SceneElement::Matrix::createRotation(axis.normalized(), angle);
    move.finish();
}

} // namespace zeb::commands::scene
