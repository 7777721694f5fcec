/*
 * Draws an action as a flat card and passes clicks on to it. Icon, text and tool tip are taken
 * once, in the constructor, so later changes to the action don't reach the card.
 */
#include "welcome/gui/welcomebutton.h"

#include <QAction>
#include <QPainter>

namespace zeb::gui::welcome {

namespace {

constexpr int Height = 40;
constexpr int IconSide = 24;
constexpr int Padding = 14;
constexpr int CornerRadius = 6;

} // namespace

WelcomeButton::WelcomeButton(QAction* action)
    : QPushButton(action->icon(), action->text())
{
    setToolTip(action->toolTip());
    setFixedHeight(Height);
    setCursor(Qt::PointingHandCursor);
    // Makes Qt repaint on enter and leave, as the colors in paintEvent depend on underMouse().
    setAttribute(Qt::WA_Hover);
    // Return presses the one that has the focus.
    setAutoDefault(true);
    connect(this, &QPushButton::clicked, action, &QAction::trigger);
}

void WelcomeButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(hasFocus() || underMouse() ? palette().link().color() : QColor("#cdd5ea"));
    painter.setBrush(isDown() ? palette().highlight().color() : QColor(underMouse() ? "#f4f9fd" : "#ffffff"));
    // Half a pixel inward centers the one pixel wide outline on whole pixels, so it stays sharp
    // and inside the widget.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), CornerRadius, CornerRadius);

    // The icon gets (40 - 24) / 2 = 8 pixels above it, and the text starts at 2 * 14 + 24 = 52.
    icon().paint(&painter, Padding, (height() - IconSide) / 2, IconSide, IconSide);
    painter.setPen(palette().buttonText().color());
    painter.drawText(rect().adjusted(2 * Padding + IconSide, 0, -Padding, 0), Qt::AlignVCenter | Qt::TextShowMnemonic,
                     text());
}

} // namespace zeb::gui::welcome
