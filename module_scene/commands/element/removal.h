#pragma once

#include "module_scene/elements/selectedpoint.h"
#include "module_scene/tree/sceneelement.h"

#include <QSet>
#include <QStringList>

namespace zeb::commands::scene {

/// Takes elements out of the scene with all that stands below them or lies on them: selected points, and the lines
/// through them. Only a clipping plane and a light go alone; they give their children back to their parent.
///
/// It looks at the scene when it is made. Held no longer than for one question or one removal.
class Removal
{
public:
    explicit Removal(const zeb::scene::SceneElement::List& chosen);

    /// The user's elements that go along, by name, and what other modules then drop. With no lock held.
    QStringList findLosses() const;
    void run() const;

private:
    using ElementSet = QSet<const zeb::scene::SceneElement*>;

    bool isLeaving(const zeb::scene::SceneElement& element) const { return m_Leaving.contains(&element); }
    /// Whether the element goes that the point lies on.
    bool isLeaving(const zeb::scene::SelectedPoint& point) const;
    QStringList findNamesBelow() const;
    void remove(zeb::scene::SceneElement& element) const;

    const zeb::scene::SceneElement::List m_Chosen;
    /// The chosen ones and all below them, which the handles keep alive.
    zeb::scene::SceneElement::List m_Nodes;
    ElementSet m_Leaving;
    zeb::scene::SceneElement::List m_Lines;
};

} // namespace zeb::commands::scene
