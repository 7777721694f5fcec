/*
 * Places an element by a full matrix of 16 numbers and, with the second parameter set, also
 * replaces its origin matrix. Commands are written by getCommandString and getTransformCommand
 * through the same helpers, so their numbers come in the order that readMatrix expects. execute
 * checks the element and both matrices before it locks the scene and changes anything. For a
 * selection of several elements the members are carried along, and at the end the groups of what
 * was moved are refitted.
 */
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

enum Set { WithoutOrigin = 0, WithOrigin = 1 };

const bool isRegistered = zeb::scene::ModuleScene::ModuleSceneFactory::registerCommand<Transform>();

// Writes the numbers in the matrix's own storage order, column by column, so a shift stands in the
// numbers 13 to 15. readMatrix copies them back in the same order.
QString writeMatrix(const SceneElement::Matrix& matrix)
{
    QStringList numbers;
    for (unsigned i = 0; i < 16; ++i)
        numbers << zeb::util::exactArgument(matrix[i]);
    return "[" + numbers.join(',') + "]";
}

/// Name and matrix, as they stand in a command string.
QStringList getArguments(const SceneElement& element)
{
    return {zeb::util::quoteArgument(element.getName()), writeMatrix(element.getTransformMatrix())};
}

/// Whether the last row is 0 0 0 1, up to what rounding makes of it under the mouse. It is not when the numbers were
/// written row by row.
bool keepsParallels(const SceneElement::Matrix& matrix)
{
    // Subtracting 1 from the corner makes the wanted row a zero vector, so its length measures the
    // deviation. A shift by 5 along x that was written row by row ends up here as 5 0 0 1, has the
    // length 5 and is rejected.
    constexpr double Rounding = 1e-12;
    const SceneElement::Vector row(matrix(3, 0), matrix(3, 1), matrix(3, 2), matrix(3, 3) - 1);
    return row.length() <= Rounding;
}

/// Nothing, and a message, for numbers that place no element.
std::optional<SceneElement::Matrix> readMatrix(const std::vector<double>& numbers, const QString& element)
{
    // The matrix has room for exactly 16 numbers, and the copy below does not check for that.
    if (numbers.size() != 16) {
        logError(QString("Invalid size (%1) of vector found").arg(numbers.size()));
        return std::nullopt;
    }
    SceneElement::Matrix matrix;
    std::copy(numbers.begin(), numbers.end(), matrix.data());
    if (!zeb::scene::isPlace(matrix))
        refuse(4000, QObject::tr("'%1' stays as it is, because the matrix has no inverse").arg(element));
    else if (!keepsParallels(matrix))
        refuse(4000, QObject::tr("'%1' stays as it is, because the last row of the matrix is not 0 0 0 1. Its numbers "
                                 "stand column by column.")
                         .arg(element));
    else
        return matrix;
    return std::nullopt;
}

} // namespace

const QString Transform::CommandName = "transform";

Transform::Transform()
    : Command(new CommandDescriptor(QObject::tr("Sets the transformmatrix of a scene element"), CommandName))
{
    m_ExecutionMode = Ordered;
    auto* const name = new Parameter<QString>(QObject::tr("name"), QObject::tr("The name of the scene element"));
    auto* const matrix = new Parameter<std::vector<double>>(QObject::tr("matrix"), QObject::tr("Transform matrix"));
    ParameterSet set(WithoutOrigin, QString());
    ParameterSet withOrigin(WithOrigin, QString());
    for (ParameterSet* const each : {&set, &withOrigin}) {
        each->addParameter(name);
        each->addParameter(matrix);
    }
    withOrigin.addParameter(new Parameter<std::vector<double>>(
        QObject::tr("origin"), QObject::tr("Matrix that places the geometry in the frame of the element")));
    getParameterSets() = {set, withOrigin};
}

QString Transform::getCommandString(const SceneElement* element)
{
    return CommandName + "(" + getArguments(*element).join(',') + ")";
}

Transform* Transform::getTransformCommand(const SceneElement* element, bool withOrigin)
{
    // This command holds a placement as parameters and does not carry it out: with m_Applies off,
    // execute returns at once. The caller gets it even if the parameters could not be set, which
    // is only logged.
    auto* const command = new Transform;
    command->m_Applies = false;
    QStringList arguments = getArguments(*element);
    if (withOrigin)
        arguments << writeMatrix(element->getOrigin());
    if (!command->setParameters(arguments))
        logError(QString("Couldn't cast string '%1' to a zReal vector!").arg(arguments.last()));
    return command;
}

void Transform::execute()
{
    if (!m_Applies)
        return;
    const bool hasOrigin = getSelectedID() == WithOrigin;
    QString name;
    std::vector<double> numbers, originNumbers;
    // The number of variables has to fit the selected set, hence the two calls.
    if (hasOrigin ? !readParameters(mp_SelectedParameterSet, name, numbers, originNumbers)
                  : !readParameters(mp_SelectedParameterSet, name, numbers))
        return warn("Parameter failure");
    const auto scene = zeb::scene::_GlobalScene();
    const auto element = scene->getSceneElement(name);
    if (!element)
        return warn(QString("Element with name '%1' wasn't found").arg(name));
    if (!canBeMoved(*element))
        return refuse(4000, QString("Element '%1' is not transformable").arg(name));
    if (hasOrigin && !element->isOriginChangeable())
        return refuse(4000, QObject::tr("Origin of the element %1 cannot changed!").arg(name));
    const auto matrix = readMatrix(numbers, name);
    // Without an origin argument the present origin stands in, so that the test below suits both
    // sets; it is not written back. Reading both matrices first means that a bad origin also keeps
    // the new placement from being applied.
    const auto origin = hasOrigin ? readMatrix(originNumbers, name) : element->getOrigin();
    if (!matrix || !origin)
        return;
    // What a macro has kept of the mouse can be undone, and finds its contacts, as it did under the hand.
    const zeb::scene::SceneLocker locker(scene.get(), zeb::scene::SceneLocker::LOCK_TRANSFORM);
    zeb::scene::UserMove move(element);
    SceneElement::List moved{element};
    // The selection node only stands for its members: they have to go the same way, as under the mouse.
    if (const auto* const group = dynamic_cast<zeb::scene::MultipleElementsSelection*>(element.get())) {
        // The product is the step from the old placement to the new one: if the group goes from x
        // = 2 to x = 5, it is a shift by 3, and a member at x = 10 belongs at x = 13. It needs the
        // old matrix of the group, so it has to come before setTransformMatrix.
        group->carryMembers(*matrix * group->getTransformMatrix().getInverse());
        // From here on the members count as moved, not the node that stands for them.
        moved = group->getChilds();
    }
    if (hasOrigin)
        element->setOrigin(*origin);
    element->setTransformMatrix(*matrix);
    // Before an Enclosure leaves its turn to its members.
    move.noteChange();
    // Has to follow the new matrix, since the groups are fitted to where the moved elements now
    // are.
    refitGroups(moved);
    move.finish();
}

} // namespace zeb::commands::scene
