#pragma once

#include "kernel/main/module/formatregistry.h"
#include "kernel/main/module/pluginlibraries.h"

namespace zeb::grab::video {

class Encoder;

/// Knows the encoder for each file extension, and loads the plug-ins that bring them.
///
/// A plug-in exports `bool doRegister()`, in which it calls registerEncoder(), and `AdditionalInformation getInfos()`.
/// There is no lock: nothing is registered or unloaded while commands run.
class VideoEncoder
{
public:
    using Factory = Encoder* (*)(void* userData);

    static VideoEncoder* getInstance();
    ~VideoEncoder();
    VideoEncoder(const VideoEncoder&) = delete;
    VideoEncoder& operator=(const VideoEncoder&) = delete;

    /// Forgets all encoders, and loads the plug-ins of the program or those of another directory.
    void refreshPlugins();
    void refreshPlugins(const QString& directory);
    void unloadPlugins();

    /// The factory gets the user data on every call. False, with a warning, when the extension is taken.
    bool registerEncoder(Factory factory, const QString& extension, const QString& description, void* userData);
    /// A new one for this file, which the caller owns; null for an unknown suffix.
    Encoder* getEncoder(const QString& fileName) const;
    /// The descriptions by extension, in upper case.
    const zeb::main::FormatDescriptions& getLoadableFiles() const { return m_Formats.getDescriptions(); }

private:
    struct Infos
    {
        Factory factory;
        void* userData;
    };

    VideoEncoder() = default;

    static VideoEncoder* mp_This;
    zeb::main::PluginLibraries m_Libraries;
    zeb::main::FormatRegistry<Infos> m_Formats;
};

} // namespace zeb::grab::video
