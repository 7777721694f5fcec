/*
 * Keeps one table from file extensions to encoder factories and fills it from plug-in libraries. A
 * refresh unloads the old plug-ins and loads those of a directory; each one calls
 * registerEncoder() while it loads, and getEncoder() then looks a factory up by file name.
 */
#include "module_grab/video/videoencoder.h"

#include "kernel/log/warn.h"

#include <QCoreApplication>

using zeb::log::warn;
using zeb::main::PluginLibraries;

namespace zeb::grab::video {

namespace {

PluginLibraries::Informations* findInformations()
{
    PluginLibraries::Informations* const informations = PluginLibraries::findInformations("Grab");
    if (!informations)
        warn("Module 'Grab' not found by the modulemanager!");
    return informations;
}

/// Whatever a plug-in answers, its record and the encoders that it has registered count.
bool registerPlugin(QLibrary& library)
{
    if (const auto doRegister = reinterpret_cast<bool (*)()>(library.resolve("doRegister")))
        doRegister();
    return true;
}

void reportFailure(const QString& name, const QString& reason)
{
    warn(QString("Loading of video encoder plugin: '%1' failed with error: %2").arg(name, reason));
}

} // namespace

VideoEncoder* VideoEncoder::mp_This = nullptr;

VideoEncoder* VideoEncoder::getInstance()
{
    if (!mp_This)
        mp_This = new VideoEncoder;
    return mp_This;
}

// Clearing the pointer lets a later getInstance() build a new object instead of returning a
// deleted one.
VideoEncoder::~VideoEncoder()
{
    unloadPlugins();
    mp_This = nullptr;
}

void VideoEncoder::refreshPlugins()
{
    refreshPlugins(QCoreApplication::applicationDirPath() + "/plugins/video/");
}

void VideoEncoder::refreshPlugins(const QString& directory)
{
    unloadPlugins();
    m_Libraries.load(directory, findInformations(), &registerPlugin, &reportFailure);
}

void VideoEncoder::unloadPlugins()
{
    // The table goes first, because its factories can point into the code of the libraries that
    // are unloaded next.
    m_Formats = {};
    m_Libraries.unload(findInformations());
}

bool VideoEncoder::registerEncoder(Factory factory, const QString& extension, const QString& description,
                                   void* userData)
{
    // The first registration of an extension wins; a second one changes nothing but the result.
    const bool isNew = m_Formats.add({factory, userData}, extension, description);
    if (!isNew)
        warn("You could not register the same file extension twice!");
    return isNew;
}

Encoder* VideoEncoder::getEncoder(const QString& fileName) const
{
    const Infos* const infos = m_Formats.find(fileName);
    // The user data given at registration goes back to the factory, which has no other context.
    return infos ? infos->factory(infos->userData) : nullptr;
}

} // namespace zeb::grab::video
