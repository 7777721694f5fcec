#pragma once

#include "module_diagram/report/diagramexcerpt.h"
#include "module_diagram/report/form.h"
#include "module_diagram/report/simplepage.h"

namespace zeb::diagram::report {

/// A title page, and then for each excerpt its diagram with all its values below, on as many pages as they take.
/// It needs no window.
class CollisionReport
{
public:
    /// The title page tells the date of today.
    CollisionReport();

    /// An excerpt without values gets no page.
    void add(const DiagramExcerpt& excerpt);
    /// The whole report, now with its footers, which tell the number of pages.
    zeb::util::ZPointer<Form> finish();

private:
    SimplePage* addPage(const DiagramExcerpt& excerpt, const QSizeF& size);

    const zeb::util::ZPointer<Form> m_Form = new Form;
    std::vector<SimplePage*> m_NumberedPages;
};

} // namespace zeb::diagram::report
