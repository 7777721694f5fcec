#include "module_lod/lodmodule.h"

#include "module_lod/defaultlevel.h"

using namespace zeb::main;

namespace zeb::lod {

InformationObject* LodModule::createInformation()
{
    return new InformationObject("A module for level of detail options", "LOD", QIcon(":/module_lod/image/lod.png"),
                                 QUrl(), QUrl());
}

LodModule::LodModule(InformationObject* information)
    : Module(information)
{
}

int LodModule::getInterfaceVersion() const
{
    return 1;
}

void LodModule::initialize(boost::function<void(QString)>)
{
    applyDefaultLevelToNewModels();
}

void LodModule::finalize() {}

} // namespace zeb::lod

extern "C" ModuleFactory* getFactory()
{
    return zeb::lod::LodModule::LodModuleFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::lod::LodModule::LodModuleFactory::recycle();
}
