#pragma once

#include "kernel/main/module/formatregistry.h"
#include "kernel/main/module/pluginlibraries.h"

namespace zeb::io::scene {

class Saver;

/// The formats that models can be written in, one plug-in each.
///
/// A plug-in exports bool doRegisterSaver(), which calls registerSaver(), and may export getInfos(),
/// which returns an AdditionalInformation.
class Exporter
{
public:
    typedef Saver* (*CreateFunction)();

    static Exporter* getInstance();
    /// Lets go of the plug-ins; their code stays in memory.
    ~Exporter();
    Exporter(const Exporter&) = delete;
    Exporter& operator=(const Exporter&) = delete;

    /// False for an extension that is taken; upper and lower case are the same.
    bool registerSaver(CreateFunction create, const QString& extension, const QString& description);
    /// A new saver for this file, which the caller deletes; null for an unknown suffix.
    Saver* getSaver(const QString& fileName) const;
    /// Extension in upper case -> description.
    const zeb::main::FormatDescriptions& getSaveableFiles() const { return m_Formats.getDescriptions(); }

    /// Loads the plug-ins that are there now, in place of those that are loaded.
    void refreshPlugins();
    /// From another directory than the program's own.
    void refreshPlugins(const QString& directory);
    void unloadPlugins();

private:
    Exporter() = default;

    static Exporter* mp_This;
    zeb::main::PluginLibraries m_Libraries;
    zeb::main::FormatRegistry<CreateFunction> m_Formats;
};

} // namespace zeb::io::scene
