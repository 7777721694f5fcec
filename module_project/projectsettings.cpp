/*
 * Keeps keyed values in a map behind one mutex and carries them to and from a binary entry of the
 * project archive. Saving writes a magic number and then the map, and loading checks that number
 * before it reads on. setValue() and a reset by event mark the scene as changed, whereas reset(),
 * restore() and loadFrom() leave that mark alone.
 */
#include "module_project/projectsettings.h"

#include "kernel/events/globalevents.h"
#include "kernel/io/boundedreader.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/event/listen.h"
#include "module_scene/tree/scene.h"

#include <QBuffer>
#include <QDataStream>

#include <memory>

using zeb::log::Logger;

namespace zeb::project {

namespace {

constexpr char Entry[] = "projectsettings.bin";
constexpr qint32 Magic = static_cast<qint32>(0xAFFE0001);
constexpr int StreamVersion = 10;

} // namespace

/// Never deleted: other modules use it until their last line.
ProjectSettings* ProjectSettings::getInstance()
{
    static auto* const instance = new ProjectSettings;
    return instance;
}

ProjectSettings::ProjectSettings()
{
    zeb::main::listen(this, zeb::events::RESET_SETTINGS, &ProjectSettings::resetSettings);
}

ProjectSettings::~ProjectSettings()
{
    zeb::main::EventManager::unregisterAllEventFunctionsOf(this);
}

QVariant ProjectSettings::getValue(const QString& key, QVariant defaultValue) const
{
    const QMutexLocker lock(&m_Mutex);
    return m_Values.value(key, defaultValue);
}

void ProjectSettings::setValue(const QString& key, QVariant value)
{
    const QMutexLocker lock(&m_Mutex);
    const QVariant former = m_Values.value(key);
    if (value.isNull())
        m_Values.remove(key);
    else if (key.isEmpty())
        Logger::log(1000, "Cannot set a value for an empty key!");
    else
        m_Values.insert(key, value);
    // Compares what is stored before and after, so writing 1 over 1, removing a missing key or
    // being refused an empty one does not mark the scene.
    if (m_Values.value(key) != former)
        zeb::scene::_GlobalScene()->setChanged(true);
}

void ProjectSettings::reset()
{
    const QMutexLocker lock(&m_Mutex);
    m_Values.clear();
}

ProjectSettings::Values ProjectSettings::getValues() const
{
    const QMutexLocker lock(&m_Mutex);
    return m_Values;
}

void ProjectSettings::restore(const Values& values)
{
    const QMutexLocker lock(&m_Mutex);
    m_Values = values;
}

void ProjectSettings::resetSettings(const zeb::main::Event* event)
{
    if (*static_cast<const QString*>(event->getData()) != "Settings")
        return;
    // reset() locks the mutex itself, and a QMutex is not recursive by default, so it must not be
    // held here.
    reset();
    zeb::scene::_GlobalScene()->setChanged(true);
}

bool ProjectSettings::loadFrom(zeb::io::ZTarFile* archive)
{
    const QMutexLocker lock(&m_Mutex);
    // Emptied before anything can fail: values of the former project do not outlive a missing
    // entry or a wrong magic number.
    m_Values.clear();
    const std::unique_ptr<QIODevice> entry(archive->getFile(Entry));
    if (!entry) {
        Logger::log(2000, "Project doesn't contain any project settings!");
        return true;
    }
    QDataStream stream(entry.get());
    qint32 magic = 0;
    stream >> magic;
    if (magic != Magic) {
        Logger::log(2000, "Format of the project settings is incompatible");
        return false;
    }
    // May follow the magic number, since a qint32 has the same four bytes in each stream version.
    // The map depends on the version, which has to match that in saveTo().
    stream.setVersion(StreamVersion);
    if ((zeb::io::BoundedReader(stream) >> m_Values).isOk())
        return true;
    Logger::log(2000, "The project settings are damaged");
    return false;
}

void ProjectSettings::saveTo(zeb::io::ZTarFile* archive)
{
    const QMutexLocker lock(&m_Mutex);
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QDataStream stream(&buffer);
    stream.setVersion(StreamVersion);
    stream << Magic << m_Values;
    archive->addFile(&buffer, Entry);
}

} // namespace zeb::project
