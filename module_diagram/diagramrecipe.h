#pragma once

#include "module_diagram/diagramhandler.h"
#include "module_scene/tree/sceneelement.h"

#include <QColor>

#include <limits>
#include <optional>

namespace zeb::diagram {

/// What a user chooses for a diagram of contacts, but for the diagram's own parameters. It holds no data, and
/// keeps no mesh model alive.
struct DiagramRecipe
{
    struct Source
    {
        zeb::scene::SceneElement::WeakHandle model;
        /// For its line or area.
        QColor color;
    };

    /// As the last step: all that there are, and all that will come.
    static constexpr int OpenEnd = std::numeric_limits<int>::max() - 1;

    /// None, with a warning, for a diagram that shows no contacts.
    static std::optional<DiagramRecipe> of(diagrams::Diagram& diagram);

    /// On data models of its own, scaled and with its range. Null when none of the sources is in the scene.
    DiagramHandler::DiagramPtr createDiagram() const;

    std::vector<Source> sources;
    /// A ZebDiagramModel::SelectOption.
    int measure = 0;
    DiagramHandler::Kind kind = nullptr;
    int decorations = 0;
    double factor = 1;
    /// The range, with both its ends.
    int firstStep = 0, lastStep = 0;
};

/// Gives the axes of a diagram that has some the units of the measure, as values and as defaults.
void setAxisUnits(diagrams::Diagram& diagram, int measure);

/// The values of those that both have, by the names of parameter and set.
void copyParameters(diagrams::Diagram& from, diagrams::Diagram& to);

} // namespace zeb::diagram
