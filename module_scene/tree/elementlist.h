#pragma once

#include "module_scene/tree/sceneelement.h"

#include <QHash>

#include <unordered_map>

namespace zeb::scene {

/// The elements of a scene in their order, found by address or name without a walk. It has no lock.
class ElementList
{
public:
    using Handle = zeb::util::ZPointer<SceneElement>;

    const SceneElement::List& all() const { return m_Elements; }
    bool contains(const SceneElement* element) const { return m_Entries.count(element) > 0; }
    /// The first of that name, or null.
    Handle find(const QString& name) const;
    /// The name itself when it is free, else the name with the lowest free number, as in "Model_2".
    QString findFreeName(const QString& name);

    void append(SceneElement* element);
    // These three pass over elements that are not listed.
    void remove(const SceneElement* element);
    void moveToEnd(const SceneElement* element);
    /// To be called when the element may have got another name.
    void followName(const SceneElement* element);

private:
    struct Entry
    {
        SceneElement::List::iterator place;
        QString name;
    };

    void releaseName(const Entry& entry);

    SceneElement::List m_Elements;
    std::unordered_map<const SceneElement*, Entry> m_Entries;
    QMultiHash<QString, SceneElement*> m_ByName;
    /// By name: up to this number none is free.
    QHash<QString, unsigned> m_TakenNumbers;
};

} // namespace zeb::scene
