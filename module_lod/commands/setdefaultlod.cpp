/*
 * Registers a stored-settings command that edits DefaultLevel, by entered value or through a
 * slider panel. The slider's range and the check on entered values use the same two constants, so
 * both ways offer 1 to 1000. Models already in the scene keep their level; the stored value is
 * read when a new one is about to join.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "module_lod/defaultlevel.h"
#include "module_lod/lodmodule.h"

#include <QSlider>

using namespace zeb::main;
using namespace zeb::lod;

namespace zeb::commands::lod {

namespace {

QSlider* createSlider()
{
    auto* const slider = new QSlider(Qt::Horizontal);
    slider->setRange(LowestLevel, FullDetail);
    // read() turns a stored value outside 1 to 1000 into FullDetail, so the slider starts within
    // its range.
    slider->setValue(DefaultLevel.read());
    slider->setTickInterval(100);
    slider->setTickPosition(QSlider::TicksBelow);
    return slider;
}

/// Sets the level of detail of the models that are added from now on.
class SetDefaultLod : public StoredSettingsCommand
{
public:
    SetDefaultLod()
        : StoredSettingsCommand(
              new CommandDescriptor("Sets the default level of detail for all models", "setdefaultlod"),
              QObject::tr("Scene"), 70, QObject::tr("The default level of detail value"),
              QObject::tr("Level of detail"))
    {
        auto& level = add(DefaultLevel, "Level per mill", "1-1000");
        level.show(std::make_unique<SliderParameterPanelFactory>(&createSlider));
        // Both ends are allowed: 1 and 1000 pass, while 0 and 1001 are refused.
        level.refuseUnless([](int entered) { return entered >= LowestLevel && entered <= FullDetail; },
                           "The default level of detail may only be between 1-1000");
    }
};

const bool isRegistered = LodModule::LodModuleFactory::registerCommand<SetDefaultLod>();

} // namespace

} // namespace zeb::commands::lod
