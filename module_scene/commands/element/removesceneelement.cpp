#include "module_scene/commands/element/removesceneelement.h"

#include "kernel/gui/confirm.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/refuser.h"
#include "kernel/main/event/fire.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "kernel/util/parameterstringanalyzer.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/elements/scenecoordinatesystem.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

#include <algorithm>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::util::ZPointer;

namespace zeb::commands::scene {

namespace {

const bool m_Registered = ModuleScene::ModuleSceneFactory::registerCommand<RemoveSceneElement>();

constexpr char LogSource[] = "commands/element/removesceneelement.cpp";
constexpr zeb::log::Warner warn(LogSource);
constexpr Refuser refuse(LogSource);

bool liesOn(const SelectedPoint& point, const SceneElement& element)
{
    return !point.isElementDeleted() && point.getElement() == &element;
}

void removeSelectedPointsToo(const SceneElement& element)
{
    for (const auto& point : _GlobalScene()->getSelectedPoints())
        if (liesOn(*point, element))
            _GlobalScene()->removeSelectedPoint(point.get());
}

void removeLinesToo(const SceneElement& element)
{
    for (const auto& lines : _GlobalScene()->getSceneElementsOfType(LinesSceneElement::TypeName)) {
        const auto& points = static_cast<LinesSceneElement&>(*lines).getPoints();
        if (std::any_of(points.begin(), points.end(), [&](const auto& point) { return liesOn(*point, element); }))
            _GlobalScene()->removeElement(lines.get());
    }
}

/// The scene may take another scale without the element.
void removeElement(SceneElement& element)
{
    const auto scene = _GlobalScene();
    if (element.isInternal()) {
        warn(QString("'%1' is an internal node, you cannot remove it").arg(element.getName()));
        return;
    }
    std::optional<CalculationBarrier> barrier;
    if (element.getTypeName() == SceneVCGModel::TypeName || element.findFirstChildOfType(SceneVCGModel::TypeName, true))
        barrier.emplace(CalculationBarrier::Stop);
    removeSelectedPointsToo(element);
    removeLinesToo(element);
    const double oldFactor = scene->getGlobalScalingFactor();
    scene->removeElement(&element);
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    rescalePositions(scene->getElementList(), scene->getGlobalScalingFactor() / oldFactor);
}

/// Members may have gone with a parent that was selected too.
void removeSelectedElements()
{
    const SceneElement::List selected = _GlobalScene()->getSelectedElements();
    if (selected.empty())
        return refuse(QObject::tr("No selected element"));
    const SceneElement::List none;
    fire(zeb::events::SCENE_ELEMENTS_SELECTION, &none);
    for (const auto& element : selected)
        if (_GlobalScene()->isExisting(element.get()))
            removeElement(*element);
}

} // namespace

const char* const RemoveSceneElement::CommandName = "removesceneelement";

RemoveSceneElement::RemoveSceneElement()
    : SceneCommand(new CommandDescriptor("Deletes a scene element", CommandName), nullptr)
{
    const auto addEntry = [this](CommandGUIDescriptor::GUIFLAG flag, const QString& group) {
        auto* const entry = new CommandGUIDescriptor(flag, group, 30, CommandName, QObject::tr("Delete active element"),
                                                     new QIcon(":/module_scene/image/delete.png"));
        entry->setGUIOpenFunction(boost::bind(&RemoveSceneElement::useSelectedElement, this, _1, _2));
        getCommandGUIDescriptors().push_back(entry);
    };
    addEntry(CommandGUIDescriptor::TOOLBAR, QObject::tr("Element"));
    addEntry(CommandGUIDescriptor::CONTEXTMENU, "scenetree");
    getCommandGUIDescriptors().front()->setShortcut(QKeySequence("Shift+Delete"));
    disableGUIDescriptors(getCommandGUIDescriptors(), true);

    ParameterSet set(0, QString());
    set.addParameter(new Parameter<QString>("name", "Name of an element"));
    getParameterSets() = {set};
    listen(this, zeb::events::SCENE_STRUCTURE_LOCKED, &RemoveSceneElement::structureLockChanged);
    listen(this, zeb::events::SCENE_STRUCTURE_UNLOCKED, &RemoveSceneElement::structureLockChanged);
}

void RemoveSceneElement::useSelectedElement(QAction*, CommandGUIDescriptor*)
{
    const auto element = getFocusedElement();
    if (!element)
        return;
    const QString question = QObject::tr("Are you sure you want delete the element with name '%1'?");
    if (!zeb::gui::confirm(nullptr, QObject::tr("Delete element"), question.arg(element->getName())))
        return;
    Overseer::executeNativeCommand(QString("%1(%2)").arg(CommandName, zeb::util::quoteArgument(element->getName())));
}

void RemoveSceneElement::execute()
{
    if (getSelectedID() != 0) {
        warn("Invalid parameterset specified!");
        return;
    }
    QString name;
    if (!readParameters(getSelectedParameterSet(), name)) {
        warn(QObject::tr("Parameter failure"));
        return;
    }
    const auto element = _GlobalScene()->getSceneElement(name);
    if (!element)
        warn(QObject::tr("Sceneelement '%1' not found").arg(name));
    else if (element->getTypeName() == MultipleElementsSelection::TypeName)
        removeSelectedElements();
    else
        removeElement(*element);
}

void RemoveSceneElement::focusChanged()
{
    if (m_StructureLocked)
        return;
    const auto element = getFocusedElement();
    const bool canRemove = element && element->getTypeName() != SceneCoordinateSystem::TypeName;
    disableCommand(false);
    disableGUIDescriptors(getCommandGUIDescriptors(), !canRemove);
}

void RemoveSceneElement::structureLockChanged(const Event* event)
{
    m_StructureLocked = *static_cast<const bool*>(event->getData());
    if (m_StructureLocked)
        disableCommand(true);
    else
        focusChanged();
}

} // namespace zeb::commands::scene
