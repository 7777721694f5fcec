#pragma once

#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/page.h"

namespace zeb::diagram::report {

/// A page with margins of 20 mm whose elements stand in three groups: "pageheader", "pagecontent" and "pagefooter".
/// Its XML is that of any page.
class SimplePage : public Page
{
public:
    enum Format { A5, A4 };
    enum Orientation { PORTRAIT, LANDSCAPE };

    SimplePage(float width, float height);
    explicit SimplePage(const QSizeF& size);
    SimplePage* clone() const override { return new SimplePage(*this); }

    /// Each is made when it is first asked for.
    ElementGroup* getHeader();
    ElementGroup* getContent();
    ElementGroup* getFooter();

    /// The footer moves to the new bottom, and what reaches a section's right edge follows the right margin.
    void setSize(int format, int orientation);

private:
    ElementGroup* findSection(const QString& id) const;
    ElementGroup* getSection(const QString& id, float y, float height);
    void fitSection(const QString& id, float height);
};

} // namespace zeb::diagram::report
