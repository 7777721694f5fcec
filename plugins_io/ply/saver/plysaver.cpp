/*
 * Saves a mesh as PLY and registers the saver with the exporter. save() opens a replacement file,
 * lets the mesh writer push its bytes through a small function into the device, and commits once
 * the whole mesh is written. Its failures, thrown or returned, end as a warning and false.
 */
#include "kernel/io/replacementfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/module/informationobject.h"
#include "mesh/ply.h"
#include "module_export/io/exporter.h"
#include "module_export/io/saver.h"

#include <QIODevice>

using zeb::log::warn;

namespace zeb::io::scene::ply {

namespace {

constexpr char Extension[] = "PLY";

bool g_Registered = false;

/// Writes the "Stanford Triangle Format": binary, with the colours of vertices and, where there are any, of faces.
class PLYSaver : public Saver
{
public:
    static Saver* create() { return new PLYSaver; }

protected:
    bool save() override
    {
        try {
            ReplacementFile file(m_Filename);
            QIODevice* const device = file.open();
            if (!device)
                return refuse("Can't open file");
            // A short write counts as failed, and so does the -1 of a device error, since neither
            // equals the size asked for.
            const auto output = [device](const char* data, std::size_t size) {
                return device->write(data, qint64(size)) == qint64(size);
            };
            // The order matters: && keeps commit() from running after a failed write, and a failed
            // commit() is reported like a failed write.
            return (zeb::mesh::writePly(*mp_Mesh, output) && file.commit()) || refuse("Can't write file");
        } catch (const std::exception& error) {
            warn(QString("Error while saving PLY-File: %1").arg(error.what()));
        } catch (...) {
            warn("Error while saving PLY-File!");
        }
        // Both handlers only log and then fall through to here.
        return false;
    }

private:
    // The result is false in all cases, so a caller can return it directly or put it last in an ||
    // chain.
    static bool refuse(const char* reason)
    {
        warn(QString("saving failed with message: %1").arg(reason));
        return false;
    }
};

} // namespace

/// May be called again. A library that stayed in memory after it was unloaded registers anew.
extern "C" bool doRegisterSaver()
{
    Exporter* const exporter = Exporter::getInstance();
    if (!g_Registered || exporter->getSaveableFiles().count(Extension) == 0)
        g_Registered = exporter->registerSaver(&PLYSaver::create, Extension, "Stanford Triangle Format");
    return g_Registered;
}

extern "C" AdditionalInformation getInfos()
{
    return {"saver_ply", "Saves 'Stanford Triangle Format' (PLY) models", QString(),
            "<a href=\"qrc:///text/gpl-3.0-standalone.html\">GPLv3</a><br/><br/>"
            "Writes the files with the mesh library of this program.<br/>"};
}

} // namespace zeb::io::scene::ply
