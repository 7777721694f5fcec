/*
 * Holds what diagrams share: the model, the range of steps, parameters bound to fields, saving,
 * and the frame for painting. Entered parameters reach the fields only through updateParameters.
 * After a change of data, followData settles the range, then the scaling, then the values for
 * painting, each step building on the one before. draw turns the y axis upwards and leaves the
 * rest to doThePainting, which subclasses and decorators provide.
 */
#include "module_diagram/diagrams/diagram.h"

#include "kernel/log/warn.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/parameter.h"
#include "module_diagram/diagrams/diagramtypes.h"
#include "module_diagram/diagrams/painting.h"

using namespace zeb::main;
using zeb::diagram::model::DiagramModel;
using zeb::log::warn;

namespace zeb::diagram::diagrams {

namespace {

constexpr int FontPixels = 10;
constexpr int MostDecimalPlaces = 15;
constexpr double WidestLine = 100;

/// With the text and the colour of the step's first entry, which a multi model without values does not have.
DiagramValue getSumOf(const DiagramModel& model, int step)
{
    if (model.isMulti() && model.getValueCountForStep(step) == 0)
        return {0, QString(), Qt::black};
    return {model.getBaseSum(step), model.getText(step, 0), model.getColor(step, 0).color()};
}

} // namespace

// The range starts with all steps; its end is exclusive. Deletions that the model already lists
// count as known, so only later ones shift the range. The model must not be null.
Diagram::Diagram(const ModelPtr& model, const QString& parameterSetName)
    : m_Model(model)
    , m_Parameters(0, parameterSetName)
    , m_RangeTo(model->getStepCount())
    , m_KnownDeletions(model->getDeletedSteps().size())
{
    m_Font.setPixelSize(FontPixels);
}

Diagram::~Diagram()
{
    m_Parameters.recycle();
}

std::deque<DiagramValue> Diagram::getValues(int step) const
{
    // One entry for the whole model; the other modes return one for each plain model or one for
    // each single value.
    if (getValueMode() == TOTAL_SUM)
        return {getSumOf(*m_Model, step)};
    std::deque<DiagramValue> values;
    for (const DiagramModel* model : m_Model->getPlainModels()) {
        if (getValueMode() != EACH_VALUE) {
            values.push_back(getSumOf(*model, step));
            continue;
        }
        for (int i = 0, count = model->getValueCountForStep(step); i < count; ++i)
            values.push_back({model->getBaseValue(step, i), model->getText(step, i), model->getColor(step, i).color()});
    }
    return values;
}

void Diagram::setModel(const ModelPtr& model)
{
    m_Model = model;
    // Deletions in the new model's past must not shift the range; the range itself stays until
    // updateRangeLimit.
    m_KnownDeletions = model->getDeletedSteps().size();
}

void Diagram::setRangeLimit(unsigned long from, unsigned long to)
{
    if (from > to) {
        warn("Diagram::setRangeLimit: wrong range set - swapping");
        std::swap(from, to);
    }
    const unsigned long count = m_Model->getStepCount();
    m_RangeFrom = from;
    m_RangeTo = std::min(to, count);
    // A range that reaches the last step stays tied to the end: 3 to 10 of 10 steps becomes 3 to
    // 12 when two are added.
    m_IsRangeToEnd = to >= count;
    // Kept apart from the range in use, which updateRangeLimit may narrow, so that the choice can
    // be applied anew each time.
    m_ChosenRange = {m_RangeFrom, m_RangeTo};
    m_KnownDeletions = m_Model->getDeletedSteps().size();
}

// Moves the chosen range along with its steps, one deletion after the other, each applied to the
// result of the last. From 3 to 6, deleting step 1 gives 2 to 5, deleting step 4 gives 3 to 5, and
// deleting step 6 changes nothing.
void Diagram::takeOutDeletedSteps()
{
    const std::vector<unsigned long> deleted = m_Model->getDeletedSteps();
    auto& [from, to] = m_ChosenRange;
    for (; m_KnownDeletions < deleted.size(); ++m_KnownDeletions) {
        const unsigned long step = deleted[m_KnownDeletions];
        from -= step < from;
        to -= step < to;
        // The next one takes the place of a step that stood alone.
        to = std::max(to, from + 1);
    }
}

void Diagram::updateRangeLimit()
{
    // The numbers are unsigned, so 0 - 1 would wrap around to a huge step.
    const auto stepBefore = [](unsigned long step) { return step > 0 ? step - 1 : 0; };
    const unsigned long count = m_Model->getStepCount();
    // Must come before the chosen range is read, or the range in use would still count deleted
    // steps.
    takeOutDeletedSteps();
    std::tie(m_RangeFrom, m_RangeTo) = m_ChosenRange;
    if (m_RangeTo >= count || m_IsRangeToEnd) {
        m_RangeTo = count;
        // If the steps have shrunk below the start, the last one is shown: a start of 6 with 4
        // steps left gives 3 to 4.
        if (count < m_RangeFrom)
            m_RangeFrom = stepBefore(count);
    }
    // Only the last step of the range remains: 2 to 8 becomes 7 to 8.
    if (isSingleStep())
        m_RangeFrom = stepBefore(m_RangeTo);
}

// Leaves out the chosen range and the known deletions, as a decorator takes over the finished
// result instead of working it out again.
void Diagram::copyRange(const Diagram& other)
{
    m_RangeFrom = other.m_RangeFrom;
    m_RangeTo = other.m_RangeTo;
    m_IsRangeToEnd = other.m_IsRangeToEnd;
}

template <class T>
AbstractParameter* Diagram::addParameter(T& field, const QString& name, const QString& description,
                                         const QString& defaultText)
{
    auto* const parameter = new Parameter<T>(name, description);
    parameter->setDefaultParameterForDefaultGUI(defaultText);
    m_Parameters.addParameter(parameter);
    // The binding refers to the field itself, so the field has to live as long as this object, and
    // the object must not be copied or moved. If the parameter has no value of this type, the
    // field stays as it is.
    m_Bindings.push_back([&field, parameter] {
        if (const T* const value = parameter->template getValue<T>())
            field = *value;
    });
    return parameter;
}

// The template's body is only visible here. Calls from other source files with a further type need
// a line of their own, or they fail to link.
template AbstractParameter* Diagram::addParameter(bool&, const QString&, const QString&, const QString&);
template AbstractParameter* Diagram::addParameter(int&, const QString&, const QString&, const QString&);
template AbstractParameter* Diagram::addParameter(QString&, const QString&, const QString&, const QString&);

void Diagram::addColorParameter(QColor& field, const QString& name, const QString& description)
{
    // Static because the parameters only get its address; it has to outlive them, and one serves
    // all colours.
    static QColorParameterPanelFactory factory;
    // The field's present colour becomes the default text, such as "#ffffff" for white, so it has
    // to be set before this call.
    addParameter(field, name, description, field.name())->setParameterPanelFactory(&factory);
}

void Diagram::addDecimalPlacesParameter()
{
    addParameter(m_DecimalPlaces, "Decimal places", QObject::tr("Decimal places"), "2");
}

void Diagram::addLineWidthParameter()
{
    addParameter(m_LineWidth, "Line width", QObject::tr("Line width"), "1");
}

int Diagram::getDecimalPlaces() const
{
    // An entry of 20 counts as 15, and one of -1 as 0.
    return std::clamp(m_DecimalPlaces, 0, MostDecimalPlaces);
}

double Diagram::getLineWidth() const
{
    // Written so that NaN also ends up as 0. An entry of 250 is cut to 100.
    return m_LineWidth > 0 ? std::min(m_LineWidth, WidestLine) : 0;
}

QPen Diagram::getLinePen(const QColor& color) const
{
    // Qt draws a pen of width 0 as a line of one pixel, whatever the scale.
    return QPen(color, getLineWidth(), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin);
}

ParameterSet* Diagram::getParameterSet(const QString& name)
{
    // The first set with this name wins; null means that there is none, which callers have to
    // check.
    for (ParameterSet* set : getParameterSets())
        if (set->getParameterSetName() == name)
            return set;
    return nullptr;
}

AbstractParameter* Diagram::findParameter(const QString& name)
{
    for (ParameterSet* set : getParameterSets())
        for (AbstractParameter* parameter : set->getParameterList())
            if (parameter->getParameterName() == name)
                return parameter;
    return nullptr;
}

void Diagram::updateParameters()
{
    for (const auto& copyValue : m_Bindings)
        copyValue();
}

bool Diagram::save(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("diagram");
    writer.writeAttribute("version", "0.1");
    writer.writeAttribute("from", QString::number(m_RangeFrom));
    writer.writeAttribute("to", QString::number(m_RangeTo));
    // Both results are stored before they are combined, so a model that fails to save does not
    // keep the sections from being written.
    const bool isModelSaved = m_Model->save(&writer);
    const bool areSectionsSaved = saveSection(writer);
    writer.writeEndElement();
    return isModelSaved && areSectionsSaved;
}

bool Diagram::saveSection(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("diagramsection");
    // The dynamic type names the section, so each decorator in a chain writes one under its own
    // type.
    writer.writeAttribute("name", getDiagramTypeName(&typeid(*this)));
    const bool isSaved = m_Parameters.save(writer);
    writer.writeEndElement();
    return isSaved;
}

void Diagram::followData()
{
    updateRangeLimit();
    m_Model->updateScalling();
    calculatePaintBaseValues();
}

QSize Diagram::getSize() const
{
    // Worked out only while the stored size is empty. Whatever changes the content or a margin has
    // to empty it, or the old size remains in use.
    if (m_Size.isEmpty())
        m_Size = {toPixel(getContentWidth() + getLeftMargin() + getRightMargin()),
                  toPixel(getContentHeight() + getBottomMargin() + getTopMargin())};
    return m_Size;
}

void Diagram::draw(QPainter* painter)
{
    const PainterScope scope(painter);
    // Positive y now points up from the painter's origin, so the caller has to place that at the
    // lower left corner. Text would appear mirrored without being turned back.
    painter->scale(1, -1);
    painter->setFont(m_Font);
    painter->setPen(Qt::black);
    painter->setBrush(Qt::NoBrush);
    // Invisible, but a drawing without a size of its own, such as an SVG, takes it from this.
    painter->fillRect(QRect(QPoint(), getSize()), QColor(255, 0, 0, 0));
    doThePainting(painter);
}

} // namespace zeb::diagram::diagrams
