#pragma once

#include "module_diagram/report/elements/elementsvg.h"

namespace zeb::diagram::diagrams {
class Diagram;
}

namespace zeb::diagram::report {

/// A diagram as a vector picture. Only the picture is stored and copied, so only the element that was given the diagram
/// can edit it.
class ElementSvgDiagram : public ElementSvg
{
public:
    ElementSvgDiagram();
    ElementSvgDiagram(const ElementSvgDiagram& other);
    ~ElementSvgDiagram() override;
    static Element* create() { return new ElementSvgDiagram; }
    ElementSvgDiagram* clone() const override { return new ElementSvgDiagram(*this); }
    graphics::GraphicsElement* createGraphics() override;

    /// Null for a picture alone.
    diagrams::Diagram* getDiagram() const { return mp_Diagram.get(); }
    /// Draws the diagram, which must not be null.
    void setDiagram(std::unique_ptr<diagrams::Diagram> diagram);
    /// Runs the diagram settings on it; whatever shows the element may be gone afterwards. The new picture is no wider
    /// than the user has made the element, and takes no more room than the page has there.
    void editDiagram(const QSizeF& room);

private:
    std::unique_ptr<diagrams::Diagram> mp_Diagram;
    /// The size that the user gave it last.
    QSizeF m_ChosenSize;
    /// The size that its last new picture has led to.
    QSizeF m_FittedSize;
};

/// Runs the diagram settings, which first show the choices of that diagram, if there is one. Null when the user
/// cancels, or, with a warning, when the scene has too few models.
std::unique_ptr<diagrams::Diagram> askForDiagram(diagrams::Diagram* shown = nullptr);

} // namespace zeb::diagram::report
