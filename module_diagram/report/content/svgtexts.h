#pragma once

#include <QColor>
#include <QFont>
#include <QTransform>

#include <vector>

class QPainter;

namespace zeb::diagram::report {

/// The texts of a diagram. A renderer draws only their outlines, which nobody could search on paper, and which make a
/// file of a long report a hundred times larger.
class SvgTexts
{
public:
    /// Takes them out of an SVG, and returns the rest. Only for one that the program has drawn itself: there, no group
    /// with a text stands in another one that moves it.
    QByteArray takeFrom(const QByteArray& svg);

    /// In the coordinates of the SVG.
    void paint(QPainter& painter) const;

private:
    struct Text
    {
        QTransform transform;
        QPointF place;
        double scale;
        QFont font;
        QColor color;
        QString text;
    };

    void add(const QByteArray& xml, const QTransform& transform);

    std::vector<Text> m_Texts;
};

} // namespace zeb::diagram::report
