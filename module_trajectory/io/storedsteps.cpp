/*
 * Reads the time steps and deltas of a stored result from XML. Each loop runs from a block's start
 * tag to its end tag by way of readNextStartWithin, so that a nested reader leaves the stream
 * where the outer loop can go on. Time steps are collected in the order of the file first, and
 * moved to the index that each one names once the lengths of the lists are settled. Points and
 * triangles share the code and differ in the names that entries::Block gives.
 */
#include "module_trajectory/io/storedsteps.h"

#include "module_scene/io/place.h"
#include "module_trajectory/io/entrynames.h"

#include <QXmlStreamReader>

using zeb::math::Vector4;

namespace zeb::trajectory {

namespace {

using entries::Block;

/// A coordinate that is missing is 0.
template <class Step>
Step readCoordinates(const QXmlStreamAttributes& attributes)
{
    Step step;
    for (unsigned i = 0; i < std::size(Block<Step>::Coordinates); ++i) {
        step[entries::indexOfCoordinate(i)] =
            zeb::scene::xml::toNumber(attributes.value(QLatin1String(Block<Step>::Coordinates[i])));
        // Fills the fourth value of the column that coordinate i belongs to: i = 4 is kept at
        // index 5, and its column ends at index 7.
        step[i / 3 * 4 + 3] = 1;
    }
    return step;
}

/// Goes to the next start tag; false at the end tag of that name, or of the document.
bool readNextStartWithin(QXmlStreamReader& reader, const char* tag)
{
    // atEnd is also true after an error, so a damaged or truncated block ends the loop.
    while (!reader.atEnd()) {
        if (reader.readNext() == QXmlStreamReader::StartElement)
            return true;
        if (reader.isEndElement() && reader.name() == QLatin1String(tag))
            break;
    }
    return false;
}

// The defaults stand for whatever a "timestep" leaves out.
template <class Step>
struct TimeStep
{
    int t = 0;
    Step step = readCoordinates<Step>({});
    Poses matrices;
    bool isProperMotion = false;
};

/// The document is damaged when a model could not stand where a step puts it.
Poses readPoses(QXmlStreamReader& reader, ElementFinder& elements)
{
    Poses poses = XMLTools::readElementPoses(&reader, elements);
    // The raised error makes atEnd true, which stops the enclosing loops as well, and the caller
    // can see it with hasError.
    if (!std::all_of(poses.begin(), poses.end(), [](const auto& placed) { return zeb::scene::isPlace(placed.second); }))
        reader.raiseError(QObject::tr("A matrix has no inverse"));
    return poses;
}

template <class Step>
TimeStep<Step> readTimeStep(QXmlStreamReader& reader, ElementFinder& elements)
{
    TimeStep<Step> read;
    // A missing or unreadable index is read as 0.
    read.t = reader.attributes().value("t").toInt();
    while (readNextStartWithin(reader, "timestep")) {
        if (reader.name() == QLatin1String(Block<Step>::StepTag))
            read.step = readCoordinates<Step>(reader.attributes());
        else if (reader.name() == QLatin1String("elementmatrices"))
            read.matrices = readPoses(reader, elements);
        else if (reader.name() == QLatin1String("propermotioninfo"))
            read.isProperMotion = reader.attributes().value("haspm") == QLatin1String("1");
    }
    return read;
}

} // namespace

template <class Step>
void StoredSteps<Step>::readTimeSteps(QXmlStreamReader& reader, ElementFinder& elements)
{
    // Taken before reading on, because the reader's attributes change with the next start tag.
    const QXmlStreamAttributes counts = reader.attributes();
    std::deque<TimeStep<Step>> found;
    while (readNextStartWithin(reader, "timesteps"))
        if (reader.name() == QLatin1String("timestep"))
            found.push_back(readTimeStep<Step>(reader, elements));

    const auto count = [&](const char* name) {
        // With three steps in the file, a count of 1000 gives 3, and a negative or unreadable one
        // gives 0. Steps and matrices have counts of their own, so the two lists can differ in
        // length.
        return std::clamp<qint64>(counts.value(name).toLongLong(), 0, found.size());
    };
    steps.assign(count(Block<Step>::Count), TimeStep<Step>().step);
    matrices.assign(count("elementmatrices"), {});
    isProperMotion.assign(steps.size(), false);
    for (TimeStep<Step>& read : found) {
        // A negative index turns into a huge unsigned one and is dropped by both comparisons, like
        // one past the end. Indices that do not occur keep the defaults, and of two steps with the
        // same index the later one stays.
        const std::size_t t = read.t;
        if (t < steps.size()) {
            steps[t] = read.step;
            isProperMotion[t] = read.isProperMotion;
        }
        if (t < matrices.size())
            matrices[t] = std::move(read.matrices);
    }
}

template <class Step>
void StoredSteps<Step>::readDeltas(QXmlStreamReader& reader, ElementFinder& elements)
{
    while (readNextStartWithin(reader, "deltas")) {
        if (reader.name() != QLatin1String("delta"))
            continue;
        const QXmlStreamAttributes attributes = reader.attributes();
        // An element that is not found is passed over; the finder has warned of it.
        if (const ElementHandle element = elements.find(attributes.value("elementname").toString()))
            deltas.emplace(element, readCoordinates<Vector4>(attributes));
    }
}

// The header declares these two extern, so other files link to the members compiled here.
template struct StoredSteps<Vector4>;
template struct StoredSteps<ResultTriangle>;

} // namespace zeb::trajectory
