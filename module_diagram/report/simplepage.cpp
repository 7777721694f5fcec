#include "module_diagram/report/simplepage.h"

#include "kernel/log/warn.h"

using zeb::log::warn;

namespace zeb::diagram::report {

namespace {

constexpr float Margin = 20;
const QLatin1String Header("pageheader");
const QLatin1String Content("pagecontent");
const QLatin1String Footer("pagefooter");

float getRightEdge(const Element& element)
{
    return element.getX() + element.getWidth();
}

} // namespace

SimplePage::SimplePage(float width, float height)
    : Page(width, height)
{
    setMargin(Margin);
    getContent();
}

SimplePage::SimplePage(const QSizeF& size)
    : SimplePage(size.width(), size.height())
{
}

ElementGroup* SimplePage::getHeader()
{
    return getSection(Header, 0, Margin);
}

ElementGroup* SimplePage::getContent()
{
    return getSection(Content, Margin, getContentSize().height());
}

ElementGroup* SimplePage::getFooter()
{
    return getSection(Footer, getPageHeight() - Margin, Margin);
}

void SimplePage::setSize(int format, int orientation)
{
    if (format != A5 && format != A4) {
        warn("Unknown pagesize specified!");
        return;
    }
    const QSizeF upright = format == A5 ? QSizeF(148.5, 210) : QSizeF(210, 297);
    setPageSize(orientation == LANDSCAPE ? upright.transposed() : upright);

    if (ElementGroup* const footer = findSection(Footer))
        footer->setPosition(Margin, getPageHeight() - Margin);
    fitSection(Header, Margin);
    fitSection(Content, getContentSize().height() - 2 * Margin);
    fitSection(Footer, Margin);
}

ElementGroup* SimplePage::findSection(const QString& id) const
{
    return dynamic_cast<ElementGroup*>(findElement(id).get());
}

ElementGroup* SimplePage::getSection(const QString& id, float y, float height)
{
    if (ElementGroup* const known = findSection(id))
        return known;
    auto* const section = new ElementGroup(id);
    section->setPosition(Margin, y);
    section->setSize(getContentSize().width(), height);
    insertElement(section);
    return section;
}

void SimplePage::fitSection(const QString& id, float height)
{
    ElementGroup* const section = findSection(id);
    if (!section)
        return;
    const QRectF content = getContentRect();
    for (const auto& member : section->getElements()) {
        if (qFuzzyCompare(getRightEdge(*member), getRightEdge(*section)))
            member->setWidth(content.right() - member->getX());
    }
    section->setSize(content.width(), height);
}

} // namespace zeb::diagram::report
