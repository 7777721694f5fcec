#pragma once

#include "kernel/main/module/formatregistry.h"
#include "kernel/main/module/pluginlibraries.h"

namespace zeb::io::scene {

class Loader;

/// The formats that models can be read from, one plug-in each.
///
/// A plug-in exports bool doRegister(), which calls registerLoader(), and may export getInfos(),
/// which returns an AdditionalInformation.
class Importer
{
public:
    typedef Loader* (*CreateFunction)();

    static Importer* getInstance();
    /// Lets go of the plug-ins; their code stays in memory.
    ~Importer();
    Importer(const Importer&) = delete;
    Importer& operator=(const Importer&) = delete;

    /// False for an extension that is taken; upper and lower case are the same.
    bool registerLoader(CreateFunction create, const QString& extension, const QString& description);
    /// A new loader for this file, which the caller deletes; null for an unknown suffix.
    Loader* getLoader(const QString& fileName);
    /// Extension in upper case -> description.
    const zeb::main::FormatDescriptions& getLoadableFiles() const { return m_Formats.getDescriptions(); }

    /// Loads the plug-ins that are there now, in place of those that are loaded.
    void refreshPlugins();
    /// From another directory than the program's own.
    void refreshPlugins(const QString& directory);
    void unloadPlugins();

private:
    Importer() = default;
    bool registerPlugin(QLibrary& library);

    static Importer* mp_This;
    zeb::main::PluginLibraries m_Libraries;
    zeb::main::FormatRegistry<CreateFunction> m_Formats;
};

} // namespace zeb::io::scene
