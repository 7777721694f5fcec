/*
 * Puts the children of a named parent into the order in which the command lists their names.
 * buildCommand writes such a command from elements, and execute turns the names back into elements
 * before it hands the complete list to the parent. A name that cannot be resolved ends the command
 * with a warning and the old order stays.
 */
#include "module_scene/commands/element/reorderchilds.h"

#include "kernel/log/warn.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::log::warn;
using zeb::util::quoteArgument;

namespace zeb::commands::scene {

namespace {

const bool isRegistered = ModuleScene::ModuleSceneFactory::registerCommand<ReorderChilds>();

} // namespace

const char* const ReorderChilds::CommandName = "reorderchilds";

ReorderChilds::ReorderChilds()
    : Command(new CommandDescriptor("Reorders the children of a node", CommandName))
{
    m_ExecutionMode = Application;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>("parentname", QObject::tr("The name of the parent node")));
    set.addParameter(new Parameter<std::vector<QString>>("childs", QObject::tr("Name of the childs")));
    getParameterSets() = {set};
}

QString ReorderChilds::buildCommand(const zeb::util::ZPointer<SceneElement>& parent, const SceneElement::List& order)
{
    // For a parent P with the children b and a this gives reorderchilds(P,[b,a]). The brackets
    // keep the names together as one list argument, and an empty order leaves them empty.
    QStringList names;
    for (const auto& element : order)
        names << quoteArgument(element->getName());
    return QString("%1(%2,[%3])").arg(CommandName, quoteArgument(parent->getName()), names.join(','));
}

void ReorderChilds::execute()
{
    if (getSelectedID() != 0)
        return warn("ParameterSet failure");
    QString parentName;
    std::vector<QString> names;
    if (!readParameters(getSelectedParameterSet(), parentName, names))
        return warn("Parameter failure");
    const auto parent = _GlobalScene()->getSceneElement(parentName);
    if (!parent)
        return warn(QObject::tr("Sceneelement '%1' not found").arg(parentName));
    SceneElement::List order;
    for (const QString& name : names) {
        // The result is stored before it is tested. That does no harm, because the list is local
        // and the parent is not touched until every name has been found.
        order.push_back(parent->findChildWithName(name, false));
        if (!order.back())
            return warn(QObject::tr("Sceneelement '%1' is not a child of '%2'").arg(name, parentName));
    }
    parent->reorderChilds(order);
}

} // namespace zeb::commands::scene
