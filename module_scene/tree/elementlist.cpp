/*
 * Holds elements in order, with one index by address and one by name, so removal and reordering
 * need no walk. Each entry keeps the element's list position and the name it was indexed under, so
 * a renamed element is still found there until followName() moves it. List and indexes must change
 * together.
 */
#include "module_scene/tree/elementlist.h"

namespace zeb::scene {

ElementList::Handle ElementList::find(const QString& name) const
{
    if (m_ByName.count(name) < 2)
        return m_ByName.value(name);
    // Only project files and setName() bring namesakes.
    return *std::find_if(m_Elements.begin(), m_Elements.end(),
                         [&](const Handle& element) { return m_Entries.at(element.get()).name == name; });
}

QString ElementList::findFreeName(const QString& name)
{
    if (!m_ByName.contains(name))
        return name;
    // With "Model", "Model_1" and "Model_2" listed, the count runs from 0 to 2 and "Model_3" is
    // returned. The count is kept, so the next search starts there.
    for (unsigned& taken = m_TakenNumbers[name];; ++taken)
        if (const QString numbered = name + '_' + QString::number(taken + 1); !m_ByName.contains(numbered))
            return numbered;
}

void ElementList::append(SceneElement* element)
{
    const QString name = element->getName();
    m_Entries[element] = {m_Elements.insert(m_Elements.end(), element), name};
    m_ByName.insert(name, element);
}

void ElementList::remove(const SceneElement* element)
{
    const auto entry = m_Entries.find(element);
    if (entry == m_Entries.end())
        return;
    // Must come before the erasures, as it reads the element through its place in the list.
    releaseName(entry->second);
    m_Elements.erase(entry->second.place);
    m_Entries.erase(entry);
}

void ElementList::moveToEnd(const SceneElement* element)
{
    // Splicing keeps the iterator valid, so the entry needs no update.
    if (const auto entry = m_Entries.find(element); entry != m_Entries.end())
        m_Elements.splice(m_Elements.end(), m_Elements, entry->second.place);
}

void ElementList::followName(const SceneElement* element)
{
    const auto found = m_Entries.find(element);
    const QString name = element->getName();
    if (found == m_Entries.end() || found->second.name == name)
        return;
    Entry& entry = found->second;
    releaseName(entry);
    entry.name = name;
    m_ByName.insert(name, entry.place->get());
}

void ElementList::releaseName(const Entry& entry)
{
    // The last of many namesakes, such as the handles of elements, are found at once.
    if (const auto found = m_ByName.find(entry.name, entry.place->get()); found != m_ByName.end())
        m_ByName.erase(found);
    // Freeing "Model_2" makes the search for "Model" start from 1 again, else the gap would be
    // passed over.
    m_TakenNumbers.remove(entry.name.left(entry.name.lastIndexOf('_')));
}

} // namespace zeb::scene
