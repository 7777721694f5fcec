/*
 * Describes the export module to the plug-in system, lets the exporter look for its output
 * plug-ins when the module is initialised, and deletes that shared exporter together with the
 * module.
 */
#include "module_export/moduleexport.h"

#include "module_export/io/exporter.h"

using namespace zeb::main;
using zeb::io::scene::Exporter;

namespace zeb::xport {

InformationObject* ModuleExport::createInformation()
{
    return new InformationObject("Export model data w/o collisiondata", "Export",
                                 QIcon(":/module_export/image/filesaveas.png"));
}

ModuleExport::~ModuleExport()
{
    delete Exporter::getInstance();
}

void ModuleExport::initialize(boost::function<void(QString)> progress)
{
    // Announced first, because the scan runs within this call.
    progress("Loading output plugins");
    Exporter::getInstance()->refreshPlugins();
}

} // namespace zeb::xport

ZEB_MODULE(zeb::xport::ModuleExport)
