#pragma once

#include "module_scene/tree/sceneelement.h"

namespace zeb::gui {

/// How a panel or one of its rows remembers an element. Panels catch up a moment after the scene; a counted
/// handle would let a removed element die only then, and take the undo steps of later commands with it.
template <class Element = zeb::scene::SceneElement>
class ShownElement
{
public:
    using Handle = zeb::util::ZPointer<Element>;

    ShownElement() = default;
    explicit ShownElement(const Element* element)
        : m_Element(element ? element->getWeakHandle() : zeb::scene::SceneElement::WeakHandle())
        , m_SerialNumber(element ? element->getSerialNumber() : 0)
    {
    }

    /// Null when the element is gone. Not to be kept while a dialog or a menu is open.
    Handle lock() const { return Handle(static_cast<Element*>(m_Element.lock().get())); }
    /// Outlasts the element and, unlike its address, is never that of another one.
    std::uint64_t getSerialNumber() const { return m_SerialNumber; }

    friend bool operator==(const Handle& element, const ShownElement& shown)
    {
        return (element ? element->getSerialNumber() : 0) == shown.m_SerialNumber;
    }

private:
    zeb::scene::SceneElement::WeakHandle m_Element;
    std::uint64_t m_SerialNumber = 0;
};

} // namespace zeb::gui
