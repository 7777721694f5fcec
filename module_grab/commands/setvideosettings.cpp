#include "kernel/main/command/refuse.h"
#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/readparameter.h"
#include "module_grab/modulegrab.h"
#include "module_grab/videosettings.h"

using namespace zeb::main;
using zeb::grab::VideoSettings;
using zeb::main::refuse;

namespace zeb::commands::grab {

/// Sets the frame rate and the bit rate of recordings, and how their frames wait for the encoder.
class SetVideoSettings : public SettingsCommand
{
public:
    static constexpr char CommandName[] = "setvideosettings";

    SetVideoSettings()
        : SettingsCommand(new CommandDescriptor(QObject::tr("Sets the video settings"), CommandName),
                          QObject::tr("Grab"), 10, QObject::tr("Video settings"))
    {
        ParameterSet set(0, QObject::tr("Video"));
        set.addParameter(new Parameter<int>("max. tempfile-size (MB)",
                                            QObject::tr("The max. filesize of a temp. encoding chunk"), QString(), true,
                                            &m_SliderFactory));
        set.addParameter(new Parameter<int>("fps", QObject::tr("Frames per second")));
        set.addParameter(new Parameter<int>("bitrate", QObject::tr("Target bitrate in kbps")));
        set.addParameter(new Parameter<bool>(
            "use memory buffer",
            QObject::tr("If enabled (1=true, 0=false) memory will be used first to buffer temporary data")));
        getParameterSets() = {set};
        showStoredValues();
    }

    void execute() override
    {
        VideoSettings settings;
        if (!readParameters(mp_SelectedParameterSet, settings.chunkMegabytes, settings.fps, settings.kbps,
                            settings.useMemory))
            return refuse("Parameter failure");
        settings.store();
        showStoredValues();
        notifySettingsChanged();
    }

private:
    void showStoredValues()
    {
        const VideoSettings stored = VideoSettings::read();
        auto parameter = getParameterSets().front().getParameterList().begin();
        for (const int value : {stored.chunkMegabytes, stored.fps, stored.kbps, int(stored.useMemory)})
            (*parameter++)->setDefaultParameterForDefaultGUI(QString::number(value));
    }

    SliderParameterPanelFactory m_SliderFactory{VideoSettings::SmallestChunk, VideoSettings::LargestChunk, 1};
};

namespace {

const bool m_Registered = zeb::grab::ModuleGrab::ModuleGrabFactory::registerCommand<SetVideoSettings>();

} // namespace

} // namespace zeb::commands::grab
