#pragma once

#include "kernel/main/usersettings.h"
#include "kernel/util/zpointer.h"

#include <QString>

#include <memory>
#include <typeinfo>
#include <vector>

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::diagram {

namespace diagrams {
class Diagram;
struct DiagramKind;
} // namespace diagrams
namespace model {
class DiagramModel;
}

/// Makes diagrams of the kinds that diagrams/diagramtypes.h lists, decorates them, and reads those that were written
/// down. A kind is the type of a class, such as &typeid(BarDiagram). It keeps no state, so any thread may call it.
class DiagramHandler
{
public:
    /// Bits.
    enum Decoration { Background = 1, XYAxis = 2, DiagramLegend = 4, HeadLine = 8 };
    /// The definitions of a report's diagrams, as XML.
    static const zeb::main::UserSetting<QString> ReportTemplate;

    using Kind = const std::type_info*;
    using ModelPtr = zeb::util::ZPointer<model::DiagramModel>;
    using DiagramPtr = std::unique_ptr<diagrams::Diagram>;
    using Diagrams = std::vector<DiagramPtr>;

    static DiagramHandler* getInstance();

    /// Null for a class that is no kind of diagram.
    DiagramPtr createDiagramOfType(Kind kind, const ModelPtr& model) const;
    /// From the inside out: axis, legend, headline, background; whether the kind allows them or not.
    DiagramPtr decorateDiagram(Kind kind, int decorations, DiagramPtr diagram) const;
    /// Creates and decorates it.
    DiagramPtr createDiagram(Kind kind, int decorations, const ModelPtr& model) const;

    /// The decorations that the diagram has.
    int getOptions(diagrams::Diagram* diagram) const;
    /// The decorations that the kind allows; -1, with a warning, for any other class.
    int getAvailableOptions(Kind kind) const;
    /// Gives the model the scaling that the kind draws with.
    void alignModelToDiagram(Kind kind, const ModelPtr& model) const;

    /// Writes one definition.
    bool saveDiagram(diagrams::Diagram* diagram, QXmlStreamWriter* writer) const;
    /// The diagram of the next element, ready to be drawn. Null when that is no definition, and, with a warning, when
    /// the definition is refused.
    DiagramPtr load(QXmlStreamReader* reader) const;
    DiagramPtr loadFromString(const QString& definition) const;

    /// Copies of the diagram, one for each part of its multi model; the last part stays its own model.
    Diagrams splitByModel(diagrams::Diagram* diagram) const;
    /// The diagrams of the report template, over the models of the scene and in the user's present units.
    Diagrams generateFromSettings() const;
};

} // namespace zeb::diagram
