#pragma once

#include "module_diagram/diagrams/diagram.h"

namespace zeb::diagram::report {

/// What a diagram shows of some successive steps. It needs neither the diagram nor the contacts any more.
struct DiagramExcerpt
{
    /// Leaves the diagram with this range, of which endStep is no part.
    static DiagramExcerpt take(diagrams::Diagram& diagram, int firstStep, int endStep);

    int getLastStep() const { return firstStep + int(values.size()) - 1; }
    bool isEmpty() const;
    /// Whether all steps have as many values.
    bool isUniform() const;

    /// The mesh model, when the diagram does not show all and tells nowhere which.
    QString model;
    int firstStep = 0;
    /// It shows what there is now, and its only step stands for that.
    bool isTimeless = false;
    /// What the diagram shows of each step.
    std::vector<std::deque<diagrams::DiagramValue>> values;
    /// Compressed.
    QByteArray svg;
    /// A stereo plot draws its own table.
    bool listsItsValues = false;
};

} // namespace zeb::diagram::report
