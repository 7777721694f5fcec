#include "module_project/io/projectwriter.h"

#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/eventmanager.h"
#include "kernel/main/overseer.h"
#include "kernel/util/meminfo.h"
#include "kernel/util/workerdelegate.h"
#include "module_project/io/replacementfile.h"
#include "module_project/projectevents.h"
#include "module_project/projectsettings.h"
#include "module_scene/gui/viewer.h"
#include "module_scene/sceneelementfactory.h"
#include "module_scene/scenelocker.h"

#include <QBuffer>

#include <boost/core/demangle.hpp>

using namespace zeb::main;
using zeb::io::ZTarFile;
using zeb::scene::_GlobalScene;
using zeb::scene::Scene;
using zeb::scene::SceneElement;
using zeb::scene::SceneLocker;

namespace zeb::project {

namespace {

void warn(int line, const char* format, const QString& text)
{
    zeb::log::Logger::log(2000, "save", line, "saveInternal", nullptr, format, text.toLocal8Bit().constData());
}

void beginDocument(QXmlStreamWriter& writer, const char* type)
{
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeDTD(QString("<!DOCTYPE %1>").arg(type));
}

QString getArchitecture()
{
    switch (Overseer::getProgrammDescription()->getArchitecture()) {
    case 0:
        return "UNKNOWN_ARCH";
    case 1:
        return "x86";
    case 2:
        return "x86_64";
    default:
        return QString();
    }
}

bool isWritten(const SceneElement& element)
{
    return !element.isInternal() && !element.isManipulator();
}

} // namespace

ProjectWriter::ProjectWriter(ProjectProgress& progress, const bool& abort)
    : m_Progress(progress)
    , m_Abort(abort)
{
}

bool ProjectWriter::write(const QString& fileName, bool includeAdditionData)
{
    // Otherwise a new project could be begun meanwhile, and an empty one replace the good file.
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM | SceneLocker::LOCK_STRUCTURE);
    ReplacementFile file(fileName);
    zeb::io::ZGZFile gzip(file.getPath());
    gzip.setCompressionLevel(Overseer::getQSettings()->value("settings/compressionrate", 9).toInt());
    ZTarFile archive(&gzip);
    if (!archive.open(QIODevice::ReadWrite) || !file.takePermissions()) {
        warn(__LINE__, "Couldn't open file '%s' for writing", fileName);
        return false;
    }
    if (!writeEntries(archive, includeAdditionData))
        return false;
    if (!archive.close() || !file.commit()) {
        warn(__LINE__, "Couldn't write file '%s': is the disk full?", fileName);
        return false;
    }
    return true;
}

bool ProjectWriter::writeEntries(ZTarFile& archive, bool includeAdditionData)
{
    if (!writeSceneTree(archive))
        return false;
    saveZebInfos(archive);
    if (includeAdditionData)
        saveAdditionalData(archive);
    m_Progress.show(90, QObject::tr("Saving project settings"));
    ProjectSettings::getInstance()->saveTo(&archive);
    m_Progress.show(100, QObject::tr("Saving project settings"));
    return true;
}

bool ProjectWriter::writeSceneTree(ZTarFile& archive)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QXmlStreamWriter writer(&buffer);
    beginDocument(writer, "zebproject");
    writer.writeStartElement("project");
    writer.writeAttribute("version", _GlobalScene()->getScaleMode() == Scene::SCALE_SMALLEST ? "0.1" : "0.2");
    if (!writeSceneElements(writer, archive))
        return false;
    writeTree(writer);
    writePoints(writer);
    writeSceneWindows(writer);
    writer.writeEndDocument();
    archive.addFile(&buffer, "scenetree.xml");
    return true;
}

bool ProjectWriter::writeSceneElements(QXmlStreamWriter& writer, ZTarFile& archive)
{
    m_Elements = _GlobalScene()->getElements();
    writer.writeStartElement("sceneelements");
    writer.writeAttribute("count", QString::number(m_Elements.size()));
    for (const auto& element : m_Elements) {
        if (__atomic_load_n(&m_Abort, __ATOMIC_RELAXED))
            return false;
        if (!isWritten(*element))
            continue;
        if (!isStorable(*element))
            return false;
        writeSceneElement(writer, archive, *element);
    }
    writer.writeEndElement();
    return !__atomic_load_n(&m_Abort, __ATOMIC_RELAXED);
}

/// Whether the element can be read back.
bool ProjectWriter::isStorable(const SceneElement& element) const
{
    const QString type = element.getTypeName();
    if (type.isEmpty()) {
        warn(__LINE__, "%s doesn't specify a typename - abort",
             QString::fromStdString(boost::core::demangle(typeid(element).name())));
        return false;
    }
    if (element.isSerializable() && !zeb::scene::SceneElementFactory::getInstance()->isRegistered(type)) {
        warn(__LINE__, "SceneElement with typename %s is not registerd! - abort", type);
        return false;
    }
    return true;
}

void ProjectWriter::writeSceneElement(QXmlStreamWriter& writer, ZTarFile& archive, SceneElement& element)
{
    const unsigned int id = m_Ids.size();
    m_Ids.emplace(&element, id);
    m_Progress.show(int(double(id) / m_Elements.size() * 50), QObject::tr("Saving %1").arg(element.getName()));
    writer.writeStartElement("element");
    writer.writeAttribute("id", QString::number(id));
    writer.writeAttribute("type", element.getTypeName());
    writer.writeAttribute("name", element.getName());
    if (element.isSerializable())
        element.saveTo(&writer, &archive, m_Abort);
    writer.writeEndElement();
}

void ProjectWriter::writeTree(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving the scenetree"));
    writer.writeStartElement("scenetree");
    for (const auto& element : m_Elements) {
        const auto id = m_Ids.find(element.get());
        if (id == m_Ids.end())
            continue;
        writer.writeStartElement("item");
        writer.writeAttribute("id", QString::number(id->second));
        if (const auto parent = element->getParentSceneElement()) {
            const auto parentId = m_Ids.find(parent.get());
            writer.writeAttribute("parent", QString::number(parentId == m_Ids.end() ? 0 : parentId->second));
        }
        writer.writeEndElement();
    }
    writer.writeEndElement();
}

void ProjectWriter::writePoints(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving points"));
    writer.writeStartElement("points");
    const auto scene = _GlobalScene();
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    for (const auto& point : scene->getSelectedPoints())
        zeb::scene::SelectedPoint::saveTo(point.get(), &writer, m_Abort);
    writer.writeEndElement();
}

void ProjectWriter::writeSceneWindows(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving scene windows"));
    writer.writeStartElement("scenewindows");
    zeb::util::runOnApplicationThread([&writer] {
        for (zeb::gui::SceneWindow* window : zeb::gui::Viewer::getInstance()->getSceneWindows()) {
            if (!window->getPanel())
                continue;
            writer.writeStartElement("window");
            writer.writeAttribute("id", "0");
            window->saveTo(&writer);
            writer.writeEndElement();
        }
    });
    writer.writeEndElement();
}

/// Tells which program wrote the file.
void ProjectWriter::saveZebInfos(ZTarFile& archive)
{
    const ProgrammDescription& program = *Overseer::getProgrammDescription();
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QXmlStreamWriter writer(&buffer);
    beginDocument(writer, "zebinfos");
    writer.writeStartElement("infos");
    writer.writeTextElement("version", program.getVersion());
    writer.writeTextElement("build", program.getBuild());
    writer.writeTextElement("architecture", getArchitecture());
    writer.writeTextElement("platform", "Linux");
    writer.writeStartElement("memory");
    writer.writeTextElement("available", QString::number(zeb::util::MemInfo::getAvailableMemory()));
    writer.writeEndDocument();
    archive.addFile(&buffer, "infos.xml");
}

void ProjectWriter::saveAdditionalData(ZTarFile& archive)
{
    m_Progress.show(50, QObject::tr("Saving additional data"));
    Event saving(zeb::events::PROJECT_SAVING, &archive, nullptr);
    saving.enableWait();
    EventManager::fireEvent(saving);
    saving.wait();
}

} // namespace zeb::project
