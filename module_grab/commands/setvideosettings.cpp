/*
 * Makes the video settings editable through a stored command of the group "Grab". The constructor
 * binds each setting to a name and a description, and a constant at the end registers the class
 * with the factory of the module.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_grab/modulegrab.h"
#include "module_grab/videosettings.h"

using namespace zeb::main;
using namespace zeb::grab::settings;

namespace zeb::commands::grab {

namespace {

/// Sets the frame rate and the bit rate of recordings, and how their frames wait for the encoder.
class SetVideoSettings : public StoredSettingsCommand
{
public:
    SetVideoSettings()
        : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Sets the video settings"), "setvideosettings"),
                                QObject::tr("Grab"), 10, QObject::tr("Video settings"), QObject::tr("Video"))
    {
        // The slider takes its ends from the setting itself, so the range is kept in one place.
        add(ChunkMegabytes, "max. tempfile-size (MB)", QObject::tr("The max. filesize of a temp. encoding chunk"))
            .showSlider(ChunkMegabytes.lowest, ChunkMegabytes.highest);
        add(Fps, "fps", QObject::tr("Frames per second"));
        add(Kbps, "bitrate", QObject::tr("Target bitrate in kbps"));
        add(UseMemory, "use memory buffer",
            QObject::tr("If enabled (1=true, 0=false) memory will be used first to buffer temporary data"));
    }
};

// Initialized when the program or library is loaded; the registration is wanted, not the value.
const bool isRegistered = zeb::grab::ModuleGrab::ModuleGrabFactory::registerCommand<SetVideoSettings>();

} // namespace

} // namespace zeb::commands::grab
