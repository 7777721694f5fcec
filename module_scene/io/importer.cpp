#include "module_scene/io/importer.h"

#include "kernel/log/logger.h"
#include "kernel/main/module/module.h"
#include "kernel/main/module/modulemanager.h"

#include <QCoreApplication>
#include <QDir>

#include <algorithm>

using zeb::log::Logger;

namespace zeb::io::scene {

namespace {

constexpr char Source[] = "io/importer.cpp";

std::list<AdditionalInformation*>* findInformations(const char* function)
{
    if (zeb::main::Module* const module = zeb::main::ModuleManager::getModule("Scene"))
        return &module->getInformationObject()->getAdditionalInformations();
    Logger::log(2000, Source, __LINE__, function, nullptr, "Module 'Scene' was not found by the modulemanager!");
    return nullptr;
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
    const QString key = extension.toUpper();
    if (!m_Loaders.emplace(key, create).second) {
        Logger::log(2000, Source, __LINE__, "registerLoader", nullptr,
                    "You could not register the same file extension twice!");
        return false;
    }
    m_Descriptions[key] = description;
    return true;
}

Loader* Importer::getLoader(const QString& fileName)
{
    const auto found = m_Loaders.find(QFileInfo(fileName).completeSuffix().toUpper());
    return found == m_Loaders.end() ? nullptr : found->second();
}

void Importer::refreshPlugins()
{
    refreshPlugins(QCoreApplication::applicationDirPath() + "/plugins/io/");
}

void Importer::refreshPlugins(const QString& directory)
{
    unloadPlugins();
    Informations* const informations = findInformations("refreshPlugins");
    for (const QFileInfo& file : QDir(directory).entryInfoList())
        if (!file.isSymLink() && !file.baseName().isEmpty() && QLibrary::isLibrary(file.absoluteFilePath()))
            loadPlugin(file.absoluteFilePath(), informations);
}

void Importer::loadPlugin(const QString& path, Informations* informations)
{
    auto library = std::make_unique<QLibrary>(path);
    // Meshes outlive the importer, and may need code of the plug-in that made them to the last.
    library->setLoadHints(QLibrary::PreventUnloadHint);
    if (!library->load()) {
        Logger::log(2000, Source, __LINE__, "refreshPlugins", nullptr, "Couldn't load io plugin: '%s' - %s",
                    QFileInfo(path).baseName().toLocal8Bit().constData(),
                    library->errorString().toLocal8Bit().constData());
        return;
    }
    const auto doRegister = reinterpret_cast<bool (*)()>(library->resolve("doRegister"));
    if (!doRegister)
        return;
    const auto before = std::pair(m_Loaders, m_Descriptions);
    if (!doRegister()) {
        // A plug-in that declines leaves nothing behind.
        std::tie(m_Loaders, m_Descriptions) = before;
        library->unload();
        return;
    }
    const auto getInfos = reinterpret_cast<AdditionalInformation (*)()>(library->resolve("getInfos"));
    m_Libraries.push_back(std::move(library));
    if (!getInfos || !informations)
        return;
    informations->push_back(new AdditionalInformation(getInfos()));
    m_InfoIds.push_back(informations->back()->identifier);
}

void Importer::unloadPlugins()
{
    m_Loaders.clear();
    m_Descriptions.clear();
    removeInformations();
    for (const auto& library : m_Libraries)
        library->unload();
    m_Libraries.clear();
}

void Importer::removeInformations()
{
    Informations* const informations = findInformations("unloadPlugins");
    if (!informations)
        return;
    for (const QString& id : m_InfoIds) {
        const auto found = std::find_if(informations->begin(), informations->end(),
                                        [&](const AdditionalInformation* info) { return info->identifier == id; });
        if (found == informations->end())
            continue;
        delete *found;
        informations->erase(found);
    }
    m_InfoIds.clear();
}

} // namespace zeb::io::scene
