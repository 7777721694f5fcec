#pragma once

#include <QByteArray>

#include <optional>
#include <vector>

namespace zeb::diagram::report {

/// A part of a text that is too long to be copied.
struct Excerpt
{
    QByteArray whole;
    int start = 0;
    int length = 0;

    bool isEmpty() const { return length == 0; }
    /// Valid while the excerpt lives.
    QByteArray view() const { return QByteArray::fromRawData(whole.constData() + start, length); }
};

/// The XML of a report in pieces, of which each can be read alone.
struct CutReport
{
    /// All but what stands on the pages.
    QByteArray frame;
    /// Each with its own tags, or empty when nothing stands on it.
    std::vector<Excerpt> pages;
};

/// Only looks for the tags of pages, which takes a fraction of the time of reading. Nothing for a text whose pieces
/// could mean something else than the whole, and for one that ends in the middle of a page.
std::optional<CutReport> cutIntoPages(const QByteArray& xml);

} // namespace zeb::diagram::report
