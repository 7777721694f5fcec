#pragma once

#include <QColor>
#include <QFrame>

namespace zeb::gui {

/// Shows a colour; a click lets the user pick another.
class QColorFrame : public QFrame
{
    Q_OBJECT
public:
    explicit QColorFrame(const QColor& color = QColor(), void* userData = nullptr, QWidget* parent = nullptr);

    QSize sizeHint() const override;

    QColor getColor() const;
    /// Emits nothing.
    void setColor(const QColor& color);

signals:
    /// The user picked a colour.
    void colorSelected(QColor color, void* userData);

protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void pickColor();

    QColor m_Color;
    void* mp_UserData;
};

} // namespace zeb::gui
