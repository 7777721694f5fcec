/*
 * Builds a diagram from an XML definition, either a full one or a template filled with the models
 * now in the scene. readDefinition() gives each definition its own DefinitionReader, whose read()
 * walks the elements once, from front to back. A model element sets m_Model, the first section
 * makes the diagram from it, and later sections wrap that diagram in decorations, so the model has
 * to come before the sections. A function that meets bad input throws a Refusal, which
 * readDefinition() passes to warn() and turns into null.
 */
#include "module_diagram/definitionreader.h"

#include "kernel/log/warn.h"
#include "module_collision/handler.h"
#include "module_diagram/diagrams/decorators/xyaxis.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/diagrams/painting.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_scene/tree/scene.h"

#include <QXmlStreamReader>

using namespace zeb::diagram::diagrams;
using namespace zeb::diagram::model;
using zeb::collision::Handler;
using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram {

namespace {

constexpr char Malformed[] = "malformed xml";

struct Refusal
{
    QString reason;
};

template <class Change>
void changeParameter(Diagram& diagram, const QString& name, const Change& change)
{
    // A parameter that the diagram lacks, or that has no value, is left alone, so callers may name
    // parameters of other kinds of diagram.
    zeb::main::AbstractParameter* const parameter = diagram.findParameter(name);
    if (parameter && parameter->hasValue())
        parameter->castString(change(parameter->toString()));
}

/// A template is made in the units of its day, but its values come in those of today. Older ones also name a scaling
/// that does not fit their kind, and a grey for numbers that can hardly be read.
void bringUpToDate(Diagram& diagram, int option)
{
    DiagramHandler::getInstance()->alignModelToDiagram(diagram.getType(), diagram.getModel());
    changeParameter(diagram, XYAxis::getYAxisUnitParameterName(),
                    [option](const QString& unit) { return XYAxis::getPresentUnit(unit, option); });
    // A color of #c0c0c0 becomes #000000, while #ff0000, for example, stays.
    for (const char* name : {"X-unit color", "Y-unit color", "Ring description color"})
        changeParameter(diagram, name, [](const QString& color) { return color == "#c0c0c0" ? "#000000" : color; });
}

/// Its functions throw a Refusal.
class DefinitionReader
{
public:
    explicit DefinitionReader(QXmlStreamReader& reader)
        : m_Reader(reader)
    {
    }

    DiagramHandler::DiagramPtr read()
    {
        // The reader must stand on the diagram element here, as the bounds are its attributes and
        // the loop below moves on.
        const unsigned long from = readBound("from");
        const unsigned long to = readBound("to");
        while (readNextStartIn("diagram")) {
            if (m_Reader.name() == "model")
                readModel();
            else if (m_Reader.name() == "diagramsection")
                readSection();
        }
        if (!mp_Diagram)
            throw Refusal{Malformed};
        // The saved range belongs to a full definition. A template is filled with the present
        // models, so from and to are not applied to it.
        if (m_TemplateOption)
            bringUpToDate(*mp_Diagram, *m_TemplateOption);
        else
            mp_Diagram->setRangeLimit(from, to);
        mp_Diagram->updateParameters();
        mp_Diagram->calculatePaintBaseValues();
        // A member is not moved on return by itself, and ownership passes to the caller.
        return std::move(mp_Diagram);
    }

private:
    /// At any depth; false at the end of the named element.
    bool readNextStartIn(const char* element)
    {
        while (m_Reader.readNext() != QXmlStreamReader::StartElement) {
            if (m_Reader.isEndElement() && m_Reader.name() == element)
                return false;
            // After an error or the end of the document readNext() gives no more start elements,
            // so without this check the loop would not end.
            if (m_Reader.atEnd())
                throw Refusal{Malformed};
        }
        return true;
    }

    QString require(const QString& attribute, const QString& refusal = QString()) const
    {
        if (!m_Reader.attributes().hasAttribute(attribute))
            throw Refusal{refusal.isEmpty() ? "missing attribute " + attribute : refusal};
        return m_Reader.attributes().value(attribute).toString();
    }

    unsigned long readBound(const QString& attribute) const
    {
        if (!m_Reader.attributes().hasAttribute(attribute))
            warn(attribute + " not found - set 0");
        return m_Reader.attributes().value(attribute).toULong();
    }

    void readModel()
    {
        // Copied before readSource() moves the reader to the child element, where these attributes
        // are out of reach.
        const QXmlStreamAttributes scaling = m_Reader.attributes();
        m_Model = readSource();
        const float normMax =
            scaling.hasAttribute("normmax") ? scaling.value("normmax").toFloat() : DiagramModel::DefaultNormMax;
        // A missing or zero attribute leaves scaling off, because an empty text converts to 0.
        if (scaling.value("scalling").toInt() != 0)
            m_Model->setUseScalling(true, scaling.value("sumstepscalling").toInt(), normMax);
    }

    DiagramHandler::ModelPtr readSource()
    {
        if (!m_Reader.readNextStartElement())
            throw Refusal{Malformed};
        // The parts of a proxy have to agree on their number of steps.
        const auto sameSteps = Handler::getInstance()->holdSteps();
        if (m_Reader.name() == "multidiagramproxy")
            return loadProxy();
        if (m_Reader.name() == "zebdiagrammodel")
            return loadCollisionModel();
        if (m_Reader.name() == "zebtemplatestub")
            return loadTemplateModel();
        throw Refusal{Malformed};
    }

    DiagramHandler::ModelPtr loadProxy()
    {
        int missing = require("size", "unknown model size").toInt();
        if (missing < 1)
            throw Refusal{"invalid size"};
        const DiagramHandler::ModelPtr proxy = new MultiDiagramProxy;
        // With size 2 and one model, the end of the proxy comes too early and the definition is
        // refused; a third model would be passed over, since reading stops at the second.
        while (missing > 0) {
            if (!readNextStartIn("multidiagramproxy"))
                throw Refusal{Malformed};
            if (m_Reader.name() == "zebdiagrammodel") {
                proxy->addDiagramModel(loadCollisionModel());
                --missing;
            }
        }
        return proxy;
    }

    DiagramHandler::ModelPtr loadCollisionModel()
    {
        const QString name = require("modelname");
        const int option = require("option").toInt();
        const auto element = zeb::scene::_GlobalScene()->getSceneElement(name);
        const auto groups = Handler::getInstance()->findCollisionGroups(element.get());
        if (!groups)
            throw Refusal{"Collisiongroups for element not found"};

        const ZPointer model(new ZebDiagramModel(groups, option));
        // Group colors are the default; a singlemodelcolor element inside replaces them.
        model->useGroupColors();
        while (readNextStartIn("zebdiagrammodel"))
            if (m_Reader.name() == "singlemodelcolor")
                model->useSingleColor(QColor(require("color")));
        return model;
    }

    DiagramHandler::ModelPtr loadTemplateModel()
    {
        // Also marks the definition as a template, which read() looks at when the elements are
        // done.
        m_TemplateOption = require("option").toInt();
        const bool isSingle = require("single").toInt() != 0;
        const DiagramHandler::ModelPtr proxy = new MultiDiagramProxy;
        int number = 0;
        for (const auto& element :
             zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName)) {
            // The model may be just coming or going.
            const auto groups = Handler::getInstance()->findCollisionGroups(element.get());
            if (!groups)
                continue;
            const ZPointer model(new ZebDiagramModel(groups, *m_TemplateOption));
            // The number goes up only for models that have groups: if the second of three has
            // none, the first gets series color 0 and the third color 1, without a gap.
            isSingle ? model->useSingleColor(getSeriesColor(number++)) : model->useGroupColors();
            proxy->addDiagramModel(model);
        }
        return proxy;
    }

    void readSection()
    {
        const DiagramHandler& handler = *DiagramHandler::getInstance();
        const DiagramHandler::Kind type = getDiagramType(require("name", "diagram with no name..."));
        if (!type)
            throw Refusal{"unknown diagram"};
        if (mp_Diagram) {
            // Read before the call, since the order in which arguments are evaluated is not fixed
            // and getType() could otherwise meet a pointer already moved from.
            const DiagramHandler::Kind kind = mp_Diagram->getType();
            mp_Diagram = handler.decorateDiagram(kind, getDecoration(type), std::move(mp_Diagram));
        } else if (m_Model) {
            mp_Diagram = handler.createDiagramOfType(type, m_Model);
        }
        // Also reached when a section comes before any model.
        if (!mp_Diagram)
            throw Refusal{Malformed};
        mp_Diagram->loadParameters(m_Reader);
    }

    QXmlStreamReader& m_Reader;
    DiagramHandler::ModelPtr m_Model;
    DiagramHandler::DiagramPtr mp_Diagram;
    /// The measure, when the source was the placeholder of a template.
    std::optional<int> m_TemplateOption;
};

} // namespace

DiagramHandler::DiagramPtr readDefinition(QXmlStreamReader& reader)
{
    // Only a Refusal is caught; other exceptions go on to the caller. A half-built diagram is
    // freed with the reader object.
    try {
        return DefinitionReader(reader).read();
    } catch (const Refusal& refusal) {
        warn(refusal.reason);
        return nullptr;
    }
}

} // namespace zeb::diagram
