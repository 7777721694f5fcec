#pragma once

#include "module_diagram/report/elements/elementlist.h"

namespace zeb::diagram::report {

/// Elements that move as one; their positions stay those on the page. Once it has members, its box is the one around
/// them. Its XML holds only its id and its members.
class ElementGroup : public Element
{
public:
    /// A deeper group is not loaded.
    static constexpr int MaxDepth = 256;

    explicit ElementGroup(const QString& id = QString());
    ElementGroup(const ElementGroup& other);
    ~ElementGroup() override;
    static Element* create() { return new ElementGroup; }
    ElementGroup* clone() const override { return new ElementGroup(*this); }
    graphics::GraphicsElement* createGraphics() override;
    bool isGroup() const override { return true; }

    const ElementList& getElements() const { return m_Elements; }
    bool hasElement(const Element* element) const { return m_Elements.contains(element); }
    /// Depth first, also in inner groups.
    zeb::util::ZPointer<Element> findElement(const QString& id) const;

    /// Takes elements out of their old groups, but not off a page. A group never takes itself or one around it.
    void addElement(zeb::util::ZPointer<Element> element);
    void addElements(const std::vector<zeb::util::ZPointer<Element>>& elements);
    void removeElement(zeb::util::ZPointer<Element> element);

    using Element::setSize;
    /// Every member grows by the difference, but none gets lower than its content, and one that is too small to shrink
    /// so far stays as it is.
    void setWidth(float width) override;
    void setHeight(float height) override;
    /// Only members with one explicit side grow, on the other side; none gets smaller there than its content.
    void setSize(float width, float height) override;
    void adjustSize() override;
    void setModified(bool modified) override;

protected:
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;
    void moveContent(float dx, float dy) override;

private:
    friend class Element;

    struct Bounds
    {
        float left;
        float top;
        float right;
        float bottom;
    };

    bool insert(const zeb::util::ZPointer<Element>& element);
    void extendBounds(const Element& member);
    void takeBounds();

    ElementList m_Elements;
    /// The box around the members, unless they have changed since: a new member then need not ask all the others.
    Bounds m_Bounds{};
    bool m_HasChangedMembers = true;
};

} // namespace zeb::diagram::report
