/*
 * Keeps one run of a grid over two elements: the poses they had, the grid and a list of results
 * that point into it. Results are changed by taking the list, replacing entries by altered copies
 * and storing the list again. Rescaling builds a whole new job. The result window and the grid
 * shown in the scene are made on demand and given up in the destructor.
 */
#include "module_indentation/gridjob.h"

#include "kernel/main/overseer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_collision/groups/groupedits.h"
#include "module_collision/handler.h"
#include "module_indentation/elements/scenegrid.h"
#include "module_indentation/gui/gridjobmainwidget.h"
#include "module_indentation/indentationsettings.h"
#include "module_scene/tree/scene.h"

#include <QDateTime>

using zeb::math::Matrix4;
using zeb::scene::_GlobalScene;
using zeb::scene::indentation::SceneGrid;
using zeb::scene::xml::StoredPose;

namespace zeb::indentation {

namespace {

bool hasSelectedFaces(const zeb::collision::CollisionGroupsMap& groups)
{
    return std::any_of(groups.begin(), groups.end(),
                       [](const auto& ofModel) { return ofModel.second->getSceneElement()->isFaceSelected(); });
}

} // namespace

QString GridJob::GridResultEntry::createInfo() const
{
    // Each arg() fills the lowest marker left, so the order of calls sets the layout: direction,
    // position, self angle, as in "0 1 0 || 5 0 2 || 0.5". Both pointers must be set.
    QString text = "%1 %2 %3 || %4 %5 %6 || %7";
    for (unsigned i = 0; i < 3; ++i)
        text = text.arg(Vector4::clean((*direction)[i]));
    for (unsigned i = 0; i < 3; ++i)
        text = text.arg((*position)[i]);
    return text.arg(selfAngle);
}

QString GridJob::describe(const Vector4& position)
{
    return QString("%1 %2 %3").arg(position[0]).arg(position[1]).arg(position[2]);
}

std::optional<std::size_t> GridJob::getLimit()
{
    // A negative setting means no limit, while 0 keeps no result at all.
    const int most = settings::StoredResults.read();
    return most < 0 ? std::nullopt : std::optional<std::size_t>(most);
}

void GridJob::sortByArea(Results& results)
{
    // Stable, so results of equal area keep their order.
    std::stable_sort(results.begin(), results.end(), [](const auto& a, const auto& b) { return a->area > b->area; });
}

bool GridJob::canTry(const ElementHandle& movingElement, const ElementHandle& staticElement)
{
    zeb::collision::GroupBindingMap byModel, byUnit;
    zeb::collision::Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
    return byUnit.count(movingElement) && byUnit.count(staticElement);
}

GridJob::GridJob() = default;

// Both elements must exist, as their poses are recorded here. The name goes down to minutes only,
// so two jobs can share it.
GridJob::GridJob(const ElementHandle& movingElement, const ElementHandle& staticElement, GridPointer grid)
    : m_MovingElement(movingElement)
    , m_StaticElement(staticElement)
    , m_Grid(std::move(grid))
    , m_StaticPose(StoredPose{staticElement->getTransformMatrix(), staticElement->getOrigin()})
    , m_MobilePose(StoredPose{movingElement->getTransformMatrix(), movingElement->getOrigin()})
    , m_Name(QDateTime::currentDateTime().toString("dd.MM hh:mm"))
{
}

GridJob::GridJob(const GridJob& refined, GridPointer grid)
    : GridJob(refined.m_MovingElement, refined.m_StaticElement, std::move(grid))
{
    // The delegated constructor has recorded the present poses. Those of the refined job replace
    // them, so that the new grid belongs to the same placement.
    if (!refined.hasPoses())
        return;
    m_StaticPose = refined.m_StaticPose;
    m_MobilePose = refined.m_MobilePose;
}

GridJob::~GridJob()
{
    removeSceneGrid();
    if (!m_ResultWindow)
        return;
    // The job may be gone when this runs, so the lambda takes a copy of the window pointer instead
    // of this.
    zeb::util::postToApplicationThread([window = m_ResultWindow] {
        if (!window)
            return;
        window->close();
        // showResults() turned off deletion on closing, so it has to be asked for here.
        window->deleteLater();
    });
}

std::shared_ptr<GridJob> GridJob::createRescaled(double factor) const
{
    const Matrix4 scaling = Matrix4::createScaling(factor);
    const auto rescale = [&scaling](std::optional<StoredPose> pose) {
        // Scaling from the left and its inverse from the right multiply the translation and leave
        // the rotation: with factor 10, a shift by (1, 2, 3) becomes (10, 20, 30).
        if (pose)
            pose->transform = scaling * pose->transform * scaling.getInverse();
        if (pose && pose->origin)
            pose->origin = scaling * *pose->origin * scaling.getInverse();
        return pose;
    };
    const std::shared_ptr<GridJob> job(new GridJob);
    job->m_MovingElement = m_MovingElement;
    job->m_StaticElement = m_StaticElement;
    job->m_MovingName = m_MovingName;
    job->m_StaticName = m_StaticName;
    job->m_Grid = m_Grid->createRescaled(factor);
    job->m_StaticPose = rescale(m_StaticPose);
    job->m_MobilePose = rescale(m_MobilePose);
    job->m_Name = getName();

    Results results = getResults();
    for (Result& result : results) {
        const auto rescaled = std::make_shared<GridResultEntry>(*result);
        // Scaled from the left only, so unlike a pose these matrices carry the factor themselves.
        for (auto& [element, complete] : rescaled->elementMatrices)
            complete = scaling * complete;
        for (const auto& [model, groups] : rescaled->collisionGroups)
            zeb::collision::edits::scaleDistances(*groups, factor);
        // The pointers lead into the old grid. The rescaled one has the same order, so the index
        // finds the new address; the text holds the position and is made again.
        if (result->position && result->direction) {
            rescaled->position = &job->m_Grid->getPositions()[result->positionIndex];
            rescaled->direction = &job->m_Grid->getRotations()[result->directionIndex];
            rescaled->info = rescaled->createInfo();
        }
        result = rescaled;
    }
    job->setResults(std::move(results));
    return job;
}

GridJob::Results GridJob::getSortedResults() const
{
    Results results = getResults();
    sortByArea(results);
    return results;
}

void GridJob::trimResults()
{
    const std::optional<std::size_t> limit = getLimit();
    if (!limit)
        return;
    // Sorting comes first so that the largest areas survive. With a limit of 10, 25 results shrink
    // to 10, while 4 stay 4; without the minimum, resize() would add null entries.
    Results results = getSortedResults();
    results.resize(std::min(results.size(), *limit));
    setResults(std::move(results));
}

void GridJob::reCalculateArea()
{
    using zeb::collision::CollisionGroups;
    Results results = getResults();
    if (results.empty())
        return;
    // The first result decides for the whole list, so one pass never mixes the two measures.
    const auto areaOf = hasSelectedFaces(results.front()->collisionGroups)
                            ? &CollisionGroups::getCollisonAreaForSelectedFacesForTimeT
                            : &CollisionGroups::getCollisonAreaForTimeT;
    for (Result& result : results) {
        // The sum would be 0 and wipe out the stored area.
        if (result->collisionGroups.empty())
            continue;
        double area = 0;
        for (const auto& [model, groups] : result->collisionGroups)
            area += ((*groups).*areaOf)(0);
        // An unchanged area keeps its entry, and the scene is not marked as changed for it.
        if (area == result->area)
            continue;
        const auto changed = std::make_shared<GridResultEntry>(*result);
        changed->area = area;
        result = changed;
        // The project stores it.
        _GlobalScene()->setChanged(true);
    }
    setResults(std::move(results));
}

void GridJob::showResults()
{
    zeb::util::runOnApplicationThread([this] {
        if (!m_ResultWindow) {
            // shared_from_this() needs a job that a std::shared_ptr owns.
            auto* const content = new zeb::gui::indentation::GridJobMainWidget(shared_from_this());
            const QString title = QObject::tr("Indentation Results") + " " + getName();
            m_ResultWindow = zeb::main::Overseer::getWorkspaceWindow(title, content);
            m_ResultWindow->setWindowFlag(Qt::WindowStaysOnTopHint);
            m_ResultWindow->setAttribute(Qt::WA_DeleteOnClose, false);
        }
        // Closing the window has hidden its content too.
        m_ResultWindow->widget()->show();
        m_ResultWindow->show();
        m_ResultWindow->raise();
    });
}

void GridJob::updateResults()
{
    // The cast relies on showResults(), which puts such a widget into the window.
    if (m_ResultWindow)
        static_cast<zeb::gui::indentation::GridJobMainWidget*>(m_ResultWindow->widget())->updateResults();
    else
        reCalculateArea();
}

void GridJob::showSceneGrid()
{
    zeb::util::ZPointer<SceneGrid> grid = m_SceneGrid.get();
    if (!grid) {
        grid = new SceneGrid("SceneGrid");
        // The center is the translation of the recorded static pose, not the element's present
        // place.
        grid->setGrid(m_Grid, m_StaticPose ? m_StaticPose->transform * Vector4(0, 0, 0, 1) : Vector4());
        m_SceneGrid = grid;
    }
    _GlobalScene()->addElement(grid.get());
    grid->setVisible(true);
}

void GridJob::removeSceneGrid()
{
    // exchange() takes the grid out in one step, so a second call finds null. The grid may have
    // left the scene by other means, hence the question.
    if (const auto grid = m_SceneGrid.exchange(nullptr); grid && _GlobalScene()->isExisting(grid.get()))
        _GlobalScene()->removeElement(grid.get());
}

} // namespace zeb::indentation
