/*
 * Keeps elements in order next to a set of their addresses, which answers quickly whether one is
 * present. add() and remove() must change both together. Saving goes through the list in order and
 * stops at the first storable element that fails; loadElement() is the way back, creating one
 * element and handing it to the caller's function.
 */
#include "module_diagram/report/elements/elementlist.h"

#include "kernel/log/warn.h"
#include "module_diagram/report/elements/elementfactory.h"
#include "module_diagram/report/storage/loadvisitor.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"
#include "module_diagram/report/storage/savevisitor.h"

#include <algorithm>

using zeb::log::warn;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

/// Milliseconds for a square millimetre, each time that it is painted.
constexpr double WorkOfArea = 0.1 / (210 * 297);
/// Nobody sees more of it at a time.
constexpr double MostArea = 1'000'000;

} // namespace

ZPointer<Element> ElementList::find(const QString& id) const
{
    const auto found = std::find_if(begin(), end(), [&id](const auto& element) { return element->getId() == id; });
    return found == end() ? nullptr : *found;
}

bool ElementList::add(const ZPointer<Element>& element)
{
    // The set decides first, so a duplicate changes neither container.
    if (!m_Known.insert(element.get()).second) {
        warn("Duplicate element detected");
        return false;
    }
    m_Ordered.push_back(element);
    return true;
}

bool ElementList::remove(const Element* element)
{
    if (m_Known.erase(element) == 0)
        return false;
    // Cannot miss, since the set has just confirmed the element, so the result is used without a
    // test against end().
    const auto found = std::find_if(begin(), end(), [element](const auto& own) { return own.get() == element; });
    // The element dies only when the list is whole again.
    const ZPointer<Element> removed = *found;
    m_Ordered.erase(found);
    return true;
}

ElementList ElementList::clone() const
{
    ElementList copies;
    for (const auto& element : m_Ordered)
        copies.add(element->clone());
    return copies;
}

bool ElementList::save(QXmlStreamWriter& writer, SaveVisitor* visitor) const
{
    for (const auto& element : m_Ordered) {
        const quint64 start = getWritePosition(writer);
        // Failure of an element that is not storable only skips it.
        if (!element->save(writer) && element->isStorable())
            return false;
        const quint64 end = getWritePosition(writer);
        // An element that wrote nothing, such as an empty group, is not reported.
        if (visitor && end > start)
            visitor->informSaved(element.get(), start, end);
    }
    return true;
}

bool loadElement(ReportReader& reader, LoadVisitor* visitor, const std::function<void(Element*)>& add)
{
    const qint64 start = reader.characterOffset();
    // Owns the new element until add() has taken it; one that fails to load is released on return.
    const ZPointer<Element> element = ElementFactory::getInstance()->createElement(reader);
    if (!element)
        return false;
    if (element->load(reader)) {
        add(element.get());
        const double area = double(element->getWidth()) * element->getHeight();
        // A page of 210 by 297 mm counts as 0.1 ms. The cap limits one element to about 1.6 ms,
        // and a negative area counts as 0.
        reader.demand(std::clamp(area, 0.0, MostArea) * WorkOfArea);
        if (visitor)
            visitor->informLoaded(element.get(), start, reader.characterOffset());
    }
    // Also true when loading failed, since the tag was known and must not be treated as foreign.
    return true;
}

} // namespace zeb::diagram::report
