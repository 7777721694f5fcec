#include "kernel/main/builtin/storedsetting.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/parameter/parameter.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

class SetMinorSecurityQuestions : public StoredSetting
{
public:
    SetMinorSecurityQuestions()
        : StoredSetting(
              new CommandDescriptor(QObject::tr("Chooses whether the program asks before it deletes something"),
                                    "setminorsecurityquestions"),
              0, QObject::tr("Security questions"), "settings/minorsecurityquestions",
              new Parameter<bool>(QObject::tr("Ask before deleting"),
                                  QObject::tr("Asks before elements, points and lines are deleted, and before "
                                              "the program ends with unsaved changes")),
              "1")
    {
    }
};

const bool m_Registered = HostFactory::registerCommand<SetMinorSecurityQuestions>();

} // namespace

} // namespace zeb::commands
