#include "kernel/main/command/storedsettingscommand.h"
#include "module_project/io/projectwriter.h"
#include "module_project/moduleproject.h"

using namespace zeb::main;

namespace zeb::commands::project {

namespace {

constexpr int HighestRate = 9;

std::map<QString, int> getChoices()
{
    std::map<QString, int> choices{{QObject::tr("0 = no compression"), 0},
                                   {QObject::tr("9 = high compression"), HighestRate}};
    for (int rate = 1; rate < HighestRate; ++rate)
        choices[QString::number(rate)] = rate;
    return choices;
}

/// How strongly project files are packed.
class SetCompresionRate : public StoredSettingsCommand
{
public:
    SetCompresionRate()
        : StoredSettingsCommand(new CommandDescriptor("Sets the compression rate for the project files when saving",
                                                      "setcompressionrate"),
                                QObject::tr("Project"), 10, QObject::tr("The compression rate for saving projects"),
                                QObject::tr("Compression rate"))
    {
        auto& rate = add(zeb::project::CompressionRate, "rate", "0-9");
        rate.showChoices(getChoices());
        rate.refuseUnless([](int entered) { return entered >= 0 && entered <= HighestRate; },
                          "The compression rate can only be between 0 and 9 (inclusive)");
    }
};

const bool isRegistered = zeb::project::ModuleProject::ModuleProjectFactory::registerCommand<SetCompresionRate>();

} // namespace

} // namespace zeb::commands::project
