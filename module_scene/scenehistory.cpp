/*
 * Lets savepoints keep and restore the positions of scene elements and the selected faces of
 * models. The constructor registers a collecting function for each of the two kinds of data and
 * subscribes to the events of savepoints and scene. Saving writes XML into the savepoint;
 * restoring reads it back and looks the elements up by name, so renames have to be passed on to
 * the savepoints. Adding or removing an element whose position is stored clears the savepoints.
 */
#include "module_scene/scenehistory.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/listen.h"
#include "module_history/historyevents.h"
#include "module_history/historyhandler.h"
#include "module_scene/io/place.h"
#include "module_scene/tree/sceneevents.h"
#include "module_scene/tree/scenelocker.h"

#include <QSet>

using zeb::history::HistoryHandler;
using zeb::history::NewNames;
using zeb::history::Savepoint;
using zeb::log::logError;
using zeb::log::warn;
using zeb::main::Event;
using zeb::main::EventManager;

namespace zeb::scene {

namespace {

// Decides both whose positions are saved and whose coming or going clears the savepoints. The two
// have to agree, which is why both ask hasStoredPosition().
const QSet<QString>& getStoredTypes()
{
    static const QSet<QString> types{"SceneVCGModel", "Lightsource", "ClippingPlane"};
    return types;
}

bool hasStoredPosition(const SceneElement& element)
{
    return getStoredTypes().contains(element.getTypeName());
}

void logMissing(const QString& name, zeb::log::Place place = zeb::log::Place())
{
    warn(QString("Element with name '%1' was not found!").arg(name), place);
}

void select(const QString& name, const std::vector<unsigned>& faces)
{
    const auto element = _GlobalScene()->getSceneElement(name);
    // The cast gives null for a missing element as well as for one of another type, so both end in
    // the same warning.
    auto* const model = dynamic_cast<SceneVCGModel*>(element.get());
    if (!model)
        return logMissing(name);
    // The stored selection replaces the present one; an empty list of faces just clears it.
    model->clearFaceSelection();
    model->addFaceSelection(faces);
}

} // namespace

SceneHistory::SceneHistory()
    : m_Losses(40, [](const SceneChange& change) {
        // An empty string for changes that touch none of the stored types; for the others the text
        // tells of the savepoints, which elementAddedOrRemoved() clears for the same types.
        return change.types.intersects(getStoredTypes()) ? describeSavepoints() : QString();
    })
{
    const auto registerType = [this](const char* type, const QString& name, const char* icon,
                                     void (SceneHistory::*collect)(Savepoint*)) {
        const auto save = [this, collect](Savepoint* savepoint) { (this->*collect)(savepoint); };
        HistoryHandler::getInstance()->registerType(type, new HistoryHandler::CollectFunction(save), name,
                                                    QIcon(QString(":/module_scene/image/%1.png").arg(icon)));
    };
    // These type names are also the keys in addData() and getData(), in the set of types to
    // restore and in the destructor, so they have to change together.
    registerType("positions", QObject::tr("Positions"), "scenemodule", &SceneHistory::savePositions);
    registerType("selection", QObject::tr("Selection"), "selectface", &SceneHistory::saveSelection);

    zeb::main::listen(this, zeb::events::SAVEPOINT_RESTORE, &SceneHistory::savepointRestored);
    zeb::main::listen(this, zeb::events::SAVEPOINT_RESTORED, &SceneHistory::restoreEnded);
    zeb::main::listen(this, zeb::events::SAVEPOINT_NEW, &SceneHistory::savepointsChanged);
    zeb::main::listen(this, zeb::events::SAVEPOINT_REMOVE, &SceneHistory::savepointsChanged);
    zeb::main::listen(this, zeb::events::SAVEPOINT_RENAMED, &SceneHistory::savepointsChanged);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_RENAMED, &SceneHistory::elementRenamed);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_ADDED, &SceneHistory::elementAddedOrRemoved);
    zeb::main::listen(this, zeb::events::SCENE_ELEMENT_REMOVED, &SceneHistory::elementAddedOrRemoved);
}

SceneHistory::~SceneHistory()
{
    // The listeners and the registered collecting functions point to this object, so they all have
    // to go before it does.
    EventManager::unregisterAllEventFunctionsOf(this);
    HistoryHandler::getInstance()->unregisterType("positions");
    HistoryHandler::getInstance()->unregisterType("selection");
}

QString SceneHistory::describeSavepoints()
{
    return describeCount(HistoryHandler::getInstance()->getSavepoints().size(), QObject::tr("one savepoint"),
                         QObject::tr("%1 savepoints"));
}

void SceneHistory::savePositions(Savepoint* savepoint)
{
    QByteArray data;
    QXmlStreamWriter writer(&data);
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeStartElement("matricies");
    for (const auto& element : _GlobalScene()->getElementList()) {
        // Elements that cannot be moved, internal ones and types outside getStoredTypes() are left
        // out.
        if (!element->isTransformable() || element->isInternal() || !hasStoredPosition(*element))
            continue;
        xml::writePose(writer, element->getName(), getPose(*element));
    }
    // Also closes the root element, which has no end call of its own. loadPositions() does not
    // look at the root's name.
    writer.writeEndDocument();
    savepoint->addData("positions", data);
}

void SceneHistory::saveSelection(Savepoint* savepoint)
{
    const SceneElement::List models = _GlobalScene()->getSceneElementsOfType(SceneVCGModel::TypeName);
    // No data is added without models, and loadSelection() does nothing when it gets empty data.
    if (models.empty())
        return;
    QByteArray data;
    QXmlStreamWriter writer(&data);
    writer.writeStartDocument();
    writer.writeStartElement("selections");
    for (const auto& element : models) {
        // The list was fetched by this type name, so the cast needs no check.
        const auto* const model = static_cast<const SceneVCGModel*>(element.get());
        const SceneVCGModel::FaceSet faces = model->copySelectedFaces();
        // Written even for a model without selected faces: the empty element makes the restore
        // clear whatever is selected there by then.
        writer.writeStartElement("selection");
        writer.writeAttribute("ref", model->getName());
        writer.writeAttribute("count", QString::number(faces.size()));
        for (const CFaceO* face : faces) {
            // Faces are stored by their index in the mesh, as a pointer means nothing once the
            // mesh has been made again.
            const qint64 index = getFaceIndex(model, face);
            if (index == -1)
                logError("Invalid selected face detected!");
            else
                writer.writeTextElement("face", QString::number(index));
        }
        writer.writeEndElement();
    }
    writer.writeEndDocument();
    savepoint->addData("selection", data);
}

/// Positions come first.
void SceneHistory::savepointRestored(const Event* event)
{
    // Null stands for all types, otherwise only the named ones are restored.
    const auto* const types = static_cast<const QSet<QString>*>(event->getData());
    const auto* const savepoint = static_cast<const Savepoint*>(event->getSender());
    if (!types || types->contains("positions"))
        loadPositions(savepoint->getData("positions"), savepoint->getNewNames());
    if (!types || types->contains("selection"))
        loadSelection(savepoint->getData("selection"), savepoint->getNewNames());
}

void SceneHistory::restoreEnded(const Event*)
{
    // The undo object made in loadPositions() is held no longer than the restore lasts.
    m_Undo.exchange(nullptr);
}

void SceneHistory::loadPositions(const QByteArray& data, const NewNames& names)
{
    if (data.isEmpty())
        return;
    const SceneLocker lock(_GlobalScene().get(), SceneLocker::LOCK_ALL);
    // Everything is read before anything moves, so damaged positions end the method with all
    // elements still in their places.
    Poses poses;
    QXmlStreamReader reader(data);
    while (!reader.atEnd()) {
        reader.readNext();
        if (!reader.isStartElement() || reader.name() != QLatin1String("elementmatrix"))
            continue;
        // Read before readPose(), which moves the reader on.
        const QString name = reader.attributes().value("referencename").toString();
        const auto stored = xml::readPose(reader);
        if (stored && !isPlace(*stored))
            return warn(QObject::tr("The positions of the savepoint are damaged"));
        // The stored name is looked up among the new names and stands for itself if it has no
        // entry: with A renamed to B, the pose of A goes to element B. An element that is not
        // found is logged, and the others are still restored.
        if (const auto element = _GlobalScene()->getSceneElement(names.value(name, name)); element && stored)
            poses[element] = stored->getFor(*element);
        else if (stored)
            logMissing(name);
    }
    SceneElement::List elements;
    for (const auto& [element, pose] : poses)
        elements.push_back(element);
    // Made before the move, while the elements still stand where an undo has to bring them.
    m_Undo = std::make_shared<UndoOfMoves>(elements);
    moveToPoses(poses, false);
}

void SceneHistory::loadSelection(const QByteArray& data, const NewNames& names)
{
    if (data.isEmpty())
        return;
    const auto scene = _GlobalScene();
    {
        // The surrounding braces end this lock before triggerUpdate() is called.
        const SceneLocker lock(scene.get(), SceneLocker::LOCK_ALL);
        QString name;
        std::vector<unsigned> faces;
        QXmlStreamReader reader(data);
        while (!reader.atEnd()) {
            reader.readNext();
            if (reader.isStartElement() && reader.name() == QLatin1String("selection")) {
                // A start tag begins a new collection, each face adds to it, and the end tag
                // applies it. A selection of A with the faces 3 and 7 thus ends in one call for A
                // with both numbers.
                name = reader.attributes().value("ref").toString();
                faces.clear();
            } else if (reader.isStartElement() && reader.name() == QLatin1String("face")) {
                bool isNumber = false;
                const unsigned face = reader.readElementText().toUInt(&isNumber);
                // Text that is no unsigned number, such as -1, is skipped without ending the
                // restore.
                if (isNumber)
                    faces.push_back(face);
            } else if (reader.isEndElement() && reader.name() == QLatin1String("selection")) {
                select(names.value(name, name), faces);
            }
        }
    }
    scene->triggerUpdate();
}

/// An element that is on its way into the scene may still get a free name.
void SceneHistory::elementRenamed(const Event* event)
{
    // The renamed element is the sender, and the data is its old name, valid only during the
    // event. getName() already gives the new name, because setName() swaps before it fires.
    const auto* const element = static_cast<const SceneElement*>(event->getSender());
    if (!_GlobalScene()->isExisting(element))
        return;
    for (const auto& savepoint : HistoryHandler::getInstance()->getSavepoints())
        savepoint->followName(*static_cast<const QString*>(event->getData()), element->getName());
}

/// The project stores them.
void SceneHistory::savepointsChanged(const Event*)
{
    _GlobalScene()->setChanged(true);
}

void SceneHistory::elementAddedOrRemoved(const Event* event)
{
    // Here the element is the event's data, not its sender. Other types, such as the coordinate
    // system, leave the savepoints as they are.
    if (hasStoredPosition(*static_cast<const SceneElement*>(event->getData())))
        HistoryHandler::getInstance()->clearSavepoints();
}

qint64 SceneHistory::getFaceIndex(const SceneVCGModel* model, const CFaceO* face)
{
    const MeshModel* const mesh = model->getMeshModel();
    // A model without a mesh gives -1, the value that saveSelection() logs and leaves out.
    return mesh ? mesh->m_Mesh.face.indexOf(face) : -1;
}

} // namespace zeb::scene
