/*
 * Holds the geometry, background and elements of a page, and turns them into XML and back. load()
 * reads the elements at once, while setStored() keeps their XML until read() is first called by a
 * function that needs them. Setters pass through informChanged(), which marks the page and fires
 * unless events are silenced. save() copies the stored XML where it still holds and otherwise
 * writes the page anew.
 */
#include "module_diagram/report/page.h"

#include "kernel/log/warn.h"
#include "kernel/main/event/fire.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/report/channels.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"
#include "module_diagram/report/storage/savevisitor.h"

#include <QScopedValueRollback>

#include <algorithm>
#include <utility>

using zeb::log::warn;
using zeb::main::EventManager;
using zeb::main::fire;
using zeb::util::ZPointer;

namespace zeb::diagram::report {

Page::Page(float width, float height)
    : m_Width(width)
    , m_Height(height)
{
}

Page::Page(const QSizeF& size)
    : Page(size.width(), size.height())
{
}

// The elements are cloned, so the two pages share none. A page that is not read yet hands on its
// XML and reads it for itself later. m_FiresEvents is not copied: the new page fires events even
// if the other is silenced.
Page::Page(const Page& other)
    : ZMemoryManaged(other)
    , Scriptable(other)
    , m_Elements(other.m_Elements.clone())
    , m_Stored(other.m_Stored)
    , m_IsRead(other.m_IsRead)
    , m_BackgroundImage(other.m_BackgroundImage)
    , m_BackgroundColor(other.m_BackgroundColor)
    , m_Width(other.m_Width)
    , m_Height(other.m_Height)
    , m_Margins(other.m_Margins)
    , m_IsModified(other.m_IsModified)
{
}

Page::~Page()
{
    EventManager::unregisterAllListenTo(this);
}

void Page::setPageSize(float width, float height)
{
    if (width == m_Width && height == m_Height)
        return;
    m_Width = width;
    m_Height = height;
    fitMargins(m_Margins);
    if (m_FiresEvents)
        fire(zeb::events::PAGE_GEOMETRY_CHANGED, nullptr, this);
}

void Page::setMargin(float top, float right, float bottom, float left)
{
    const QMarginsF margins(left, top, right, bottom);
    if (margins != m_Margins)
        fitMargins(margins);
}

void Page::fitMargins(const QMarginsF& margins)
{
    // The sums are double, the page size is float. Rounding the sums to float keeps a tiny excess
    // from refusing margins that just fill the page.
    const bool fit =
        float(margins.left() + margins.right()) <= m_Width && float(margins.top() + margins.bottom()) <= m_Height;
    if (!fit)
        warnInReport("Page::setMargin  margin is greater than page size!");
    // margins may be m_Margins itself, as in setPageSize(), so the member is written after the
    // check is done.
    m_Margins = fit ? margins : QMarginsF();
    informChanged();
}

QRectF Page::getContentRect() const
{
    return QRectF(0, 0, m_Width, m_Height).marginsRemoved(m_Margins);
}

const ElementList& Page::getElements() const
{
    read();
    return m_Elements;
}

void Page::setStored(const Excerpt& xml)
{
    m_Stored = xml;
    m_IsRead = xml.isEmpty();
}

void Page::read() const
{
    if (m_IsRead)
        return;
    // Whoever asks what stands on it sees no change.
    Page& self = const_cast<Page&>(*this);
    // Set before anything is loaded, because addElement() calls read() again, which would
    // otherwise go on without end.
    self.m_IsRead = true;
    const QScopedValueRollback silence(self.m_FiresEvents, false);
    // Loading marks the page as modified through informChanged(); this restores the mark that it
    // had, so a mere look does not count as a change.
    const QScopedValueRollback mark(self.m_IsModified);
    ReportReader reader(m_Stored.view(), FileAccess::None);
    if (reader.readNextStartElement())
        self.loadChildren(reader, nullptr);
    for (const auto& element : m_Elements)
        element->setModified(false);
    // After an error the XML is kept, so that save() can write an unchanged page in full and not
    // just the part that was understood.
    if (reader.hasError())
        warn(QObject::tr("A page can be shown only as far as this error: %1").arg(reader.errorString()));
    else
        self.m_Stored = {};
}

void Page::addElement(Element* element)
{
    // The stored elements come first, so that the new one is added to the complete list.
    read();
    if (!m_Elements.add(element))
        return;
    element->setGroup(nullptr);
    const float room = getContentSize().width() - element->getX();
    if (!element->isExplicitWidth() && room > 0)
        element->setWidth(room);
    informChanged();
}

void Page::removeElement(const Element* element)
{
    // Needs no read(): a page that is not read has no elements in memory that a caller could point
    // to.
    if (m_Elements.remove(element))
        informChanged();
}

ZPointer<Element> Page::findElement(const Element* element) const
{
    return hasElement(element) ? const_cast<Element*>(element) : nullptr;
}

void Page::setBackgroundImage(const QImage& image)
{
    if (image == m_BackgroundImage)
        return;
    m_BackgroundImage = image;
    informChanged();
}

void Page::setBackgroundColor(const QColor& color)
{
    if (color == m_BackgroundColor)
        return;
    m_BackgroundColor = color;
    informChanged();
}

void Page::setModified(bool modified)
{
    // Kept XML no longer matches a page that was changed, so it goes before the marks that tell of
    // the change are cleared. Of an unread page it is the sole record of the elements and stays.
    if (m_IsRead && isModified())
        m_Stored = {};
    m_IsModified = modified;
    if (modified)
        return;
    for (const auto& element : m_Elements)
        element->setModified(false);
}

bool Page::isModified() const
{
    return m_IsModified ||
           std::any_of(m_Elements.begin(), m_Elements.end(), [](const auto& element) { return element->isModified(); });
}

void Page::informChanged()
{
    m_IsModified = true;
    if (m_FiresEvents)
        fire(zeb::events::PAGE_CHANGED, nullptr, this);
}

Page* Page::load(ReportReader& reader, LoadVisitor* visitor)
{
    auto* const page = new Page(reader.getLengthOrZero("pagewidth", 210), reader.getLengthOrZero("pageheight", 297));
    page->m_FiresEvents = false;
    // Stands in for each side without an attribute of its own: margin 10 with margin-left 20 gives
    // 20 on the left and 10 elsewhere.
    const float margin = reader.getLengthOrZero("margin", 0);
    page->setMargin(reader.getLengthOrZero("margin-top", margin), reader.getLengthOrZero("margin-right", margin),
                    reader.getLengthOrZero("margin-bottom", margin), reader.getLengthOrZero("margin-left", margin));
    page->setBackgroundColor(reader.getNamedColor("bgcolor").value_or(Qt::transparent));
    reader.startPage();
    page->loadChildren(reader, visitor);
    // Adding the children and setting the margins has marked the page, so the marks are cleared
    // once all is loaded.
    page->setModified(false);
    page->m_FiresEvents = true;
    return page;
}

void Page::loadChildren(ReportReader& reader, LoadVisitor* visitor)
{
    const auto readChild = [&] {
        if (reader.name() != "script")
            return loadElement(reader, visitor, [this](Element* element) { addElement(element); });
        loadScript(reader, visitor);
        return true;
    };
    reader.readChildren(readChild, [] { warn("wrong stack size, section-Tag must be on level 1"); });
}

bool Page::save(QXmlStreamWriter& writer, SaveVisitor* visitor) const
{
    // Saves an untouched page without parsing it. A visitor needs the elements to be saved one by
    // one, and a change such as new margins is not in the stored XML, so both take the long way,
    // which reads the page first.
    if (!visitor && !m_Stored.isEmpty() && !isModified())
        return writeXml(writer, m_Stored.view());
    read();
    const quint64 start = getWritePosition(writer);
    writer.writeStartElement("page");
    writeLength(writer, "pagewidth", m_Width);
    writeLength(writer, "pageheight", m_Height);
    // A transparent background is left out, since load() takes a missing attribute for
    // transparent.
    if (m_BackgroundColor.isValid() && m_BackgroundColor.alpha() != 0)
        writer.writeAttribute("bgcolor", m_BackgroundColor.name());
    saveMargins(writer);
    if (!saveScripts(writer, visitor) || !m_Elements.save(writer, visitor))
        return false;
    writer.writeEndElement();
    if (visitor)
        visitor->informSaved(this, start, getWritePosition(writer));
    return true;
}

void Page::saveMargins(QXmlStreamWriter& writer) const
{
    const auto write = [&writer](const char* attribute, float margin) {
        if (margin != 0)
            writeLength(writer, attribute, margin);
    };
    // Four equal sides become one attribute. Otherwise a side of 0 is left out, which load() reads
    // as 0 again because no common margin is written then.
    const float top = getMarginTop();
    if (top == getMarginRight() && top == getMarginBottom() && top == getMarginLeft()) {
        write("margin", top);
        return;
    }
    write("margin-top", top);
    write("margin-right", getMarginRight());
    write("margin-bottom", getMarginBottom());
    write("margin-left", getMarginLeft());
}

} // namespace zeb::diagram::report
