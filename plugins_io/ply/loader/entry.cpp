/*
 * Registers a PLY loader with the importer's singleton and describes the plugin to the program.
 * The importer is handed a factory function, so registering creates no loader yet.
 */
#include "kernel/main/module/informationobject.h"
#include "module_scene/io/importer.h"
#include "plugins_io/ply/loader/plyloader.h"

using zeb::io::scene::Importer;

namespace {

constexpr char Extension[] = "PLY";

bool g_Registered = false;

} // namespace

/// May be called again. A library that stayed in memory after it was unloaded registers anew.
extern "C" bool doRegister()
{
    Importer* const importer = Importer::getInstance();
    // While the flag is set and PLY is still listed, nothing is registered twice and the earlier
    // result is returned.
    if (!g_Registered || importer->getLoadableFiles().count(Extension) == 0)
        g_Registered =
            importer->registerLoader(&zeb::io::scene::ply::PLYLoader::create, Extension, "Stanford Triangle Format");
    return g_Registered;
}

extern "C" AdditionalInformation getInfos()
{
    return {"loader_ply", "Loads 'Stanford Triangle Format' (PLY) models", QString(),
            "<a href=\"qrc:///text/gpl-3.0-standalone.html\">GPLv3</a><br/><br/>"
            "Reads the files with the mesh library of this program.<br/>"};
}
