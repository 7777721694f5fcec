/*
 * Keeps the savers that plug-ins offer for file extensions. refreshPlugins() loads the libraries,
 * each of which calls back into registerSaver(), and getSaver() later picks the create function by
 * the file's suffix.
 */
#include "module_export/io/exporter.h"

#include "kernel/log/warn.h"

#include <QCoreApplication>

using zeb::log::warn;
using zeb::main::PluginLibraries;

namespace zeb::io::scene {

namespace {

PluginLibraries::Informations* findInformations()
{
    PluginLibraries::Informations* const informations = PluginLibraries::findInformations("Export");
    if (!informations)
        warn("Module 'Export' not found by the modulemanager!");
    return informations;
}

/// The loaders lie in the same folder, and have no such function.
bool registerPlugin(QLibrary& library)
{
    const auto doRegisterSaver = reinterpret_cast<bool (*)()>(library.resolve("doRegisterSaver"));
    return doRegisterSaver && doRegisterSaver();
}

} // namespace

Exporter* Exporter::mp_This = nullptr;

Exporter* Exporter::getInstance()
{
    // Made on first use. The destructor resets the pointer, so a later call makes a new instance.
    if (!mp_This)
        mp_This = new Exporter;
    return mp_This;
}

Exporter::~Exporter()
{
    unloadPlugins();
    mp_This = nullptr;
}

bool Exporter::registerSaver(CreateFunction create, const QString& extension, const QString& description)
{
    const bool isNew = m_Formats.add(create, extension, description);
    if (!isNew)
        warn("You could not register the same file extension twice!");
    return isNew;
}

Saver* Exporter::getSaver(const QString& fileName) const
{
    const CreateFunction* const create = m_Formats.find(fileName);
    return create ? (*create)() : nullptr;
}

void Exporter::refreshPlugins()
{
    refreshPlugins(QCoreApplication::applicationDirPath() + "/plugins/io/");
}

void Exporter::refreshPlugins(const QString& directory)
{
    // The old formats must go first, or a plug-in that is loaded again would find its own
    // extension taken.
    unloadPlugins();
    m_Libraries.load(directory, findInformations(), &registerPlugin, [](const QString& name, const QString&) {
        warn(QString("Couldn't load io plugin: '%1'").arg(name));
    });
}

void Exporter::unloadPlugins()
{
    // The formats hold pointers to functions inside the plug-ins, so they are dropped before the
    // libraries are let go.
    m_Formats = {};
    m_Libraries.unload(findInformations());
}

} // namespace zeb::io::scene
