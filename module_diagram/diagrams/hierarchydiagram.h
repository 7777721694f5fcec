#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::collision {
class CollisionGroup;
}

namespace zeb::diagram::diagrams {

/// How the regions of one mesh model arise from each other: a column of nodes for each step, and a line from each node
/// to its predecessors. It needs a ZebDiagramModel with the option HIERARCHY.
class HierarchyDiagram : public Diagram
{
public:
    explicit HierarchyDiagram(const ModelPtr& model);

    bool isClickable() const override { return true; }
    /// Fires SHOW_COLLISIONGROUP for the node that the last painting put there, if its group still exists.
    void clicked(int x, int y) override;

    /// Also sorts the model's colours and names as the nodes are sorted.
    void calculatePaintBaseValues() override;
    double getContentWidth() const override { return getShownStepCount() * getStepWidth(0); }
    double getContentHeight() const override;
    double getTopMargin() const override { return Margin; }
    double getBottomMargin() const override { return Margin; }
    double getStepWidth(int step) const override;
    void doThePainting(QPainter* painter) override;

private:
    static constexpr double Margin = 2;
    static constexpr double UnscaledRadius = 50;

    /// The group may have died, and another may have its address.
    struct Node
    {
        QPointF centre;
        zeb::collision::CollisionGroup* group;
        long id;
    };

    void drawNode(QPainter* painter, const QPointF& centre, const QString& name, const QBrush& brush) const;
    bool exists(const Node& node) const;

    double m_Radius = UnscaledRadius;
    QColor m_TextColor = Qt::black;
    std::vector<Node> m_Nodes;
};

} // namespace zeb::diagram::diagrams
