#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_collision/handler.h"
#include "module_diagram/automatedreports.h"
#include "module_diagram/commands/menuentry.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/collisionreport.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/projectevents.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <QLocale>
#include <QScopeGuard>

using namespace zeb::diagram;
using namespace zeb::main;
using zeb::collision::Handler;
using zeb::diagram::report::CollisionReport;
using zeb::diagram::report::DiagramExcerpt;
using zeb::diagram::report::DocumentManager;

namespace zeb::commands::diagram {

namespace {

constexpr zeb::log::Warner warn("commands/createreport");
constexpr const char* Name = AutomatedReports::CommandName;

constexpr int StepsPerPage = 20;

/// That no document has yet: dates often come without seconds.
QString findName()
{
    const QString date = QLocale::system().toString(QDateTime::currentDateTime(), QLocale::ShortFormat);
    const QString wanted = QObject::tr("Report (%1)").arg(date);
    QString name = wanted;
    for (int number = 1; DocumentManager::getInstance()->exists(name); ++number)
        name = QString("%1_%2").arg(wanted, QString::number(number));
    return name;
}

/// Stores a document with the diagrams of the report template and all their values, and shows it.
class CreateReport : public Command
{
public:
    CreateReport()
        : Command(new CommandDescriptor("Creates a collision report", Name),
                  createMenuEntry(Name, 30, QObject::tr("Report"), "report", "Ctrl+D, Ctrl+R"))
    {
        m_ExecutionMode = Ordered;
        m_Abortable = true;
    }

    void execute() override
    {
        if (zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2)
            return warn("A diagram needs at least two models");
        listen(this, zeb::events::PROJECT_NEW, &CreateReport::projectNew);
        const auto stopListening = qScopeGuard([this] { EventManager::unregisterAllEventFunctionsOf(this); });
        updateProcessed(-1);
        updateText(QObject::tr("Calculating page count..."));
        if (const auto excerpts = readDiagrams())
            layOut(*excerpts);
    }

private:
    /// The documents are those of the new project from now on.
    void projectNew(const Event*)
    {
        warn("The report is dropped, since its project is closed");
        abort();
    }

    using Excerpts = std::vector<DiagramExcerpt>;

    /// All that the report needs, so that nobody has to wait for the steps while it is laid out. Nothing when there
    /// are no diagrams.
    std::optional<Excerpts> readDiagrams() const
    {
        Handler::getInstance()->waitForDetections();
        const auto held = Handler::getInstance()->holdSteps();
        const DiagramHandler::Diagrams diagrams = DiagramHandler::getInstance()->generateFromSettings();
        if (diagrams.empty()) {
            warn("There are no diagrams for generating a report defined!");
            return std::nullopt;
        }
        Excerpts excerpts;
        for (const auto& diagram : diagrams) {
            const int steps = diagram->getModel()->getStepCount();
            const int size = diagram->isRadial() ? 1 : StepsPerPage;
            for (int first = 0; first < steps && !isAborted(); first += size)
                excerpts.push_back(DiagramExcerpt::take(*diagram, first, std::min(first + size, steps)));
        }
        return excerpts;
    }

    void layOut(const Excerpts& excerpts)
    {
        updateText(QObject::tr("Generating pages"));
        CollisionReport report;
        for (std::size_t i = 0; i < excerpts.size() && !isAborted(); ++i) {
            updateProcessed(int(i * 100 / excerpts.size()));
            report.add(excerpts[i]);
        }
        updateProcessed(-1);
        updateText(QObject::tr("Updating page numbers"));
        const auto form = report.finish();
        if (!isAborted())
            store(*form);
    }

    /// A batch run has nobody to look at it.
    static void store(const zeb::diagram::report::Form& form)
    {
        const QString name = findName();
        if (DocumentManager::getInstance()->save(form, name) && !Overseer::isBatchMode())
            DocumentManager::getInstance()->show(name);
    }
};

const bool m_Registered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<CreateReport>();

} // namespace

} // namespace zeb::commands::diagram
