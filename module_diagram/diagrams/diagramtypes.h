#pragma once

#include "module_diagram/diagramhandler.h"
#include "module_diagram/models/diagrammodel.h"

#include <optional>

namespace zeb::diagram::diagrams {

/// All that the program knows of a kind of diagram, beside its class.
struct DiagramKind
{
    DiagramHandler::Kind type;
    /// In definitions.
    const char* name;
    Diagram* (*create)(const DiagramHandler::ModelPtr&);
    QString text;
    QString toolTip;
    /// As getIcon() takes it.
    QString icon;
    /// The measures that it can show: bits of ZebDiagramModel::SelectOption.
    int measures;
    /// The allowed ones: bits of DiagramHandler::Decoration.
    int decorations;
    /// None for a kind that draws unscaled.
    std::optional<model::DiagramModel::SumStepScalling> scaling;
    /// Whether it draws a mesh model in one colour, and not its regions in theirs.
    bool hasColorPerModel = false;
};

/// In the order in which the user finds them.
const std::vector<DiagramKind>& getDiagramKinds();
/// Null for any other class, and for null.
const DiagramKind* findDiagramKind(const std::type_info* type);

/// The bit of a decorator; 0 for any other class.
int getDecoration(const std::type_info* type);

/// The name under which definitions store a kind or a decorator. Empty for any other class, and for null.
QString getDiagramTypeName(const std::type_info* type);
/// Null for any other name; case counts.
const std::type_info* getDiagramType(const QString& name);

} // namespace zeb::diagram::diagrams
