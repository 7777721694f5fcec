#pragma once

#include "module_diagram/report/elements/element.h"

#include <QPicture>

namespace zeb::diagram::diagrams {
class Diagram;
}

namespace zeb::diagram::report {

/// Paints a living diagram, a millimetre for each of its pixels. It is for looking at: a stored one is not read back.
class ElementDiagram : public Element
{
public:
    ElementDiagram();
    static Element* create() { return new ElementDiagram; }
    ElementDiagram* clone() const override { return new ElementDiagram(*this); }
    graphics::GraphicsElement* createGraphics() override;

    diagrams::Diagram* getDiagram() const { return mp_Diagram.get(); }
    /// Shared, since a form may outlive its window while it is printed or exported.
    void setDiagram(std::shared_ptr<diagrams::Diagram> diagram);

    /// What is printed or exported from now on is the diagram as it is, whatever becomes of its data meanwhile.
    void keepPicture();
    /// Null before that.
    std::shared_ptr<const QPicture> getPicture() const { return std::atomic_load(&mp_Picture); }

    void adjustSize() override;

protected:
    ScriptWrapper* createScriptObject() override { return nullptr; }
    bool loadInternal(ReportReader& reader) override;
    bool saveInternal(QXmlStreamWriter& writer) const override;

private:
    std::shared_ptr<diagrams::Diagram> mp_Diagram;
    /// Read by an export on a thread of its own, while the next one may already begin.
    std::shared_ptr<const QPicture> mp_Picture;
};

} // namespace zeb::diagram::report
