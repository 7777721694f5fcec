#include "kernel/gui/qcolorframe.h"

#include <QColorDialog>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

namespace zeb::gui {

QColorFrame::QColorFrame(const QColor& color, void* userData, QWidget* parent)
    : QFrame(parent)
    , m_Color(color)
    , mp_UserData(userData)
{
    setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    setFocusPolicy(Qt::TabFocus);
    setCursor(Qt::PointingHandCursor);
    setMinimumSize(24, 16);
    setAccessibleName(tr("Colour"));
}

QSize QColorFrame::sizeHint() const
{
    return {48, fontMetrics().height() + 8};
}

QColor QColorFrame::getColor() const
{
    return m_Color;
}

void QColorFrame::setColor(const QColor& color)
{
    m_Color = color;
    update();
}

void QColorFrame::paintEvent(QPaintEvent* event)
{
    QPainter painter(this);
    const QRect area = contentsRect();
    if (!m_Color.isValid())
        painter.fillRect(area, QBrush(palette().color(QPalette::Mid), Qt::BDiagPattern));
    else
        painter.fillRect(area, m_Color);
    if (hasFocus()) {
        painter.setPen(QPen(palette().color(QPalette::Link), 2));
        painter.drawRect(area.adjusted(1, 1, -1, -1));
    }
    painter.end();
    QFrame::paintEvent(event);
}

void QColorFrame::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::LeftButton && rect().contains(event->pos()))
        pickColor();
}

void QColorFrame::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_Space)
        pickColor();
    else
        QFrame::keyPressEvent(event);
}

void QColorFrame::pickColor()
{
    const QColor picked = QColorDialog::getColor(m_Color, this, tr("Choose a colour"));
    if (!picked.isValid())
        return;
    setColor(picked);
    emit colorSelected(picked, mp_UserData);
}

} // namespace zeb::gui
