#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::scene {

/// Stands for all selected elements, so that they can be moved as one. It lists them as its children
/// and leaves them their parents.
class MultipleElementsSelection : public SceneElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    MultipleElementsSelection();
    static SceneElement* createElement();

    QString getTypeName() const override { return TypeName; }

    /// Around all corners of the members' boxes.
    double getRadius() const { return m_Radius; }

    /// Members that may not move are left out.
    void addChild(SceneElement* element, bool setParent) override;
    void removeChild(SceneElement* element) override;
    /// In place of the former ones, in one step.
    void setMembers(List elements);
    /// Fits the group to the present places of its members.
    void update();

    /// Where the next step would take the members, to be multiplied from the left.
    Matrix getFutureWay() const { return getFutureTransformMatrix() * getTransformMatrix().getInverse(); }
    /// Multiplies the transform of each member by the matrix, from the left.
    void carryMembers(const Matrix& way) const;
    /// The members turn about the centre of the group. Where the group's own move is refused, they stay too.
    void operator+=(const Matrix& change) override;
    void transformStart(bool withUndo) override;
    void transformFinish(SceneElement* initiator) override;

    void drawGL() override;
    void initializeGL() override {}

private:
    std::atomic<double> m_Radius{0};
};

} // namespace zeb::scene
