/*
 * A registered command supplies the menu entry, and each run works on a clone that claims the
 * active panel, records it through a VideoHandler and waits until something ends the recording.
 * That may be a stop, the handler's own signal or the closing of the panel; end() keeps the first
 * reason, and finish() encodes or aborts accordingly. The list of claimed panels is shared by the
 * runs and changed on the application thread, so that two runs can't claim the same panel.
 */
#include "kernel/gui/zfiledialog.h"
#include "kernel/log/tellsaved.h"
#include "kernel/log/warn.h"
#include "kernel/main/command/command.h"
#include "kernel/main/command/refuse.h"
#include "kernel/main/event/listen.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/readparameter.h"
#include "kernel/main/threads/waitpoint.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/main/usersettings.h"
#include "module_grab/modulegrab.h"
#include "module_grab/video/videoencoder.h"
#include "module_grab/videohandler.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/view/viewer.h"

#include <QScopeGuard>

using namespace zeb::main;
using zeb::grab::VideoHandler;
using zeb::log::Logger;
using zeb::log::warn;
using zeb::util::runOnApplicationThread;

namespace zeb::commands::grab {

namespace {

constexpr char DirectoryKey[] = "lastGrabVideoDirectory";

QFileDialog* createVideoDialog()
{
    const auto& formats = zeb::grab::video::VideoEncoder::getInstance()->getLoadableFiles();
    return new zeb::util::ZFileDialog(QFileDialog::AcceptSave, QObject::tr("Save Video"), toNameFilters(formats),
                                      DirectoryKey);
}

AbstractParameter* withDefault(const QString& text, AbstractParameter* parameter)
{
    parameter->setDefaultParameterForDefaultGUI(text);
    return parameter;
}

bool isTooSmall(int size)
{
    // 0 stands for the size of the window and passes, as does 16; 1 to 15 and negative values are
    // too small.
    return size != 0 && size < 16;
}

} // namespace

/// Records the active view into a video file. Each run has a copy of its own, so several views can be recorded at once.
class GrabVideo : public Command
{
public:
    static constexpr char CommandName[] = "grabvideo";

    GrabVideo()
        : GrabVideo(new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Grab"), 20, CommandName,
                                             QObject::tr("Video"), new QIcon(":/module_grab/image/grabvideo.png")))
    {
        // The registered command listens and starts disabled. Clones come from the private
        // constructor and do neither.
        listen(this, zeb::events::SCENEPANEL_CHANGED, &GrabVideo::scenePanelChanged);
        disableCommand(true);
    }

    Command* clone() const override { return new GrabVideo(nullptr); }

    /// What was recorded is kept.
    void abort() override
    {
        // Sets the flag before end() wakes the wait in record(), whose condition looks at both the
        // flag and m_End.
        Command::abort();
        end(Stopped);
    }

    void execute() override
    {
        QString path;
        int width = 0, height = 0;
        bool isSynced = false;
        if (!readParameters(mp_SelectedParameterSet, path, width, height, isSynced))
            return warn(QObject::tr("Parameter failure"));
        if (isTooSmall(width) || isTooSmall(height))
            return warn(QObject::tr("Selected width or height is to small (min. 16)"));
        if (!isSynced && Overseer::isBatchMode())
            return warn(QObject::tr("Nothing could stop a recording without \"sync\" in a batch run"));

        VideoHandler handler;
        // The handler has to live through both steps, as finish() encodes what record() gathered.
        // Its signals call into this command, which outlives it.
        if (record(handler, path, {width, height}, isSynced))
            finish(handler, path);
    }

private:
    enum End { NotYet, Stopped, PanelClosed };

    explicit GrabVideo(CommandGUIDescriptor* entry)
        : Command(new CommandDescriptor(QObject::tr("Grabs a video of the active view"), CommandName), entry)
    {
        m_RunsOnCopies = true;
        m_Abortable = true;

        ParameterSet set(0, QString());
        set.addParameter(new Parameter<QString>("filename", QObject::tr("Filename to save video"), QString(), true,
                                                &m_FilePanelFactory));
        set.addParameter(
            withDefault("0", new Parameter<int>("width", QObject::tr("Width of the video (0=window-width)"))));
        set.addParameter(
            withDefault("0", new Parameter<int>("height", QObject::tr("Height of the video (0=window-height)"))));
        set.addParameter(withDefault(
            "1",
            new Parameter<bool>(
                "sync",
                QObject::tr(
                    "If enabled (1=true, 0=false) then the grabbing will be synced with the collisionpath steps"))));
        getParameterSets() = {set};
    }

    /// Returns when the recording has ended; false when it did not start.
    bool record(VideoHandler& handler, const QString& path, QSize size, bool isSynced)
    {
        bool isClaimed = false;
        runOnApplicationThread([&] { isClaimed = claimActivePanel(); });
        // No message here, because claimActivePanel() has already warned.
        if (!isClaimed)
            return false;
        // Set up after the claim, so that a panel held by another run is not released by mistake.
        // It covers a failed start as well as the end of a recording.
        const auto release = qScopeGuard([this] { runOnApplicationThread([this] { releasePanel(); }); });

        usersettings::remember(DirectoryKey, QFileInfo(path).absolutePath());
        QObject::connect(&handler, &VideoHandler::grabbingFinished, [this] { end(Stopped); });
        QObject::connect(&handler, &VideoHandler::progressChanged, [this](int percent) { updateProcessed(percent); });
        updateProcessed(-1);
        updateText(QObject::tr("RAW-Video grabbing started"));
        // Both functions take the same arguments, so the choice comes down to a pointer to a
        // member.
        const auto start = isSynced ? &VideoHandler::startSyncedGrabbing : &VideoHandler::startGrabbing;
        if (!(handler.*start)(path, size.width(), size.height(), mp_Panel))
            return false;
        // A stop that came before this copy was made has only set the flag.
        WaitPoint::waitFor([this] { return m_End != NotYet || isAborted(); });
        return true;
    }

    void finish(VideoHandler& handler, const QString& path)
    {
        // With the panel gone the recording is aborted. After a stop it is encoded, even if the
        // stop has set just the flag and m_End is still NotYet.
        if (m_End == PanelClosed) {
            refuse(3000, QObject::tr("Video grabbing aborted"));
            return handler.abortGrabbing();
        }
        const QString encoding = QObject::tr("Video encoding started");
        Logger::log(4000, "%s", qPrintable(encoding));
        updateText(encoding);
        if (!handler.finishGrabbing())
            return warn(QObject::tr("Video '%1' was not written").arg(path));
        Logger::log(3000, "%s", qPrintable(QObject::tr("Video '%1' encoding done").arg(path)));
        zeb::log::tellSaved(path);
    }

    /// The first reason counts. Any thread.
    void end(End reason)
    {
        // The counterpart of waitFor() in record(): the test and the assignment go together in one
        // change. A panel that is destroyed after a stop thus leaves Stopped in place.
        WaitPoint::change([&] {
            if (m_End == NotYet)
                m_End = reason;
        });
    }

    // The rest belongs to the application thread.

    bool claimActivePanel()
    {
        mp_Panel = zeb::gui::Viewer::getInstance()->getActivePanel();
        // Refuses when there is no panel or another run holds it. The list is still untouched
        // then, so the caller has nothing to release.
        if (!mp_Panel || m_PanelSet.contains(mp_Panel)) {
            warn(mp_Panel ? "Video grabbing is currently running on that scene window"
                          : QObject::tr("There is no active scene window selected"));
            return false;
        }
        m_PanelSet.append(mp_Panel);
        m_PanelWatch = QObject::connect(mp_Panel, &QObject::destroyed, [this] { end(PanelClosed); });
        updateEntry();
        return true;
    }

    void releasePanel()
    {
        // Without this, a panel closed after the run would call end() on a command that may be
        // gone.
        QObject::disconnect(m_PanelWatch);
        m_PanelSet.removeOne(mp_Panel);
        updateEntry();
    }

    void scenePanelChanged(const Event*) { updateEntry(); }

    static void updateEntry()
    {
        const VideoHandler::Panel& active = zeb::gui::Viewer::getInstance()->getActivePanel();
        // The menu entry belongs to the registered command and not to the clone that runs, hence
        // the lookup by name. It is disabled while the active view is being recorded, and enabled
        // again once the view is released or a free one becomes active.
        if (Command* const registered = ModuleManager::getCommand(CommandName))
            registered->disableCommand(!active || m_PanelSet.contains(active));
    }

    /// The views that are being recorded.
    static inline QList<VideoHandler::Panel> m_PanelSet;

    FileParameterPanelFactory m_FilePanelFactory{&createVideoDialog};
    VideoHandler::Panel mp_Panel;
    QMetaObject::Connection m_PanelWatch;
    // Set in end() from whichever thread, and read by finish() outside of any WaitPoint call,
    // hence atomic.
    std::atomic<End> m_End{NotYet};
};

namespace {

// Stands after the class because registering a command needs its complete type.
const bool isRegistered = zeb::grab::ModuleGrab::ModuleGrabFactory::registerCommand<GrabVideo>();

} // namespace

} // namespace zeb::commands::grab
