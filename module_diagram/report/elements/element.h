#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"
#include "module_diagram/report/script/scriptableobject.h"

#include <QColor>
#include <QPointer>
#include <QRectF>

#include <memory>

class QMenu;
class QWidget;
class QXmlStreamWriter;

namespace zeb::util {
class CustomDataObject;
}

namespace zeb::diagram::report {

namespace graphics {
class GraphicsElement;
}

class ElementGroup;
class ElementParameters;
class ReportReader;

/// What stands on a page: a box with borders and a background, in millimetres from the page's top left corner.
///
/// A setter that changes something fires ELEMENT_CHANGED and marks the element as modified. An element has no lock;
/// what makes widgets or graphics items belongs to the application thread.
class Element : public zeb::util::ZMemoryManaged<Element>, public ScriptableObject
{
public:
    ~Element() override;
    /// The copy is in no group.
    virtual Element* clone() const = 0;
    /// The caller owns the item.
    virtual graphics::GraphicsElement* createGraphics() = 0;

    float getX() const { return m_Values.x; }
    float getY() const { return m_Values.y; }
    QPointF getPosition() const { return {getX(), getY()}; }
    void setX(float x) { setPosition(x, getY()); }
    void setY(float y) { setPosition(getX(), y); }
    void setPosition(const QPointF& position) { setPosition(position.x(), position.y()); }
    void setPosition(float x, float y);

    float getWidth() const { return m_Values.width; }
    float getHeight() const { return m_Values.height; }
    QSizeF getSize() const { return {getWidth(), getHeight()}; }
    /// A side that is set becomes explicit; 0 leaves it to the content again.
    virtual void setWidth(float width);
    virtual void setHeight(float height);
    virtual void setSize(float width, float height);
    void setSize(const QSizeF& size) { setSize(size.width(), size.height()); }
    /// Lets the sides that are not explicit follow the content.
    virtual void adjustSize();

    bool isExplicitWidth() const { return m_Values.isExplicitWidth; }
    bool isExplicitHeight() const { return m_Values.isExplicitHeight; }
    bool isExplicitSize() const { return isExplicitWidth() && isExplicitHeight(); }
    void useExplicitWidth(bool on) { useExplicitSides(on, isExplicitHeight()); }
    void useExplicitHeight(bool on) { useExplicitSides(isExplicitWidth(), on); }
    void useExplicitSize(bool on) { useExplicitSides(on, on); }

    /// What scripts find it by.
    QString getId() const { return m_Values.id; }
    void setId(const QString& id) { change(m_Values.id, id); }
    /// What the user sees in menus.
    QString getName() const { return m_Values.name; }
    void setName(const QString& name) { change(m_Values.name, name); }
    bool isVisible() const { return m_Values.isVisible; }
    void setVisible(bool visible) { change(m_Values.isVisible, visible); }

    QColor getBackgroundColor() const { return m_Values.backgroundColor; }
    void setBackgroundColor(const QColor& color) { change(m_Values.backgroundColor, color); }
    QColor getBorderColor() const { return m_Values.borderColor; }
    void setBorderColor(const QColor& color) { change(m_Values.borderColor, color); }
    Qt::PenStyle getBorderStyle() const { return m_Values.borderStyle; }
    void setBorderStyle(Qt::PenStyle style) { change(m_Values.borderStyle, style); }
    float getBorderTop() const { return m_Values.borderTop; }
    void setBorderTop(float width) { changeBorder(m_Values.borderTop, width); }
    float getBorderRight() const { return m_Values.borderRight; }
    void setBorderRight(float width) { changeBorder(m_Values.borderRight, width); }
    float getBorderBottom() const { return m_Values.borderBottom; }
    void setBorderBottom(float width) { changeBorder(m_Values.borderBottom, width); }
    float getBorderLeft() const { return m_Values.borderLeft; }
    void setBorderLeft(float width) { changeBorder(m_Values.borderLeft, width); }

    /// A change of a member marks its groups too.
    bool isModified() const { return m_IsModified; }
    virtual void setModified(bool modified) { m_IsModified = modified; }
    void informChanged();

    virtual bool isGroup() const { return false; }
    ElementGroup* getGroup() const { return mp_Group; }
    /// Leaves the old group and joins the new one, which may be null.
    void setGroup(ElementGroup* group);
    /// The group around it that is in no group, or else the element itself.
    Element* getOutermost();

    /// From the start tag to the end tag, also when it fails; fires no event.
    bool load(ReportReader& reader);
    bool save(QXmlStreamWriter& writer) const { return saveInternal(writer); }
    /// When false, save() warns, writes nothing and fails, and the form is saved without the element.
    virtual bool isStorable() const { return true; }

    /// The values as the properties panel shows them, made when first asked for. Setting one calls the element's
    /// setter but fires no event for this element: follow it with informChanged().
    zeb::util::CustomDataObject& getParameters();
    /// The dock "Element Properties", made hidden when first asked for; it goes with the element.
    QWidget* getEditorWidget();
    void showEditorPanel();
    /// The caller owns the menu.
    QMenu* createContextMenu();
    void showContextMenu(const QPoint& screenPosition);

protected:
    explicit Element(const QString& name, const QString& id = QString());
    Element(const Element& other);

    ScriptWrapper* createScriptObject() override;
    virtual bool loadInternal(ReportReader& reader) = 0;
    virtual bool saveInternal(QXmlStreamWriter& writer) const = 0;
    /// The attributes that all kinds but groups have.
    void loadDefaultAttributes(const ReportReader& reader);
    void saveDefaultAttributes(QXmlStreamWriter& writer) const;
    virtual void initParameters(ElementParameters& parameters);

    /// A border has another width.
    virtual void bordersChanged() { informChanged(); }
    /// Called while the box moves by this much.
    virtual void moveContent(float /*dx*/, float /*dy*/) {}

    // These three neither fire an event nor mark the element as modified.
    /// Makes both sides explicit.
    void storeBox(float x, float y, float width, float height);
    /// Stores the sides that are not explicit.
    void storeContentSize(const QSizeF& size);
    /// Likewise, with the proportions of this size where one side is explicit.
    void storeProportionalSize(const QSizeF& natural);

    template <class T>
    void change(T& value, const T& newValue)
    {
        if (value == newValue)
            return;
        value = newValue;
        informChanged();
    }

private:
    friend class ElementGroup;
    friend class ElementParameters;

    struct Values
    {
        float x = 0;
        float y = 0;
        float width = 0;
        float height = 0;
        bool isExplicitWidth = false;
        bool isExplicitHeight = false;
        bool isVisible = true;
        float borderTop = 0;
        float borderRight = 0;
        float borderBottom = 0;
        float borderLeft = 0;
        Qt::PenStyle borderStyle = Qt::SolidLine;
        QColor borderColor = Qt::black;
        QColor backgroundColor = Qt::transparent;
        QString id;
        QString name;
    };

    void changeBorder(float& border, float width);
    void useExplicitSides(bool width, bool height);

    Values m_Values;
    bool m_IsModified = false;
    bool m_FiresEvents = true;
    ElementGroup* mp_Group = nullptr;
    std::unique_ptr<ElementParameters> mp_Parameters;
    QPointer<QWidget> mp_Dock;
};

} // namespace zeb::diagram::report
