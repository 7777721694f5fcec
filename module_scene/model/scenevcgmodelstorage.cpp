// How models are kept in project files.

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/overseer.h"
#include "kernel/util/md5.h"
#include "mesh/parallel.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/model/meshentry.h"
#include "module_scene/model/scenevcgmodel.h"

#include <QCoreApplication>

using zeb::log::warn;

namespace zeb::scene {

namespace {

void writeColor(QXmlStreamWriter& writer, const QString& tag, const QColor& color)
{
    // Qt leaves an empty element open for attributes until something else is written, so the
    // colour must follow at once.
    writer.writeEmptyElement(tag);
    xml::writeColor(writer, color);
}

bool readFlag(QXmlStreamReader& reader)
{
    return reader.readElementText().toInt() != 0;
}

/// Models that come to have the same name must not lose one of their meshes.
QString findFreeEntry(const QString& name, zeb::io::ZTarFile& archive)
{
    // A taken digest is hashed again until an entry is free: of two models called "Jaw", one gets
    // the digest of the name and the other the digest of that digest. This needs the first mesh to
    // be in the archive before the second entry is looked for.
    for (QString digest = zeb::util::MD5::calc(name);; digest = zeb::util::MD5::calc(digest))
        if (const QString entry = "models/" + digest + ".zebmodel"; !archive.fileExists(entry))
            return entry;
}

QString getColorEntry(const QString& meshEntry)
{
    return QString(meshEntry).replace(".zebmodel", ".zebcolors");
}

using WriteEntry = void (*)(const CMeshO& mesh, QIODevice& device, const std::atomic<bool>& abort);

void store(const CMeshO& mesh, WriteEntry write, const QString& entry, zeb::io::ZTarFile& archive,
           const std::atomic<bool>& abort)
{
    zeb::io::TemporaryFile file;
    if (!file.open()) {
        warn(QString("Counldn't open temporay file %1").arg(file.fileName()));
        throw zeb::Exception("A mesh could not be saved.");
    }
    write(mesh, file, abort);
    // flush() hands the buffered bytes to the file before the archive takes it. abort is looked at
    // again at the end because adding may also fail by being cancelled, which is no error: the
    // function then returns without an exception.
    if (!abort && !(file.flush() && archive.addFile(&file, entry, abort)) && !abort)
        throw zeb::Exception("A mesh could not be saved.");
}

std::unique_ptr<QIODevice> openEntry(const QString& entry, zeb::io::ZTarFile& archive)
{
    std::unique_ptr<QIODevice> device(archive.getFile(entry));
    // Callers use the device without a test of their own, so a missing entry has to end here.
    if (!device)
        throw zeb::Exception(QString("Could find file %1 in project file").arg(entry));
    return device;
}

} // namespace

void SceneVCGModel::saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort)
{
    SceneElement::saveTo(writer, archive, abort);
    const Settings settings = getSettings();
    // Without a mesh, the mode read from the project is written back, so that saving does not lose
    // it.
    writer->writeTextElement("drawmode",
                             QString::number(mp_MeshModel ? mp_MeshModel->m_DrawMode.load() : m_StoredDrawMode));
    writer->writeTextElement("wireframe", settings.wireframe ? "1" : "0");
    writeColor(*writer, "modelColor", settings.modelColor);
    writeColor(*writer, "clippingColor", settings.clippingColor);
    writeColor(*writer, "ambientColor", settings.ambientColor);
    writeColor(*writer, "diffuseColor", settings.diffuseColor);
    writeColor(*writer, "specularColor", settings.specularColor);
    // Six digits drop the trace of the float default: 51.2f is about 51.20000076 as a double and
    // is written as 51.2.
    writer->writeTextElement("shininess", QString::number(settings.shininess, 'g', 6));
    writer->writeTextElement("advancedColoring", settings.advancedColoring ? "1" : "0");
    writer->writeEmptyElement("preSetCenter");
    const zeb::math::Vector3 center = getPreSetCenter();
    // Writes the fewest digits that give the same double again when read, so the centre does not
    // drift with repeated saving.
    xml::writePoint(*writer, {center[0], center[1], center[2]}, QLocale::FloatingPointShortest);
    // No filename is written then, so the element comes back without a mesh as well.
    if (!mp_MeshModel)
        return;
    const QString entry = findFreeEntry(getName(), *archive);
    const CMeshO& mesh = mp_MeshModel->m_Mesh;
    store(mesh, &MeshEntry::write, entry, *archive, abort);
    writer->writeTextElement("filename", entry);
    if (!MeshEntry::hasVertexColors(mesh))
        return;
    store(mesh, &MeshEntry::writeVertexColors, getColorEntry(entry), *archive, abort);
    // Must come after the filename: loadFrom() reads colours only into a mesh that is there
    // already.
    writer->writeTextElement("vertexcolors", getColorEntry(entry));
}

void SceneVCGModel::loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                             std::atomic<bool>& abort)
{
    SceneElement::loadFrom(reader, archive, scene, abort);
    if (!reader->isStartElement())
        return; // the base has read it
    const QString tag = reader->name().toString();
    Settings settings = getSettings();
    if (tag == "drawmode") {
        // Kept aside because the mesh does not exist yet. loadMesh() hands it on, so this element
        // has to precede the filename, as it does in saveTo().
        m_StoredDrawMode = reader->readElementText().toInt();
    } else if (tag == "wireframe") {
        settings.wireframe = readFlag(*reader);
    } else if (tag == "modelColor") {
        settings.modelColor = xml::readColor(reader->attributes());
    } else if (tag == "clippingColor") {
        settings.clippingColor = xml::readColor(reader->attributes());
    } else if (tag == "ambientColor") {
        settings.ambientColor = xml::readColor(reader->attributes());
    } else if (tag == "diffuseColor") {
        settings.diffuseColor = xml::readColor(reader->attributes());
    } else if (tag == "specularColor") {
        settings.specularColor = xml::readColor(reader->attributes());
    } else if (tag == "shininess") {
        settings.shininess = reader->readElementText().toDouble();
    } else if (tag == "advancedColoring") {
        settings.advancedColoring = readFlag(*reader);
    } else if (tag == "preSetCenter") {
        const QXmlStreamAttributes attributes = reader->attributes();
        setPreSetCenter(
            {attributes.value("x").toDouble(), attributes.value("y").toDouble(), attributes.value("z").toDouble()});
    } else if (tag == "filename") {
        loadMesh(reader->readElementText(), archive, abort);
    } else if (tag == "vertexcolors" && mp_MeshModel) {
        MeshEntry::readVertexColors(*openEntry(reader->readElementText(), *archive), mp_MeshModel->m_Mesh);
    }
    // Assigned directly, since setSettings() would also call triggerPropertyChange() for each
    // element read.
    m_Settings = settings;
}

void SceneVCGModel::loadMesh(const QString& entry, zeb::io::ZTarFile* archive, std::atomic<bool>& abort)
{
    const std::unique_ptr<QIODevice> device = openEntry(entry, *archive);
    const MeshEntry::Counts counts = MeshEntry::readCounts(*device);

    const auto tell = [](const char* text, quint32 count) {
        zeb::main::Overseer::getOutputConsole()->appendText(
            QCoreApplication::translate("SceneVCGModel", text).arg(count));
    };
    zeb::main::Overseer::getOutputConsole()->appendText(getName());
    tell("# Vertices: %1", counts.vertices);
    tell("# Triangles: %1", counts.faces);
    // Asked before the mesh is allocated. abort belongs to the caller, so setting it reaches
    // beyond this model: whatever else watches the flag sees it too.
    if (!checkForMemory(counts.vertices, counts.faces)) {
        warn("Couldn't allocate enough memory to load model - abort");
        abort = true;
        return;
    }

    // Built aside, so that a reading that is stopped or throws leaves the element's present mesh
    // in place and frees the unfinished one.
    auto model = std::make_unique<MeshModel>();
    const auto read = [&] {
        MeshEntry::read(counts, *device, model->m_Mesh);
        // The selection begins empty, whatever it was when the project was saved.
        for (CFaceO& face : model->m_Mesh.face)
            face.clearFlags(FaceFlag::Selected);
        // Has to follow the reading, as neighbours are derived from the faces; face colours are
        // asked for only if the mesh has them.
        model->updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_VERTEX_FACE);
        if (model->m_Mesh.isEnabled(CMeshO::FaceColor))
            model->updateDataMask(MeshModel::DATA_FACE_COLOR);
    };
    if (!zeb::mesh::parallel::runUnlessStopped([&abort] { return abort.load(); }, read))
        return;
    model->m_DrawMode = m_StoredDrawMode;
    // The set points to faces of the former mesh, which the assignment below destroys; if it were
    // kept, the next drawing or clearing would follow dangling pointers.
    m_SelectedFaces.clear();
    m_AreCornersCurrent = false;
    mp_MeshModel = std::move(model);
    initMeshModel();
    // Comes last, because drawGL() shows only the box until then; by this point the vertices have
    // their owner and the renderer its hints.
    mp_MeshModel->m_Loading = false;
}

} // namespace zeb::scene
