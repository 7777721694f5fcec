/*
 * Draws the groups of each step as a column of circles and joins them to their predecessors in
 * columns already drawn. calculatePaintBaseValues() sets the radius, from which widths, heights
 * and positions follow, so it has to run before the size is asked for or anything is painted.
 * Painting records each node, and clicked() searches these records in the same coordinates.
 */
#include "module_diagram/diagrams/hierarchydiagram.h"

#include "kernel/main/event/fire.h"
#include "module_collision/collisionevents.h"
#include "module_diagram/diagrams/painting.h"
#include "module_diagram/models/groupmodels.h"
#include "module_diagram/models/zebdiagrammodel.h"

#include <QPainterPath>

#include <unordered_map>

using namespace zeb::collision;
using namespace zeb::diagram::model;

namespace zeb::diagram::diagrams {

namespace {

constexpr double ColumnSpacing = 60;
constexpr double RowSpacing = 4;
constexpr double SmallestRadius = 1;

// Null for a null model as well as for one of another class.
CollisionGroupsPtr findGroups(const Diagram::ModelPtr& model)
{
    const auto* const groupModel = dynamic_cast<const ZebDiagramModel*>(model.get());
    return groupModel ? groupModel->getCollisionGroups() : nullptr;
}

} // namespace

HierarchyDiagram::HierarchyDiagram(const ModelPtr& model)
    : Diagram(model, "Hierarchy options")
{
    addColorParameter(m_TextColor, "Group text color", QObject::tr("The color for the text of any collisiongroup"));
    addLineWidthParameter();
}

void HierarchyDiagram::calculatePaintBaseValues()
{
    Diagram::calculatePaintBaseValues();
    const double rows = m_Model->getMaxBaseValue();
    // Solves rows * (2 * radius + RowSpacing) = norm for the radius. A norm of 440 and 10 rows
    // give (440 - 40) / 10 * 0.5 = 20. With 200 rows the result would be negative, so the smallest
    // radius steps in. Without rows there is nothing to divide by.
    m_Radius = m_Model->getUseScalling() && rows > 0
                   ? std::max(SmallestRadius, (m_Model->getNormMax() - RowSpacing * rows) / rows * 0.5)
                   : UnscaledRadius;
    // doThePainting() asks for colours by the row among the sorted groups, so the entries need the
    // same order. Those of another class give null and are left alone.
    for (GroupEntries* entries : {dynamic_cast<GroupEntries*>(m_Model->getModelColor().get()),
                                  dynamic_cast<GroupEntries*>(m_Model->getModelInfoText().get())})
        if (entries)
            entries->setSorted(true);
}

double HierarchyDiagram::getContentHeight() const
{
    // With the smallest radius the rows no longer fit the norm, and the content grows beyond it:
    // 200 rows need 200 * (2 + 4) = 1200.
    if (m_Model->getUseScalling() && m_Radius > SmallestRadius)
        return m_Model->getNormMax();
    return m_Model->getMaxBaseValue() * (2 * m_Radius + RowSpacing);
}

double HierarchyDiagram::getStepWidth(int) const
{
    return 2 * m_Radius + ColumnSpacing;
}

void HierarchyDiagram::doThePainting(QPainter* painter)
{
    m_Nodes.clear();
    const CollisionGroupsPtr groups = findGroups(m_Model);
    const PainterScope scope(painter, getLinePen(Qt::black));
    const VisibleSpan visible(painter);
    const double width = getStepWidth(0);
    std::unordered_map<const CollisionGroup*, QPointF> centres;
    for (int step = getFirstStep(); step < getEndStep(); ++step) {
        // The lowest circle, in the middle of its column. Unscaled, the first centre lies 80 to
        // the right of the origin and 54 above it, and each further row is 104 higher.
        QPointF centre = getOrigin() + QPointF((step - getFirstStep() + 0.5) * width, RowSpacing + m_Radius);
        // Lines reach the neighbouring columns.
        const bool isVisible = visible.touches(centre.x() - width, 2 * width);
        const LockedStep locked(groups, step);
        int row = 0;
        for (CollisionGroup* group : locked.getSortedGroups()) {
            // Recorded even when the column is outside the clip, so that a painting of one part
            // does not make the other nodes deaf to clicks.
            m_Nodes.push_back({centre, group, group->getID()});
            if (isVisible) {
                // Steps ascend, so earlier columns are in the map by now. A predecessor from
                // before the range, or from a column that was skipped, is not there and gets no
                // line.
                for (const CollisionGroup* predecessor : group->getPreCursors())
                    if (const auto drawn = centres.find(predecessor); drawn != centres.end())
                        drawPixelLine(painter, centre - QPointF(m_Radius, 0), drawn->second + QPointF(m_Radius + 1, 0));
                drawNode(painter, centre, group->getName(), m_Model->getColor(step, row));
                centres.emplace(group, centre);
            }
            centre.ry() += 2 * m_Radius + RowSpacing;
            ++row;
        }
    }
}

void HierarchyDiagram::drawNode(QPainter* painter, const QPointF& centre, const QString& name,
                                const QBrush& brush) const
{
    QPainterPath circle;
    circle.addEllipse(centre, m_Radius, m_Radius);
    drawFilled(painter, circle, brush);

    const QFontMetrics metrics = painter->fontMetrics();
    // Only the default black gives way to white; any other colour is kept as chosen.
    const bool isHardToRead = m_TextColor == Qt::black && isDark(brush.color());
    const PainterScope scope(painter, getLinePen(isHardToRead ? Qt::white : m_TextColor));
    // drawTextOver() lifts the text by half the font's height, so its baseline ends up half a
    // height below the centre.
    drawTextOver(painter, centre - QPointF(0, metrics.height()), shortenToWidth(name, metrics, m_Radius));
}

bool HierarchyDiagram::exists(const Node& node) const
{
    const CollisionGroupsPtr groups = findGroups(m_Model);
    if (!groups)
        return false;
    const std::shared_lock reading(groups->getLock());
    // The order counts: the pointer may be dead, so it is followed only after the groups have
    // found it. The id then tells a new group at the same address from the old one.
    return groups->findTimeStep(node.group) != NoTimeStep && node.group->getID() == node.id;
}

void HierarchyDiagram::clicked(int x, int y)
{
    // Centres lie more than two radii apart, so at most one node can be hit.
    const auto hit = std::find_if(m_Nodes.begin(), m_Nodes.end(), [&](const Node& node) {
        return std::hypot(node.centre.x() - x, node.centre.y() - y) <= m_Radius;
    });
    if (hit != m_Nodes.end() && exists(*hit))
        zeb::main::fire(events::SHOW_COLLISIONGROUP, hit->group);
}

} // namespace zeb::diagram::diagrams
