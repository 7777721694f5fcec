#pragma once

#include "kernel/main/command/greying.h"

namespace zeb::commands::collision {

// Greying a command does not stop its string, and a detection runs some time after its move. So a command that works
// on time steps begins with one of the first two functions, and holds no lock then.

/// Returns when the steps of all moves so far are there.
void prepareToReadSteps();
/// Does the same; but answers false, and says so on the console, while a calculation has locked the collision tools.
[[nodiscard]] bool prepareToChangeSteps();
/// Answers false, and says so on the console, when the handler knows no model.
[[nodiscard]] bool requireModels();
/// The line for the console; empty for a range of steps that exist.
QString findFaultOfRange(double from, double to);

/// A command on time steps that is greyed while the scene's structure is locked.
class StepCommand : public zeb::main::Command
{
protected:
    explicit StepCommand(zeb::main::CommandDescriptor* descriptor, zeb::main::CommandGUIDescriptor* entry = nullptr);

private:
    zeb::main::Greying m_Greying;
};

/// An entry with one of the module's icons, named without folder and suffix.
zeb::main::CommandGUIDescriptor* createEntry(zeb::main::CommandGUIDescriptor::GUIFLAG flag, const QString& group,
                                             int position, const QString& commandName, const QString& text,
                                             const char* icon);

} // namespace zeb::commands::collision
