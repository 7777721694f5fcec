/*
 * Paints a colour as a small field, and opens a colour dialog on a left click or the space bar. A
 * colour chosen there passes through setColor(), which stores and repaints, and is then announced
 * by colorSelected() along with the pointer given at construction. An invalid colour is shown as
 * hatching.
 */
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
        // The pen is two pixels wide and centred on the line, so one pixel inwards keeps the frame
        // inside the area.
        painter.drawRect(area.adjusted(1, 1, -1, -1));
    }
    // The base class opens a painter of its own on this widget, and two must not be active at
    // once.
    painter.end();
    QFrame::paintEvent(event);
}

void QColorFrame::mouseReleaseEvent(QMouseEvent* event)
{
    // Letting go outside the field cancels the click.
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

/// Without an event loop of its own: the frame may be deleted while the dialog is open.
void QColorFrame::pickColor()
{
    auto* const dialog = new QColorDialog(m_Color, this);
    dialog->setWindowTitle(tr("Choose a colour"));
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    connect(dialog, &QColorDialog::colorSelected, this, [this](const QColor& picked) {
        setColor(picked);
        emit colorSelected(picked, mp_UserData);
    });
    dialog->setModal(true);
    dialog->show();
}

} // namespace zeb::gui
