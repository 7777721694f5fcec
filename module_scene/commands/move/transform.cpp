#include "module_scene/commands/move/transform.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/commands/movecommand.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/io/place.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/tree/usermove.h"

#include <algorithm>

using namespace zeb::main;
using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::SceneElement;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<Transform>();

/// Name and matrix, as they stand in a command string.
QStringList getArguments(const SceneElement& element)
{
    QStringList numbers;
    for (unsigned i = 0; i < 16; ++i)
        numbers << zeb::util::exactArgument(element.getTransformMatrix()[i]);
    return {zeb::util::quoteArgument(element.getName()), "[" + numbers.join(',') + "]"};
}

} // namespace

const QString Transform::CommandName = "transform";

Transform::Transform()
    : Command(new CommandDescriptor(QObject::tr("Sets the transformmatrix of a scene element"), CommandName))
{
    m_ExecutionMode = Ordered;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>(QObject::tr("name"), QObject::tr("The name of the scene element")));
    set.addParameter(new Parameter<std::vector<double>>(QObject::tr("matrix"), QObject::tr("Transform matrix")));
    getParameterSets() = {set};
}

QString Transform::getCommandString(const SceneElement* element)
{
    return CommandName + "(" + getArguments(*element).join(',') + ")";
}

Transform* Transform::getTransformCommand(const SceneElement* element)
{
    auto* const command = new Transform;
    command->m_Applies = false;
    const QStringList arguments = getArguments(*element);
    if (!command->setParameters(arguments))
        logError(QString("Couldn't cast string '%1' to a zReal vector!").arg(arguments.last()));
    return command;
}

void Transform::execute()
{
    if (!m_Applies)
        return;
    QString name;
    std::vector<double> numbers;
    if (!readParameters(mp_SelectedParameterSet, name, numbers))
        return warn("Parameter failure");
    if (numbers.size() != 16)
        return logError(QString("Invalid size (%1) of vector found").arg(numbers.size()));
    const auto scene = zeb::scene::_GlobalScene();
    const auto element = scene->getSceneElement(name);
    if (!element)
        return warn(QString("Element with name '%1' wasn't found").arg(name));
    if (!canBeMoved(*element))
        return refuse(4000, QString("Element '%1' is not transformable").arg(name));
    SceneElement::Matrix matrix;
    std::copy(numbers.begin(), numbers.end(), matrix.data());
    if (!zeb::scene::isPlace(matrix))
        return refuse(4000, QObject::tr("'%1' stays as it is, because the matrix has no inverse").arg(name));
    // What a macro has kept of the mouse can be undone, and finds its contacts, as it did under the hand.
    const zeb::scene::SceneLocker locker(scene.get(), zeb::scene::SceneLocker::LOCK_TRANSFORM);
    zeb::scene::UserMove move(element);
    SceneElement::List moved{element};
    // The selection node only stands for its members: they have to go the same way, as under the mouse.
    if (const auto* const group = dynamic_cast<zeb::scene::MultipleElementsSelection*>(element.get())) {
        group->carryMembers(matrix * group->getTransformMatrix().getInverse());
        moved = group->getChilds();
    }
    element->setTransformMatrix(matrix);
    refitGroups(moved);
    move.finish();
}

} // namespace zeb::commands::scene
