/*
 * Loads models from files and finds a place for them in the scene. The dialog starts one command
 * for each chosen file; scripts may name one file or several. A run reads its parameters into a
 * request, and each file then passes a loader, checks of memory and range, and the placement among
 * the other models, after which the views turn to what has arrived. Models of runs that belong
 * together are gathered, so that the views show them all. Loading can be aborted from another
 * thread, for which a mutex guards the life of the loader.
 */
#include "module_scene/commands/element/loadmodel.h"

#include "kernel/exception.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/running/calculation.h"
#include "kernel/main/threads/activity.h"
#include "kernel/main/threads/workerdelegate.h"
#include "module_scene/gui/lossquestion.h"
#include "module_scene/io/importer.h"
#include "module_scene/io/loader.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/modulescene.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/modelplacement.h"
#include "module_scene/tree/placedbox.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QMessageBox>
#include <QScopeGuard>

#include <algorithm>

using namespace zeb::main;
using namespace zeb::scene;
using zeb::io::scene::Importer;
using zeb::io::scene::Loader;
using zeb::log::warn;
using zeb::math::Matrix4;

namespace zeb::commands::scene {

namespace {

// Under this name the dialog carries its check box from createDialog() to showGUIWindow().
constexpr char InPlaceProperty[] = "in-place-widget";

/// All before the last dot, since scans of several days may differ in a date alone. Line breaks and the like would
/// break the texts of commands that name the element.
QString getElementName(const QString& file)
{
    // "bone.12.03.ply" becomes "bone.12.03", where baseName() would leave only "bone".
    QString name = QFileInfo(file).completeBaseName();
    std::replace_if(
        name.begin(), name.end(), [](QChar c) { return c.category() == QChar::Other_Control; }, '_');
    return name;
}

// The model itself is left out, or it would stand in its own way when a free place is sought.
std::vector<zeb::math::Box4> getOtherBoxes(const SceneElement::List& elements, const SceneElement* model)
{
    std::vector<zeb::math::Box4> boxes;
    for (const auto& element : elements)
        if (element->hasBoundingBox() && element.get() != model)
            boxes.push_back(getPlacedBox(*element));
    return boxes;
}

/// Models are drawn in single precision; beyond its range they would spoil every matrix.
bool isWithinRange(const MeshModel& mesh, const vcg::Point3<double>& center)
{
    // The upper corner serves as half the size, which holds for a mesh that is centred on its
    // origin.
    const vcg::Point3<double>& half = mesh.m_Mesh.bbox.max;
    // Written as a negated comparison so that NaN, which compares false with everything, is turned
    // down too.
    for (int axis = 0; axis < 3; ++axis)
        if (!(std::abs(center[axis]) + half[axis] <= std::numeric_limits<float>::max()))
            return false;
    return true;
}

/// Only one of several models that arrive at the same time opens the first window.
void showScene()
{
    zeb::util::runOnApplicationThread([] {
        if (zeb::gui::Viewer::getInstance()->getNumberOfSceneWindows() == 0)
            Overseer::executeCommand("viewscene", Command::Application, false);
    });
}

} // namespace

// What the three parameter sets come down to. Whatever a set does not offer keeps the value given
// here.
struct LoadModel::Request
{
    std::vector<QString> files;
    QString elementName; // of a single file only
    bool inPlace = false;
    bool checksMemory = false;
};

const QString LoadModel::CommandName = "loadmodel";
const bool LoadModel::m_registered = ModuleScene::ModuleSceneFactory::registerCommand<LoadModel>();

LoadModel::LoadModel()
    : Command(new CommandDescriptor(tr("Loads a Model"), CommandName))
    , m_Greying(*this, zeb::events::SCENE_STRUCTURE_LOCKED, zeb::events::SCENE_STRUCTURE_UNLOCKED)
{
    m_ExecutionMode = Own;
    m_Abortable = true;
    // The entries hold icons, which Qt wants on the application thread; an instance made elsewhere
    // goes without them.
    if (QThread::currentThread() == Overseer::getApplicationThread())
        createEntries();
    createParameterSets();
}

void LoadModel::createEntries()
{
    const auto add = [this](CommandGUIDescriptor::GUIFLAG flag, const QString& group, int position) {
        auto* const entry = new CommandGUIDescriptor(flag, group, position, CommandName, tr("Load model"),
                                                     new QIcon(":/image/fileopen.png"));
        // The entry opens the file dialog first, and the dialog then starts the commands.
        entry->setGUIOpenFunction([this](auto...) { showGUIWindow(); });
        getCommandGUIDescriptors().push_back(entry);
        return entry;
    };
    add(CommandGUIDescriptor::MENU, tr("File"), 0)->setShortcut(QKeySequence("Ctrl+L"));
    add(CommandGUIDescriptor::WELCOME, QString(), 20);
}

void LoadModel::createParameterSets()
{
    // Kept in a member, since the parameter gets only a plain pointer to the factory.
    mp_FileDialogFactory = std::make_unique<FileParameterPanelFactory>(&LoadModel::createDialog);
    ParameterSet named(0, QString());
    named.addParameter(
        new Parameter<QString>(tr("Filename"), tr("File to load"), QString(), true, mp_FileDialogFactory.get()));
    named.addParameter(new Parameter<QString>(tr("Naming"), tr("A name to represent the loaded file")));

    ParameterSet several(1, QString());
    several.addParameter(new Parameter<std::vector<QString>>(tr("Filename"), tr("File to load")));

    ParameterSet placed(2, QString());
    placed.addParameter(new Parameter<QString>(tr("Filename"), tr("File to load")));
    placed.addParameter(new Parameter<bool>(tr("In-Place"), tr("If selected the model won't be repositioned.")));
    // Sets this form apart from the first one, which has two values as well. Nobody reads it;
    // showGUIWindow() fills it with "inplace".
    placed.addParameter(new Parameter<QString>("dummy", "noDesc"));
    getParameterSets() = {named, several, placed};
}

bool LoadModel::mayStart(const QString&)
{
    // The files of the command line belong together; they are loaded inside a command.
    if (!Activity::isInsideCommand())
        m_IsStartedByHand = true;
    return zeb::gui::confirmLosses(tr("Load model"), findLosses({SceneChange::Added, {SceneVCGModel::TypeName}}));
}

// The caller owns the dialog. Without any import filter it still opens, after a warning.
QFileDialog* LoadModel::createDialog()
{
    const FormatDescriptions& formats = Importer::getInstance()->getLoadableFiles();
    if (formats.empty())
        warn("There are no import filters available!");
    QStringList patterns;
    for (const auto& [extension, description] : formats)
        patterns << "*." + extension.toLower();
    QStringList filters = toNameFilters(formats);
    // Puts one filter for all formats in front: with PLY and STL its patterns are "*.ply *.stl".
    filters.prepend(QString("%1 (%2)").arg(tr("All known types"), patterns.join(' ')));

    auto* const dialog =
        new zeb::util::ZFileDialog(QFileDialog::AcceptOpen, tr("Load model"), filters, "settings/modeldirectory");
    dialog->setFileMode(QFileDialog::ExistingFiles);

    auto* const inPlace = new QCheckBox("Load in-place");
    inPlace->setToolTip("If checked the model won't be repositioned.");
    // The check box can be placed only if the dialog is laid out by Qt in a grid.
    if (auto* const grid = qobject_cast<QGridLayout*>(dialog->layout()))
        grid->addWidget(inPlace, 5, 1);
    dialog->setProperty(InPlaceProperty, QVariant::fromValue(inPlace));
    return dialog;
}

void LoadModel::showGUIWindow()
{
    const std::unique_ptr<QFileDialog> dialog(createDialog());
    if (dialog->exec() != QDialog::Accepted)
        return;
    const bool inPlace = dialog->property(InPlaceProperty).value<QCheckBox*>()->isChecked();
    // Once for all files.
    if (!mayStart(QString()))
        return;
    const QStringList files = dialog->selectedFiles();
    // Lets beginArrival() know how many of the coming runs belong to this choice.
    m_Chosen = files.size();
    for (const QString& file : files)
        Overseer::executeNativeCommand(
            QString("%1(%2,%3,inplace)").arg(CommandName, zeb::util::quoteArgument(file), inPlace ? "1" : "0"));
}

bool LoadModel::readRequest(Request& request) const
{
    const ParameterSet* const set = getSelectedParameterSet();
    // Makes room for the single file of the first and third sets; the second replaces the whole
    // list.
    request.files.resize(1);
    switch (getSelectedID()) {
    case 0:
        return readParameters(set, request.files[0], request.elementName);
    case 1:
        request.checksMemory = true;
        return readParameters(set, request.files);
    // Only 2 can get here, since execute() has turned away every other number.
    default:
        return readParameters(set, request.files[0], request.inPlace);
    }
}

void LoadModel::execute()
{
    // The same command object may run again, and the first text of a new run must not be taken for
    // a repetition.
    m_LastProgressText.clear();
    if (getSelectedID() < 0 || getSelectedID() > 2)
        return warn("wrong ParameterSet");
    Request request;
    if (!readRequest(request))
        return warn("Parameter failure");
    QStringList files(request.files.begin(), request.files.end());
    // Empty names are dropped, so a list of nothing else counts as no file at all.
    files.removeAll(QString());
    if (files.isEmpty())
        throw zeb::Exception(tr("No file to load was named"));
    beginArrival();
    // Done on every way out, exceptions included: the next run compares the cameras with these to
    // see whether the user has moved the view since.
    const auto endArrival = qScopeGuard([this] { m_CamerasLeft = zeb::gui::Viewer::getInstance()->getCameras(); });
    int failures = 0;
    for (const QString& file : qAsConst(files)) {
        // Adds one for each file that gave no model. If one of three fails, the other two stay in
        // the scene and the exception says 1 of 3. An aborted run ends without an exception.
        failures += !loadFile(file, request);
        if (isAborted())
            break;
    }
    _GlobalScene()->triggerUpdate();
    // A script must not go on without its models.
    if (failures > 0 && !isAborted())
        throw zeb::Exception(tr("%1 of %2 files gave no model").arg(failures).arg(files.size()));
}

bool LoadModel::loadFile(const QString& file, const Request& request)
{
    // Deletes under the mutex that abort() holds while it signals, so the loader cannot vanish in
    // the middle of that call.
    const auto release = [this](Loader* loader) {
        const std::lock_guard lock(m_LoaderMutex);
        delete loader;
    };
    const std::unique_ptr<Loader, decltype(release)> loader(Importer::getInstance()->getLoader(file), release);
    if (!loader) {
        warn(tr("Could not load mesh from file '%1': there is no loader for the suffix '%2'")
                 .arg(file, QFileInfo(file).suffix()));
        return false;
    }
    // Direct connections, since the loading thread is busy with the file and would not get to
    // queued calls. The slots therefore run on whichever thread sends the signal.
    connect(loader.get(), &Loader::progressChanged, this, &LoadModel::updateProgress, Qt::DirectConnection);
    connect(this, &LoadModel::abortLoading, loader.get(), &Loader::abortLoading, Qt::DirectConnection);
    // Asked only after connecting: an abort that came earlier found no loader to stop, and one
    // that comes later reaches it by the signal.
    if (isAborted())
        loader->abortLoading();

    if (request.checksMemory && !mayLoad(*loader, file)) {
        // The user's No ends the run. In a batch run nobody has said it, and the other files are still tried.
        if (Overseer::isBatchMode() && !isAborted()) {
            warn(tr("Could not load mesh from file '%1'").arg(file));
        } else {
            warn("Loading aborted");
            abort();
        }
        return false;
    }
    std::unique_ptr<MeshModel> mesh(loader->loadMesh(file));
    const vcg::Point3<double> center = loader->getPreSetCenter();
    if (!mesh || isAborted() || !isWithinRange(*mesh, center)) {
        warn(tr("Could not load mesh from file '%1'").arg(file));
        return false;
    }
    // Only a warning; the points still go into the scene as a model.
    if (mesh->m_Mesh.fn == 0)
        warn(tr("'%1' holds points alone, and no faces that can be read, so there is nothing to see.").arg(file));
    const zeb::util::ZPointer<SceneVCGModel> model(
        new SceneVCGModel(mesh.release(), request.elementName.isEmpty() ? getElementName(file) : request.elementName));
    // Must come before addModelToScene(), which reads this centre for a model that stays in place.
    model->setPreSetCenter({center[0], center[1], center[2]});
    const bool isFirst = addModelToScene(model.get(), request.inPlace);
    // The window has to be there before showArrived() can bring anything into its view.
    showScene();
    // Held weakly, so this list doesn't keep a model alive that the user deletes.
    m_Arrived.push_back(model->getWeakHandle());
    showArrived(isFirst);
    return true;
}

// Decides whether this run continues the last arrival or begins a new one. Three files chosen in
// the dialog set m_Chosen to 3 and mark a start by hand: the first run takes the mark away and
// empties the list, the second and third find no mark and keep it. A run from elsewhere keeps the
// list only while the cameras stand as the last run left them.
void LoadModel::beginArrival()
{
    const bool isChosen = m_Chosen > 0;
    if (isChosen)
        --m_Chosen;
    if (m_IsStartedByHand.exchange(false) ||
        (!isChosen && zeb::gui::Viewer::getInstance()->getCameras() != m_CamerasLeft))
        m_Arrived.clear();
}

/// A single model that comes to others leaves the views as they are.
void LoadModel::showArrived(bool isFirst)
{
    SceneElement::List models;
    // A model may be gone, or still alive but no longer part of the scene; neither is to be shown.
    for (const SceneElement::WeakHandle& arrived : m_Arrived)
        if (const auto model = arrived.lock(); model && _GlobalScene()->isExisting(model.get()))
            models.push_back(model);
    // A first model is shown even alone. Otherwise at least two boxes are needed.
    if (const auto boxes = getPlacedBoxes(models); boxes.size() > (isFirst ? 0 : 1))
        zeb::gui::Viewer::getInstance()->bringIntoView(boxes);
}

bool LoadModel::mayLoad(Loader& loader, const QString& file)
{
    // The user is asked only when the loader doubts the memory, and no longer once the run is
    // aborted.
    return loader.checkMemory(file) || (!isAborted() && !askUserToAbort(file));
}

bool LoadModel::askUserToAbort(const QString&)
{
    bool shouldAbort = false;
    // Message boxes belong on the application thread. The answer is written by reference, so this
    // counts on the call returning only after the box is closed.
    zeb::util::runOnApplicationThread([&] {
        shouldAbort = QMessageBox::question(nullptr, tr("Load Model"),
                                            tr("Continue loading?\n(Look at the console for more information.)"),
                                            QMessageBox::Yes | QMessageBox::No, QMessageBox::Yes) == QMessageBox::No;
    });
    return shouldAbort;
}

/// No other thread sees the model before it has its place. Tells whether it is the only one to be seen.
bool LoadModel::addModelToScene(SceneVCGModel* model, bool inPlace)
{
    const CalculationBarrier barrier(CalculationBarrier::Stop);
    zeb::gui::announceLosses(findLosses({SceneChange::Added, {SceneVCGModel::TypeName}}));
    const auto scene = _GlobalScene();
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    // The factor and the list are taken before the model is added: adding it may change the
    // factor, and the new model must not be rescaled with the others.
    const double oldFactor = scene->getGlobalScalingFactor();
    const SceneElement::List others = scene->getElementList();

    scene->addElement(model);
    const double factor = scene->getGlobalScalingFactor();
    model->setScalingFactor(factor);
    // If the factor goes from 1 to 0.5, the others move to half their distances, and the views
    // follow by the same ratio, so the picture stays as it was.
    rescalePositions(others, factor / oldFactor);
    zeb::gui::Viewer::getInstance()->followScale(factor / oldFactor);

    if (inPlace) {
        // The centre is given in the units of the file: with a factor of 0.5, a model from (10, 0,
        // 0) stands at (5, 0, 0).
        const zeb::math::Vector3 center = model->getPreSetCenter() * factor;
        model->setTransformMatrix(Matrix4::createTranslation(center[0], center[1], center[2]));
    } else {
        // Needs the scaling factor set above, since it compares the size of the model with the
        // boxes of the others. The model is moved along z only.
        const double shift = findFreePlace(model->getBoundingBox(true), getOtherBoxes(scene->getElementList(), model));
        model->setTransformMatrix(Matrix4::createTranslation(0, 0, shift));
    }
    // Models without a box show nothing and don't count. If this one has a box and the count is 1,
    // it is the only one.
    const SceneElement::List models = scene->getSceneElementsOfType(SceneVCGModel::TypeName);
    return model->hasBoundingBox() &&
           std::count_if(models.begin(), models.end(), [](const auto& other) { return other->hasBoundingBox(); }) == 1;
}

void LoadModel::updateProgress(int percent, const QString& text)
{
    // The percentage is passed on each time, the text only when it differs from the last one.
    updateProcessed(percent);
    if (text == m_LastProgressText)
        return;
    updateText(text);
    m_LastProgressText = text;
}

void LoadModel::abort()
{
    // Marks the run as aborted before signalling, so a loader that is connected too late for the
    // signal is stopped by the check in loadFile(). That method calls this one as well and must
    // not hold the mutex then.
    Command::abort();
    const std::lock_guard lock(m_LoaderMutex);
    emit abortLoading();
}

} // namespace zeb::commands::scene
