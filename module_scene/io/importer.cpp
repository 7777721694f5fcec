/*
 * Keeps one shared registry of mesh formats and fills it from plug-in libraries. refreshPlugins()
 * drops what is loaded and lets registerPlugin() call doRegister() in the libraries it is given,
 * which adds formats through registerLoader(). After that, getLoader() picks a create function by
 * file name and calls it.
 */
#include "module_scene/io/importer.h"

#include "kernel/log/warn.h"

#include <QCoreApplication>

using zeb::log::warn;
using zeb::main::PluginLibraries;

namespace zeb::io::scene {

namespace {

PluginLibraries::Informations* findInformations(zeb::log::Place place = zeb::log::Place())
{
    PluginLibraries::Informations* const informations = PluginLibraries::findInformations("Scene");
    if (!informations)
        warn("Module 'Scene' was not found by the modulemanager!", place);
    return informations;
}

void reportFailure(const QString& name, const QString& reason)
{
    warn(QString("Couldn't load io plugin: '%1' - %2").arg(name, reason));
}

} // namespace

Importer* Importer::mp_This = nullptr;

Importer* Importer::getInstance()
{
    if (!mp_This)
        mp_This = new Importer;
    return mp_This;
}

Importer::~Importer()
{
    unloadPlugins();
    mp_This = nullptr;
}

bool Importer::registerLoader(CreateFunction create, const QString& extension, const QString& description)
{
    const bool isNew = m_Formats.add(create, extension, description);
    if (!isNew)
        warn("You could not register the same file extension twice!");
    return isNew;
}

Loader* Importer::getLoader(const QString& fileName)
{
    const CreateFunction* const create = m_Formats.find(fileName);
    return create ? (*create)() : nullptr;
}

void Importer::refreshPlugins()
{
    refreshPlugins(QCoreApplication::applicationDirPath() + "/plugins/io/");
}

void Importer::refreshPlugins(const QString& directory)
{
    // This has to come first, since registerLoader() refuses an extension that is still
    // registered.
    unloadPlugins();
    m_Libraries.load(
        directory, findInformations(), [this](QLibrary& library) { return registerPlugin(library); }, &reportFailure);
}

bool Importer::registerPlugin(QLibrary& library)
{
    const auto doRegister = reinterpret_cast<bool (*)()>(library.resolve("doRegister"));
    // The copy is taken before the plug-in runs, so a library that registers a format and then
    // returns false loses it again. One without doRegister() is turned down the same way.
    const auto before = m_Formats;
    if (doRegister && doRegister())
        return true;
    // A plug-in that declines leaves nothing behind.
    m_Formats = before;
    return false;
}

void Importer::unloadPlugins()
{
    // Empties the whole registry, so formats registered without a plug-in go too.
    m_Formats = {};
    m_Libraries.unload(findInformations());
}

} // namespace zeb::io::scene
