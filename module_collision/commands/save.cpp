/*
 * Writes the contacts of the scene as a series of archive entries, each of them first put into a
 * temporary file by addEntry(). The models' own entries come first and yield the list of entry
 * names that the general entry stores. Load reads the same fields in the same order, so a change
 * to the layout of an entry has to be made on both sides. The first entry that fails ends the run
 * with an exception.
 */
#include "module_collision/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/temporaryfile.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/util/md5.h"
#include "module_collision/detection/detectionrequest.h"
#include "module_collision/handler.h"
#include "module_collision/io/entrynames.h"
#include "module_collision/io/modelentry.h"
#include "module_collision/scenetracker.h"

#include <QDateTime>

using namespace zeb::collision;
using zeb::log::warn;

namespace zeb::commands::collision {

namespace {

/// Each model's name, and the name of its entry.
using EntryNames = std::vector<std::pair<QString, QString>>;

// The count and the steps are written as qint32 and read back by Load as quint32, which takes the
// same four bytes.
void saveComments(QDataStream& stream, const Handler::Comments& comments)
{
    stream << qint32(comments.size());
    for (const auto& [t, text] : comments)
        stream << qint32(t) << text;
}

void saveOverlayColors(QDataStream& stream, const CollisionGroupsMap& all)
{
    stream << qint32(all.size());
    for (const auto& [model, groups] : all) {
        // Held over the count and the colors, so that as many colors follow as the count promises.
        const std::shared_lock lock(groups->getLock());
        stream << model->getName() << qint32(groups->getCollisionTimes());
        for (unsigned long t = 0; t < groups->getCollisionTimes(); ++t)
            stream << groups->getOverlayColorTimeT(t);
    }
}

// Writes the matrices only when the pose is another object than in the step before. The poses A,
// A, null, A become NewPose, PoseOfStepBefore, UnknownPose, NewPose: after the gap A is written in
// full again, because readPoses() has forgotten it by then. The caller must hold the lock of the
// groups.
void savePoses(QDataStream& stream, const CollisionGroups& groups)
{
    CollisionGroups::PosePointer before;
    for (unsigned long t = 0; t < groups.getCollisionTimes(); ++t) {
        const auto pose = groups.getPoseTimeT(t);
        const bool isNew = pose && pose != before;
        stream << qint8(isNew ? entries::NewPose : pose ? entries::PoseOfStepBefore : entries::UnknownPose);
        if (isNew)
            for (const auto* const matrix : {&pose->transform, &pose->origin})
                std::for_each(matrix->data(), matrix->data() + 16, [&stream](double value) { stream << value; });
        before = pose;
    }
}

void savePoses(QDataStream& stream, const CollisionGroupsMap& all)
{
    stream << qint32(all.size());
    for (const auto& [model, groups] : all) {
        // Covers the count and the steps written by the other savePoses(), since Load expects one
        // kind for each step counted.
        const std::shared_lock lock(groups->getLock());
        stream << model->getName() << qint32(groups->getCollisionTimes());
        savePoses(stream, *groups);
    }
}

void saveOutdatedSteps(QDataStream& stream, const Handler& handler)
{
    QList<quint32> steps;
    for (unsigned long t = 0, count = handler.getNumberOfTimeSteps(); t < count; ++t)
        if (handler.isOutdated(t))
            steps << t;
    // The distance goes first, as loadOutdatedSteps() reads it before the list.
    stream << getModelCollisionDistance() << steps;
}

void saveNextNumbers(QDataStream& stream, const CollisionGroupsMap& all)
{
    stream << qint32(all.size());
    for (const auto& [model, groups] : all)
        stream << model->getName() << qint64(groups->getGroupNameCounter());
}

void saveGeneralCollision(QDataStream& stream, const DisplayValues& values, const EntryNames& names)
{
    stream << entries::GeneralVersion << values.alpha << qint32(values.gradientSteps)
           << qint16(values.showDistanceField) << values.collisionDistance << values.gradient << qint32(names.size());
    // Load depends on these pairs, because the entry names contain a hash with the time of saving
    // and can't be worked out from the model's name.
    for (const auto& [model, entry] : names)
        stream << model << entry;
}

} // namespace

Save::Save(zeb::io::ZTarFile* archive, const Handler& handler)
    : ArchiveCommand("Save the collision data into the project", "collisionsave", archive)
    , m_Handler(handler)
{
    m_MustFinish = true;
}

void Save::addEntry(const QString& name, const std::function<void(QDataStream&)>& write)
{
    // A new file for each entry. The stream is bound to it before it is open, so nothing may be
    // written until open() has succeeded.
    zeb::io::TemporaryFile file;
    QDataStream stream(&file);
    stream.setVersion(entries::StreamVersion);
    if (file.open())
        write(stream);
    else
        warn("Couldn't open tempoary file");
    // The order counts: the flush must come before addFile(), or bytes still in the buffer could
    // be lacking in the archive. A file that did not open ends here as well, after its warning.
    if (!file.isOpen() || stream.status() != QDataStream::Ok || !file.flush() || !mp_Archive->addFile(&file, name))
        throw zeb::Exception(QObject::tr("The collision data could not be written"));
}

void Save::execute()
{
    // Kept until execute() returns, because the entries written one by one have to agree on the
    // steps.
    const auto held = m_Handler.holdSteps();
    // One copy of the map serves all entries, so each of them lists the same models.
    const CollisionGroupsMap all = m_Handler.getCollisionGroups();
    // Taken once, so all entry names of a run carry the same time.
    const QString now = QDateTime::currentDateTime().toString(Qt::TextDate);
    EntryNames names;
    for (const auto& entry : all) {
        const QString model = entry.first->getName();
        updateText(QObject::tr("Saving collision information for %1").arg(model));
        // Hashes the model's name with the time, which gives a name of fixed length whatever
        // characters the model's name has. The pair is kept for the general entry, which therefore
        // has to be written after this loop.
        names.emplace_back(model, zeb::util::MD5::calc(model + now) + entries::ModelSuffix);
        addEntry(entries::Folder + names.back().second, [&](QDataStream& stream) {
            writeModelEntry(stream, *entry.second, SceneTracker::areContactsVisible(*entry.first));
        });
    }
    updateText(QObject::tr("Saving collision comments"));
    addEntry(entries::Comments, [&](QDataStream& stream) { saveComments(stream, m_Handler.getComments()); });
    updateText(QObject::tr("Saving overlay colors"));
    addEntry(entries::OverlayColors, [&](QDataStream& stream) { saveOverlayColors(stream, all); });
    updateText(QObject::tr("Saving general collision settings"));
    addEntry(entries::General,
             [&](QDataStream& stream) { saveGeneralCollision(stream, m_Handler.getDisplayValues(), names); });
    // Stores the step that findStepToShow() gives for the current one, not the current one as it
    // is.
    const unsigned long step = m_Handler.findStepToShow(m_Handler.getCurrentCollisionTimeT());
    addEntry(entries::CurrentStep, [step](QDataStream& stream) { stream << qint32(step); });
    addEntry(entries::Poses, [&](QDataStream& stream) { savePoses(stream, all); });
    addEntry(entries::OutdatedSteps, [this](QDataStream& stream) { saveOutdatedSteps(stream, m_Handler); });
    addEntry(entries::NextNumbers, [&](QDataStream& stream) { saveNextNumbers(stream, all); });
}

} // namespace zeb::commands::collision
