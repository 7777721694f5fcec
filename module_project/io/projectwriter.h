#pragma once

#include "kernel/main/usersettings.h"
#include "module_project/projectprogress.h"
#include "module_scene/tree/sceneelement.h"

#include <QXmlStreamWriter>

#include <atomic>
#include <map>
#include <optional>
#include <vector>

namespace zeb::io {
class ZTarFile;
}

namespace zeb::project {

/// From 0, not at all, to 9.
inline constexpr zeb::main::UserSetting<int> CompressionRate{"settings/compressionrate", 9};

/// Writes the state of the work into a project file: an archive with the scene as XML, the data of its
/// elements, what other modules add, and the project's settings.
class ProjectWriter
{
public:
    /// When abort turns true the writing stops, as long as elements are being written.
    ProjectWriter(ProjectProgress& progress, const std::atomic<bool>& abort);

    /// The file is replaced only by a complete new one. False when there is none.
    bool write(const QString& fileName, bool includeAdditionData);

private:
    struct Item
    {
        zeb::util::ZPointer<zeb::scene::SceneElement> element;
        QString name;
        zeb::util::ZPointer<zeb::scene::SceneElement> parent;
        std::size_t placeInTree;
        std::size_t placeInList;
    };

    std::optional<bool> tryToWrite(const QString& fileName, bool includeAdditionData);
    bool writeEntries(zeb::io::ZTarFile& archive, bool includeAdditionData);
    bool writeSceneTree(zeb::io::ZTarFile& archive);
    void takeElements();
    bool isAnyRenamed() const;
    bool writeSceneElements(QXmlStreamWriter& writer, zeb::io::ZTarFile& archive);
    bool isStorable(const zeb::scene::SceneElement& element) const;
    void writeSceneElement(QXmlStreamWriter& writer, zeb::io::ZTarFile& archive, zeb::scene::SceneElement& element);
    void writeTree(QXmlStreamWriter& writer);
    void writePoints(QXmlStreamWriter& writer);
    void writeSceneWindows(QXmlStreamWriter& writer);
    void saveZebInfos(zeb::io::ZTarFile& archive);
    bool saveAdditionalData(zeb::io::ZTarFile& archive);

    ProjectProgress& m_Progress;
    const std::atomic<bool>& m_Abort;
    /// What is written of the scene, as it was when the save began.
    std::vector<Item> m_Elements;
    std::map<const zeb::scene::SceneElement*, unsigned int> m_Ids;
};

} // namespace zeb::project
