/*
 * Looks up the colour or name of the collision group behind a diagram entry, holding the step
 * locked only while it copies them out. GroupEntries does the search for both the colour and the
 * text model, which add a warning and a default.
 */
#include "module_diagram/models/groupmodels.h"

#include "kernel/log/warn.h"

using zeb::log::warn;

namespace zeb::diagram::model {

bool GroupEntries::contains(int step, int subStep) const
{
    return std::max(subStep, 0) < LockedStep(m_Source.get(), step).getCount();
}

QString GroupEntries::findModelName() const
{
    const auto groups = m_Source.get();
    return groups ? groups->getSceneElement()->getName() : QString();
}

std::optional<GroupEntries::Entry> GroupEntries::find(int step, int subStep) const
{
    const LockedStep locked(m_Source.get(), step);
    const int index = std::max(subStep, 0);
    if (index >= locked.getCount())
        return std::nullopt;
    // The kept order consists of bare pointers, so it may be used only for the same step at the
    // same revision; any change of the groups makes it sort again.
    if (m_IsSorted && (m_Order.step != step || m_Order.revision != locked.getRevision()))
        m_Order = {step, locked.getRevision(), locked.getSortedGroups()};
    const auto* const group = m_IsSorted ? m_Order.groups[index] : locked.getGroups()[index];
    return Entry{group->getColor(), group->getName()};
}

QBrush GroupColorModel::getColor(int step, int subStep) const
{
    if (const auto entry = find(step, subStep))
        return entry->color;
    warn("Color requested for irregular timestep/substep");
    return Qt::black;
}

QString ZebGroupModelInfoText::getText(int step, int subStep) const
{
    if (const auto entry = find(step, subStep))
        return entry->name;
    warn("Text requested for irregular timestep/substep");
    return {};
}

QString ZebSingleInfoText::getText(int, int) const
{
    const auto element = m_Element.lock();
    return element ? element->getName() : QString();
}

} // namespace zeb::diagram::model
