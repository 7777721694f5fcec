/*
 * Loads the plug-ins of a folder and keeps track of what they added to a module's information.
 * Each library passes the file test, loading and the caller's accept function before its record is
 * taken. The record pointers stand both in the module's list and in m_Records, which lets unload()
 * find its own among others.
 */
#include "kernel/main/module/pluginlibraries.h"

#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"

#include <QDir>

#include <algorithm>

namespace zeb::main {

namespace {

bool mayBePlugin(const QFileInfo& file)
{
    // baseName() ends at the first dot, so it is empty for the entries "." and "..", which the
    // listing contains.
    return !file.isSymLink() && !file.baseName().isEmpty() && QLibrary::isLibrary(file.absoluteFilePath());
}

} // namespace

PluginLibraries::Informations* PluginLibraries::findInformations(const QString& module)
{
    Module* const found = ModuleManager::getModule(module);
    return found ? &found->getInformationObject()->getAdditionalInformations() : nullptr;
}

void PluginLibraries::load(const QString& folder, Informations* informations, const Accept& accept,
                           const ReportFailure& reportFailure)
{
    for (const QFileInfo& file : QDir(folder).entryInfoList()) {
        if (!mayBePlugin(file))
            continue;
        auto library = std::make_unique<QLibrary>(file.absoluteFilePath());
        library->setLoadHints(QLibrary::PreventUnloadHint);
        if (!library->load()) {
            reportFailure(file.baseName(), library->errorString());
            continue;
        }
        if (!accept(*library)) {
            library->unload();
            continue;
        }
        if (informations)
            addRecord(*library, *informations);
        m_Libraries.push_back(std::move(library));
    }
}

void PluginLibraries::addRecord(QLibrary& library, Informations& informations)
{
    const auto getInfos = reinterpret_cast<AdditionalInformation (*)()>(library.resolve("getInfos"));
    if (!getInfos)
        return;
    // The copy on the heap belongs to this class until unload() deletes it.
    informations.push_back(new AdditionalInformation(getInfos()));
    m_Records.push_back(informations.back());
}

void PluginLibraries::unload(Informations* informations)
{
    // Emptying the member first makes a second unload() find nothing to delete.
    for (AdditionalInformation* const record : std::exchange(m_Records, {})) {
        // A module that has gone took its records with it.
        if (!informations || std::find(informations->begin(), informations->end(), record) == informations->end())
            continue;
        informations->remove(record);
        delete record;
    }
    // PreventUnloadHint was set before loading, so the code stays mapped even now.
    for (const auto& library : std::exchange(m_Libraries, {}))
        library->unload();
}

} // namespace zeb::main
