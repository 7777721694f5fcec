#pragma once

#include <QPointer>
#include <QWidget>

#include <memory>

namespace zeb::diagram::diagrams {
class Diagram;
}

namespace zeb::gui::diagram {

/// Shows a diagram, stretched to the widget, and follows its data. When their source goes, so does the container.
class DiagramWidget : public QWidget
{
    Q_OBJECT

public:
    using Diagram = zeb::diagram::diagrams::Diagram;

    /// The parent is the container.
    explicit DiagramWidget(std::unique_ptr<Diagram> diagram, QWidget* parent = nullptr);
    ~DiagramWidget() override;

    Diagram* getDiagram() const { return mp_Diagram.get(); }
    void setDiagram(std::unique_ptr<Diagram> diagram);
    /// The container's requests for a context menu open this widget's.
    void setContainerWidget(QWidget* container);

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    void showMenu(const QPoint& globalPosition);
    void settingsTriggered();
    void dataAdded();
    void dataSourceRemoved();

    std::unique_ptr<Diagram> mp_Diagram;
    QPointer<QWidget> mp_Container;
    bool m_IsClosing = false;
};

} // namespace zeb::gui::diagram
