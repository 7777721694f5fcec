/*
 * Works out what leaves the scene along with the chosen elements, and takes it out. The
 * constructor fixes the leaving nodes and the lines that lose a point; findLosses() names them and
 * run() removes them, both from the same sets, so the question and the removal agree. Each chosen
 * element then goes through remove(), which also fits the remaining positions and the views to the
 * scene's new scale.
 */
#include "module_scene/commands/element/removal.h"

#include "kernel/log/warn.h"
#include "kernel/main/running/calculation.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/lossquestion.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"

#include <algorithm>

using namespace zeb::scene;
using zeb::log::warn;
using zeb::main::CalculationBarrier;

namespace zeb::commands::scene {

namespace {

/// More of them are only counted.
constexpr int MostNames = 8;

QString quote(const SceneElement& element)
{
    return QString("'%1'").arg(element.getName());
}

/// Under the scene's lock, so that no other thread sees a child without parent.
void returnChildren(const SceneElement& element)
{
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_SCENE);
    if (const auto parent = element.getParentSceneElement())
        for (const auto& child : element.getChilds())
            parent->addChild(child, true);
}

// Models without a bounding box do not count, and a scene without models gives false.
bool isAnyModelLeft()
{
    const auto models = _GlobalScene()->getSceneElementsOfType(SceneVCGModel::TypeName);
    return std::any_of(models.begin(), models.end(), [](const auto& model) { return model->hasBoundingBox(); });
}

} // namespace

Removal::Removal(const SceneElement::List& chosen)
    : m_Chosen(chosen)
{
    // A modifier is entered alone, since its children stay. Internal elements and the root enter
    // nothing, so nothing below them is counted as leaving on their account.
    for (const auto& element : chosen)
        if (element->isModifier())
            m_Nodes.push_back(element);
        else if (!element->isInternal() && element != _GlobalScene()->getRootNode())
            Scene::getAllNodes(element, m_Nodes);
    // A node listed twice, as when a parent and its child are both chosen, counts once here.
    for (const auto& element : m_Nodes)
        m_Leaving.insert(element.get());
    // A line from model A to model B is caught when only A goes, wherever the line itself stands.
    // Lines that leave anyway are passed over, or they would be named twice.
    for (const auto& lines : _GlobalScene()->getSceneElementsOfType(LinesSceneElement::TypeName)) {
        const auto points = static_cast<const LinesSceneElement&>(*lines).getPoints();
        if (!isLeaving(*lines) &&
            std::any_of(points.begin(), points.end(), [this](const auto& point) { return isLeaving(*point); }))
            m_Lines.push_back(lines);
    }
}

bool Removal::isLeaving(const SelectedPoint& point) const
{
    // The deletion is asked first, because the address of a deleted element may belong to another
    // one by now.
    return !point.isElementDeleted() && m_Leaving.contains(point.getElement());
}

/// The nearest first, so that a group names its models before what the user has put on them.
QStringList Removal::findNamesBelow() const
{
    QStringList names;
    // The list is queue and record of visited elements in one: it grows while the loop walks it,
    // so its iterators must outlive push_back(). If group G holds A and B, and A holds P, the
    // names come as A, B, P. The chosen ones are in it from the start and so are not named.
    SceneElement::List found = m_Chosen;
    for (auto parent = found.begin(); parent != found.end(); ++parent) {
        // The stations of a path are no work apart from it.
        if (!(*parent)->isAParentNode() && (*parent)->getTypeName() != SceneVCGModel::TypeName)
            continue;
        for (const auto& child : (*parent)->getChilds()) {
            if (!isLeaving(*child) || std::find(found.begin(), found.end(), child) != found.end())
                continue;
            found.push_back(child);
            // An element that is not serializable goes unnamed, but its own children are still
            // looked at.
            if (child->isSerializable())
                names << quote(*child);
        }
    }
    return names;
}

QStringList Removal::findLosses() const
{
    QStringList losses = findNamesBelow();
    for (const auto& lines : m_Lines)
        losses << quote(*lines);
    // Nine names are all shown, since 9 - 8 = 1 would only swap a name for a count; ten become
    // eight names and "2 other elements". What other modules lose is added afterwards and is not
    // cut.
    if (const int more = losses.size() - MostNames; more > 1)
        losses = losses.mid(0, MostNames) << QObject::tr("%1 other elements").arg(more);

    SceneChange change{SceneChange::Removed, {}};
    for (const auto& element : m_Nodes)
        change.types.insert(element->getTypeName());
    return losses + zeb::scene::findLosses(change);
}

void Removal::run() const
{
    // Declared out here so that the barrier stands until run() returns, and not just within the
    // if.
    std::optional<CalculationBarrier> barrier;
    if (std::any_of(m_Nodes.begin(), m_Nodes.end(),
                    [](const auto& element) { return element->getTypeName() == SceneVCGModel::TypeName; }))
        barrier.emplace(CalculationBarrier::Stop);
    // Gathered before anything goes, while the tree below the chosen elements is still whole.
    const QStringList losses = findLosses();
    const auto scene = _GlobalScene();
    // The points go before their elements, because isLeaving() says no to a point whose element is
    // already deleted.
    for (const auto& point : scene->getSelectedPoints())
        if (isLeaving(*point))
            scene->removeSelectedPoint(point.get());
    for (const auto& lines : m_Lines)
        scene->removeElement(lines.get());
    for (const auto& element : m_Chosen)
        // It may have gone with a parent that was chosen too.
        if (scene->isExisting(element.get()))
            remove(*element);
    zeb::gui::announceLosses(losses);
}

/// The scene may take another scale without the element.
void Removal::remove(SceneElement& element) const
{
    if (element.isInternal())
        return warn(QString("'%1' is an internal node, you cannot remove it").arg(element.getName()));
    // The children must have moved to the parent before the modifier goes, as the constructor
    // counted them as staying.
    if (element.isModifier())
        returnChildren(element);
    const auto scene = _GlobalScene();
    // Read anew for each element, so the changes multiply: a factor that goes from 0.1 to 0.2 and
    // then to 0.6 gives 2 and 3, together 6.
    const double oldFactor = scene->getGlobalScalingFactor();
    scene->removeElement(&element);
    // Taken only after the element is out, and held to the end, so it covers the new positions and
    // the call to the viewer.
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    const double change = scene->getGlobalScalingFactor() / oldFactor;
    rescalePositions(scene->getElementList(), change);
    auto* const viewer = zeb::gui::Viewer::getInstance();
    // Else the views would be inside a small model that takes the place of a large one.
    if (change > 1 && isAnyModelLeft())
        viewer->keepPictures(change);
    else
        viewer->followScale(change);
}

} // namespace zeb::commands::scene
