/*
 * Packs the global scene into a gzip-compressed tar archive, together with facts about the
 * program, the data of other modules and the project settings. Everything goes to a replacement
 * file first, which takes the place of the target only after the archive was closed without error.
 * takeElements makes a snapshot of the elements and gives out IDs, and writeTree refers to the
 * elements by these, so the order of the steps matters. Names can still change during a save, and
 * then the whole attempt is repeated.
 */
#include "module_project/io/projectwriter.h"

#include "kernel/exception.h"
#include "kernel/io/replacementfile.h"
#include "kernel/io/zgzfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/eventmanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/eventanswer.h"
#include "kernel/main/threads/workerdelegate.h"
#include "kernel/util/meminfo.h"
#include "module_project/projectevents.h"
#include "module_project/projectsettings.h"
#include "module_scene/tree/sceneelementfactory.h"
#include "module_scene/tree/scenelocker.h"
#include "module_scene/view/viewer.h"

#include <QBuffer>
#include <QMdiArea>

#include <boost/core/demangle.hpp>

using namespace zeb::main;
using zeb::io::ZTarFile;
using zeb::log::warn;
using zeb::scene::_GlobalScene;
using zeb::scene::Scene;
using zeb::scene::SceneElement;
using zeb::scene::SceneLocker;

namespace zeb::project {

namespace {

void beginDocument(QXmlStreamWriter& writer, const char* type)
{
    // Breaks the document into lines, so that the line number in a parse error narrows down the
    // place.
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeDTD(QString("<!DOCTYPE %1>").arg(type));
}

QString getArchitecture()
{
    switch (Overseer::getProgrammDescription()->getArchitecture()) {
    case 0:
        return "UNKNOWN_ARCH";
    case 1:
        return "x86";
    case 2:
        return "x86_64";
    // A null string, which leaves the architecture in infos.xml empty.
    default:
        return QString();
    }
}

/// Not what comes and goes by itself, and would come back empty.
bool isWritten(const SceneElement& element)
{
    // Whatever has no parent counts as a root here. It is written even if it is not serializable,
    // since readers hang the other elements under it.
    const bool isRoot = !element.getParentSceneElement();
    return !element.isInternal() && !element.isManipulator() && (element.isSerializable() || isRoot);
}

/// Parents first. A group of selected elements lists them without being their parent.
void numberTree(const SceneElement& element, std::map<const SceneElement*, std::size_t>& places)
{
    // The size is taken before the insertion, so numbers start at 0 and go down before they go on:
    // the root gets 0, its first child 1, a child of that one 2, and the root's second child 3.
    places.emplace(&element, places.size());
    for (const auto& child : element.getChilds())
        if (child->getParentSceneElement().get() == &element)
            numberTree(*child, places);
}

/// In the order in which they were opened; that of the viewer's set is by address, and so by chance.
std::vector<zeb::gui::SceneWindow*> getOpenWindows()
{
    std::vector<zeb::gui::SceneWindow*> windows;
    // The outer loop gives the order, the inner one finds the scene window that belongs to a
    // frame. Frames that hold something else match none and are left out.
    for (const QMdiSubWindow* frame : Overseer::getMainWindow()->findChild<QMdiArea*>()->subWindowList())
        for (zeb::gui::SceneWindow* window : zeb::gui::Viewer::getInstance()->getSceneWindows())
            if (frame == window->getFrame())
                windows.push_back(window);
    return windows;
}

/// An element that writes badly must not make a file that cannot be read again.
bool isWellFormed(const QByteArray& document)
{
    QXmlStreamReader reader(document);
    // An error ends the loop too, since atEnd() is true after one.
    while (!reader.atEnd())
        reader.readNext();
    return !reader.hasError();
}

} // namespace

ProjectWriter::ProjectWriter(ProjectProgress& progress, const std::atomic<bool>& abort)
    : m_Progress(progress)
    , m_Abort(abort)
{
}

bool ProjectWriter::write(const QString& fileName, bool includeAdditionData)
{
    // The entries of all modules are to tell of the same scene.
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_TRANSFORM | SceneLocker::LOCK_STRUCTURE);
    std::optional<bool> isWritten;
    // Every attempt begins with a new file and a new snapshot. Only a rename asks for another one;
    // success, failure and abort all give a value and end the loop.
    while (!isWritten)
        isWritten = tryToWrite(fileName, includeAdditionData);
    return *isWritten;
}

/// None when an element got another name meanwhile. By their names the entries of all modules know the elements, so
/// what was written before would be lost to the rest.
std::optional<bool> ProjectWriter::tryToWrite(const QString& fileName, bool includeAdditionData)
{
    // Declared before the stream and the archive that write to it, so it is destroyed after both.
    zeb::io::ReplacementFile file(fileName);
    const bool isCreated = file.create();
    zeb::io::ZGZFile gzip(file.getPath());
    gzip.setCompressionLevel(CompressionRate.read());
    ZTarFile archive(&gzip);
    if (!isCreated || !archive.open(QIODevice::ReadWrite)) {
        warn(QString("Couldn't open file '%1' for writing").arg(fileName));
        return false;
    }
    const bool isComplete = writeEntries(archive, includeAdditionData);
    // Asked before the commit, so that an attempt with outdated names does not replace the target.
    if (isComplete && isAnyRenamed())
        return std::nullopt;
    // Closing can still fail, so it has to succeed before the new file may take the place of the
    // old one.
    if (isComplete && archive.close() && file.commit())
        return true;
    // After an abort, or when an element or module refused, nothing is wrong with the disk. Then
    // isComplete is false and gzip has no error, and this warning is left out.
    if (isComplete || gzip.hasError())
        warn(QString("Couldn't write file '%1': is the disk full?").arg(fileName));
    return false;
}

bool ProjectWriter::writeEntries(ZTarFile& archive, bool includeAdditionData)
{
    try {
        if (!writeSceneTree(archive))
            return false;
    } catch (const zeb::Exception&) {
        return false; // the element has logged its reason
    }
    saveZebInfos(archive);
    if (includeAdditionData && !saveAdditionalData(archive))
        return false;
    m_Progress.show(90, QObject::tr("Saving project settings"));
    ProjectSettings::getInstance()->saveTo(&archive);
    m_Progress.show(100, QObject::tr("Saving project settings"));
    return true;
}

// The XML grows in memory and becomes an entry only at the end, because elements may add entries
// of their own to the same archive while it is being written.
bool ProjectWriter::writeSceneTree(ZTarFile& archive)
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QXmlStreamWriter writer(&buffer);
    beginDocument(writer, "zebproject");
    writer.writeStartElement("project");
    // SceneReader turns 0.1 back into SCALE_SMALLEST and 0.2 into SCALE_LARGEST, and refuses any
    // other version. Whoever adds a number here has to teach it to the reader.
    writer.writeAttribute("version", _GlobalScene()->getScaleMode() == Scene::SCALE_SMALLEST ? "0.1" : "0.2");
    // Without it, lengths and areas of a calibrated scene would come back as others.
    if (const double measuring = _GlobalScene()->getMeasuring(); measuring != 1)
        writer.writeAttribute("measuring", QString::number(measuring, 'g', 17));
    // Takes the snapshot and gives out the IDs, without which writeTree would have nothing to
    // write.
    if (!writeSceneElements(writer, archive))
        return false;
    writeTree(writer);
    writePoints(writer);
    writeSceneWindows(writer);
    // Also closes the project element, which is still open.
    writer.writeEndDocument();
    if (!isWellFormed(buffer.data())) {
        warn("The scene could not be written as XML");
        return false;
    }
    archive.addFile(&buffer, "scenetree.xml");
    return true;
}

/// In the order of their creation, which a loaded scene has again, and so goes on as this one would.
void ProjectWriter::takeElements()
{
    const auto scene = _GlobalScene();
    // Held until the end of the method, so that the tree and the list are read under the same
    // lock.
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    // A repeated attempt comes through here again with the same writer.
    m_Elements.clear();
    m_Ids.clear();
    std::map<const SceneElement*, std::size_t> places;
    if (scene->getRootNode())
        numberTree(*scene->getRootNode(), places);
    for (const auto& element : scene->getElementList()) {
        if (!isWritten(*element))
            continue;
        // An element outside the tree gets the number after the last one in it: with five in the
        // tree, which have 0 to 4, it gets 5. The last field is the count of items taken so far,
        // so the places in the list have no gaps where elements were left out.
        const auto place = places.find(element.get());
        m_Elements.push_back({element, element->getName(), element->getParentSceneElement(),
                              place == places.end() ? places.size() : place->second, m_Elements.size()});
    }
    // Readers know the root by the ID 0.
    std::sort(m_Elements.begin(), m_Elements.end(), [root = scene->getRootNode()](const Item& a, const Item& b) {
        // With the root on either side, the result is true only if a is the root and b is not.
        // Comparing the root with itself thus gives false, which std::sort requires of its order.
        return a.element == root || b.element == root ? a.element == root && b.element != root
                                                      : zeb::scene::ByCreation()(a.element, b.element);
    });
    // The size is again taken before the insertion, so the IDs follow the sorted order from 0: the
    // root, when there is one, gets 0, and the oldest of the others 1.
    for (const Item& item : m_Elements)
        m_Ids.emplace(item.element.get(), m_Ids.size());
}

bool ProjectWriter::isAnyRenamed() const
{
    // The names in the snapshot date from before the first element was written.
    return std::any_of(m_Elements.begin(), m_Elements.end(),
                       [](const Item& item) { return item.element->getName() != item.name; });
}

bool ProjectWriter::writeSceneElements(QXmlStreamWriter& writer, ZTarFile& archive)
{
    takeElements();
    writer.writeStartElement("sceneelements");
    writer.writeAttribute("count", QString::number(m_Elements.size()));
    for (const Item& item : m_Elements) {
        if (m_Abort || !isStorable(*item.element))
            return false;
        writeSceneElement(writer, archive, *item.element);
    }
    writer.writeEndElement();
    // An abort during the last element is noticed only here, and what that element wrote may be
    // incomplete.
    return !m_Abort;
}

/// Whether the element can be read back.
bool ProjectWriter::isStorable(const SceneElement& element) const
{
    const QString type = element.getTypeName();
    if (type.isEmpty()) {
        warn(QString("%1 doesn't specify a typename - abort")
                 .arg(boost::core::demangle(typeid(element).name()).c_str()));
        return false;
    }
    // Only serializable elements need a registered type; a root that is not serializable passes
    // without.
    if (element.isSerializable() && !zeb::scene::SceneElementFactory::getInstance()->isRegistered(type)) {
        warn(QString("SceneElement with typename %1 is not registerd! - abort").arg(type));
        return false;
    }
    return true;
}

void ProjectWriter::writeSceneElement(QXmlStreamWriter& writer, ZTarFile& archive, SceneElement& element)
{
    const unsigned int id = m_Ids.at(&element);
    // Elements take the first half of the progress: ID 30 of 120 gives int(0.25 * 50), which is
    // 12.
    m_Progress.show(int(double(id) / m_Elements.size() * 50), QObject::tr("Saving %1").arg(element.getName()));
    writer.writeStartElement("element");
    // The attributes have to come before saveTo, since none can be added to a start tag once
    // content has followed it.
    writer.writeAttribute("id", QString::number(id));
    writer.writeAttribute("type", element.getTypeName());
    writer.writeAttribute("name", element.getName());
    if (element.isSerializable())
        element.saveTo(&writer, &archive, m_Abort);
    else if (!element.isVisible())
        writer.writeAttribute("visible", "0"); // the root, of which nothing else is kept
    writer.writeEndElement();
}

void ProjectWriter::writeTree(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving the scenetree"));
    writer.writeStartElement("scenetree");
    // The scene's list may have got another order than that of the IDs.
    const bool isReordered = !std::is_sorted(m_Elements.begin(), m_Elements.end(), [](const Item& a, const Item& b) {
        return a.placeInList < b.placeInList;
    });
    // So children keep their order.
    std::vector<Item> items = m_Elements;
    // Elements outside the tree all share one number, and only a stable sort keeps them in the
    // order of their IDs. Parents come before their children, as numberTree counted them.
    std::stable_sort(items.begin(), items.end(),
                     [](const Item& a, const Item& b) { return a.placeInTree < b.placeInTree; });
    for (const auto& [element, name, parent, placeInTree, placeInList] : items) {
        writer.writeStartElement("item");
        writer.writeAttribute("id", QString::number(m_Ids.at(element.get())));
        if (parent) {
            const auto parentId = m_Ids.find(parent.get());
            // A parent that was left out, an internal one for example, has no ID. Its children are
            // then stored as children of the root, 0.
            writer.writeAttribute("parent", QString::number(parentId == m_Ids.end() ? 0 : parentId->second));
        }
        // Either all items get a place or none does. Places 0, 2, 1 in the order of the IDs count
        // as reordered; with 0, 1, 2 the attribute is left out.
        if (isReordered)
            writer.writeAttribute("place", QString::number(placeInList));
        writer.writeEndElement();
    }
    writer.writeEndElement();
}

void ProjectWriter::writePoints(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving points"));
    writer.writeStartElement("points");
    const auto scene = _GlobalScene();
    // Locked anew, as the lock in takeElements ended with that method.
    const SceneLocker lock(scene.get(), SceneLocker::LOCK_SCENE);
    for (const auto& point : scene->getSelectedPoints())
        zeb::scene::SelectedPoint::saveTo(point.get(), &writer, m_Abort);
    writer.writeEndElement();
}

void ProjectWriter::writeSceneWindows(QXmlStreamWriter& writer)
{
    m_Progress.show(50, QObject::tr("Saving scene windows"));
    writer.writeStartElement("scenewindows");
    // Windows may be touched only on the application thread. The writer is lent to it meanwhile,
    // so the end tag below must not be written before the lambda is done.
    zeb::util::runOnApplicationThread([&writer] {
        for (zeb::gui::SceneWindow* window : getOpenWindows()) {
            writer.writeStartElement("window");
            // The same for every window, so the ID cannot tell them apart.
            writer.writeAttribute("id", "0");
            window->saveTo(&writer);
            writer.writeEndElement();
        }
    });
    writer.writeEndElement();
}

/// Tells which program wrote the file.
void ProjectWriter::saveZebInfos(ZTarFile& archive)
{
    const ProgrammDescription& program = *Overseer::getProgrammDescription();
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    QXmlStreamWriter writer(&buffer);
    beginDocument(writer, "zebinfos");
    writer.writeStartElement("infos");
    writer.writeTextElement("version", program.getVersion());
    writer.writeTextElement("build", program.getBuild());
    writer.writeTextElement("architecture", getArchitecture());
    writer.writeTextElement("platform", "Linux");
    writer.writeStartElement("memory");
    writer.writeTextElement("available", QString::number(zeb::util::MemInfo::getAvailableMemory()));
    // Closes memory and infos, which are both still open.
    writer.writeEndDocument();
    archive.addFile(&buffer, "infos.xml");
}

bool ProjectWriter::saveAdditionalData(ZTarFile& archive)
{
    m_Progress.show(50, QObject::tr("Saving additional data"));
    CheckedEvent saving(zeb::events::PROJECT_SAVING, &archive, nullptr);
    // Has to come before the event is fired. The listeners are given the archive itself, so this
    // method must not go on to use it, nor read hasFailedAnswer, until the wait is over.
    saving.enableWait();
    EventManager::fireEvent(saving);
    saving.wait();
    if (saving.hasFailedAnswer)
        warn("A module could not save its data");
    // A single failed answer gives up the whole save, and the old file stays.
    return !saving.hasFailedAnswer;
}

} // namespace zeb::project
