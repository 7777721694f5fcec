#pragma once

#include "module_diagram/report/elements/element.h"

#include <functional>
#include <unordered_set>
#include <vector>

namespace zeb::diagram::report {

class LoadVisitor;
class SaveVisitor;

/// Elements, each once, in the order in which they were added: that of the XML and of stacking.
/// Loop over a copy when the loop takes elements out.
class ElementList
{
public:
    auto begin() const { return m_Ordered.begin(); }
    auto end() const { return m_Ordered.end(); }
    bool empty() const { return m_Ordered.empty(); }
    std::size_t size() const { return m_Ordered.size(); }
    Element* operator[](std::size_t index) const { return m_Ordered[index].get(); }

    bool contains(const Element* element) const { return m_Known.count(element) > 0; }
    /// The first with this id, or null.
    zeb::util::ZPointer<Element> find(const QString& id) const;

    /// False, with a warning, when it is there already.
    bool add(const zeb::util::ZPointer<Element>& element);
    bool remove(const Element* element);
    /// A list of copies.
    ElementList clone() const;

    /// Leaves out what is not storable. The visitor may be null.
    bool save(QXmlStreamWriter& writer, SaveVisitor* visitor) const;

private:
    std::vector<zeb::util::ZPointer<Element>> m_Ordered;
    std::unordered_set<const Element*> m_Known;
};

/// Reads the element on whose start tag the reader stands and hands it to add(); one that fails is dropped.
/// False, and nothing is read, for a tag that is no kind of element. The visitor may be null.
bool loadElement(ReportReader& reader, LoadVisitor* visitor, const std::function<void(Element*)>& add);

} // namespace zeb::diagram::report
