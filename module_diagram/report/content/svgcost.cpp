#include "module_diagram/report/content/svgcost.h"

#include <QXmlStreamReader>

#include <algorithm>

namespace zeb::diagram::report {

namespace {

/// So many elements and letters take a renderer a few seconds.
constexpr qint64 FewParts = 1'000'000;
/// Diagrams take more of them for each part.
constexpr qint64 BytesPerPart = 50;
/// A path of this length takes as long as one element.
constexpr int CharactersPerPart = 32;
/// Every selector is compared with every element.
constexpr qint64 MaxComparisons = 5'000'000;
/// Qt draws and frees nested nodes by recursion.
constexpr int MaxDepth = 1024;

} // namespace

SvgCost::SvgCost(qint64 bytes)
    : m_MaxParts(std::max(FewParts, bytes / BytesPerPart))
{
}

bool SvgCost::add(const QXmlStreamReader& reader)
{
    if (reader.isStartElement())
        startElement(reader);
    else if (reader.isEndElement())
        m_Open.pop_back();
    else if (reader.isCharacters() && !reader.isWhitespace())
        addText(reader.text().toString());
    return m_Parts <= m_MaxParts && m_Open.size() <= MaxDepth;
}

void SvgCost::startElement(const QXmlStreamReader& reader)
{
    const QStringRef name = reader.qualifiedName();
    // Each stop of a gradient is compared with those before it.
    m_Stops = name.endsWith("stop") ? m_Stops + 1 : 0;
    m_IsStyle = name.endsWith("style");
    QString id, reference;
    qint64 parts = 1 + m_Stops;
    for (const QXmlStreamAttribute& attribute : reader.attributes()) {
        if (attribute.qualifiedName().endsWith("id"))
            id = attribute.value().toString();
        else if (attribute.qualifiedName().endsWith("href"))
            reference = attribute.value().mid(1).toString();
        else
            parts += attribute.value().size() / CharactersPerPart;
    }
    if (name.endsWith("glyph"))
        m_PartsOfGlyph = std::max(m_PartsOfGlyph, parts);

    auto [owner, depth] = m_Open.back();
    if (!id.isEmpty()) {
        const int index = m_Named.size();
        m_Named[owner].inner.push_back({index, {}, depth});
        m_Named.emplace_back();
        m_Indices.insert(id, index);
        owner = index;
        depth = 0;
    }
    m_Open.emplace_back(owner, ++depth);
    m_Named[owner].depth = std::max(m_Named[owner].depth, depth);
    if (name.endsWith("use"))
        m_Named[owner].inner.push_back({-1, reference, depth});
    addParts(parts);
}

void SvgCost::addText(const QString& text)
{
    if (m_IsStyle)
        m_Selectors += text.count('{') + text.count(',');
    else
        addParts(text.size());
}

void SvgCost::addParts(qint64 parts)
{
    m_Parts += parts;
    m_Named[m_Open.back().first].parts += parts;
}

bool SvgCost::isAffordable()
{
    return m_Selectors * m_Parts <= MaxComparisons && sumUp(0, 0) && m_Named[0].parts * m_PartsOfGlyph <= m_MaxParts;
}

/// Adds up what is drawn for a named element at this depth; false when that is too much or has no end.
bool SvgCost::sumUp(int index, int level)
{
    Named& named = m_Named[index];
    if (named.state == Named::BeingSummedUp || level + named.depth > MaxDepth)
        return false;
    if (named.state == Named::SummedUp)
        return true;
    named.state = Named::BeingSummedUp;
    for (const Named::Inner& inner : named.inner) {
        for (const int part : inner.index < 0 ? m_Indices.values(inner.reference) : QList<int>{inner.index}) {
            if (!sumUp(part, level + inner.depth))
                return false;
            named.parts += m_Named[part].parts;
            named.depth = std::max(named.depth, inner.depth + m_Named[part].depth);
            if (named.parts > m_MaxParts)
                return false;
        }
    }
    named.state = Named::SummedUp;
    return true;
}

} // namespace zeb::diagram::report
