#pragma once

#include "module_diagram/report/elements/elementlist.h"
#include "module_diagram/report/script/scriptable.h"
#include "module_diagram/report/storage/pagecutter.h"

#include <QImage>
#include <QMarginsF>
#include <QRectF>

namespace zeb::diagram::report {

/// A sheet with margins, scripts and elements. Lengths are millimetres. Changes fire PAGE_CHANGED.
///
/// A long document has hundred thousands of elements, so a page of one keeps its XML until somebody asks what stands on
/// it, and reads it then. As for any change, that is one thread at a time: the application thread once a window has the
/// form.
class Page : public zeb::util::ZMemoryManaged<Page>, public Scriptable
{
public:
    Page(float width, float height);
    explicit Page(const QSizeF& size);
    Page(const Page& other);
    ~Page() override;
    virtual Page* clone() const { return new Page(*this); }

    float getPageWidth() const { return m_Width; }
    float getPageHeight() const { return m_Height; }
    QSizeF getPageSize() const { return {m_Width, m_Height}; }
    /// Keeps the margins where they fit; PAGE_GEOMETRY_CHANGED follows PAGE_CHANGED.
    void setPageSize(float width, float height);
    void setPageSize(const QSizeF& size) { setPageSize(size.width(), size.height()); }

    float getMarginTop() const { return m_Margins.top(); }
    float getMarginRight() const { return m_Margins.right(); }
    float getMarginBottom() const { return m_Margins.bottom(); }
    float getMarginLeft() const { return m_Margins.left(); }
    /// Margins that do not fit give a warning and a page without any.
    void setMargin(float top, float right, float bottom, float left);
    void setMargin(float all) { setMargin(all, all, all, all); }
    /// The area inside the margins.
    QRectF getContentRect() const;
    QSizeF getContentSize() const { return getContentRect().size(); }

    /// The elements directly on the page, from the lowest to the topmost; the functions below do not look into groups.
    const ElementList& getElements() const;
    /// Takes the element out of its group. One without a width of its own gets the content's width less its x.
    void addElement(Element* element);
    void removeElement(const Element* element);
    bool hasElement(const Element* element) const { return m_Elements.contains(element); }
    bool hasElementWithId(const QString& id) const { return bool(findElement(id)); }
    zeb::util::ZPointer<Element> findElement(const Element* element) const;
    zeb::util::ZPointer<Element> findElement(const QString& id) const { return getElements().find(id); }

    QImage getBackgroundImage() const { return m_BackgroundImage; }
    void setBackgroundImage(const QImage& image);
    /// Stored, not painted.
    QColor getBackgroundColor() const { return m_BackgroundColor; }
    void setBackgroundColor(const QColor& color);

    /// False also clears the marks of the elements.
    void setModified(bool modified);
    /// Also when one of its elements is.
    bool isModified() const;
    void informChanged();

    /// What stands on it, as XML with the page's own tags around it, to be read when somebody asks for it.
    void setStored(const Excerpt& xml);
    bool isRead() const { return m_IsRead; }

    /// Starts on the tag "page" and fires no event. Visitors may be null.
    static Page* load(ReportReader& reader, LoadVisitor* visitor);
    bool save(QXmlStreamWriter& writer, SaveVisitor* visitor) const;

protected:
    ScriptWrapper* createScriptObject() override;
    /// Takes the element as it is, and fires no event.
    void insertElement(Element* element) { m_Elements.add(element); }
    /// Its own scripts stand among the elements.
    void callChildScripts(QScriptEngine*, int /*level*/) override { read(); }

private:
    void read() const;
    void fitMargins(const QMarginsF& margins);
    void loadChildren(ReportReader& reader, LoadVisitor* visitor);
    void saveMargins(QXmlStreamWriter& writer) const;

    ElementList m_Elements;
    /// While it is not read; and of one with an error in its XML, until the user changes the page.
    Excerpt m_Stored;
    bool m_IsRead = true;
    QImage m_BackgroundImage;
    QColor m_BackgroundColor = Qt::transparent;
    float m_Width;
    float m_Height;
    QMarginsF m_Margins;
    bool m_IsModified = false;
    bool m_FiresEvents = true;
};

} // namespace zeb::diagram::report
