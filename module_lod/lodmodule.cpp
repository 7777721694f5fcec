/*
 * Describes the module and, when it is initialized, hooks the default level into the scene for
 * models added from then on.
 */
#include "module_lod/lodmodule.h"

#include "module_lod/defaultlevel.h"

using namespace zeb::main;

namespace zeb::lod {

InformationObject* LodModule::createInformation()
{
    return new InformationObject("A module for level of detail options", "LOD", QIcon(":/module_lod/image/lod.png"));
}

void LodModule::initialize(boost::function<void(QString)>)
{
    applyDefaultLevelToNewModels();
}

} // namespace zeb::lod

ZEB_MODULE(zeb::lod::LodModule)
