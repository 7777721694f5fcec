#pragma once

#include <QLayout>

#include <map>

namespace zeb::gui {

/// One widget above, one below, and one that takes the rest.
class QBorderLayout : public QLayout
{
public:
    enum Position { North = 1, South = 2, Center = 4 };

    explicit QBorderLayout(QWidget* parent = nullptr, int margin = 0, int spacing = -1);
    ~QBorderLayout() override;

    void addWidget(QWidget* widget, Position position);

    void addItem(QLayoutItem* item) override;
    int count() const override;
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;
    QSize minimumSize() const override;
    QSize sizeHint() const override;
    void setGeometry(const QRect& rect) override;

private:
    QLayoutItem* getVisible(Position position) const;
    static int getHeight(const QLayoutItem* item, int width);
    /// The places below each other, measured with this function.
    QSize stack(QSize (QLayoutItem::*getSize)() const) const;

    std::map<Position, QLayoutItem*> m_Items;
};

} // namespace zeb::gui
