#pragma once

#include <QMultiHash>
#include <QString>

#include <vector>

class QXmlStreamReader;

namespace zeb::diagram::report {

/// Counts what a renderer will have to draw, while the file is only read. A few lines can ask for more than it could
/// ever do: a "use" draws all that it refers to, which may use other parts in turn. What the length of the file
/// explains is never too much.
class SvgCost
{
public:
    explicit SvgCost(qint64 bytes);

    /// To be called after every step of the reader; false when that is too much.
    bool add(const QXmlStreamReader& reader);
    /// At the end of the file.
    bool isAffordable();

private:
    /// An element with an id, and all inside that has none.
    struct Named
    {
        struct Inner
        {
            /// The place in m_Named of a named element inside; negative when this is a "use".
            int index;
            QString reference;
            int depth;
        };

        qint64 parts = 0;
        int depth = 0;
        std::vector<Inner> inner;
        enum { New, BeingSummedUp, SummedUp } state = New;
    };

    void startElement(const QXmlStreamReader& reader);
    void addText(const QString& text);
    void addParts(qint64 parts);
    bool sumUp(int index, int level);

    const qint64 m_MaxParts;
    /// The first stands for the file.
    std::vector<Named> m_Named{1};
    QMultiHash<QString, int> m_Indices;
    /// For each open element the named one that it belongs to, and how deep it stands in that.
    std::vector<std::pair<int, int>> m_Open{{0, 0}};
    qint64 m_Parts = 0;
    qint64 m_Selectors = 0;
    qint64 m_PartsOfGlyph = 1;
    int m_Stops = 0;
    bool m_IsStyle = false;
};

} // namespace zeb::diagram::report
