// How a job is kept in project files and sent to other machines.

#include "kernel/log/warn.h"
#include "module_collision/io/xmlcollisiontools.h"
#include "module_indentation/gridjob.h"
#include "module_scene/io/place.h"
#include "module_trajectory/io/xmltools.h"

#include <QXmlStreamReader>
#include <QXmlStreamWriter>

using zeb::collision::XMLCollisionTools;
using zeb::log::logError;
using zeb::log::warn;
using zeb::scene::xml::StoredPose;
using zeb::trajectory::XMLTools;

namespace zeb::indentation {

namespace {

// An empty pose leaves out the whole element, so that reading finds no such tag and the pose of
// the job stays unset.
void writePose(QXmlStreamWriter& writer, const char* tag, const std::optional<StoredPose>& pose)
{
    if (!pose)
        return;
    writer.writeStartElement(tag);
    // The origin is read back from the attributes of this element, and a stream writer takes
    // attributes only before the first child, so it has to come before the entries.
    if (pose->origin)
        zeb::scene::xml::writeOrigin(writer, *pose->origin);
    zeb::scene::xml::writeEntries(writer, pose->transform);
    writer.writeEndElement();
}

// Of the position and the direction, only the indices are written. The points themselves are in
// the grid, where placeResults() looks them up again. The tags must match those in readResult(),
// which skips what it does not know.
void writeResult(QXmlStreamWriter& writer, const GridJob::GridResultEntry& result)
{
    writer.writeStartElement("result");
    writer.writeTextElement("info", result.info);
    writer.writeTextElement("area", zeb::scene::xml::fromNumber(result.area));
    writer.writeTextElement("positionIndex", QString::number(result.positionIndex));
    writer.writeTextElement("directionIndex", QString::number(result.directionIndex));
    writer.writeTextElement("selfAngle", zeb::scene::xml::fromNumber(result.selfAngle));
    XMLTools::writeElementMatrices(&writer, &result.elementMatrices);
    XMLCollisionTools::writeCollisionGroups(&writer, result.collisionGroups);
    writer.writeEndElement();
}

/// Null for an index that the list does not have.
const Vector4* find(const Grid::Points& points, std::uint64_t index)
{
    // The pointer leads into the list itself and holds only as long as that stays unchanged. With
    // 4 points, index 3 is the last to be found and 4 gives null. A written "-1" turns into the
    // largest 64 bit number on reading and gives null too.
    return index < points.size() ? &points[index] : nullptr;
}

} // namespace

/// Reads one job to its end, also when it turns out to be unusable, so that others may follow in the same document.
class GridJob::Reader
{
public:
    // Serves one job: the flags and the gathered results are not reset between calls. A limit on
    // the results also makes reading stricter, see readResults().
    Reader(QXmlStreamReader& xml, const zeb::scene::SceneElement* root, std::optional<std::size_t> mostResults,
           const zeb::history::NewNames& names)
        : m_Xml(xml)
        , m_MostResults(mostResults)
        , m_Elements(root, names)
        , m_Models(root, names)
    {
    }

    // The children may come in any order, and save() writes the results before the grid. They are
    // therefore gathered first, and connected with the points of the grid after the last child. A
    // second "grid" would replace the first, while a second "results" adds to the same list.
    JobPointer read()
    {
        const JobPointer job(new GridJob);
        // Copied before the loop, since the attributes of the reader change with the next element.
        const QXmlStreamAttributes attributes = m_Xml.attributes();
        job->m_Name = attributes.value("name").toString();
        job->m_MovingName = attributes.value("sceneelement_moving").toString();
        job->m_StaticName = attributes.value("sceneelement_static").toString();
        // The name is kept beside the element, because save() falls back on it when there is no
        // element.
        job->m_MovingElement = m_Elements.find(job->m_MovingName);
        job->m_StaticElement = m_Elements.find(job->m_StaticName);
        while (m_Xml.readNextStartElement()) {
            if (isAt("results"))
                readResults();
            else if (isAt("grid"))
                job->m_Grid = Grid::load(&m_Xml);
            else if (isAt("statictransform"))
                job->m_StaticPose = readPose();
            else if (isAt("mobileTransform"))
                job->m_MobilePose = readPose();
            else
                m_Xml.skipCurrentElement();
        }
        // A raised error ends the loops of all the readers below, so it is enough to ask for it
        // here. Flags are tested after the loop as well, so that a bad value does not leave the
        // reader in the middle of the job.
        if (m_Xml.hasError() || !m_IsWellFormed) {
            logError("If you read this, there must be an error!");
            return nullptr;
        }
        // The text is translated with its %1 still in place, and the name is filled in afterwards.
        const auto refuse = [&job](const char* reason) {
            logError(QObject::tr(reason).arg(job->getName()));
            return nullptr;
        };
        if (!job->m_Grid)
            return refuse("The grid job %1 has no grid");
        if (!m_IsFinite)
            return refuse("The grid job %1 holds a number that is not finite");
        if (!m_HasPlaces)
            return refuse("The grid job %1 holds a matrix that has no inverse");
        // The results receive pointers into the grid that the job itself holds, so the grid must
        // be in its final place by now.
        job->setResults(placeResults(*job->m_Grid));
        return job;
    }

private:
    bool isAt(const char* tag) const { return m_Xml.name() == QLatin1String(tag); }

    /// 0 for what is no number.
    double readNumber()
    {
        // Child elements are skipped, where the default would raise an error and end the reading
        // of the document. A text such as "inf" does convert, and is caught by the next line,
        // where one bad number is enough to refuse the job.
        const double number = m_Xml.readElementText(QXmlStreamReader::SkipChildElements).toDouble();
        m_IsFinite &= std::isfinite(number);
        return number;
    }

    /// An index that was never set is written as a number that does not fit here, and so reads as 0.
    std::uint64_t readIndex() { return m_Xml.readElementText(QXmlStreamReader::SkipChildElements).toInt(); }

    // The origin is taken from the attributes before the loop moves the reader on to the entries.
    StoredPose readPose()
    {
        StoredPose pose{{}, zeb::scene::xml::readOrigin(m_Xml.attributes())};
        while (m_Xml.readNextStartElement()) {
            if (isAt("entry"))
                m_IsFinite &= zeb::scene::xml::readEntry(m_Xml, pose.transform);
            else
                m_Xml.skipCurrentElement();
        }
        // Judged once after the last entry, as a matrix that is half filled may have no inverse
        // yet.
        m_HasPlaces &= zeb::scene::isPlace(pose);
        return pose;
    }

    // Without a limit, a wrong count is only warned of and the results are kept. With a limit, it
    // makes the job unusable, and a surplus stops the reading at once.
    void readResults()
    {
        const unsigned count = m_Xml.attributes().value("count").toUInt();
        // A count that is missing or no number reads as 0. With count 5 and a limit of 3, at most
        // 3 results are taken; with count 2 and the same limit, 2. Without a limit this is 0, but
        // then the loop does not ask for it.
        const std::size_t most = std::min<std::size_t>(count, m_MostResults.value_or(0));
        while (m_Xml.readNextStartElement()) {
            // Tested before the element is read, so that a long list cannot grow beyond the limit
            // in memory.
            if (m_MostResults && m_Results.size() == most)
                return m_Xml.raiseError(QObject::tr("There are more results than there can be"));
            if (isAt("result")) {
                readResult();
                continue;
            }
            warn("Current position is not a result.");
            // Unlike a wrong count, a foreign element refuses the job even without a limit. It is
            // still skipped, to keep the reader in step with the document.
            m_IsWellFormed = false;
            m_Xml.skipCurrentElement();
        }
        if (count == m_Results.size())
            return;
        warn(QString("There must be %1 results, but read %2 from file!").arg(count).arg(m_Results.size()));
        // With count 3 and 2 results read, the flag keeps its value if there is no limit, and
        // becomes false if there is one.
        m_IsWellFormed &= !m_MostResults;
    }

    // The entry is filled in place, and children that are absent leave its defaults. The reference
    // stays valid because nothing else is added to the list until this result is complete.
    void readResult()
    {
        GridResultEntry& result = m_Results.emplace_back();
        while (m_Xml.readNextStartElement()) {
            if (isAt("info"))
                result.info = m_Xml.readElementText(QXmlStreamReader::SkipChildElements);
            else if (isAt("area"))
                result.area = readNumber();
            else if (isAt("positionIndex"))
                result.positionIndex = readIndex();
            else if (isAt("directionIndex"))
                result.directionIndex = readIndex();
            else if (isAt("selfAngle"))
                result.selfAngle = readNumber();
            else if (isAt("elementmatrices"))
                readMatrices(result);
            else if (isAt("allcollisiongroups"))
                readRegions(result);
            else
                m_Xml.skipCurrentElement();
        }
    }

    void readMatrices(GridResultEntry& result)
    {
        // Elements are looked up with the same finder as the two of the job. A single matrix that
        // is no place refuses the whole job, not just this result.
        result.elementMatrices = XMLTools::readElementMatrices(&m_Xml, m_Elements);
        for (const auto& [element, complete] : result.elementMatrices)
            m_HasPlaces &= zeb::scene::isPlace(complete);
    }

    void readRegions(GridResultEntry& result)
    {
        // When no groups come back, the result stays in the list with the groups it had, and the
        // job is not refused for it.
        if (auto groups = XMLCollisionTools::readCollisionGroups(&m_Xml, m_Models))
            result.collisionGroups = std::move(*groups);
    }

    // Empties the gathered entries by moving them, so it can be called once. An index outside the
    // grid leaves a null pointer in the result and does not refuse the job.
    Results placeResults(const Grid& grid)
    {
        Results results;
        results.reserve(m_Results.size());
        for (GridResultEntry& result : m_Results) {
            result.position = find(grid.getPositions(), result.positionIndex);
            result.direction = find(grid.getRotations(), result.directionIndex);
            results.push_back(std::make_shared<GridResultEntry>(std::move(result)));
        }
        return results;
    }

    QXmlStreamReader& m_Xml;
    const std::optional<std::size_t> m_MostResults;
    zeb::trajectory::ElementFinder m_Elements;
    zeb::collision::ModelFinder m_Models;
    // Waits here until the grid is known.
    std::vector<GridResultEntry> m_Results;
    bool m_IsWellFormed = true;
    bool m_IsFinite = true;
    /// Whether models can stand wherever the job puts them.
    bool m_HasPlaces = true;
};

void GridJob::save(QXmlStreamWriter* writer) const
{
    // One copy serves for both the count and the entries, so that they agree even if the job gets
    // other results meanwhile.
    const Results results = getResults();
    save(writer, results.size(), [&results](const auto& take) { std::for_each(results.begin(), results.end(), take); });
}

// The count is written before the source is asked for anything, so the source must hand over
// exactly that many results. Otherwise reading warns, or refuses the job where a limit is set. The
// job must have a grid.
void GridJob::save(QXmlStreamWriter* writer, std::size_t count, const ResultSource& results) const
{
    writer->writeStartElement("job");
    writer->writeAttribute("name", getName());
    // The present name of the element goes first, as it may differ from the one that was read.
    writer->writeAttribute("sceneelement_moving", m_MovingElement ? m_MovingElement->getName() : m_MovingName);
    writer->writeAttribute("sceneelement_static", m_StaticElement ? m_StaticElement->getName() : m_StaticName);
    writer->writeStartElement("results");
    writer->writeAttribute("count", QString::number(count));
    results([writer](const Result& result) { writeResult(*writer, *result); });
    writer->writeEndElement();
    writePose(*writer, "statictransform", m_StaticPose);
    writePose(*writer, "mobileTransform", m_MobilePose);
    m_Grid->save(writer);
    writer->writeEndElement();
}

// The reader must already stand on the start of the "job" element. If it does not, it is left
// where it is and null is returned.
std::shared_ptr<GridJob> GridJob::load(QXmlStreamReader* reader, const zeb::scene::SceneElement* root,
                                       std::optional<std::size_t> mostResults, const zeb::history::NewNames& names)
{
    if (reader->isStartElement() && reader->name() == QLatin1String("job"))
        return Reader(*reader, root, mostResults, names).read();
    warn("Current position is not a job.");
    return nullptr;
}

} // namespace zeb::indentation
