/*
 * Builds a report page by page: a title, then for each excerpt a headed page with its picture and,
 * where the values need them, further pages. An excerpt whose picture lists the values itself gets
 * an upright page; otherwise RowFlow sets the values below the picture. addPage() notes each page
 * it makes, because footers need the total. So finish() comes last, and once: a second call would
 * add the footers again.
 */
#include "module_diagram/report/collisionreport.h"

#include "module_diagram/diagrams/painting.h"
#include "module_diagram/report/elements/elementsvg.h"
#include "module_diagram/report/valuerows.h"

#include <QLocale>

#include <numeric>

using zeb::util::ZPointer;

namespace zeb::diagram::report {

namespace {

constexpr char Title[] =
    "<html><body><center><span style=\"font: 48pt 'Times New Roman';\"><strong>Tamsor</strong>"
    "<br><br><br><br><br><br><br></span><strong style=\"font: 25pt 'Times New Roman';\">-Report-</strong><br>"
    "<span style=\"font: 12pt 'Times New Roman';\">Date: %1<br>Revision: 1<br></span></center></body></html>";
constexpr char Heading[] = "<html><p align=\"center\" style=\"font: 13pt 'Times New Roman';\">%1</p></html>";
constexpr char PageCounter[] =
    "<html><p align=\"right\" style=\"font: 10pt 'Times New Roman';\">Page %1 of %2</p></html>";
constexpr char Product[] = "<html><p align=\"center\" style=\"font: 13pt 'Times New Roman';\">Tamsor</p></html>";

const QSizeF Upright(210, 297);
const QSizeF Landscape = Upright.transposed();

constexpr float LineWidth = 0.2f;
/// From the paper's edge.
constexpr float HeaderTop = 5;
/// Between the two lines of a footer.
constexpr float FooterLine = 5;
/// Stays free above the footer.
constexpr float BottomGap = 5;
/// Between a diagram and its values.
constexpr float DiagramGap = 10;
constexpr float RowGap = 1;
constexpr float ColumnGap = 5;

ZPointer<ElementText> createText(const SimplePage& page, float y, const QString& text)
{
    const ZPointer<ElementText> element = new ElementText;
    element->setPosition(page.getContentRect().x(), y);
    element->setWidth(page.getContentSize().width());
    element->setText(text);
    return element;
}

using SetBorder = void (Element::*)(float);

/// For a header or footer: the text keeps its height on a page of another size.
ZPointer<ElementText> createFixedText(const SimplePage& page, float y, const QString& text, SetBorder setLine = nullptr)
{
    const ZPointer<ElementText> element = createText(page, y, text);
    if (setLine)
        (element.get()->*setLine)(LineWidth);
    element->useExplicitHeight(true);
    return element;
}

QString getHeading(const DiagramExcerpt& excerpt)
{
    const int first = excerpt.firstStep, last = excerpt.getLastStep();
    // Steps 3 to 3 read "Timestep 3", and 3 to 7 "Timesteps 3 to 7".
    QString steps =
        first == last ? QString("Timestep %1").arg(first) : QString("Timesteps %1 to %2").arg(first).arg(last);
    if (excerpt.isTimeless)
        steps = "Fitting Planes";
    // Escaped because the heading is HTML: a < or & in a name would otherwise be taken as markup.
    return QString(Heading).arg(diagrams::joinNames(excerpt.model, steps).toHtmlEscaped());
}

void addFooter(SimplePage& page, int number, std::size_t count)
{
    const float y = page.getContentRect().bottom();
    const QString pages = QString(PageCounter).arg(number).arg(count);
    const ZPointer<ElementText> counter = createFixedText(page, y, pages, &Element::setBorderTop);
    counter->setId("pagecounter");
    page.getFooter()->addElements({counter, createFixedText(page, y + FooterLine, Product)});
}

/// Adds the picture at the top of the page, as wide as the page and no higher than this. Returns its lower edge.
float addPicture(SimplePage& page, const QByteArray& svg, float maxHeight)
{
    const QRectF content = page.getContentRect();
    const ZPointer<ElementSvg> picture = new ElementSvg;
    picture->setPosition(content.topLeft());
    picture->setSvgData(svg);
    picture->setWidth(content.width());
    // The picture has the full width at first, and only if that makes it too high is it sized by
    // its height instead.
    if (picture->getHeight() > maxHeight)
        picture->setSize(0, maxHeight);
    page.getContent()->addElement(picture);
    return picture->getY() + picture->getHeight();
}

/// Fills the room below a diagram with rows, column after column, and then further pages.
class RowFlow
{
public:
    RowFlow(SimplePage* page, float top, float gap, std::function<SimplePage*()> addPage)
        : m_AddPage(std::move(addPage))
        , m_Gap(gap)
    {
        startPage(page, top);
    }

    /// No larger than the content of a page.
    void add(const ValueRows::Row& row)
    {
        float height = 0;
        for (const auto& text : row)
            height = std::max(height, text->getHeight());
        // Height is tested before width, since a new column moves m_X and clears the widths, on
        // which the test for the right edge depends.
        if (m_Y + height > m_Bottom)
            startColumn();
        // A wide row can push the present column over the edge even halfway down. The rows before
        // it are then placed with the widths they had, and this one opens a new page.
        if (m_X + getWidthWith(row) > m_Right) {
            // Must come before startPage(), which replaces the page, the left edge and the widths
            // that the waiting rows still need. Right after startColumn() no rows are waiting, and
            // this adds nothing.
            placeColumn();
            SimplePage* const page = m_AddPage();
            startPage(page, page->getContentRect().top());
        }
        widenColumns(m_Widths, row, m_Gap);
        m_Rows.emplace_back(m_Y, row);
        m_Y += height + RowGap;
    }

    /// Gives the rows of the present column their places; also to be called after the last row.
    void placeColumn()
    {
        std::vector<ZPointer<Element>> placed;
        for (const auto& [y, row] : m_Rows) {
            float x = m_X;
            // From m_X = 10 with widths 20 and 30, the texts stand at 10 and 30. The widths are
            // indexed by text, so add() must have widened them for a row before the row is kept.
            for (std::size_t i = 0; i < row.size(); x += m_Widths[i++]) {
                row[i]->setPosition(x, y);
                placed.push_back(row[i]);
            }
        }
        mp_Page->getContent()->addElements(placed);
        m_Rows.clear();
    }

private:
    void startPage(SimplePage* page, float top)
    {
        const QRectF content = page->getContentRect();
        mp_Page = page;
        m_X = content.left();
        m_Right = content.right();
        m_Y = m_Top = top;
        m_Bottom = content.bottom() - BottomGap;
        m_Widths.clear();
    }

    void startColumn()
    {
        placeColumn();
        // The sum starts with the gap between columns: widths of 20 and 30 move m_X by 55.
        m_X += std::accumulate(m_Widths.begin(), m_Widths.end(), ColumnGap);
        m_Y = m_Top;
        m_Widths.clear();
    }

    float getWidthWith(const ValueRows::Row& row) const
    {
        std::vector<float> widths = m_Widths;
        widenColumns(widths, row, m_Gap);
        // Works on a copy, so a row that does not fit leaves the column as it was. One gap is
        // taken off, as nothing follows the last text: widths of 20 and 30 with a gap of 2 need
        // 48.
        return std::accumulate(widths.begin(), widths.end(), -m_Gap);
    }

    const std::function<SimplePage*()> m_AddPage;
    const float m_Gap;
    SimplePage* mp_Page;
    float m_Top, m_Bottom, m_Right;
    /// Where the next row goes.
    float m_X, m_Y;
    /// How wide the texts of the present column are, which get their places when all widths are known.
    std::vector<float> m_Widths;
    std::vector<std::pair<float, ValueRows::Row>> m_Rows;
};

} // namespace

CollisionReport::CollisionReport()
{
    auto* const page = new SimplePage(Upright);
    const QString today = QLocale::system().toString(QDate::currentDate(), QLocale::ShortFormat);
    // This page is not put into m_NumberedPages, so it gets neither heading nor footer.
    page->getContent()->addElement(createText(*page, page->getContentRect().top(), QString(Title).arg(today)));
    m_Form->addPage(page);
}

void CollisionReport::add(const DiagramExcerpt& excerpt)
{
    if (excerpt.isEmpty())
        return;
    SimplePage* const page = addPage(excerpt, excerpt.listsItsValues ? Upright : Landscape);
    const QSizeF room = page->getContentSize() - QSizeF(0, BottomGap);
    if (excerpt.listsItsValues) {
        addPicture(*page, excerpt.svg, room.height());
        return;
    }
    // The picture gets at most half the room, so that rows fit below it. In a room 170 high it
    // ends no lower than 85, and the rows begin no lower than 95 from the top of the content.
    const float top = addPicture(*page, excerpt.svg, room.height() / 2) + DiagramGap;
    const ValueRows values(excerpt, room);
    // The function captures by reference, which holds because the flow does not outlive this call.
    // Further pages repeat the excerpt's heading.
    RowFlow flow(page, top, values.gap, [&] { return addPage(excerpt, Landscape); });
    for (const ValueRows::Row& row : values.rows)
        flow.add(row);
    // Rows get their places only when the next column or page begins, so those of the last column
    // are still waiting here.
    flow.placeColumn();
}

ZPointer<Form> CollisionReport::finish()
{
    const std::size_t count = m_Form->getPages().size();
    // The title counts as page 1 but has no footer. With three more pages, the footers run from
    // "Page 2 of 4" to "Page 4 of 4".
    int number = 1;
    for (SimplePage* page : m_NumberedPages)
        addFooter(*page, ++number, count);
    return m_Form;
}

SimplePage* CollisionReport::addPage(const DiagramExcerpt& excerpt, const QSizeF& size)
{
    auto* const page = new SimplePage(size);
    page->getHeader()->addElement(createFixedText(*page, HeaderTop, getHeading(excerpt), &Element::setBorderBottom));
    m_Form->addPage(page);
    m_NumberedPages.push_back(page);
    return page;
}

} // namespace zeb::diagram::report
