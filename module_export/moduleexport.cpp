#include "module_export/moduleexport.h"

#include "module_export/io/exporter.h"

using namespace zeb::main;
using zeb::io::scene::Exporter;

namespace zeb::xport {

InformationObject* ModuleExport::createInformation()
{
    return new InformationObject("Export model data w/o collisiondata", "Export",
                                 QIcon(":/module_export/image/filesaveas.png"), QUrl(), QUrl());
}

ModuleExport::ModuleExport(InformationObject* information)
    : Module(information)
{
}

ModuleExport::~ModuleExport()
{
    delete Exporter::getInstance();
}

void ModuleExport::initialize(boost::function<void(QString)> progress)
{
    progress("Loading output plugins");
    Exporter::getInstance()->refreshPlugins();
}

} // namespace zeb::xport

extern "C" ModuleFactory* getFactory()
{
    return zeb::xport::ModuleExport::ModuleExportFactory::getInstance();
}

extern "C" void recycleFactory()
{
    zeb::xport::ModuleExport::ModuleExportFactory::recycle();
}
