#pragma once

#include "kernel/main/module/singlemodulefactory.h"
#include "tests/support/hostedmodules.h"

#include <QTemporaryDir>

namespace zeb::bench {

/// The program around these modules, in this order, with settings of its own: the defaults, but no reports of paths.
template <class... Module>
zeb::test::HostedModules host()
{
    static const QTemporaryDir folder;
    zeb::main::Overseer::setSettingsFile(folder.filePath("settings.ini"));
    zebSettings()->setValue("settings/automatedcollisionreports", false);
    return zeb::test::HostedModules(
        {[]() -> zeb::main::ModuleFactory* { return zeb::main::SingleModuleFactory<Module>::getInstance(); }...});
}

} // namespace zeb::bench
