/*
 * Offers a command that saves the selected models into one mesh file. The constructor sets up the
 * parameters, and execute() reads them, gets a saver that fits the file's suffix, sets its options
 * and connects its signals. Then save() hands over the models one by one and has the file written.
 * A missing saver, option or model ends the run with a warning before anything is written.
 */
#include "kernel/gui/zfiledialog.h"
#include "kernel/log/tellsaved.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/greying.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/usersettings.h"
#include "module_collision/handler.h"
#include "module_export/io/exporter.h"
#include "module_export/io/saver.h"
#include "module_export/moduleexport.h"
#include "module_scene/tree/scene.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenetrajectorygroup.h"

using namespace zeb::main;
using namespace zeb::scene;
using zeb::io::scene::Exporter;
using zeb::io::scene::Saver;
using zeb::log::warn;
using zeb::scene::trajectory::SceneTrajectoryGroup;

namespace zeb::commands::xport {

namespace {

constexpr char CommandName[] = "savemodel";
// Passed to the dialog and written by execute(); both need the same key for the dialog to get the
// directory of the last run.
constexpr char DirectoryKey[] = "settings/modelexportdirectory";

using Models = std::vector<zeb::util::ZPointer<SceneVCGModel>>;

/// In the order of the selection, those of a group in the order of the tree; each once, and none without mesh.
Models getSelectedModels()
{
    Models models;
    for (const auto& selected : _GlobalScene()->getSelectedElements()) {
        const bool isGroup = selected->getTypeName() == SceneTrajectoryGroup::TypeName;
        for (const auto& element :
             isGroup ? selected->findAllChildsOfType(SceneVCGModel::TypeName, true) : SceneElement::List{selected}) {
            // The cast gives null for a selected element of another type. The search drops a model
            // that is selected both by itself and through its group, which would otherwise be in
            // the file twice.
            const Models::value_type model(dynamic_cast<SceneVCGModel*>(element.get()));
            if (model && model->getMeshModel() && std::find(models.begin(), models.end(), model) == models.end())
                models.push_back(model);
        }
    }
    return models;
}

QFileDialog* createDialog()
{
    // Without formats the dialog is still made, only with an empty filter list.
    const std::map<QString, QString>& formats = Exporter::getInstance()->getSaveableFiles();
    if (formats.empty())
        warn("There are no export filters available!");

    return new zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save model"), toNameFilters(formats),
                                      DirectoryKey);
}

AbstractParameter* createSwitch(const QString& name, const QString& description, const QString& hint)
{
    auto* const parameter = new Parameter<bool>(name, description, hint);
    parameter->setDefaultParameterForDefaultGUI("1");
    return parameter;
}

/// Writes the selected models into one mesh file.
class SaveModel : public QObject, public Command
{
    Q_OBJECT
public:
    SaveModel()
        : Command(new CommandDescriptor(tr("Save a Model"), CommandName))
    {
        m_ExecutionMode = Own;
        m_MustFinish = true;
        ParameterSet set(0, tr("Save a Model"));
        // The order counts: execute() reads the values without names, as file, meshes and
        // contacts.
        set.addParameter(new Parameter<QString>(tr("Filename"), tr("File to save"), QString(), true, &m_FileDialogs));
        set.addParameter(createSwitch("Model", tr("Mesh"), tr("1=Export the meshdata, 0=none")));
        set.addParameter(createSwitch("Collision", tr("Collision"), tr("1=Export the collisiondata, 0=none")));
        getParameterSets() = {set};
        // The entry holds a QIcon, and Qt wants pixmaps handled in the GUI thread. A command made
        // in another thread gets no entry.
        if (QThread::currentThread() == Overseer::getApplicationThread())
            createEntry();
    }

    void execute() override
    {
        // Otherwise a first text equal to the last one of the previous run would not be shown.
        m_LastProgressText.clear();
        QString file;
        bool withMeshes = false, withContacts = false;
        if (!readParameters(getSelectedParameterSet(), file, withMeshes, withContacts))
            return warn(tr("Parameter failure"));
        // Done before the saver is looked up, so the directory is remembered even when the export
        // fails.
        usersettings::remember(DirectoryKey, QFileInfo(file).absolutePath());

        const std::unique_ptr<Saver> saver(Exporter::getInstance()->getSaver(file));
        if (!saver)
            return warn(tr("No plugin for selected filetype found!"));
        if (!withMeshes && !withContacts)
            return warn("You've selected nothing to save.");
        // Must come before the first addMesh(), which decides by these options whether to recolour
        // the mesh and which faces to keep, and refuses every model while none is set.
        saver->setOptions(
            QFlags<Saver::Option>().setFlag(Saver::MeshData, withMeshes).setFlag(Saver::CollisionData, withContacts));
        // Direct connections run in the thread that emits. A queued abort would wait for an event
        // loop, while this call is still busy saving.
        connect(saver.get(), &Saver::progressChanged, this, &SaveModel::updateProgress, Qt::DirectConnection);
        connect(this, &SaveModel::abortLoading, saver.get(), &Saver::abortLoading, Qt::DirectConnection);

        const Models models = getSelectedModels();
        if (models.empty())
            return warn("There are no models selected for export.");
        if (!save(*saver, models, file))
            return;
        zeb::log::Logger::log(3000, "Model(s) saved.");
        zeb::log::tellSaved(file);
    }

    // Reaches a running saver through the direct connection made in execute(). Without a saver the
    // signal has no receiver and does nothing.
    void abort() override
    {
        Command::abort();
        emit abortLoading();
    }

signals:
    void abortLoading();

private:
    void createEntry()
    {
        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::MENU, tr("File"), 10, CommandName, tr("Save model"),
                                     new QIcon(":/module_export/image/filesaveas.png"));
        entry->setShortcut(Qt::CTRL + Qt::Key_S);
        getCommandGUIDescriptors().push_back(entry);
    }

    bool save(Saver& saver, const Models& models, const QString& file)
    {
        // The saver reads the contacts of the current time step in addMesh(), so detections have
        // to be finished first.
        zeb::collision::Handler::getInstance()->waitForDetections();
        for (std::size_t i = 0; i < models.size(); ++i) {
            updateText(QString("Adding mesh: %1").arg(models[i]->getName()));
            saver.addMesh(models[i].get());
            // Multiplied before dividing, as the integers would otherwise give 0 each time. Three
            // models report 0, 33 and 66.
            updateProcessed(int(100 * i / models.size()));
        }
        updateProgress(-1, "Saving mesh");
        return saver.saveMesh(file);
    }

    void updateProgress(int percent, const QString& text)
    {
        updateProcessed(percent);
        // The exchange stores the new text and returns the old one, so a repeated text is passed
        // on once while the number is passed on each time.
        if (std::exchange(m_LastProgressText, text) != text)
            updateText(text);
    }

    FileParameterPanelFactory m_FileDialogs{&createDialog};
    QString m_LastProgressText;
    Greying m_Greying{*this, zeb::events::SCENE_STRUCTURE_LOCKED, zeb::events::SCENE_STRUCTURE_UNLOCKED};
};

// Nothing here reads the value; its initialisation registers the command when the module is
// loaded.
const bool m_registered = zeb::xport::ModuleExport::ModuleExportFactory::registerCommand<SaveModel>();

} // namespace

} // namespace zeb::commands::xport

#include "savemodel.moc"
