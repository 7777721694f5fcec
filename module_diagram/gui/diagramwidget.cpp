/*
 * Owns a diagram, paints it stretched to the widget and translates left clicks back into the
 * diagram's coordinates. The right button, or a request from the container, opens a menu that
 * leads to the settings dialog; its OK swaps the diagram through setDiagram(), which also moves
 * the signal connections to the new model. Changes of the data make the diagram follow and
 * repaint. When a data source is removed, painting stops and the container is deleted later.
 */
#include "module_diagram/gui/diagramwidget.h"

#include "module_diagram/diagrams/diagram.h"
#include "module_diagram/gui/diagramsettingsdialog.h"

#include <QMenu>
#include <QMouseEvent>
#include <QPainter>

using zeb::diagram::model::DiagramModel;

namespace zeb::gui::diagram {

DiagramWidget::DiagramWidget(std::unique_ptr<Diagram> diagram, QWidget* parent)
    : QWidget(parent)
    , mp_Container(parent)
{
    // The menu comes when the button is released; the container must not open another.
    setContextMenuPolicy(Qt::PreventContextMenu);
    setDiagram(std::move(diagram));
}

// Defined here, where Diagram is a complete type, as the unique_ptr needs for deleting it.
DiagramWidget::~DiagramWidget() = default;

// The diagram must not be null, since it is used at once and by later paint events.
void DiagramWidget::setDiagram(std::unique_ptr<Diagram> diagram)
{
    // Has to come before the old diagram is released; a model that outlives it would otherwise go
    // on calling this widget.
    if (mp_Diagram)
        mp_Diagram->getModel()->disconnect(this);
    mp_Diagram = std::move(diagram);
    mp_Diagram->calculatePaintBaseValues();
    setMinimumWidth(mp_Diagram->getSize().width());

    const DiagramModel* const model = mp_Diagram->getModel().get();
    connect(model, &DiagramModel::dataSourceRemoved, this, &DiagramWidget::dataSourceRemoved);
    for (const auto signal : {&DiagramModel::dataAdded, &DiagramModel::dataDeleted, &DiagramModel::dataChanged})
        connect(model, signal, this, &DiagramWidget::dataAdded);
    update();
}

// Needs a container that is not null. The signal comes only if the container's policy is
// Qt::CustomContextMenu, which is not set here.
void DiagramWidget::setContainerWidget(QWidget* container)
{
    if (mp_Container)
        mp_Container->disconnect(this);
    mp_Container = container;
    connect(container, &QWidget::customContextMenuRequested, this,
            [this](const QPoint& position) { showMenu(mp_Container->mapToGlobal(position)); });
}

QSize DiagramWidget::sizeHint() const
{
    return mp_Diagram->getSize();
}

void DiagramWidget::paintEvent(QPaintEvent* event)
{
    // After the source has gone, the size is left empty and the diagram is not touched.
    const QSize size = m_IsClosing ? QSize() : mp_Diagram->getSize();
    if (size.isEmpty())
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setClipRect(event->rect());
    // The origin is at the lower left, and y runs from minus the height at the top to 0 at the
    // bottom. A diagram of 400 x 300 in a widget of 800 x 600 is drawn at twice its size.
    painter.setWindow(0, -size.height(), size.width(), size.height());
    mp_Diagram->draw(&painter);
}

void DiagramWidget::mouseReleaseEvent(QMouseEvent* event)
{
    if (event->button() == Qt::RightButton)
        return showMenu(event->globalPos());
    if (event->button() != Qt::LeftButton || !mp_Diagram->isClickable())
        return;
    const QSize size = mp_Diagram->getSize();
    // Undoes the stretching and counts y upwards from the bottom. With 400 x 300 shown in 800 x
    // 600, a click at (200, 150) becomes (100, 225).
    mp_Diagram->clicked(qRound(event->localPos().x() * size.width() / width()),
                        size.height() - qRound(event->localPos().y() * size.height() / height()));
}

void DiagramWidget::showMenu(const QPoint& globalPosition)
{
    auto* const menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->addAction(QIcon(":/image/settings.png"), tr("Diagram Settings"), this, &DiagramWidget::settingsTriggered);
    menu->popup(globalPosition);
}

/// Without a loop of its own, since the widget may go while the dialog is open.
void DiagramWidget::settingsTriggered()
{
    auto* const dialog = new DiagramSettingsDialog(this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    // The diagram is taken while the signal runs, when the dialog still exists.
    connect(dialog, &QDialog::accepted, this, [this, dialog] { setDiagram(dialog->takeDiagram()); });
    dialog->open();
}

void DiagramWidget::dataAdded()
{
    mp_Diagram->followData();
    update();
}

void DiagramWidget::dataSourceRemoved()
{
    // deleteLater() waits for the event loop, and paint events may come before that; the flag
    // makes them draw nothing. Without a container, the widget itself goes.
    m_IsClosing = true;
    (mp_Container ? mp_Container.data() : this)->deleteLater();
}

} // namespace zeb::gui::diagram
