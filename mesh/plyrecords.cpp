/*
 * Cuts the data of one element into blocks of whole records and reads the values out of them. The
 * constructor turns the properties into fields and, for lists, into the distances that binarySize
 * needs to step through a record without reading its values. takeBlocks goes through the input in
 * order and moves its buffer; after that, blocks can be read independently, because takeText and
 * takeBinary change only the view and record they are given. Both formats share one take, which
 * gets its numbers from a TextSource or a BinarySource.
 */
#include "mesh/plyrecords.h"

#include "mesh/plytext.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace zeb::mesh::ply {
namespace {

std::optional<int> targetOf(const Property& property)
{
    // The place of a name is used as a Value, so the order must be that of the enum; the assertion
    // checks only how many there are.
    static constexpr std::string_view Values[] = {"x", "y", "z", "nx", "ny", "nz", "red", "green", "blue", "alpha"};
    static_assert(std::size(Values) == ValueCount);
    if (!property.lengthType) {
        const auto found = std::find(std::begin(Values), std::end(Values), property.name);
        return found == std::end(Values) ? std::nullopt : std::optional(int(found - Values));
    }
    if ((property.name == "vertex_indices" || property.name == "vertex_index") && !isReal(property.type))
        return Corners;
    if (property.name == "texcoord")
        return TexCoords;
    if (property.name == "color")
        return CornerColors;
    return {};
}

bool isColor(int target, bool isList)
{
    // Values and lists are both numbered from 0, so a target means nothing without isList: 2 is Z
    // for a single value, but CornerColors for a list.
    return isList ? target == CornerColors : target >= Red;
}

/// Real colours run from 0 to 1.
double colorValue(double value, Type type)
{
    // A real 0.5 gives 127.5 and so 128. Integers aren't scaled, whatever their width: a ushort of
    // 300 ends as 255.
    const double scaled = isReal(type) ? std::round(value * 255) : value;
    return scaled > 0 ? std::min(scaled, 255.0) : 0; // NaN becomes 0
}

template <class T>
T load(const char* from, bool isBigEndian)
{
    // The bytes go through memcpy because values in a record needn't be aligned. Little-endian
    // data are copied as they are, which takes a little-endian machine.
    char bytes[sizeof(T)];
    if (isBigEndian)
        std::reverse_copy(from, from + sizeof(T), bytes);
    else
        std::memcpy(bytes, from, sizeof(T));
    T value;
    std::memcpy(&value, bytes, sizeof(T));
    return value;
}

std::int64_t integerAt(const char* from, Type type, bool isBigEndian)
{
    switch (type) {
    case Type::Int8:
        return load<std::int8_t>(from, isBigEndian);
    case Type::UInt8:
        return load<std::uint8_t>(from, isBigEndian);
    case Type::Int16:
        return load<std::int16_t>(from, isBigEndian);
    case Type::UInt16:
        return load<std::uint16_t>(from, isBigEndian);
    case Type::Int32:
        return load<std::int32_t>(from, isBigEndian);
    // UInt32. Real types must not get here; numberAt handles them first, and the header allows
    // none for lengths.
    default:
        return load<std::uint32_t>(from, isBigEndian);
    }
}

double numberAt(const char* from, Type type, bool isBigEndian)
{
    if (type == Type::Float)
        return load<float>(from, isBigEndian);
    if (type == Type::Double)
        return load<double>(from, isBigEndian);
    return double(integerAt(from, type, isBigEndian));
}

/// The values of a record that is known to be complete.
struct BinarySource
{
    const char* at;
    bool isBigEndian;
    Code error = NoError;

    double take(Type type, std::size_t size)
    {
        const double value = numberAt(at, type, isBigEndian);
        at += size;
        return value;
    }
    void skip(std::size_t size) { at += size; }
};

/// The values of a line. After an error they are all 0.
struct TextSource
{
    std::string_view line;
    Code error = NoError;

    double take(Type type, std::size_t)
    {
        const std::string_view word = takeNext();
        const auto value = word.empty() ? std::nullopt : numberIn(word, type);
        // For a missing word takeNext has already set UnexpectedEnd, which must stay; InvalidValue
        // is for words that are no number of this type.
        if (!value && error == NoError)
            error = InvalidValue;
        return value.value_or(0);
    }
    // The word must be there, but isn't checked to be a number.
    void skip(std::size_t) { takeNext(); }

private:
    std::string_view takeNext()
    {
        if (!skipBlanks(line))
            error = UnexpectedEnd;
        return takeWord(line);
    }
};

} // namespace

Records::Records(const Header& header, const Element& element)
    : m_Format(header.format)
    , m_LineEnd(header.lineEnd)
{
    for (const Property& property : element.properties) {
        auto target = targetOf(property);
        // A property that repeats a name or isn't used stays in m_Fields without a target, since
        // its bytes or word must still be passed over.
        if (target && std::exchange(property.lengthType ? m_HasList[*target] : m_HasValue[*target], true))
            target.reset(); // the first of equal names counts
        const std::size_t size = sizeOf(property.type);
        m_Fields.push_back({property.type, property.lengthType, target, size});
        // Single values add up until a list comes, which takes the sum as its distance and starts
        // again from 0. A uchar list of int followed by three uchar gives the distance 0 and
        // leaves 3 behind the lists.
        if (property.lengthType)
            m_Lengths.push_back(
                {std::exchange(m_SizeBehindLists, 0), *property.lengthType, sizeOf(*property.lengthType), size});
        else
            m_SizeBehindLists += size;
    }
}

std::uint64_t Records::smallestSize() const
{
    if (m_Format == Format::Text)
        return 2 * m_Fields.size(); // digits, each with a blank or line end
    std::uint64_t size = 0;
    // A list may be empty, so just its length counts.
    for (const Field& field : m_Fields)
        size += field.lengthType ? sizeOf(*field.lengthType) : field.size;
    return size;
}

/// More than there are bytes when the record goes on beyond them; none when a list has a negative length.
std::optional<std::uint64_t> Records::binarySize(std::string_view data) const
{
    std::uint64_t size = 0;
    for (const Length& length : m_Lengths) {
        const std::uint64_t place = size + length.distance;
        size = place + length.size;
        // The length itself isn't buffered yet. The caller fills up to this size and asks again,
        // so a record with several lists may take several rounds.
        if (size > data.size())
            return size;
        const std::int64_t count = integerAt(data.data() + place, length.type, m_Format == Format::BigEndian);
        if (count < 0)
            return {};
        // With a uchar length of 3 and int values this is 1 + 3 * 4 = 13; three uchar behind the
        // list make it 16.
        size += std::uint64_t(count) * length.valueSize;
    }
    return size + m_SizeBehindLists;
}

/// Blank lines before the record count as part of it.
std::uint64_t Records::textSize(Input& input) const
{
    const std::string_view data = input.buffered();
    std::string_view text = data;
    if (!skipBlanks(text)) {
        // The buffer is now empty, so 1 is more than it holds and makes takeBlocks read on or, at
        // the end of the file, fail.
        input.take(data.size()); // so that no number of blank lines fills the memory
        return 1;
    }
    const std::size_t end = text.find(m_LineEnd);
    if (end != text.npos)
        return data.size() - text.size() + end + 1;
    // Doubling keeps the work for long lines in proportion. The last line may lack its end.
    return std::min<std::uint64_t>(2 * data.size(), input.rest());
}

std::optional<std::uint64_t> Records::sizeOfNext(Input& input) const
{
    return m_Format == Format::Text ? textSize(input) : binarySize(input.buffered());
}

Code Records::takeBlocks(Input& input, std::uint64_t count, std::vector<Block>& blocks) const
{
    blocks.clear();
    while (count > 0) {
        const auto size = sizeOfNext(input);
        if (!size)
            return InvalidValue;
        if (*size > input.buffered().size()) {
            // Filling would move the bytes that the blocks point to. So the call ends with fewer
            // records than asked for, and the caller has to come back for the others.
            if (!blocks.empty())
                break;
            if (!input.fill(*size))
                return UnexpectedEnd;
            // The size may have been only a lower bound, so it is worked out again with more data.
            continue;
        }
        const char* const begin = input.buffered().data();
        if (blocks.empty() || blocks.back().count == BlockSize)
            blocks.push_back({{begin, 0}, 0});
        Block& block = blocks.back();
        // Stretches the view to the end of this record. That works because the records of a block
        // follow each other without a gap.
        block.data = {block.data.data(), std::size_t(begin + *size - block.data.data())};
        ++block.count;
        input.take(std::size_t(*size));
        --count;
    }
    return NoError;
}

template <class Source>
void Records::take(Source& source, Record& record) const
{
    const auto takeValue = [&](const Field& field) {
        const double value = source.take(field.type, field.size);
        return isColor(*field.target, field.lengthType.has_value()) ? colorValue(value, field.type) : value;
    };
    for (const Field& field : m_Fields) {
        if (!field.lengthType) {
            if (field.target)
                record.values[*field.target] = takeValue(field);
            else
                source.skip(field.size);
            continue;
        }
        double left = source.take(*field.lengthType, sizeOf(*field.lengthType));
        // Binary data with a negative length were refused by binarySize; for text this is the
        // first check.
        if (left < 0)
            source.error = InvalidValue;
        // The record is used again for the next one, so the values of the last list must go.
        if (field.target)
            record.lists[*field.target].clear();
        // The error ends the loop, so a text line that claims a billion values stops where its
        // words do.
        for (; left > 0 && source.error == NoError; --left) {
            if (field.target)
                record.lists[*field.target].push_back(takeValue(field));
            else
                source.skip(field.size);
        }
    }
}

Code Records::takeBinary(std::string_view& data, Record& record) const
{
    // Nothing here checks for the end of the data; it relies on takeBlocks having cut whole
    // records.
    BinarySource source{data.data(), m_Format == Format::BigEndian};
    take(source, record);
    data.remove_prefix(std::size_t(source.at - data.data()));
    return source.error;
}

Code Records::takeText(std::string_view& data, Record& record) const
{
    skipBlanks(data);
    TextSource source{data.substr(0, data.find(m_LineEnd))};
    // Passes over the line end too, which the last line may lack. Words left over after the last
    // field are dropped with the line.
    data.remove_prefix(std::min(source.line.size() + 1, data.size()));
    take(source, record);
    return source.error;
}

} // namespace zeb::mesh::ply
