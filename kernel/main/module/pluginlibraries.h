#pragma once

#include "kernel/main/module/informationobject.h"

#include <QLibrary>

#include <functional>
#include <list>
#include <memory>

namespace zeb::main {

/// The plug-ins that a module has loaded from a folder, and the records that they added to its information.
///
/// Their code stays in memory for good: what a plug-in has made may need it to the last.
class PluginLibraries
{
public:
    using Informations = std::list<AdditionalInformation*>;
    /// Has a loaded library register what it offers; false lets go of it.
    using Accept = std::function<bool(QLibrary& library)>;
    using ReportFailure = std::function<void(const QString& name, const QString& reason)>;

    /// The informations of the module with this name; null when there is no such module.
    static Informations* findInformations(const QString& module);

    /// Tries the libraries that lie directly in the folder, in the order of their names; links are left
    /// out. What getInfos() of an accepted one returns goes into the informations, which may be null.
    void load(const QString& folder, Informations* informations, const Accept& accept,
              const ReportFailure& reportFailure);
    /// Takes out exactly the records that load() has put in.
    void unload(Informations* informations);

private:
    void addRecord(QLibrary& library, Informations& informations);

    std::list<std::unique_ptr<QLibrary>> m_Libraries;
    Informations m_Records;
};

} // namespace zeb::main
