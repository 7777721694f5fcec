/*
 * Answers questions about type, values, steps, margins and content with those of the inner
 * diagram, so that a subclass overrides only what it changes. In a chain, a call runs down to the
 * innermost diagram, and each margin override adds its own share to the result on the way back.
 */
#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::diagram::diagrams {

/// Wraps a diagram, which it owns, and adds margins, painting and a parameter set to it.
class DiagramDecorator : public Diagram
{
public:
    void setModel(const ModelPtr& model) override;
    int getValueMode() const override { return mp_Inner->getValueMode(); }

    // This is the type of the innermost diagram, whereas getTypes also lists the decorators around
    // it.
    const std::type_info* getType() const override { return mp_Inner->getType(); }
    std::list<const std::type_info*> getTypes() const override;
    bool isSingleStep() const override { return mp_Inner->isSingleStep(); }
    bool isRadial() const override { return mp_Inner->isRadial(); }
    bool isClickable() const override { return mp_Inner->isClickable(); }
    void clicked(int x, int y) override { mp_Inner->clicked(x, y); }

    void setRangeLimit(unsigned long from, unsigned long to) override;
    void updateRangeLimit() override;
    void setRangeToEnd(bool toEnd) override;

    std::deque<zeb::main::ParameterSet*> getParameterSets() override;
    void updateParameters() override;
    bool saveSection(QXmlStreamWriter& writer) const override;

    void calculatePaintBaseValues() override;
    double getContentWidth() const override { return mp_Inner->getContentWidth(); }
    double getContentHeight() const override { return mp_Inner->getContentHeight(); }
    double getLeftMargin() const override { return mp_Inner->getLeftMargin(); }
    double getRightMargin() const override { return mp_Inner->getRightMargin(); }
    double getTopMargin() const override { return mp_Inner->getTopMargin(); }
    double getBottomMargin() const override { return mp_Inner->getBottomMargin(); }
    double getStepWidth(int step) const override { return mp_Inner->getStepWidth(step); }
    void setOrigin(const QPointF& origin) override { mp_Inner->setOrigin(origin); }

protected:
    // The inner diagram must not be null, as its model is read before anything else. It belongs to
    // this object from then on, so the caller must not delete it.
    DiagramDecorator(Diagram* inner, const QString& parameterSetName);

    const std::unique_ptr<Diagram> mp_Inner;
};

} // namespace zeb::diagram::diagrams
