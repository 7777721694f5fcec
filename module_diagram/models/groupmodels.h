#pragma once

#include "module_diagram/models/groupsource.h"
#include "module_diagram/models/modelcolor.h"
#include "module_diagram/models/modelinfotext.h"

namespace zeb::diagram::model {

/// Finds the group that an entry of a diagram model stands for.
class GroupEntries
{
public:
    /// Entries go by descending name then, and no longer by the order of their step.
    void setSorted(bool sorted) { m_IsSorted = sorted; }

protected:
    struct Entry
    {
        QColor color;
        QString name;
    };

    explicit GroupEntries(const zeb::collision::CollisionGroupsPtr& groups)
        : m_Source(groups)
    {
    }

    bool contains(int step, int subStep) const;
    /// Of the mesh model; empty once that has left the scene.
    QString findModelName() const;
    std::optional<Entry> find(int step, int subStep) const;

private:
    /// Diagrams ask step after step, so the order of the last one is worth keeping.
    struct Order
    {
        int step = -1;
        std::uint64_t revision = 0;
        std::vector<zeb::collision::CollisionGroup*> groups;
    };

    GroupSource m_Source;
    bool m_IsSorted = false;
    mutable Order m_Order;
};

/// The colours of the groups. Black, with a warning, where there is none.
class GroupColorModel : public ModelColor, public GroupEntries
{
public:
    explicit GroupColorModel(const zeb::collision::CollisionGroupsPtr& groups)
        : GroupEntries(groups)
    {
    }

    QBrush getColor(int step, int subStep) const override;
    bool hasEntry(int step, int subStep) const override { return contains(step, subStep); }
};

/// The names of the groups. Empty, with a warning, where there is none.
class ZebGroupModelInfoText : public ModelInfoText, public GroupEntries
{
public:
    explicit ZebGroupModelInfoText(const zeb::collision::CollisionGroupsPtr& groups)
        : GroupEntries(groups)
    {
    }

    QString getText(int step, int subStep) const override;
    bool hasEntry(int step, int subStep) const override { return contains(step, subStep); }
    QString getModelName() const override { return findModelName(); }
};

/// The present name of an element for every entry; empty when the element has gone.
class ZebSingleInfoText : public ModelInfoText
{
public:
    explicit ZebSingleInfoText(const zeb::scene::SceneElement* element)
        : m_Element(element->getWeakHandle())
    {
    }

    QString getText(int step, int subStep) const override;

private:
    zeb::scene::SceneElement::WeakHandle m_Element;
};

} // namespace zeb::diagram::model
