/*
 * Opens sample windows for the diagram types, chosen by one number. execute() reads the usage and
 * branches to fixed numbers, to an entry of the sample table or to a definition read from a file.
 * The first two build a model, let the DiagramHandler make a diagram for it and pass that to
 * show(); the file branch gets its diagrams from the handler ready made. show() moves the diagram
 * into a widget and puts that into a workspace window.
 */
#include "module_diagram/commands/showdiagram.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_collision/handler.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/bardiagram.h"
#include "module_diagram/diagrams/circlediagram.h"
#include "module_diagram/diagrams/hierarchydiagram.h"
#include "module_diagram/diagrams/linediagram.h"
#include "module_diagram/diagrams/stackedbardiagram.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/gui/diagramwidget.h"
#include "module_diagram/models/multidiagramproxy.h"
#include "module_diagram/models/vectordiagrammodel.h"
#include "module_diagram/models/zebdiagrammodel.h"
#include "module_scene/tree/scene.h"

#include <QMdiSubWindow>
#include <QScrollArea>

using namespace zeb::diagram::diagrams;
using namespace zeb::diagram::model;
using namespace zeb::main;
using zeb::diagram::DiagramHandler;
using zeb::log::warn;

namespace zeb::commands::diagram {

namespace {

constexpr int Plain = DiagramHandler::XYAxis | DiagramHandler::Background;
// Marks a sample for which setUseScalling() is not called at all.
constexpr int Unscaled = -1;

enum class Frame { None, Scrolled, Stretched };

struct Series
{
    // Index into the mesh models of the scene. Only 0 and 1 are covered by the size check in
    // showSceneSample(); a higher index needs a stricter check there, as createModel() steps the
    // iterator without one.
    int meshModel;
    int measure;
    /// When it is not valid, each group has its own.
    QColor color = {};
};

struct SceneSample
{
    DiagramHandler::Kind kind;
    std::vector<Series> series;
    int scalingMode;
    Frame frame = Frame::Stretched;
    int decorations = Plain;
};

/// The first is that of usage 1.
std::vector<SceneSample> getSceneSamples()
{
    using M = ZebDiagramModel;
    const DiagramHandler::Kind bars = &typeid(BarDiagram), stack = &typeid(StackedBarDiagram),
                               lines = &typeid(LineDiagram);
    // The position fixes the usage number, which is the index plus one: usage 10 is index 9, lines
    // of area and perimeter for the first model. Inserting an entry shifts the usages after it.
    return {{bars, {{0, M::FACES}}, Unscaled, Frame::Scrolled},
            {bars, {{0, M::AREA}}, Unscaled, Frame::Scrolled},
            {bars, {{0, M::FACES}}, M::LARGEST_VALUE},
            {bars, {{0, M::AREA}}, M::LARGEST_VALUE},
            {stack, {{0, M::AREA}}, M::LARGEST_VALUE},
            {lines, {{0, M::AREA}}, M::LARGEST_VALUE},
            {bars, {{0, M::AREA}, {1, M::AREA}}, M::LARGEST_VALUE},
            {stack, {{0, M::AREA}, {1, M::AREA}}, M::LARGEST_MODEL_SUM},
            {lines, {{0, M::AREA, Qt::blue}, {1, M::AREA, Qt::magenta}}, M::LARGEST_MODEL_SUM},
            {lines, {{0, M::AREA, Qt::blue}, {0, M::PERIMETER, Qt::magenta}}, M::LARGEST_MODEL_SUM},
            {&typeid(HierarchyDiagram),
             {{0, M::HIERARCHY}},
             M::LARGEST_VALUE,
             Frame::Scrolled,
             Plain | DiagramHandler::DiagramLegend},
            {&typeid(StereoPlotDiagram),
             {{0, M::HIERARCHY}},
             M::LARGEST_VALUE,
             Frame::Stretched,
             DiagramHandler::DiagramLegend | DiagramHandler::Background}};
}

void show(const QString& title, DiagramHandler::DiagramPtr diagram, Frame frame)
{
    auto* const widget = new zeb::gui::diagram::DiagramWidget(std::move(diagram));
    QWidget* content = widget;
    if (frame != Frame::None) {
        auto* const area = new QScrollArea;
        area->setWidget(widget);
        // Stretched lets the area resize the widget to fit; Scrolled keeps the widget's own size
        // and shows scroll bars when it is larger.
        area->setWidgetResizable(frame == Frame::Stretched);
        content = area;
    }
    QMdiSubWindow* const window = Overseer::getWorkspaceWindow(title, content);
    widget->setContainerWidget(window);
    window->resize(800, 800);
    window->show();
}

void showNumbers(const QString& title, DiagramHandler::Kind kind, int decorations, VectorDiagramModel::Table table)
{
    const DiagramHandler::ModelPtr model(new VectorDiagramModel(new VectorDiagramModel::Table(std::move(table)), true));
    // Kinds are pointers to type_info, so they are dereferenced and compared as types, not as
    // addresses.
    if (*kind != typeid(LineDiagram))
        model->setModelColor(new RandomModelColor);
    show(title, DiagramHandler::getInstance()->createDiagram(kind, decorations, model), Frame::None);
}

void showFixedSamples()
{
    // The rows hold 3, 2, 3, 0 and 4 numbers, which covers uneven steps and one without values.
    const VectorDiagramModel::Table steps = {{100, 200.5, 30.8}, {70, 330.5}, {12, 235, 56}, {}, {35, 146, 276, 365}};
    showNumbers("Bar Diagram Test", &typeid(BarDiagram), Plain, steps);
    showNumbers("Stacked Diagram Test", &typeid(StackedBarDiagram), Plain, steps);
    showNumbers("Line Diagram Test", &typeid(LineDiagram), Plain, steps);
    showNumbers("Circle Diagram Test", &typeid(CircleDiagram), DiagramHandler::Background,
                {{70, 2.5, 0.5, 5.5, 200, 30}});
}

DiagramHandler::ModelPtr createModel(const SceneSample& sample, const zeb::scene::SceneElement::List& meshModels)
{
    const zeb::collision::Handler* const contacts = zeb::collision::Handler::getInstance();
    // Kept until the function returns, so that the number of steps stays the same for the groups
    // of each series.
    const auto steps = contacts->holdSteps();
    const DiagramHandler::ModelPtr proxy(new MultiDiagramProxy);
    for (const Series& series : sample.series) {
        const auto groups = contacts->getCollisionGroup(std::next(meshModels.begin(), series.meshModel)->get());
        auto* const model = new ZebDiagramModel(groups, series.measure);
        if (series.color.isValid())
            model->useSingleColor(series.color);
        else
            model->useGroupColors();
        // A lone series is returned as it is; the proxy is only needed to join several.
        if (sample.series.size() == 1)
            return model;
        proxy->addDiagramModel(model);
    }
    return proxy;
}

void showSceneSample(const SceneSample& sample)
{
    const auto meshModels = zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName);
    if (meshModels.size() < 2)
        return warn("A diagram for scene models needs at least two models");
    const DiagramHandler::ModelPtr model = createModel(sample, meshModels);
    if (sample.scalingMode != Unscaled)
        model->setUseScalling(true, sample.scalingMode, DiagramModel::DefaultNormMax);
    auto diagram = DiagramHandler::getInstance()->createDiagram(sample.kind, sample.decorations, model);
    if (diagram->isSingleStep())
        diagram->setRangeLimit(0, 1);
    show("Bar Diagram Test", std::move(diagram), sample.frame);
}

void showFile(const QString& path, bool isTemplate)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return;
    QXmlStreamReader reader(&file);
    // The && keeps the reader untouched for a plain definition; for a template it first steps onto
    // the root element and checks its name.
    if (isTemplate && !(reader.readNextStartElement() && reader.name() == QLatin1String("reporttemplate")))
        return;
    // Opens a window for each diagram the handler returns. The first null ends the loop, so
    // definitions after it are not shown.
    while (auto diagram = DiagramHandler::getInstance()->load(&reader))
        show("Load Diagram Test", std::move(diagram), Frame::Stretched);
}

} // namespace

Command* ShowDiagram::create()
{
    return new ShowDiagram;
}

ShowDiagram::ShowDiagram()
    : Command(new CommandDescriptor(QObject::tr("Shows different diagrams"), "showdiagram"))
{
    m_ExecutionMode = Application;
    ParameterSet set(0, QString());
    set.addParameter(new Parameter<int>("usage", "0=test 1=zeb"));
    getParameterSets() = {set};
}

void ShowDiagram::execute()
{
    int usage = 0;
    if (!readParameters(getSelectedParameterSet(), usage))
        return refuse(4000, "Parameter failure");
    const std::vector<SceneSample> samples = getSceneSamples();
    // Usage 1 maps to index 0 and 12 to index 11. The table is tried before the file cases, so a
    // thirteenth sample would take over usage 13.
    if (usage == 0)
        showFixedSamples();
    else if (usage > 0 && usage <= int(samples.size()))
        showSceneSample(samples[usage - 1]);
    else if (usage == 13)
        showFile("/tmp/diagram.xml", false);
    else if (usage == 14)
        showFile("/tmp/template.xml", true);
}

} // namespace zeb::commands::diagram
