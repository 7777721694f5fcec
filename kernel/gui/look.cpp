#include "kernel/gui/look.h"

#include <QApplication>
#include <QDockWidget>
#include <QLabel>
#include <QMainWindow>
#include <QMdiArea>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QStyleOption>
#include <QTabBar>

namespace zeb::gui {

namespace {

/// The tabs of panels and of the workspace's windows.
bool showsTitles(const QWidget* tabs)
{
    return tabs && (qobject_cast<QMainWindow*>(tabs->parentWidget()) || qobject_cast<QMdiArea*>(tabs->parentWidget()));
}

class Style : public QProxyStyle
{
public:
    Style()
        : QProxyStyle("Fusion")
    {
    }

    using QProxyStyle::polish;

    void polish(QWidget* widget) override
    {
        QProxyStyle::polish(widget);
        // Qt would take a name like "<img src=…>" for rich text, and open the file. This comes before a label lays out
        // its text, and reaches those of tool tips, message boxes and progress windows too.
        auto* const label = qobject_cast<QLabel*>(widget);
        if (label && label->textFormat() == Qt::AutoText)
            label->setTextFormat(Qt::PlainText);
        // The tabs of panels that have no room are scrolled: cut to three letters, nobody could tell them apart.
        auto* const tabs = qobject_cast<QTabBar*>(widget);
        if (tabs && qobject_cast<QMainWindow*>(tabs->parentWidget()))
            tabs->setElideMode(Qt::ElideNone);
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override
    {
        switch (metric) {
        case PM_ToolBarItemSpacing:
            return 1;
        case PM_ToolBarItemMargin:
            return 2;
        case PM_DockWidgetSeparatorExtent:
            return 6;
        default:
            return QProxyStyle::pixelMetric(metric, option, widget);
        }
    }

    /// An "&" in a title is no mark of a key, and needs room.
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override
    {
        QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (type == CT_TabBarTab && tab && showsTitles(widget))
            size.rwidth() += tab->text.count('&') * option->fontMetrics.horizontalAdvance('&');
        return size;
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* returnData) const override
    {
        if (hint == SH_DialogButtonBox_ButtonsHaveIcons)
            return 0;
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override
    {
        if (qobject_cast<const QDockWidget*>(widget)) {
            if (icon == SP_TitleBarCloseButton)
                return QIcon(":/image/panelclose.png");
            if (icon == SP_TitleBarNormalButton)
                return QIcon(":/image/panelfloat.png");
        }
        return QProxyStyle::standardIcon(icon, option, widget);
    }

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override
    {
        if (element != PE_IndicatorTabClose)
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        if (option->state & (State_MouseOver | State_Raised) && option->state & State_Enabled)
            drawHover(painter, option->rect);
        QIcon(":/image/panelclose.png").paint(painter, option->rect.adjusted(2, 2, -2, -2));
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override
    {
        const auto* tab = qstyleoption_cast<const QStyleOptionTab*>(option);
        if (element == CE_TabBarTabLabel && tab && showsTitles(widget)) {
            QStyleOptionTab plain = *tab;
            plain.text.replace('&', "&&");
            return QProxyStyle::drawControl(element, &plain, painter, widget);
        }
        const auto* dock = qstyleoption_cast<const QStyleOptionDockWidget*>(option);
        if (element != CE_DockWidgetTitle || !dock)
            return QProxyStyle::drawControl(element, option, painter, widget);
        painter->fillRect(option->rect, QColor("#dfe3e9"));
        const QRect room = proxy()->subElementRect(SE_DockWidgetTitleBarText, option, widget).adjusted(4, 0, -4, 0);
        const QString text = option->fontMetrics.elidedText(dock->title, Qt::ElideRight, room.width());
        proxy()->drawItemText(painter, room, Qt::AlignLeft | Qt::AlignVCenter, option->palette, true, text,
                              QPalette::WindowText);
    }

    /// The title of the active workspace window is white, and would fade on the pale highlight.
    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override
    {
        const auto* title = qstyleoption_cast<const QStyleOptionTitleBar*>(option);
        if (control != CC_TitleBar || !title)
            return QProxyStyle::drawComplexControl(control, option, painter, widget);
        QStyleOptionTitleBar accented = *title;
        accented.palette.setBrush(QPalette::Highlight, title->palette.link());
        QProxyStyle::drawComplexControl(control, &accented, painter, widget);
    }

private:
    static void drawHover(QPainter* painter, const QRect& rect)
    {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(Qt::NoPen);
        painter->setBrush(QColor("#c9d0da"));
        painter->drawRoundedRect(rect, 3, 3);
        painter->restore();
    }
};

QPalette palette()
{
    const QColor text("#2e3440");
    const QColor faint("#98a0ae");
    QPalette colours(QColor("#eef0f3"), QColor("#f1f3f5"));
    colours.setColor(QPalette::WindowText, text);
    colours.setColor(QPalette::ButtonText, text);
    colours.setColor(QPalette::Text, text);
    colours.setColor(QPalette::PlaceholderText, faint);
    colours.setColor(QPalette::Base, Qt::white);
    colours.setColor(QPalette::AlternateBase, QColor("#f6f7f9"));
    colours.setColor(QPalette::Highlight, QColor("#c8dff0"));
    colours.setColor(QPalette::HighlightedText, text);
    colours.setColor(QPalette::Link, QColor("#2a7fbf"));
    colours.setColor(QPalette::ToolTipBase, QColor("#3b4252"));
    colours.setColor(QPalette::ToolTipText, QColor("#eef0f3"));
    for (const auto role : {QPalette::WindowText, QPalette::ButtonText, QPalette::Text})
        colours.setColor(QPalette::Disabled, role, faint);
    colours.setColor(QPalette::Disabled, QPalette::Highlight, QColor("#c9ced7"));
    return colours;
}

} // namespace

void installLook()
{
    QApplication::setStyle(new Style);
    QApplication::setPalette(palette());
}

} // namespace zeb::gui
