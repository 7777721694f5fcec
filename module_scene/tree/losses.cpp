/*
 * Keeps one process-wide table of callbacks, sorted by position. Each LossTeller enters its
 * callback when made and takes it out when destroyed; findLosses() asks them in order and gathers
 * their texts. The other functions help to word such texts.
 */
#include "module_scene/tree/losses.h"

#include "kernel/util/guarded.h"

#include <QObject>

#include <map>

namespace zeb::scene {

namespace {

struct Entry
{
    const LossTeller* teller;
    LossTeller::Function tell;
};
using Entries = std::multimap<int, Entry>;

zeb::util::Guarded<Entries>& getEntries()
{
    // Created on first use, so a teller that is itself a static object can register whatever the
    // order of initialisation.
    static zeb::util::Guarded<Entries> entries;
    return entries;
}

} // namespace

LossTeller::LossTeller(int position, Function tell)
{
    getEntries().with([&](Entries& entries) { entries.emplace(position, Entry{this, std::move(tell)}); });
}

LossTeller::~LossTeller()
{
    getEntries().with([this](Entries& entries) {
        for (auto entry = entries.begin(); entry != entries.end();)
            entry = entry->second.teller == this ? entries.erase(entry) : std::next(entry);
    });
}

QStringList findLosses(const SceneChange& change)
{
    QStringList losses;
    for (const auto& [position, entry] : getEntries().get())
        losses << entry.tell(change);
    losses.removeAll(QString());
    // Several modules have savepoints dropped, each for types of its own.
    losses.removeDuplicates();
    return losses;
}

QString describeCount(std::size_t count, const QString& one, const QString& many)
{
    if (count == 0)
        return {};
    return count == 1 ? one : many.arg(count);
}

QString joinTexts(const QStringList& texts)
{
    if (texts.size() < 2)
        return texts.value(0);
    // Both places are filled by one arg() call, so a "%2" inside a text stays as it is.
    return QObject::tr("%1 and %2").arg(QStringList(texts.mid(0, texts.size() - 1)).join(", "), texts.last());
}

} // namespace zeb::scene
