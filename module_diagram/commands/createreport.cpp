#include "module_diagram/commands/createreport.h"

#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/overseer.h"
#include "module_collision/handler.h"
#include "module_diagram/commands/menuentry.h"
#include "module_diagram/diagramhandler.h"
#include "module_diagram/diagrams/stereoplotdiagram.h"
#include "module_diagram/gui/userwatch.h"
#include "module_diagram/modulediagram.h"
#include "module_diagram/report/collisionreport.h"
#include "module_diagram/report/storage/documentmanager.h"
#include "module_project/projectevents.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/scene.h"

#include <QLocale>
#include <QScopeGuard>

#include <mutex>

using namespace zeb::diagram;
using namespace zeb::main;
using zeb::collision::Handler;
using zeb::diagram::report::CollisionReport;
using zeb::diagram::report::DiagramExcerpt;
using zeb::diagram::report::DocumentManager;
using zeb::log::warn;

namespace zeb::commands::diagram {

namespace {

constexpr char Name[] = "createreport";

constexpr int StepsPerPage = 20;

/// A name that no document has yet: dates often come without seconds.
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
        : CreateReport(createMenuEntry(Name, 30, QObject::tr("Report"), "report", "Ctrl+D, Ctrl+R"))
    {
    }
    /// Without an entry, the user has not asked for the report.
    explicit CreateReport(CommandGUIDescriptor* entry)
        : Command(new CommandDescriptor("Creates a collision report", Name), entry)
        , m_IsAwaited(entry != nullptr)
    {
        m_ExecutionMode = Ordered;
        m_Abortable = true;
    }

    void execute() override
    {
        if (zeb::scene::_GlobalScene()->getSceneElementsOfType(zeb::scene::SceneVCGModel::TypeName).size() < 2)
            return warn("A diagram needs at least two models");
        const QScopedPointer<UserWatch, QScopedPointerDeleteLater> user(m_IsAwaited ? new UserWatch : nullptr);
        // Two at once would take the same name.
        static std::mutex turn;
        const std::lock_guard lock(turn);
        listen(this, zeb::events::PROJECT_NEW, &CreateReport::projectNew);
        const auto stopListening = qScopeGuard([this] { EventManager::unregisterAllEventFunctionsOf(this); });
        updateProcessed(-1);
        updateText(QObject::tr("Calculating page count..."));
        const auto excerpts = readDiagrams();
        const QString name = excerpts ? store(*layOut(*excerpts)) : QString();
        // In a batch run no user looks at it.
        if (name.isEmpty() || Overseer::isBatchMode())
            return;
        if (user && !user->wasBusy())
            DocumentManager::getInstance()->show(name);
        else
            DocumentManager::getInstance()->showBehind(name);
    }

private:
    /// The documents are those of the new project from now on.
    void projectNew(const Event*)
    {
        warn("The report is dropped, since its project is closed");
        abort();
    }

    using Excerpts = std::vector<DiagramExcerpt>;

    /// All that the report needs, so that the steps are free again while it is laid out. Nothing when there are no
    /// diagrams.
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
            const int steps = showsFittingPlanes(*diagram) ? 1 : diagram->getModel()->getStepCount();
            const int size = diagram->isRadial() ? 1 : StepsPerPage;
            for (int first = 0; first < steps && !isAborted(); first += size)
                excerpts.push_back(DiagramExcerpt::take(*diagram, first, std::min(first + size, steps)));
        }
        return excerpts;
    }

    zeb::util::ZPointer<zeb::diagram::report::Form> layOut(const Excerpts& excerpts)
    {
        updateText(QObject::tr("Generating pages"));
        CollisionReport report;
        for (std::size_t i = 0; i < excerpts.size() && !isAborted(); ++i) {
            updateProcessed(int(i * 100 / excerpts.size()));
            report.add(excerpts[i]);
        }
        updateProcessed(-1);
        updateText(QObject::tr("Updating page numbers"));
        return report.finish();
    }

    /// The name of the new document, if there is one.
    QString store(const zeb::diagram::report::Form& form) const
    {
        const QString name = findName();
        return !isAborted() && DocumentManager::getInstance()->save(form, name) ? name : QString();
    }

    const bool m_IsAwaited;
};

const bool isRegistered = zeb::diagram::ModuleDiagram::ModuleDiagramFactory::registerCommand<CreateReport>();

} // namespace

Command* createUnaskedReport()
{
    return new CreateReport(nullptr);
}

} // namespace zeb::commands::diagram
