#pragma once

#include "module_diagram/graphics/graphicselement.h"
#include "module_diagram/report/page.h"

namespace zeb::diagram::report::graphics {

/// A sheet, with one child for each element of the page and of its groups, stacked in their order; hidden elements
/// have one only in the edit mode.
///
/// It makes, deletes and restacks these children itself whenever the page or a group changes. So to place, delete,
/// group or ungroup elements, change only the model. It begins with open(), since a long report has hundred thousands.
class GraphicsPage : public GraphicsItem
{
public:
    explicit GraphicsPage(const zeb::util::ZPointer<Page>& page, DisplayMode mode = DisplayMode::View);
    ~GraphicsPage() override;

    Page* getPage() const { return m_Page.get(); }
    bool isOpen() const { return m_IsOpen; }
    /// Before it is painted.
    void open();
    /// Deletes the children, until the next open().
    void close();
    QList<GraphicsElement*> getElementItems() const { return ofKind<GraphicsElement>(childItems()); }
    void updateElementItems();

    /// All drawings of a page share its budget: so many layers of paint over it keep nobody waiting. False when so many
    /// are not left.
    bool takeLayers(double layers);
    void returnLayers(double layers) { m_LayersLeft += layers; }
    /// Whether a drawing of so many bytes can be read while the page is painted, without keeping it waiting. There may
    /// be thousands.
    bool takeReading(qint64 bytes);

    void setDisplayMode(DisplayMode mode) override;
    void setDebugFlags(int flags) override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

private:
    void onPageChanged(const zeb::main::Event*);
    void collectShown(const ElementList& elements, std::vector<Element*>& shown) const;
    void drawBackgroundImage(QPainter* painter) const;
    void drawGrid(QPainter* painter, const QRectF& exposed) const;
    void drawMargins(QPainter* painter) const;

    zeb::util::ZPointer<Page> m_Page;
    /// One as large as the page takes a tenth of a millisecond.
    double m_LayersLeft = 50'000;
    /// Until the page is painted again.
    qint64 m_BytesLeft = 0;
    bool m_IsOpen = false;
};

} // namespace zeb::diagram::report::graphics
