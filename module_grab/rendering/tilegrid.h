#pragma once

#include <QRect>

#include <algorithm>

namespace zeb::grab {

/// Cuts a picture into square tiles, counted row by row from its lower left corner. Those of the last column and of
/// the last row get what remains, so the first is the largest.
class TileGrid
{
public:
    TileGrid(QSize picture, int edge)
        : m_Picture(picture)
        , m_Edge(edge)
    {
    }

    int getCount() const { return countAlong(m_Picture.width()) * countAlong(m_Picture.height()); }

    /// Its pixels; rows count from the top of the picture.
    QRect getTile(int index) const
    {
        const int columns = countAlong(m_Picture.width());
        const int left = index % columns * m_Edge;
        const int bottom = m_Picture.height() - index / columns * m_Edge;
        const int height = std::min(m_Edge, bottom);
        return {left, bottom - height, std::min(m_Edge, m_Picture.width() - left), height};
    }

private:
    int countAlong(int pixels) const { return pixels / m_Edge + (pixels % m_Edge > 0); }

    QSize m_Picture;
    int m_Edge;
};

} // namespace zeb::grab
