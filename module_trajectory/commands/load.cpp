/*
 * Takes the trajectory results out of a project archive and puts them into the handler's simple
 * and advanced results. The XML entry comes first: readInfos hands its stream reader on to the
 * method for the version found, and a lambda or moving element goes to the result that m_Block
 * names at that moment. The two binary entries of older archives follow, because the triangles
 * need the moving element that the XML has told. Most problems lower m_IsComplete instead of
 * stopping the work, and execute throws at its end if it was lowered.
 */
#include "module_trajectory/commands/load.h"

#include "kernel/exception.h"
#include "kernel/io/boundedreader.h"
#include "kernel/io/ztarfile.h"
#include "kernel/log/warn.h"
#include "kernel/main/event/eventmanager.h"
#include "module_scene/io/place.h"
#include "module_trajectory/drawnresult.h"
#include "module_trajectory/io/entrynames.h"
#include "module_trajectory/results/displacements.h"

#include <QScopeGuard>

using namespace zeb::trajectory;
using zeb::io::BoundedReader;
using zeb::log::logError;
using zeb::log::warn;
using zeb::math::Matrix4;
using zeb::math::Vector4;

namespace zeb::commands::trajectory {

namespace {

// The result stays mute for as long as the caller holds the returned guard. A discarded guard
// would be destroyed at once and turn the events on again before anything was read.
[[nodiscard]] auto muteEventsOf(const TrajectoryResult* result)
{
    zeb::main::EventManager::ignoreAllEventsFrom(result, true);
    return qScopeGuard([result] { zeb::main::EventManager::ignoreAllEventsFrom(result, false); });
}

/// Numbers that are not finite become 0.
void readNumbers(BoundedReader& reader, double* numbers, unsigned count)
{
    for (unsigned i = 0; i < count; ++i) {
        const double number = reader.read<double>();
        numbers[i] = std::isfinite(number) ? number : 0;
    }
}

} // namespace

// Members are initialised in the order of their declaration, and m_Elements is built from m_Root
// and m_NewNames, so both have to stay declared before it.
Load::Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root, const zeb::history::NewNames& names)
    : ArchiveCommand("Load the trajectory data into the project", "trajectoryload", archive)
    , m_Root(root)
    , m_NewNames(names)
{
}

void Load::execute()
{
    if (!m_Root)
        return;
    if (const std::unique_ptr<QIODevice> infos{mp_Archive->getFile(entries::Infos)}) {
        updateText(QObject::tr("Loading trajectory infos"));
        updateProcessed(10);
        readInfos(*infos);
        readOldEntry(entries::Points, &Load::readOldPoints);
        readOldEntry(entries::Advanced, &Load::readOldTriangles);
    } else {
        // The old entries need what it tells, and are passed over.
        m_IsComplete = !mp_Archive->fileExists(entries::Points) && !mp_Archive->fileExists(entries::Advanced);
    }
    if (!m_IsComplete)
        throw zeb::Exception(QObject::tr("Only a part of the trajectory data was loaded"));
}

void Load::readInfos(QIODevice& entry)
{
    const auto simpleMuted = muteEventsOf(m_Handler.getTrajectoryInfo());
    const auto advancedMuted = muteEventsOf(m_Handler.getAdvancedTrajectoryInfo());
    m_Reader.setDevice(&entry);
    // atEnd() is also true after an error, so damage ends this loop and those of the version
    // readers, and the one check behind it covers them all. A version reader runs to the end of
    // the entry, so the settings below are met here only when none took over.
    while (!m_Reader.atEnd()) {
        m_Reader.readNext();
        if (isAtStart("trajectoryinfos"))
            readVersion(m_Reader.attributes().value("version").toString());
        else if (isAtStart("lambda") || isAtStart("activeelement"))
            readOldSetting();
    }
    if (m_Reader.hasError()) {
        warn(QObject::tr("The entry %1 is damaged in line %2: %3")
                 .arg(entries::Infos, QString::number(m_Reader.lineNumber()), m_Reader.errorString()));
        m_IsComplete = false;
    }
    // Lets go of the device, which belongs to execute and is gone before this object is.
    m_Reader.clear();
}

/// The oldest documents have no version, and are read as they come.
void Load::readVersion(const QString& version)
{
    if (version.isEmpty())
        return;
    if (!QStringList{"0.3", "0.4", "0.5", "0.6"}.contains(version)) {
        warn(QObject::tr("The trajectory data has the version %1, which is not known").arg(version));
        m_IsComplete = false;
        return;
    }
    updateText(QObject::tr("Loading trajectory infos version %1").arg(version));
    zeb::log::Logger::log(3000, "Trajectory version %s found.", qPrintable(version));
    if (version == "0.3")
        readVersion_0_3();
    else
        readVersion_0_456();
}

void Load::readBlockOrMode()
{
    if (isAtStart(entries::Block<Vector4>::Tag))
        m_Block = TrajectoryHandler::SIMPLE;
    else if (isAtStart(entries::Block<ResultTriangle>::Tag))
        m_Block = TrajectoryHandler::ADVANCED;
    else if (isAtStart("mode"))
        m_Handler.switchMode(TrajectoryHandler::MODE(m_Reader.readElementText().toInt()));
}

void Load::setLambda(const QString& text)
{
    // Text that is no number gives 0, and one too large for a float gives infinity, so "1e50" ends
    // up as 0 through the check below.
    const float lambda = text.toFloat();
    m_Handler.getResult(m_Block)->setLambda(std::isfinite(lambda) ? lambda : 0);
}

bool Load::setMovingElement(const QString& name)
{
    // Elements may have been renamed on their way into the project: with "Box" mapped to "Box 1",
    // a stored "Box" is looked up as "Box 1", and a name without a mapping as itself.
    const ElementHandle element = m_Root->findChildWithName(m_NewNames.value(name, name), true);
    if (!element)
        return false;
    if (m_Block == TrajectoryHandler::SIMPLE)
        m_Handler.getTrajectoryInfo()->setSceneElement(element.get());
    else
        m_AdvancedElement = element;
    return true;
}

void Load::readVersion_0_456()
{
    // Each gathers until the end tag of its block, where the exchange hands it to store and leaves
    // an empty one. A block whose end tag is missing is not stored. Deltas behind the last block
    // land in the emptied one that m_Block still names.
    StoredSteps<Vector4> simple;
    StoredSteps<ResultTriangle> advanced;
    while (!m_Reader.atEnd()) {
        m_Reader.readNext();
        readBlockOrMode();
        if (m_Reader.isStartElement())
            m_Block == TrajectoryHandler::SIMPLE ? readPartOfBlock(simple) : readPartOfBlock(advanced);
        else if (m_Reader.isEndElement() && isAt(entries::Block<Vector4>::Tag))
            store(std::exchange(simple, {}));
        else if (m_Reader.isEndElement() && isAt(entries::Block<ResultTriangle>::Tag))
            store(std::exchange(advanced, {}));
    }
    // They stand behind the blocks when the steps that would tell them have been deleted.
    for (const DeltaMap& displaced : {simple.deltas, advanced.deltas})
        if (!displaced.empty())
            noteDisplacements(displaced);
}

// Expects to stand at a start tag. One tag takes one branch, and readElementText() leaves the
// reader at the end tag, so the caller's loop goes on behind the element.
template <class Step>
void Load::readPartOfBlock(StoredSteps<Step>& block)
{
    if (isAt("lambda"))
        setLambda(m_Reader.readElementText());
    else if (isAt("visible"))
        DrawnResult<Step>::setVisible(*m_Root, m_Reader.readElementText().toInt() == 1);
    else if (isAt("timesteps"))
        block.readTimeSteps(m_Reader, m_Elements);
    else if (isAt("deltas"))
        block.readDeltas(m_Reader, m_Elements);
    else if (isAtMovingElement())
        if (const QString name = m_Reader.readElementText(); !setMovingElement(name))
            warn(QString("Element with name '%1' is not part of the currently loading tree.").arg(name));
}

void Load::store(StoredSteps<Vector4> block)
{
    TrajectoryInfo& result = *m_Handler.getTrajectoryInfo();
    if (block.matrices.empty()) {
        // Such as imported ones.
        zeb::log::Logger::log(3000, "There are only points, using old trajectory style.");
        return result.setPoints(std::move(block.steps));
    }
    // Stored even when the numbers differ, but ten points with nine matrices make the load count
    // as incomplete. The &= keeps an earlier false.
    m_IsComplete &= block.steps.size() == block.matrices.size();
    result.setPointsAndMatricies(std::move(block.steps), std::move(block.matrices), block.deltas,
                                 std::move(block.isProperMotion));
}

void Load::store(StoredSteps<ResultTriangle> block)
{
    if (block.matrices.empty()) {
        m_IsComplete &= block.steps.empty();
        return warn("There are invalid advanced trajectory informations.");
    }
    m_Handler.getAdvancedTrajectoryInfo()->setTrianglesAndMatrices(std::move(block.steps), std::move(block.matrices),
                                                                   block.deltas, std::move(block.isProperMotion));
}

void Load::readVersion_0_3()
{
    while (!m_Reader.atEnd()) {
        m_Reader.readNext();
        readBlockOrMode();
        if (isAtStart("lambda") || isAtMovingElement())
            readOldSetting();
    }
}

/// The lambda or the moving element; an empty one is passed over.
void Load::readOldSetting()
{
    // Asked before readNext(), after which the reader no longer stands at the start tag.
    const bool isLambda = isAt("lambda");
    if (m_Reader.readNext() != QXmlStreamReader::Characters)
        return;
    const QString text = m_Reader.text().toString();
    if (isLambda)
        setLambda(text);
    else if (!setMovingElement(text))
        warn(QString("Element with name '%1' not part of tree currently loading.").arg(text));
}

void Load::readOldEntry(const QString& name, void (Load::*read)(BoundedReader&))
{
    const std::unique_ptr<QIODevice> entry(mp_Archive->getFile(name));
    if (!entry)
        return;
    QDataStream stream(entry.get());
    stream.setVersion(QDataStream::Qt_4_6);
    BoundedReader reader(stream);
    (this->*read)(reader);
    if (reader.isOk())
        return;
    warn(QObject::tr("The entry %1 could not be read to its end").arg(name));
    m_IsComplete = false;
}

void Load::readOldPoints(BoundedReader& reader)
{
    updateText(QObject::tr("Loading trajectory points"));
    std::deque<Vector4> points;
    // The count is read once. When the data ends early the complete points are kept, and
    // readOldEntry sees the failed reader and reports it.
    for (const quint32 count = reader.read<quint32>(); points.size() < count;) {
        Vector4 point(0, 0, 0, 1);
        readNumbers(reader, point.data(), 3);
        if (!reader.isOk())
            break;
        // Runs from 10 towards 50: with 25 of 100 points read it gives 10 + 40 * 25 / 100 = 20.
        // The count is at least 1 here, as the loop is not entered for 0.
        updateProcessed(int(10 + 40 * points.size() / count));
        points.push_back(point);
    }
    m_Handler.getTrajectoryInfo()->setPoints(std::move(points));
}

void Load::readOldTriangles(BoundedReader& reader)
{
    updateText(QObject::tr("Loading advanced trajectory positions"));
    std::deque<Matrix4> matrices;
    std::deque<ResultTriangle> triangles;
    for (const quint32 count = reader.read<quint32>(); matrices.size() < count;) {
        Matrix4 matrix;
        ResultTriangle triangle;
        readNumbers(reader, matrix.data(), 16);
        readNumbers(reader, triangle.data(), 12);
        if (!reader.isOk())
            break;
        // One bad matrix gives up the whole entry. The reader itself has not failed then, so
        // m_IsComplete has to be lowered here and not by readOldEntry.
        if (!zeb::scene::isPlace(matrix)) {
            warn(QObject::tr("The entry %1 holds a matrix that has no inverse").arg(entries::Advanced));
            m_IsComplete = false;
            return;
        }
        updateProcessed(int(50 + 50 * matrices.size() / count));
        matrices.push_back(matrix);
        triangles.push_back(triangle);
    }
    // An entry without triangles needs no element. With triangles, a missing one means that the
    // infos named none or that it was not found below the root.
    if (!m_AdvancedElement && triangles.empty())
        return;
    if (!m_AdvancedElement) {
        m_IsComplete = false;
        return logError("Could not set the triangles and matrices of the advanced trajectory (element not set)");
    }
    m_Handler.getAdvancedTrajectoryInfo()->setTrianglesAndMatrices(matrices, std::move(triangles), m_AdvancedElement);
}

} // namespace zeb::commands::trajectory
