/*
 * Draws the scene in tiles into one image, which is either saved as a picture file of a chosen
 * width or lent by the caller. The selected parameter set decides between the two, and both meet
 * in saveImage(), which shows the progress and can be stopped. The way to a file checks name, size
 * and view before it allocates the image, then waits for collision detections and reads the camera
 * afresh before it draws. Viewer and panels are reached through runOnApplicationThread(), as the
 * command may run on another thread.
 */
#include "module_grab/commands/grabimage.h"

#include "kernel/gui/zfiledialog.h"
#include "kernel/gui/zprogressdialog.h"
#include "kernel/io/replacementfile.h"
#include "kernel/log/tellsaved.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/usersettings.h"
#include "module_collision/handler.h"
#include "module_grab/imagefile.h"
#include "module_grab/modulegrab.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/viewer.h"

#include <QImageWriter>
#include <QScopeGuard>

#include <optional>

using namespace zeb::main;
using zeb::grab::Background;
using zeb::gui::Viewer;
using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::util::runOnApplicationThread;

namespace zeb::commands::grab {

namespace {

constexpr char DirectoryKey[] = "lastGrabImageDirectory";

const bool isRegistered = zeb::grab::ModuleGrab::ModuleGrabFactory::registerCommand<GrabImage>();

CommandDescriptor* createDescriptor()
{
    return new CommandDescriptor(QObject::tr("Grabs an image of the scene"), GrabImage::CommandName);
}

QFileDialog* createImageDialog()
{
    auto* const dialog = new zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save Image"),
                                                    zeb::grab::createImageFilters(), DirectoryKey);
    dialog->selectNameFilter("PNG-File (*.png)");
    return dialog;
}

/// Empty unless the name ends with one, in lower case.
QByteArray findFormat(const QString& path)
{
    for (const QByteArray& format : QImageWriter::supportedImageFormats())
        if (path.endsWith('.' + QString(format).toLower()))
            return format;
    return {};
}

// Wraps a pointer that stays the caller's: with deletion switched off the parameter does not free
// it. The const is cast away to fit setValue(); later the image is written through its pointer,
// while the matrix is just read.
template <class T>
AbstractParameter* lend(const char* name, const T* value)
{
    auto* const parameter = new Parameter<T>(name, "noDesc");
    parameter->disableDeleteOnSet(true);
    parameter->setValue(const_cast<T*>(value));
    return parameter;
}

struct View
{
    QPointer<zeb::gui::ScenePanel> panel;
    QSize size, unscaledSize;
    Matrix4 camera;
    bool hasFramebuffers;
};

std::optional<View> findActiveView()
{
    std::optional<View> view;
    // The lambda fills a local by reference, which relies on the call returning after the lambda
    // has run. Without an active panel the result stays empty.
    runOnApplicationThread([&] {
        Viewer& viewer = *Viewer::getInstance();
        if (const auto& panel = viewer.getActivePanel())
            view = View{panel, panel->getPictureSize(), panel->getUnscaledSize(), panel->getScaledTransformMatrix(),
                        viewer.isFboAvailable()};
    });
    return view;
}

/// After a wait, in which the user may have turned the view, or loaded a model that gives the scene another scale.
void followPanel(View& view)
{
    runOnApplicationThread([&view] {
        // A panel destroyed during the wait has cleared the QPointer; the camera read earlier then
        // stays in use.
        if (view.panel)
            view.camera = view.panel->getScaledTransformMatrix();
    });
}

} // namespace

const QString GrabImage::CommandName = "grabimage";

GrabImage::GrabImage()
    : Command(createDescriptor(),
              new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Grab"), 10, CommandName,
                                       QObject::tr("Image"), new QIcon(":/module_grab/image/grabscene.png")))
    , mp_FilePanelFactory(std::make_unique<FileParameterPanelFactory>(&createImageDialog))
{
    m_Abortable = true;
    m_MustFinish = true;

    auto* const width = new Parameter<int>("width", QObject::tr("Width of the grabbed image"));
    width->setDefaultParameterForDefaultGUI("10000");
    ParameterSet set(ToFile, QString());
    set.addParameter(new Parameter<QString>("filename", QObject::tr("Imagefilename to save grab"), QString(), true,
                                            mp_FilePanelFactory.get()));
    set.addParameter(width);
    getParameterSets() = {set};

    listen(this, zeb::events::SCENEPANEL_CHANGED, &GrabImage::scenePanelChanged);
    // Disabled until an event reports a panel, since grabToFile() needs an active one.
    disableCommand(true);
}

GrabImage::GrabImage(QImage* image, const Matrix4* matrix, zeb::gui::ScenePanel* panel)
    : Command(createDescriptor())
{
    m_ExecutionMode = Application;
    m_Internal = true;

    ParameterSet set(ToImage, QString());
    set.addParameter(lend("image", image));
    set.addParameter(lend("transform", matrix));
    set.addParameter(lend("scenepanel", panel));
    getParameterSets() = {set};
    setSelectedID(ToImage);
}

GrabImage::~GrabImage()
{
    // Otherwise the event manager could still call scenePanelChanged() on a destroyed command.
    EventManager::unregisterAllEventFunctionsOf(this);
}

void GrabImage::scenePanelChanged(const Event* event)
{
    disableCommand(!event->getData());
}

void GrabImage::execute()
{
    if (getSelectedID() == ToImage)
        grabToImage();
    else
        grabToFile();
}

void GrabImage::grabToImage()
{
    // The positions follow the order in which the constructor added them: image, matrix, panel.
    const auto& parameters = mp_SelectedParameterSet->getParameterList();
    auto* const image = parameters[0]->getValue<QImage>();
    updateProcessed(-1);
    updateText(QObject::tr("Grabbing image with %1 dpi").arg(int(image->dotsPerMeterX() * 0.0254)));
    // Without a panel the size stays invalid, as QSize() makes it.
    QSize view;
    runOnApplicationThread([&] {
        if (auto* const panel = parameters[2]->getValue<zeb::gui::ScenePanel>())
            view = panel->getUnscaledSize();
    });
    saveImage(image, *parameters[1]->getValue<Matrix4>(), view, Background::TakenOut);
}

void GrabImage::grabToFile()
{
    QString path;
    int width = 0;
    if (!readParameters(mp_SelectedParameterSet, path, width))
        return warn("Parameter failure");
    if (findFormat(path).isEmpty())
        return warn("No valid image file extension selected");
    std::optional<View> view = findActiveView();
    if (!view)
        return warn("There is no active scene window selected");
    // Keeps the proportions of the view: one of 1600 x 900 at a width of 10000 gives 900 / 1600 *
    // 10000 = 5625. The max() avoids a division by 0 for a view without width.
    const qint64 height = double(view->size.height()) / std::max(1, view->size.width()) * width;
    if (width < 2 || height < 2)
        return warn(QString("Target picture (%1 x %2) size is to small!").arg(width).arg(height));
    if (!zeb::grab::canHold(findFormat(path), {width, int(height)}))
        return;
    if (!view->hasFramebuffers)
        return warn("Your graphics card doesn't support framebuffer objects - abort!");

    usersettings::remember(DirectoryKey, QFileInfo(path).absolutePath());
    runOnApplicationThread([] { QGuiApplication::setOverrideCursor(Qt::WaitCursor); });
    // Qt stacks override cursors, so the one set above needs exactly one restore, whichever way
    // the function is left.
    const auto restoreCursor = qScopeGuard([] { runOnApplicationThread(&QGuiApplication::restoreOverrideCursor); });
    zeb::collision::Handler::getInstance()->waitForDetections();
    // Just the camera is read again. The size stays as it was, because the height of the picture
    // was worked out from it.
    followPanel(*view);
    QImage image = zeb::grab::allocateImage(width, height);
    if (!image.isNull())
        writeFile(path, image, view->camera, view->unscaledSize);
}

void GrabImage::writeFile(const QString& path, QImage& image, const Matrix4& camera, QSize view)
{
    updateProcessed(-1);
    updateText(QObject::tr("Building tiles"));
    const auto write = [&](QIODevice& file) {
        updateText(QObject::tr("Saving image"));
        zeb::grab::StoppableFile stoppable(file, [this] { return !isAborted(); });
        // A stop can also come while the last bytes are written, so isAborted() is asked once more
        // after the save.
        return image.save(&stoppable, findFormat(path).constData()) && !isAborted();
    };
    // A format without alpha can't carry the transparency that marks empty places, so there the
    // background has to be in the pixels.
    const Background background = zeb::grab::keepsAlpha(findFormat(path)) ? Background::TakenOut : Background::Kept;
    // Nothing is written unless the drawing succeeded. A stop makes one of the two calls return
    // false just as an error does, so the branches below ask isAborted() to tell them apart.
    if (saveImage(&image, camera, view, background) && zeb::io::replaceFile(path, write)) {
        zeb::log::Logger::log(4000, "Image saved to '%s'", qPrintable(path));
        zeb::log::tellSaved(path);
    } else if (isAborted()) {
        refuse(3000, QObject::tr("Image grabbing aborted"));
    } else {
        warn(QString("Couldn't save image '%1'!").arg(path));
    }
}

bool GrabImage::saveImage(QImage* image, const Matrix4& camera, QSize view, Background background)
{
    // While it is open the command's own stop button cannot be reached.
    zeb::util::ZProgressDialog progress(QObject::tr("Building Picture"), m_Abortable);
    // The connection ends with the dialog, which is local, so the lambda can't be called once this
    // command is gone.
    QObject::connect(&progress, &zeb::util::ZProgressDialog::canceled, [this] { abort(); });
    const auto goOn = [&](int percent) {
        progress.setValue(percent);
        return !isAborted();
    };
    return zeb::grab::drawInTiles(*image, camera, view, goOn, zeb::grab::LargestTile, background);
}

} // namespace zeb::commands::grab
