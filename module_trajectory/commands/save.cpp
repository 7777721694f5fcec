/*
 * Writes the mode and both trajectory results as one XML entry into the project archive.
 * writeInfos takes a snapshot of each result and writes it as a block of settings, steps and
 * deltas, leaving out the block of an empty one. The order is part of the format, because Load
 * applies a setting to the block whose tag it met last, or to the simple one before any. The XML
 * is finished in memory before the archive gets it.
 */
#include "module_trajectory/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "module_scene/io/xmlvalues.h"
#include "module_scene/tree/scene.h"
#include "module_trajectory/drawnresult.h"
#include "module_trajectory/io/entrynames.h"
#include "module_trajectory/io/xmltools.h"
#include "module_trajectory/results/displacements.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QBuffer>
#include <QXmlStreamWriter>

using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

namespace {

using entries::Block;

// Attributes belong to the tag that was opened last, so this has to follow the start of the
// element at once, before any text or child.
template <class Step>
void writeCoordinates(QXmlStreamWriter& writer, const Step& step)
{
    for (unsigned i = 0; i < std::size(Block<Step>::Coordinates); ++i)
        writer.writeAttribute(Block<Step>::Coordinates[i],
                              zeb::scene::xml::fromNumber(step[entries::indexOfCoordinate(i)]));
}

template <class Step>
void writeTimeSteps(QXmlStreamWriter& writer, const ResultSnapshot<Step>& result)
{
    writer.writeStartElement("timesteps");
    writer.writeAttribute(Block<Step>::Count, QString::number(result.steps.size()));
    writer.writeAttribute("elementmatrices", QString::number(result.matrices.size()));
    // The steps set the length, and the two other lists may be shorter: with 5 points and no
    // matrices, steps 0 to 4 are written without poses, and Load sets the simple result by its
    // points alone.
    for (std::size_t t = 0; t < result.steps.size(); ++t) {
        writer.writeStartElement("timestep");
        writer.writeAttribute("t", QString::number(t));
        writer.writeEmptyElement(Block<Step>::StepTag);
        writeCoordinates(writer, result.steps[t]);
        if (t < result.isProperMotion.size()) {
            writer.writeEmptyElement("propermotioninfo");
            writer.writeAttribute("haspm", result.isProperMotion[t] ? "1" : "0");
        }
        if (t < result.matrices.size())
            XMLTools::writeElementPoses(&writer, &result.matrices[t]);
        writer.writeEndElement();
    }
    writer.writeEndElement();
}

void writeDeltas(QXmlStreamWriter& writer, const DeltaMap& deltas)
{
    writer.writeStartElement("deltas");
    writer.writeAttribute("count", QString::number(deltas.size()));
    // Ordered by name, so the rows do not depend on the order of the map.
    for (const auto& [name, delta] : sortByName(deltas)) {
        writer.writeEmptyElement("delta");
        writer.writeAttribute("elementname", name);
        writeCoordinates(writer, delta);
    }
    writer.writeEndElement();
}

template <class Step>
void writeLambda(QXmlStreamWriter& writer, const ResultSnapshot<Step>& result)
{
    // Qt's default of six significant digits applies: 0.1234567 is stored as 0.123457.
    writer.writeTextElement("lambda", QString::number(result.lambda));
}

void writeMover(QXmlStreamWriter& writer, const ElementHandle& mover)
{
    // Load finds the element by its name, and would look in vain for one that has left the scene.
    if (mover && zeb::scene::_GlobalScene()->isExisting(mover.get()))
        writer.writeTextElement("activeelement", mover->getName());
}

template <class Step>
void writeBlock(QXmlStreamWriter& writer, const ResultSnapshot<Step>& result)
{
    if (result.isEmpty())
        return;
    writer.writeStartElement(Block<Step>::Tag);
    writeLambda(writer, result);
    // Without a drawing there is no tag, and Load leaves the visibility alone.
    if (const ElementHandle drawing = DrawnResult<Step>::find())
        writer.writeTextElement("visible", drawing->isVisible() ? "1" : "0");
    writeMover(writer, result.getMover());
    writeTimeSteps(writer, result);
    writeDeltas(writer, result.deltas);
    writer.writeEndElement();
}

/// The members that stand displaced, unless a reader sees them in the steps.
DeltaMap findUntoldDisplaced(TrajectoryHandler& handler)
{
    const DeltaMap displaced = findDisplaced();
    const auto results = handler.getResults();
    // Compared by number alone: with three members displaced in the scene, a result whose steps
    // show three counts as telling them, and nothing extra is written.
    const bool areTold =
        displaced.empty() || std::any_of(results.begin(), results.end(), [&](const TrajectoryResult* result) {
            return findDisplaced(result->getMatrixMapList()).size() == displaced.size();
        });
    return areTold ? DeltaMap() : displaced;
}

/// The mode and both results. False when that failed.
bool writeInfos(QIODevice& device, TrajectoryHandler& handler)
{
    QXmlStreamWriter writer(&device);
    writer.setAutoFormatting(true);
    writer.writeStartDocument();
    writer.writeDTD("<!DOCTYPE zebtrajectory>");
    writer.writeStartElement("trajectoryinfos");
    writer.writeAttribute("version", "0.6");
    writer.writeTextElement("mode", QString::number(handler.getSelectedMode()));
    const auto simple = handler.getTrajectoryInfo()->getSnapshot();
    if (simple.isEmpty()) {
        // Points that are imported later need them. Readers take what stands before the blocks as theirs.
        writeLambda(writer, simple);
        writeMover(writer, simple.element);
    }
    writeBlock(writer, simple);
    // Chosen for the next run since. Readers take the last one that they find, also behind the block.
    if (simple.getMover() != simple.element)
        writeMover(writer, simple.element);
    writeBlock(writer, handler.getAdvancedTrajectoryInfo()->getSnapshot());
    // Behind the end tags Load does not store these with a result but passes them to
    // noteDisplacements().
    if (const DeltaMap displaced = findUntoldDisplaced(handler); !displaced.empty())
        writeDeltas(writer, displaced);
    writer.writeEndDocument();
    return !writer.hasError();
}

} // namespace

Save::Save(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Save the trajectory data into the project", "trajectorysave", archive)
{
    m_MustFinish = true;
}

void Save::execute()
{
    updateText(QObject::tr("Saving trajectory infos"));
    updateProcessed(-1);
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    // The error check comes first, so an entry that could not be written whole is not added to the
    // archive.
    if (!writeInfos(buffer, *TrajectoryHandler::getInstance()) || !mp_Archive->addFile(&buffer, entries::Infos))
        throw zeb::Exception(QObject::tr("The trajectory data could not be written"));
}

} // namespace zeb::commands::trajectory
