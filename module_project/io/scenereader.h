#pragma once

#include "module_project/projectprogress.h"
#include "module_scene/tree/scene.h"

#include <QXmlStreamReader>

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <set>

namespace zeb::io {
class ZTarFile;
}

namespace zeb::project {

/// Reads the scene of a project file, and puts it in place of the present one once it is complete.
class SceneReader
{
public:
    /// Elements that cannot go on set the flag.
    SceneReader(zeb::io::ZTarFile& archive, ProjectProgress& progress, std::atomic<bool>& abort);
    /// Lets go of what the scene has not taken.
    ~SceneReader();
    SceneReader(const SceneReader&) = delete;
    SceneReader& operator=(const SceneReader&) = delete;

    /// False when the document is damaged or the reading was stopped; the log tells why.
    bool read();
    /// False when the file has no root that the scene can take.
    bool replaceScene();
    /// Whether all that the file keeps of elements has arrived in the scene.
    bool hasAllElements() const;
    /// Null when the file has none.
    zeb::scene::SceneElement* getRoot() const;

private:
    using Element = zeb::util::ZPointer<zeb::scene::SceneElement>;

    bool isAborted() const;
    void forEachStartTag(const char* section, const std::function<void()>& function);
    bool readVersion();
    void readProject();
    void readSceneElements();
    Element createElement(unsigned int id, const QString& type, const QString& name);
    void readSceneElement(zeb::scene::SceneElement& element);
    void leaveOutElement();
    void readSceneTree();
    void readItem();
    void readPoints();
    void readSceneWindows();

    zeb::io::ZTarFile& m_Archive;
    ProjectProgress& m_Progress;
    std::atomic<bool>& m_Abort;
    std::unique_ptr<QIODevice> mp_Entry;
    QXmlStreamReader m_Reader;

    std::map<unsigned int, Element> m_Elements;
    /// Elements of types that no module knows.
    std::set<unsigned int> m_UnknownElements;
    bool m_HasLeftOutContent = false;
    std::multimap<unsigned int, Element> m_ByPlace;
    zeb::scene::Scene::PointList m_Points;
    int m_WindowCount = 0;
    double m_Measuring = 0; ///< 0 when the file has none
};

} // namespace zeb::project
