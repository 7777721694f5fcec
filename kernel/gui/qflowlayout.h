/*
 * Declares the overrides through which Qt adds, counts, takes, measures and places the items of a
 * wrapping layout.
 */
#pragma once

#include <QLayout>
#include <QList>
#include <QStyle>

namespace zeb::gui {

/// Wraps its items like text.
class QFlowLayout : public QLayout
{
public:
    explicit QFlowLayout(int margin = -1, int horizontalSpacing = -1, int verticalSpacing = -1);
    ~QFlowLayout() override;

    void addItem(QLayoutItem* item) override;
    int count() const override;
    QLayoutItem* itemAt(int index) const override;
    // Qt walks through a layout until it gets null, so an index out of range has to give null.
    QLayoutItem* takeAt(int index) override;
    Qt::Orientations expandingDirections() const override;
    bool hasHeightForWidth() const override;
    int heightForWidth(int width) const override;
    QSize minimumSize() const override;
    QSize sizeHint() const override;
    void setGeometry(const QRect& rect) override;

private:
    int getSpacing(int wanted, QStyle::PixelMetric metric) const;
    int place(const QRect& rect, bool apply) const;

    // Raw pointers, so the list itself deletes nothing: QLayout leaves that to its subclasses.
    QList<QLayoutItem*> m_Items;
    int m_HorizontalSpacing;
    int m_VerticalSpacing;
};

} // namespace zeb::gui
