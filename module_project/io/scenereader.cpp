/*
 * Rebuilds a scene from scenetree.xml in two stages. read() goes through the XML as a stream and
 * collects elements by ID, hangs them under their parents, and keeps points and places in the
 * list; replaceScene() then hands the result to the global scene. The scale mode and the scene
 * windows do not wait for that but change while reading. Items of the tree find only elements that
 * were read before, so the section sceneelements has to precede scenetree in the file.
 */
#include "module_project/io/scenereader.h"

#include "kernel/io/ztarfile.h"
#include "kernel/log/logger.h"
#include "kernel/main/running/gueststay.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/util/meminfo.h"
#include "module_scene/io/place.h"
#include "module_scene/model/projectmeshes.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/view/viewer.h"

using zeb::gui::Viewer;
using zeb::log::Logger;
using zeb::scene::_GlobalScene;
using zeb::scene::Scene;
using zeb::scene::SceneElement;

namespace zeb::project {

namespace {

/// Far more than anybody works with. The tree is walked by recursion, and every window costs much memory.
constexpr std::size_t DeepestTree = 256;
constexpr int MostWindows = 64;

/// The element and all above it.
std::vector<const SceneElement*> getPathUp(const SceneElement* element)
{
    // The element itself comes first, so the length of the path is its depth, with 1 for a root.
    // Null gives an empty path.
    std::vector<const SceneElement*> path;
    for (; element; element = element->getParentSceneElement().get())
        path.push_back(element);
    return path;
}

std::size_t getHeight(const SceneElement& element)
{
    // An element without children has the height 1.
    std::size_t below = 0;
    for (const auto& child : element.getChilds())
        below = std::max(below, getHeight(*child));
    return below + 1;
}

} // namespace

SceneReader::SceneReader(zeb::io::ZTarFile& archive, ProjectProgress& progress, std::atomic<bool>& abort)
    : m_Archive(archive)
    , m_Progress(progress)
    , m_Abort(abort)
    , mp_Entry(archive.getFile("scenetree.xml"))
    , m_Reader(mp_Entry.get())
{
}

// Only elements that did not get into the scene are taken apart, as after an abort; the others are
// in use.
SceneReader::~SceneReader()
{
    // Parents and children hold each other.
    for (const auto& [id, element] : m_Elements)
        if (!_GlobalScene()->isExisting(element.get()))
            element->clearChilds();
}

SceneElement* SceneReader::getRoot() const
{
    // ProjectWriter sorts the root to the front, and so gives it this ID.
    const auto root = m_Elements.find(0);
    return root == m_Elements.end() ? nullptr : root->second.get();
}

bool SceneReader::isAborted() const
{
    return m_Abort;
}

/// Up to the end of the section that the reader stands in.
void SceneReader::forEachStartTag(const char* section, const std::function<void()>& function)
{
    // The function also gets nested start tags that it has left unread, at any depth. It therefore
    // has to read or skip what it does not want to be called for.
    while (!m_Reader.atEnd() && !isAborted()) {
        m_Reader.readNext();
        if (m_Reader.isEndElement() && m_Reader.name() == section)
            return;
        if (m_Reader.isStartElement())
            function();
    }
}

bool SceneReader::read()
{
    // Before the first mesh takes any of it.
    if (zeb::scene::ProjectMeshes(m_Archive).estimateMemory() > zeb::util::MemInfo::getAvailableMemory()) {
        Logger::log(2000, "The meshes of the project need too much memory");
        return false;
    }
    while (!m_Reader.atEnd() && !isAborted()) {
        // Passes over what stands before the root element, such as the declaration and the
        // document type.
        if (m_Reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (m_Reader.name() != "project") {
            Logger::log(2000, "Not a valid scenetree.xml file found");
            return false;
        }
        if (readVersion())
            readProject();
    }
    if (isAborted())
        Logger::log(4000, "Project loading aborted");
    else if (m_Reader.hasError())
        Logger::log(2000, "scenetree.xml is damaged in line %lld: %s", m_Reader.lineNumber(),
                    m_Reader.errorString().toLocal8Bit().constData());
    // An error that was raised by hand, as for a tree that is too deep, counts like damaged XML.
    return !isAborted() && !m_Reader.hasError();
}

bool SceneReader::readVersion()
{
    const QString version = m_Reader.attributes().value("version").toString();
    if (version != "0.1" && version != "0.2") {
        Logger::log(2000, "scenetree version is not supported!");
        return false;
    }
    // Changes the global scene at once, before any element is loaded, and not only in
    // replaceScene().
    _GlobalScene()->setScaleMode(version == "0.1" ? Scene::SCALE_SMALLEST : Scene::SCALE_LARGEST);
    return true;
}

void SceneReader::readProject()
{
    // Gives 0 when the attribute is missing, as it is for a measure of 1. replaceScene() then
    // leaves the measure alone.
    m_Measuring = m_Reader.attributes().value("measuring").toDouble();
    forEachStartTag("project", [this] {
        if (m_Reader.name() == "sceneelements")
            readSceneElements();
        else if (m_Reader.name() == "scenetree")
            readSceneTree();
        else if (m_Reader.name() == "points")
            readPoints();
        else if (m_Reader.name() == "scenewindows")
            readSceneWindows();
        else
            m_Reader.skipCurrentElement();
    });
}

void SceneReader::readSceneElements()
{
    // At least 1, so that a missing count does not lead to a division by zero. As a double it
    // keeps the division below from being cut to whole numbers.
    const double count = std::max(1, m_Reader.attributes().value("count").toInt());
    int read = 0;
    forEachStartTag("sceneelements", [&] {
        if (m_Reader.name() != "element")
            return m_Reader.skipCurrentElement();
        const QXmlStreamAttributes attributes = m_Reader.attributes();
        const QString type = attributes.value("type").toString();
        const QString name = attributes.value("name").toString();
        // With a count of 120 the 31st element shows int(30 / 120.0 * 50), which is 12. The cap
        // holds the progress at 50 when there are more elements than the count says.
        m_Progress.show(int(std::min(read++ / count, 1.0) * 50), QObject::tr("Loading %1 of type %2").arg(name, type));

        const Element element = createElement(attributes.value("id").toUInt(), type, name);
        if (!element)
            return leaveOutElement();
        if (element->isSerializable())
            return readSceneElement(*element);
        // All that is kept of an element that is not serializable, the root for example. A missing
        // attribute means visible, as the writer stores only "0".
        element->setVisible(attributes.value("visible") != "0");
        m_Reader.skipCurrentElement();
    });
}

/// Null when the element is to be left out.
SceneReader::Element SceneReader::createElement(unsigned int id, const QString& type, const QString& name)
{
    const Element element = zeb::scene::SceneElementFactory::getInstance()->createElement(type);
    if (!element) {
        Logger::log(2000, "Couldn't create element of type %s", type.toLocal8Bit().constData());
        // Lets readItem pass over it without reporting it a second time.
        m_UnknownElements.insert(id);
        return {};
    }
    element->setName(name);
    // The first element with an ID stays, and a later one is dropped.
    if (!m_Elements.emplace(id, element).second) {
        Logger::log(2000, "Duplicate ElementID (%u) found!", id);
        return {};
    }
    return element;
}

void SceneReader::readSceneElement(SceneElement& element)
{
    forEachStartTag("element", [&] {
        try {
            element.loadFrom(&m_Reader, &m_Archive, _GlobalScene().get(), m_Abort);
        } catch (const zeb::scene::PlaceRefused&) {
            // Only the refused part is lost: the element stays, and reading goes on.
            // hasAllElements() will tell of it.
            m_HasLeftOutContent = true;
        }
    });
}

/// An element without content is only listed, and is no loss.
void SceneReader::leaveOutElement()
{
    // Ends at the end tag of the element itself, so the caller goes on right behind it.
    while (m_Reader.readNextStartElement()) {
        m_HasLeftOutContent = true;
        m_Reader.skipCurrentElement();
    }
}

void SceneReader::readSceneTree()
{
    forEachStartTag("scenetree", [this] {
        if (m_Reader.name() == "item")
            readItem();
        // Needed after readItem too, which looks only at the attributes.
        m_Reader.skipCurrentElement();
    });
}

/// Hangs an element under its parent. Top-level elements have none.
void SceneReader::readItem()
{
    const unsigned int id = m_Reader.attributes().value("id").toUInt();
    const QString parentText = m_Reader.attributes().value("parent").toString();
    if (m_UnknownElements.count(id) > 0 || parentText.isEmpty())
        return;
    const auto element = m_Elements.find(id);
    if (element == m_Elements.end()) {
        Logger::log(1000, "Load::readSceneTree() element with id %u not found", id);
        return;
    }
    const unsigned int parentId = parentText.toUInt();
    const auto parent = m_Elements.find(parentId);
    if (parent == m_Elements.end()) {
        Logger::log(1000, "Load::readSceneTree() parent element with id %u for child %u not found", parentId, id);
        return;
    }
    const auto path = getPathUp(parent->second.get());
    // The path includes the parent itself, so this catches an element that names itself as its
    // parent as well as one that would hang below its own descendant. Either would close a circle,
    // and getHeight would never return.
    if (std::find(path.begin(), path.end(), element->second.get()) != path.end()) {
        Logger::log(1000, "Load::readSceneTree() element with id %u cannot be inside itself", id);
        return;
    }
    // Adds the levels down to the parent and those of the branch to be hung there: 200 and 56 make
    // 256 and pass, 200 and 57 do not. The raised error makes atEnd() true, which ends all the
    // loops and lets read() fail.
    if (path.size() + getHeight(*element->second) > DeepestTree)
        return m_Reader.raiseError("The tree of the scene is too deep.");
    parent->second->addChild(element->second, true);
    // Only a scene whose list was reordered has stored the places there.
    bool hasPlace = false;
    // The flag is needed because 0 is a valid place, and also what a missing attribute gives.
    if (const unsigned int place = m_Reader.attributes().value("place").toUInt(&hasPlace); hasPlace)
        m_ByPlace.emplace(place, element->second);
}

void SceneReader::readPoints()
{
    forEachStartTag("points", [this] {
        if (auto* const point = zeb::scene::SelectedPoint::loadFrom(&m_Reader, _GlobalScene().get()))
            m_Points.emplace_back(point);
    });
}

void SceneReader::readSceneWindows()
{
    // Their window would take the keys that the user types at this moment.
    if (zeb::main::GuestStay::isInside())
        return m_Reader.skipCurrentElement();
    Viewer::getInstance()->cleanUpWindows();
    forEachStartTag("scenewindows", [this] {
        // Windows beyond the limit are skipped, and the loading goes on. Other tags do not count,
        // since the first condition already decides for them.
        if (m_Reader.name() != "window" || ++m_WindowCount > MostWindows)
            return m_Reader.skipCurrentElement();
        zeb::gui::SceneWindow* const window = Viewer::getInstance()->createSceneWindow();
        // The reader is shared with the application thread here, so this thread must not read on
        // before the window is done.
        zeb::util::runOnApplicationThread([&] { window->loadFrom(&m_Reader); });
    });
}

bool SceneReader::replaceScene()
{
    const auto scene = _GlobalScene();
    if (getRoot())
        scene->setRootNode(getRoot());
    // The scene is asked whether it took the new root. If not, or if the file had none, its list,
    // points and measure stay untouched.
    if (!getRoot() || scene->getRootNode().get() != getRoot())
        return false;
    // Stays empty when the file has stored no places.
    Scene::List listed;
    for (const auto& [place, element] : m_ByPlace)
        listed.push_back(element);
    scene->listLast(listed);
    scene->replaceSelectedPoints(m_Points);
    if (m_Measuring != 0)
        scene->setMeasuring(m_Measuring);
    return true;
}

bool SceneReader::hasAllElements() const
{
    // Belongs after replaceScene(): an element that no item has hung into the tree shows up here
    // as missing from the scene. Those of unknown type are not in m_Elements and count only
    // through the flag, if they had content.
    return !m_HasLeftOutContent && std::all_of(m_Elements.begin(), m_Elements.end(), [](const auto& entry) {
        return !entry.second->isSerializable() || _GlobalScene()->isExisting(entry.second.get());
    });
}

} // namespace zeb::project
