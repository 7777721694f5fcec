/*
 * Fills a combo box with all models, the units and the single models, and translates the choice
 * back into groups. Entries hold serial numbers instead of pointers, so the models are looked up
 * in the handler each time they are asked for. m_Entries runs parallel to the items of the box:
 * entry 2 belongs to item 2.
 */
#include "module_collision/gui/modelchooser.h"

#include "kernel/log/logger.h"
#include "module_collision/handler.h"

using namespace zeb::collision;

namespace zeb::gui::collision {

namespace {

GroupBindingMap getUnits()
{
    // The handler fills both maps, but only the one by unit is needed.
    GroupBindingMap byModel, byUnit;
    Handler::getInstance()->getGroupBindingMaps(byModel, byUnit);
    return byUnit;
}

ModelGroups findModelsOfUnit(std::uint64_t serialNumber)
{
    ModelGroups found;
    for (const auto& [unit, members] : getUnits()) {
        if (unit->getSerialNumber() != serialNumber)
            continue;
        for (const ElementHandle& member : *members) {
            if (const CollisionGroupsPtr groups = Handler::getInstance()->findCollisionGroups(member.get()))
                found.push_back(groups);
            else
                zeb::log::Logger::log(1000, "could not find scenelemenent:%s in group map!?",
                                      qPrintable(member->getName()));
        }
    }
    return found;
}

} // namespace

void ModelChooser::fill()
{
    std::vector<Entry> entries{{Entry::All, 0, tr("All")}};
    // A unit with a single member would offer the same as the entry of that model.
    for (const auto& [unit, members] : getUnits())
        if (members->size() >= 2)
            entries.push_back({Entry::Unit, unit->getSerialNumber(), unit->getName()});
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        entries.push_back({Entry::Model, model->getSerialNumber(), model->getName()});
    // Leaves the box alone, so that an open list is not rebuilt under the user.
    if (entries == m_Entries)
        return;

    // A copy, taken while m_Entries and the current index still belong together.
    const Entry chosen = getChosen();
    const QSignalBlocker blocker(this);
    m_Entries = std::move(entries);
    clear();
    for (const Entry& entry : m_Entries) {
        addItem(entry.text);
        // The text is not compared, so a renamed model stays chosen. Without a match, the first
        // item, "All", remains current.
        if (entry.kind == chosen.kind && entry.element == chosen.element)
            setCurrentIndex(count() - 1);
    }
}

ModelGroups ModelChooser::getChosenModels() const
{
    const Entry chosen = getChosen();
    if (chosen.kind == Entry::Unit)
        return findModelsOfUnit(chosen.element);
    ModelGroups found;
    for (const auto& [model, groups] : Handler::getInstance()->getCollisionGroups())
        if (chosen.kind == Entry::All || model->getSerialNumber() == chosen.element)
            found.push_back(groups);
    return found;
}

QString ModelChooser::getChosenName() const
{
    const Entry chosen = getChosen();
    return chosen.kind == Entry::All ? QString() : chosen.text;
}

ModelChooser::Entry ModelChooser::getChosen() const
{
    // Before the first fill() the index is -1, and the default entry stands for all models.
    return currentIndex() < 0 ? Entry() : m_Entries[currentIndex()];
}

} // namespace zeb::gui::collision
