#pragma once

#include "module_diagram/report/elements/elementlist.h"
#include "module_diagram/report/script/scriptable.h"

namespace zeb::diagram::report {

/// Prepared elements that are on no page; scripts copy them onto pages.
class Defaults : public zeb::util::ZMemoryManaged<Defaults>, public Scriptable
{
public:
    Defaults() = default;
    Defaults(const Defaults& other);
    Defaults* clone() const { return new Defaults(*this); }

    const ElementList& getElements() const { return m_Elements; }
    void addElement(Element* element) { m_Elements.add(element); }

    /// Starts on the tag "defaults". Visitors may be null.
    static Defaults* load(ReportReader& reader, LoadVisitor* visitor);
    /// Writes nothing without elements.
    bool save(QXmlStreamWriter& writer, SaveVisitor* visitor) const;

protected:
    ScriptWrapper* createScriptObject() override;

private:
    ElementList m_Elements;
};

} // namespace zeb::diagram::report
