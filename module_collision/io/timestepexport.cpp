/*
 * Writes the collision groups of one time step, or of all steps, to a table file with one row per
 * group. Handler::exportTimesteps turns the requested step into a range and lets
 * findGroupsToExport choose the models. GroupTable then writes the models one after another, each
 * with its steps in rising order. Its rows are written without a check, so a failure shows only in
 * the result of closing the table.
 */
#include "kernel/io/csvwriter.h"
#include "kernel/log/warn.h"
#include "module_collision/gui/collisiongui.h"
#include "module_collision/handler.h"
#include "module_collision/io/areaformat.h"
#include "module_scene/tree/scene.h"

using zeb::gui::collision::CollisionGui;
using zeb::log::warn;
using zeb::scene::_GlobalScene;

namespace zeb::collision {

namespace {

/// A file with a header and one row for each group.
class GroupTable
{
public:
    GroupTable(const QString& fileName, bool rfcCompliant, std::list<CollisionGui::AdditionalTableColumn> columns)
        : m_Writer(6, fileName)
        , m_Columns(std::move(columns))
        , m_AreaFormat(!rfcCompliant)
    {
        // The mode is chosen before the first line goes out, so the header is written in the same
        // mode as the rows.
        m_Writer.enableNonRFCCompliandExcelMode(!rfcCompliant);
        QStringList header{"Timestep", "Model", "Name", "Triangles", "Area", "Comment"};
        for (const auto& column : m_Columns)
            header << column.title;
        m_Writer.writeLine(header);
    }

    /// Writes the steps from first to last, as far as there are such.
    void writeSteps(CollisionGroups& groups, unsigned long first, unsigned long last)
    {
        const std::shared_lock lock(groups.getLock());
        // The second condition ends the loop when the range is open or too long. With 3 steps, a
        // range from 0 to NoTimeStep gives 0, 1 and 2, and a range from 5 to 5 gives no row.
        for (unsigned long t = first; t <= last && t < groups.getCollisionTimes(); ++t)
            for (CollisionGroup* group : *groups.getCollisionGroupTimeT(t))
                writeRow(groups, t, group);
    }

    bool close() { return m_Writer.close(); }

private:
    void writeRow(CollisionGroups& groups, unsigned long t, CollisionGroup* group)
    {
        // The cells must stay in the order of the header's titles; the additional columns follow
        // in the order of m_Columns in both places.
        QStringList row{QString::number(t),
                        groups.getSceneElement()->getName(),
                        group->getName(),
                        QString::number(group->getNumberOfFaces()),
                        m_AreaFormat.toText(group->getArea()),
                        group->getCollisionComment()};
        // These functions run while writeSteps holds the shared lock of the groups.
        for (const auto& column : m_Columns)
            row << m_AreaFormat.withDelimiter(column.function(groups.getSceneElement(), &groups, group));
        m_Writer.writeLine(row);
    }

    zeb::io::CSVWriter m_Writer;
    const std::list<CollisionGui::AdditionalTableColumn> m_Columns;
    const AreaFormat m_AreaFormat;
};

/// The groups of the unit that the named element moves, or else its own; of all models when there is no name.
CollisionGroupsMap findGroupsToExport(const Handler& handler, const QString& name)
{
    if (name.isEmpty())
        return handler.getCollisionGroups();
    const ElementHandle element = _GlobalScene()->getSceneElement(name);
    if (!element) {
        warn(QString("Element '%1' does not exists.").arg(name));
        return {};
    }
    GroupBindingMap byModel, byUnit;
    handler.getGroupBindingMaps(byModel, byUnit);
    // An element that is a key here stands for all models of its unit; any other element stands
    // for itself alone.
    const auto unit = byUnit.find(element);

    CollisionGroupsMap found;
    // A model without groups is left out. This is logged only for the members of a unit; a single
    // element without groups just gives an empty map, and so a table with a header alone.
    for (const ElementHandle& model : unit == byUnit.end() ? ElementSet{element} : *unit->second) {
        if (const CollisionGroupsPtr groups = handler.findCollisionGroups(model.get()))
            found.emplace(model.get(), groups);
        else if (unit != byUnit.end())
            zeb::log::Logger::log(1000, "Could not find scenelemenent: %s in group map!?",
                                  qPrintable(model->getName()));
    }
    return found;
}

} // namespace

bool Handler::exportTimesteps(int step, bool rfcCompliant, const QString& fileName, const QString& modelName)
{
    waitForDetections();
    const unsigned long single = step == CurrentTimeStep ? getCurrentCollisionTimeT() : step;
    // Both ends are included, so step 4 becomes the range from 4 to 4.
    const auto [first, last] = step == AllTimeSteps ? std::pair(0ul, NoTimeStep) : std::pair(single, single);

    GroupTable table(fileName, rfcCompliant, getCollisionGui()->getAdditionalTableColumns());
    const CollisionGroupsMap exported = findGroupsToExport(*this, modelName);
    {
        // Held until the last model is written, and let go before the file is closed.
        const auto held = holdSteps();
        for (const auto& [model, groups] : exported)
            table.writeSteps(*groups, first, last);
    }
    if (table.close())
        return true;
    warn(QObject::tr("The file %1 could not be written").arg(fileName));
    return false;
}

} // namespace zeb::collision
