#include "kernel/gui/look.h"

#include <QApplication>
#include <QPalette>
#include <QProxyStyle>

namespace zeb::gui {

namespace {

class Style : public QProxyStyle
{
public:
    Style()
        : QProxyStyle("Fusion")
    {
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
    colours.setColor(QPalette::Highlight, QColor("#2a7fbf"));
    colours.setColor(QPalette::HighlightedText, Qt::white);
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
