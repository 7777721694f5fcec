#pragma once

#include "kernel/main/parameter/parameterset.h"
#include "module_diagram/models/diagrammodel.h"

#include <QFont>
#include <QPainter>

#include <functional>
#include <list>
#include <memory>
#include <typeinfo>

namespace zeb::diagram::diagrams {

struct DiagramValue
{
    double value;
    QString text;
    QColor color;
};

/// A chart of a range of the steps of a model. Its coordinates are pixels from the bottom left corner, y up.
///
/// After parameters have changed, its owner calls updateParameters() and calculatePaintBaseValues(); after the range
/// or the scaling, the latter; after the model's data, followData(). One thread at a time.
class Diagram
{
public:
    using ModelPtr = model::DiagramModel::tDiagramModelPtr;
    /// What getValues() lists, and what the axis and the legend go by.
    enum ValueMode { EACH_VALUE = 0, LINE_SUMS = 1, STACKED_SUMS = 2, TOTAL_SUM = 3 };

    virtual ~Diagram();
    Diagram(const Diagram&) = delete;
    Diagram& operator=(const Diagram&) = delete;

    ModelPtr getModel() const { return m_Model; }
    /// The range stays.
    virtual void setModel(const ModelPtr& model);
    /// Unscaled: every value of the step, or one sum for each plain model, or their total.
    std::deque<DiagramValue> getValues(int step) const;
    virtual int getValueMode() const { return EACH_VALUE; }

    // What it is. A decorator answers for the kind that it wraps.

    virtual const std::type_info* getType() const { return &typeid(*this); }
    /// The kind, then the decorators from the innermost on.
    virtual std::list<const std::type_info*> getTypes() const { return {&typeid(*this)}; }
    virtual bool isSingleStep() const { return false; }
    virtual bool isRadial() const { return false; }
    virtual bool isClickable() const { return false; }
    virtual void clicked(int /*x*/, int /*y*/) {}

    // The range: from is shown, to is not

    unsigned long getRangeFrom() const { return m_RangeFrom; }
    unsigned long getRangeTo() const { return m_RangeTo; }
    /// Swaps a reversed range, with a warning, and cuts it at the model's end.
    virtual void setRangeLimit(unsigned long from, unsigned long to);
    /// Fits the range that was set to the model's present steps, so that it is whole again when a new path has
    /// reached it. Of it, a single-step diagram keeps the last step. Where earlier steps were deleted, the range goes
    /// with its own.
    virtual void updateRangeLimit();
    /// Whether the range takes in the steps that are added.
    bool isRangeToEnd() const { return m_IsRangeToEnd; }
    virtual void setRangeToEnd(bool toEnd) { m_IsRangeToEnd = toEnd; }

    // Parameters. One that was never given a value leaves the diagram as it was made, whatever its default text.

    /// In the order of getTypes(); they belong to the diagram.
    virtual std::deque<zeb::main::ParameterSet*> getParameterSets() { return {&m_Parameters}; }
    /// Null when there is none of that name.
    zeb::main::ParameterSet* getParameterSet(const QString& name);
    /// The first of that name in any of the sets, or null.
    zeb::main::AbstractParameter* findParameter(const QString& name);
    /// Takes the parameters' values over.
    virtual void updateParameters();
    /// Into its own set, from the start of a "diagramsection".
    bool loadParameters(QXmlStreamReader& reader) { return m_Parameters.update(reader); }

    /// Writes the element "diagram".
    bool save(QXmlStreamWriter& writer) const;
    /// Writes a "diagramsection" for each of getTypes().
    virtual bool saveSection(QXmlStreamWriter& writer) const;

    // Layout and painting

    virtual void calculatePaintBaseValues() { m_Size = QSize(); }
    /// Range, scaling and layout after the model has told of a change.
    void followData();
    QSize getSize() const;
    /// Into the painter's rectangle from (0, -height) to (width, 0). A clip spares the steps outside it.
    void draw(QPainter* painter);

    virtual double getContentWidth() const = 0;
    virtual double getContentHeight() const = 0;
    virtual double getLeftMargin() const { return 0; }
    virtual double getRightMargin() const { return 0; }
    virtual double getTopMargin() const { return 0; }
    virtual double getBottomMargin() const { return 0; }
    virtual double getStepWidth(int step) const = 0;
    /// Where the content begins; an axis moves it.
    virtual void setOrigin(const QPointF& origin) { m_Origin = origin; }
    virtual void doThePainting(QPainter* painter) = 0;
    const QFont& getFont() const { return m_Font; }

protected:
    /// Shows all steps of the model, which must not be null.
    explicit Diagram(const ModelPtr& model, const QString& parameterSetName = "Global options");

    int getFirstStep() const { return int(std::min(m_RangeFrom, m_RangeTo)); }
    int getEndStep() const { return int(m_RangeTo); }
    int getShownStepCount() const { return getEndStep() - getFirstStep(); }
    void copyRange(const Diagram& other);
    const QPointF& getOrigin() const { return m_Origin; }

    /// updateParameters() copies the parameter's value into the field. For bool, int and QString.
    template <class T>
    zeb::main::AbstractParameter* addParameter(T& field, const QString& name, const QString& description,
                                               const QString& defaultText);
    /// Its default is the field's colour.
    void addColorParameter(QColor& field, const QString& name, const QString& description);
    void addDecimalPlacesParameter();
    void addLineWidthParameter();
    int getDecimalPlaces() const;
    double getLineWidth() const;
    QPen getLinePen(const QColor& color) const;

    ModelPtr m_Model;

private:
    void takeOutDeletedSteps();

    zeb::main::ParameterSet m_Parameters;
    std::vector<std::function<void()>> m_Bindings;
    unsigned long m_RangeFrom = 0;
    unsigned long m_RangeTo;
    /// From and to as they were set.
    std::pair<unsigned long, unsigned long> m_ChosenRange{m_RangeFrom, m_RangeTo};
    /// So many of the model's deleted steps are taken out of it.
    std::size_t m_KnownDeletions;
    bool m_IsRangeToEnd = false;
    QPointF m_Origin;
    QFont m_Font;
    int m_DecimalPlaces = 2;
    double m_LineWidth = 4;
    mutable QSize m_Size;
};

} // namespace zeb::diagram::diagrams
