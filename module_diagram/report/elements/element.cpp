#include "module_diagram/report/elements/element.h"

#include "kernel/main/event/fire.h"
#include "kernel/main/overseer.h"
#include "module_diagram/diagramevents.h"
#include "module_diagram/gui/editor/elementpanel.h"
#include "module_diagram/gui/icon.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/elements/elementparameters.h"
#include "module_diagram/report/storage/reportreader.h"
#include "module_diagram/report/storage/reportwriting.h"

#include <QMenu>
#include <QScopedValueRollback>

#include <utility>

using namespace zeb::main;

namespace zeb::diagram::report {

namespace {

const std::map<QString, int> BorderStyles = {
    {"none", Qt::NoPen},       {"solid line", Qt::SolidLine},      {"dash line", Qt::DashLine},
    {"dot line", Qt::DotLine}, {"dash-dot line", Qt::DashDotLine}, {"dash-dot-dot line", Qt::DashDotDotLine}};

} // namespace

Element::Element(const QString& name, const QString& id)
{
    m_Values.name = name;
    m_Values.id = id;
}

Element::Element(const Element& other)
    : ZMemoryManaged(other)
    , ScriptableObject(other)
    , m_Values(other.m_Values)
    , m_IsModified(other.m_IsModified)
{
}

Element::~Element()
{
    EventManager::unregisterAllListenTo(this);
    if (!mp_Dock)
        return;
    // The panel may still hand in what was being typed, and holds the parameters until it is gone.
    mp_Parameters->detach();
    mp_Dock->findChild<gui::ElementPanel*>()->detach();
    mp_Dock->close();
    QObject::connect(mp_Dock, &QObject::destroyed, [kept = std::shared_ptr(std::move(mp_Parameters))] {});
    mp_Dock->deleteLater();
}

void Element::setPosition(float x, float y)
{
    if (x == getX() && y == getY())
        return;
    moveContent(x - getX(), y - getY());
    m_Values.x = x;
    m_Values.y = y;
    informChanged();
}

void Element::setWidth(float width)
{
    if (width == getWidth())
        return;
    m_Values.width = width;
    m_Values.isExplicitWidth = width != 0;
    adjustSize();
}

void Element::setHeight(float height)
{
    if (height == getHeight())
        return;
    m_Values.height = height;
    m_Values.isExplicitHeight = height != 0;
    adjustSize();
}

void Element::setSize(float width, float height)
{
    if (width == getWidth() && height == getHeight())
        return;
    m_Values.width = width;
    m_Values.height = height;
    m_Values.isExplicitWidth = width != 0;
    m_Values.isExplicitHeight = height != 0;
    adjustSize();
}

void Element::adjustSize()
{
    informChanged();
}

void Element::changeBorder(float& border, float width)
{
    if (border == width)
        return;
    border = width;
    bordersChanged();
}

void Element::useExplicitSides(bool width, bool height)
{
    if (width == isExplicitWidth() && height == isExplicitHeight())
        return;
    m_Values.isExplicitWidth = width;
    m_Values.isExplicitHeight = height;
    adjustSize();
}

void Element::storeBox(float x, float y, float width, float height)
{
    m_Values.x = x;
    m_Values.y = y;
    m_Values.width = width;
    m_Values.height = height;
    m_Values.isExplicitWidth = m_Values.isExplicitHeight = true;
}

void Element::storeContentSize(const QSizeF& size)
{
    if (!isExplicitWidth())
        m_Values.width = size.width();
    if (!isExplicitHeight())
        m_Values.height = size.height();
}

void Element::storeProportionalSize(const QSizeF& natural)
{
    if (natural.isEmpty())
        return;
    if (isExplicitWidth())
        storeContentSize(natural * (getWidth() / natural.width()));
    else
        storeContentSize(isExplicitHeight() ? natural * (getHeight() / natural.height()) : natural);
}

void Element::informChanged()
{
    if (mp_Group)
        mp_Group->m_HasChangedMembers = true;
    for (Element* element = this; element; element = element->mp_Group)
        element->m_IsModified = true;
    if (m_FiresEvents)
        fire(zeb::events::ELEMENT_CHANGED, nullptr, this);
}

void Element::setGroup(ElementGroup* group)
{
    if (group == mp_Group)
        return;
    const zeb::util::ZPointer<Element> self(this);
    if (ElementGroup* const old = std::exchange(mp_Group, nullptr))
        old->removeElement(self);
    mp_Group = group;
    if (group && !group->hasElement(this))
        group->addElement(self);
}

Element* Element::getOutermost()
{
    return mp_Group ? mp_Group->getOutermost() : this;
}

bool Element::load(ReportReader& reader)
{
    const QScopedValueRollback silence(m_FiresEvents, false);
    return loadInternal(reader);
}

void Element::loadDefaultAttributes(const ReportReader& reader)
{
    m_Values.x = reader.getLengthOrZero("x", getX());
    m_Values.y = reader.getLengthOrZero("y", getY());
    setWidth(reader.getLengthOrZero("width", getWidth()));
    setHeight(reader.getLengthOrZero("height", getHeight()));
    m_Values.borderTop = reader.getLengthOrZero("border-top", getBorderTop());
    m_Values.borderRight = reader.getLengthOrZero("border-right", getBorderRight());
    m_Values.borderBottom = reader.getLengthOrZero("border-bottom", getBorderBottom());
    m_Values.borderLeft = reader.getLengthOrZero("border-left", getBorderLeft());
    if (const auto style = BorderStyles.find(reader.getText("border-style")); style != BorderStyles.end())
        m_Values.borderStyle = Qt::PenStyle(style->second);
    m_Values.borderColor = reader.getColor("border-color").value_or(getBorderColor());
    m_Values.backgroundColor = reader.getColor("bgcolor").value_or(getBackgroundColor());
    if (reader.has("id"))
        m_Values.id = reader.getText("id");
    if (reader.has("visible"))
        m_Values.isVisible = reader.getText("visible") != "false";
    if (reader.has("name"))
        m_Values.name = reader.getText("name");
}

void Element::saveDefaultAttributes(QXmlStreamWriter& writer) const
{
    const auto writeIf = [&writer](bool condition, const char* attribute, float length) {
        if (condition)
            writeLength(writer, attribute, length);
    };
    writeIf(getX() != 0, "x", getX());
    writeIf(getY() != 0, "y", getY());
    writeIf(isExplicitWidth(), "width", getWidth());
    writeIf(isExplicitHeight(), "height", getHeight());
    writeIf(getBorderTop() > 0, "border-top", getBorderTop());
    writeIf(getBorderRight() > 0, "border-right", getBorderRight());
    writeIf(getBorderBottom() > 0, "border-bottom", getBorderBottom());
    writeIf(getBorderLeft() > 0, "border-left", getBorderLeft());
    for (const auto& [name, style] : BorderStyles) {
        if (style == getBorderStyle())
            writer.writeAttribute("border-style", name);
    }
    writeColor(writer, "border-color", getBorderColor());
    writeColor(writer, "bgcolor", getBackgroundColor());
    if (!getId().isEmpty())
        writeText(writer, "id", getId());
    if (!isVisible())
        writer.writeAttribute("visible", "false");
    if (!getName().isEmpty())
        writeText(writer, "name", getName());
}

void Element::initParameters(ElementParameters& parameters)
{
    parameters.add("Geometry", "x", &Element::getX, &Element::setX);
    parameters.add("Geometry", "y", &Element::getY, &Element::setY);
    parameters.add("Geometry", "width", &Element::getWidth, &Element::setWidth);
    parameters.add("Geometry", "height", &Element::getHeight, &Element::setHeight);
    // All else of a group is gone once it is stored.
    if (isGroup())
        return;
    parameters.add("Border", "top", &Element::getBorderTop, &Element::setBorderTop);
    parameters.add("Border", "right", &Element::getBorderRight, &Element::setBorderRight);
    parameters.add("Border", "bottom", &Element::getBorderBottom, &Element::setBorderBottom);
    parameters.add("Border", "left", &Element::getBorderLeft, &Element::setBorderLeft);
    parameters.add("Border", "color", &Element::getBorderColor, &Element::setBorderColor);
    parameters.addChoice("Border", "style", &Element::getBorderStyle, &Element::setBorderStyle, BorderStyles);
    parameters.add("Background", "color", &Element::getBackgroundColor, &Element::setBackgroundColor);
    parameters.add("Others", "visible", &Element::isVisible, &Element::setVisible);
    parameters.add("Others", "name", &Element::getName, &Element::setName);
}

zeb::util::CustomDataObject& Element::getParameters()
{
    if (!mp_Parameters) {
        mp_Parameters = std::make_unique<ElementParameters>(this);
        initParameters(*mp_Parameters);
    }
    return *mp_Parameters;
}

QWidget* Element::getEditorWidget()
{
    if (!mp_Dock) {
        QDockWidget* const dock = Overseer::registerDockWidget("Element Properties", Qt::LeftDockWidgetArea);
        dock->setWidget(new gui::ElementPanel(this));
        dock->hide();
        mp_Dock = dock;
    }
    return mp_Dock;
}

void Element::showEditorPanel()
{
    getEditorWidget()->show();
    getEditorWidget()->raise();
}

QMenu* Element::createContextMenu()
{
    auto* const menu = new QMenu;
    const QAction* const properties = menu->addAction(getIcon("edit"), QObject::tr("Properties"));
    QObject::connect(properties, &QAction::triggered, getEditorWidget(), &QWidget::show);
    QObject::connect(properties, &QAction::triggered, getEditorWidget(), &QWidget::raise);
    return menu;
}

void Element::showContextMenu(const QPoint& screenPosition)
{
    QMenu* const menu = createContextMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->popup(screenPosition);
}

} // namespace zeb::diagram::report
