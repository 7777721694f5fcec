/*
 * Reads the collision entries of an archive one after another into a StoredContacts. The models of
 * the scene are listed first, because the later entries are attached to that list. The general
 * entry follows, since it fills m_EntryNames, by which loadCollisionGroups() can find a model's
 * entry. Each entry passes through readEntry(), which turns a damaged stream into a warning and
 * clears m_IsComplete, so the remaining entries are still read. Only at the end does execute()
 * throw for what was incomplete.
 */
#include "module_collision/commands/load.h"

#include "kernel/exception.h"
#include "kernel/io/boundedreader.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "module_collision/io/entrynames.h"
#include "module_scene/io/place.h"

using namespace zeb::collision;
using zeb::io::BoundedReader;
using zeb::log::warn;
using zeb::scene::SceneVCGModel;

namespace zeb::commands::collision {

namespace {

/// Damage unless a model can stand there.
CollisionGroups::PosePointer readPose(BoundedReader& reader)
{
    zeb::scene::Pose pose;
    // 32 doubles in all, the transform before the origin, in the order in which savePoses() writes
    // them.
    for (auto* const matrix : {&pose.transform, &pose.origin})
        std::generate_n(matrix->data(), 16, [&reader] { return reader.read<double>(); });
    // The pose is returned even after a failure; loadPoses() checks the reader and then drops the
    // whole list.
    if (!zeb::scene::isPlace(pose))
        reader.fail();
    return std::make_shared<zeb::scene::Pose>(pose);
}

// Each step has one byte for its kind, and only NewPose is followed by matrices. The kinds
// NewPose, PoseOfStepBefore, UnknownPose give three items: the first two share one pointer, the
// third is null. The sharing matters, as savePoses() compares pointers to decide what to write
// again.
std::vector<CollisionGroups::PosePointer> readPoses(BoundedReader& reader)
{
    std::vector<CollisionGroups::PosePointer> poses;
    CollisionGroups::PosePointer pose;
    // A step takes at least one byte, which is the size given to readCount().
    for (quint32 left = reader.readCount(sizeof(qint8)); left > 0 && reader.isOk(); --left) {
        const qint8 kind = reader.read<qint8>();
        // PoseOfStepBefore leaves the pointer as it is, so it repeats a null pose too, also when
        // it is the kind of the first step.
        if (kind == entries::NewPose)
            pose = readPose(reader);
        else if (kind == entries::UnknownPose)
            pose = nullptr;
        else if (kind != entries::PoseOfStepBefore)
            reader.fail();
        poses.push_back(pose);
    }
    return poses;
}

} // namespace

Load::Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root, StoredContacts& result,
           const zeb::history::NewNames& names)
    : ArchiveCommand("Load the collision data into the project", "collisionload", archive)
    , m_Root(root)
    , m_Result(result)
    , m_NewNames(names)
{
}

void Load::execute()
{
    // Without a root the list stays empty, and the entries read later find no model to attach to.
    if (m_Root)
        for (const ElementHandle& element : m_Root->findAllChildsOfType(SceneVCGModel::TypeName, true))
            // The selection node lists its members a second time.
            if (!findStored(element))
                m_Result.models.push_back({static_cast<SceneVCGModel*>(element.get()), {}, {}, {}});

    updateText(QObject::tr("Loading general collision data"));
    readEntry(entries::General, [this](QDataStream& stream) { loadGeneralCollision(stream); });
    updateProcessed(5);
    // A double, so that the division below keeps its fraction: after the second of four models, 1
    // / 4 * 85 + 5 gives 26 percent.
    double done = 0;
    for (StoredContacts::Model& stored : m_Result.models) {
        updateText(QObject::tr("Loading collision data for %1").arg(stored.model->getName()));
        loadCollisionGroups(stored);
        updateProcessed(int(done++ / m_Result.models.size() * 100 * 0.85f + 5));
    }
    updateText(QObject::tr("Loading collision comments"));
    updateProcessed(95);
    readEntry(entries::Comments, [this](QDataStream& stream) { loadComments(stream); });
    updateText(QObject::tr("Loading overlay colors"));
    readEntry(entries::OverlayColors, [this](QDataStream& stream) { loadOverlayColors(stream); });
    readEntry(entries::CurrentStep, [this](QDataStream& stream) { loadCurrentStep(stream); });
    // Must come after the loop over the models, because loadCollisionGroups() replaces the whole
    // entry and with it the freeID that is set here.
    readEntry(entries::NextNumbers, [this](QDataStream& stream) { loadNextNumbers(stream); });
    readEntry(entries::Poses, [this](QDataStream& stream) { loadPoses(stream); });
    readEntry(entries::OutdatedSteps, [this](QDataStream& stream) { loadOutdatedSteps(stream); });
    updateProcessed(100);
    // Thrown last, so the result already holds everything that could be read.
    if (!m_IsComplete)
        throw zeb::Exception(QObject::tr("Only a part of the collision data was loaded"));
}

void Load::readEntry(const QString& name, const std::function<void(QDataStream&)>& read)
{
    // Owned here and declared before the stream, so the device outlives the stream that reads from
    // it.
    const std::unique_ptr<QIODevice> entry(mp_Archive->getFile(name));
    if (!entry)
        return;
    QDataStream stream(entry.get());
    // Must be the version that Save::addEntry() sets, or the Qt types in the entry may be decoded
    // differently.
    stream.setVersion(entries::StreamVersion);
    read(stream);
    // The read functions return nothing; damage is noticed only by the status they leave in the
    // stream.
    if (stream.status() == QDataStream::Ok)
        return;
    warn(QObject::tr("The entry %1 could not be read to its end").arg(name));
    m_IsComplete = false;
}

ElementHandle Load::findElement(const QString& name) const
{
    // A name without a new one stands for itself. Without a root the handle is null, which ends in
    // the warning like an unknown name.
    const ElementHandle element =
        m_Root ? m_Root->findChildWithName(m_NewNames.value(name, name), true) : ElementHandle();
    if (!element)
        warn(QString("Couldn't find element with name '%1'").arg(name));
    return element;
}

// Compares addresses, not names. The pointer returned stays valid while models are added, since
// the models are kept in a std::list.
StoredContacts::Model* Load::findStored(const ElementHandle& element) const
{
    for (StoredContacts::Model& stored : m_Result.models)
        if (stored.model.get() == element.get())
            return &stored;
    return nullptr;
}

void Load::loadGeneralCollision(QDataStream& stream)
{
    BoundedReader reader(stream);
    const qint32 version = reader.read<qint32>();
    // Any version from 1 up to GeneralVersion is accepted; others fail before a value is taken
    // over.
    if (version < 1 || version > entries::GeneralVersion) {
        warn("Unknown version of general collision data");
        return reader.fail();
    }
    // Read into a local copy first, so a damaged entry leaves the display values of the result
    // untouched.
    DisplayValues values;
    reader >> values.alpha >> values.gradientSteps;
    values.showDistanceField = reader.read<qint16>() != 0;
    reader >> values.collisionDistance;
    stream >> values.gradient;
    if (!std::isfinite(values.alpha))
        reader.fail();
    if (!reader.isOk())
        return;
    m_Result.display = values;

    // Version 1 ends after the display values. Later versions add pairs of a model's name and the
    // name of its entry.
    for (quint32 left = version > 1 ? reader.read<quint32>() : 0; left > 0 && reader.isOk(); --left) {
        QString model, entry;
        reader >> model >> entry;
        if (!reader.isOk())
            return;
        // Keyed by the present name, as loadCollisionGroups() looks it up that way even after a
        // model was renamed. When a model is listed twice, the first entry is kept. A listed model
        // that can't be found makes the load incomplete, as its contacts have nowhere to go.
        if (const ElementHandle element = findElement(model))
            m_EntryNames.emplace(element->getName(), entry);
        else
            m_IsComplete = false;
    }
}

/// Older files name the entry after the model.
void Load::loadCollisionGroups(StoredContacts::Model& stored)
{
    const QString model = stored.model->getName();
    // Tried in this order: the plain name, the name in Base64 without padding, and last the name
    // listed in the general entry. The first one that exists in the archive is read, and the
    // others are ignored.
    QStringList names{model + entries::ModelSuffix,
                      QString(model.toUtf8().toBase64(QByteArray::OmitTrailingEquals)) + entries::ModelSuffix};
    const auto listed = m_EntryNames.find(model);
    if (listed != m_EntryNames.end())
        names << listed->second;
    for (const QString& name : names)
        if (mp_Archive->fileExists(entries::Folder + name))
            return readEntry(entries::Folder + name, [&](QDataStream& stream) {
                // Taken over even when the stream broke off, so the steps read up to then are
                // kept.
                stored.entry = readModelEntry(stream, *stored.model);
                // Combined with &=, so a complete model can't wipe out the damage found in an
                // earlier one.
                m_IsComplete &= stored.entry.isComplete;
                if (stored.entry.needsSorting)
                    updateText("Sorting collisiongroups");
                if (stream.status() != QDataStream::Ok)
                    warn(QObject::tr("Only the first %1 timesteps of %2 could be read")
                             .arg(stored.entry.steps.size())
                             .arg(model));
            });
    // Reached only when no candidate exists. For a model that is not listed this is normal: it has
    // no contacts.
    if (listed != m_EntryNames.end()) {
        warn(QObject::tr("The project lacks the contacts of %1").arg(model));
        m_IsComplete = false;
    }
}

void Load::loadComments(QDataStream& stream)
{
    BoundedReader reader(stream);
    for (quint32 left = reader.read<quint32>(); left > 0 && reader.isOk(); --left) {
        quint32 t = 0;
        QString text;
        reader >> t >> text;
        // When a step has two comments the later one wins; insert_or_assign() returns false in
        // second for a replacement. The check of the reader keeps a half-read comment out.
        if (reader.isOk() && !m_Result.comments.insert_or_assign(t, text).second)
            warn(QString("A comment for time %1 already exists - replacing").arg(t));
    }
}

void Load::loadOverlayColors(QDataStream& stream)
{
    BoundedReader reader(stream);
    for (quint32 models = reader.read<quint32>(); models > 0; --models) {
        const QString name = reader.read<QString>();
        if (!reader.isOk())
            return;
        std::vector<QColor> colors;
        // Colors read before a break are still assigned below, unlike poses, which loadPoses()
        // takes over whole or not at all.
        for (quint32 left = reader.read<quint32>(); left > 0 && reader.isOk(); --left)
            if (const QColor color = reader.read<QColor>(); reader.isOk())
                colors.push_back(color);

        // findElement() has already warned about an unknown name, so the last branch speaks only
        // of elements that exist but are not among the models.
        const ElementHandle element = findElement(name);
        if (StoredContacts::Model* const stored = findStored(element))
            stored->overlayColors = std::move(colors);
        else if (element)
            warn(QString("No collisiongroups for sceneelement '%1' found").arg(name));
    }
}

void Load::loadCurrentStep(QDataStream& stream)
{
    BoundedReader reader(stream);
    const quint32 step = reader.read<quint32>();
    // After a failed read the step stays at NoTimeStep.
    if (reader.isOk())
        m_Result.currentStep = step;
}

void Load::loadPoses(QDataStream& stream)
{
    BoundedReader reader(stream);
    for (quint32 left = reader.read<quint32>(); left > 0; --left) {
        const QString name = reader.read<QString>();
        auto poses = readPoses(reader);
        // Leaves before the assignment, so a broken list never reaches a model; models handled
        // before keep theirs.
        if (!reader.isOk())
            return;
        if (StoredContacts::Model* const stored = findStored(findElement(name)))
            stored->poses = std::move(poses);
    }
}

void Load::loadOutdatedSteps(QDataStream& stream)
{
    BoundedReader reader(stream);
    const double reach = reader.read<double>();
    reader >> m_Result.outdatedSteps;
    // The distance is set only once the list behind it was read as well. Otherwise it stays empty,
    // as it does with older files.
    if (reader.isOk())
        m_Result.reach = reach;
}

/// Older files have none, and the next group then comes after all that are there.
void Load::loadNextNumbers(QDataStream& stream)
{
    BoundedReader reader(stream);
    for (quint32 left = reader.read<quint32>(); left > 0; --left) {
        const QString name = reader.read<QString>();
        // May be out of range in the file: below, a negative number becomes 0 and one above
        // LONG_MAX / 2 is cut down to that.
        const qint64 number = reader.read<qint64>();
        if (!reader.isOk())
            return;
        // The counter must have room to go on.
        if (StoredContacts::Model* const stored = findStored(findElement(name)))
            stored->entry.freeID = qBound<qint64>(0, number, LONG_MAX / 2);
    }
}

} // namespace zeb::commands::collision
