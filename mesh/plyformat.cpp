/*
 * Turns the first bytes of a file into a Header, or into nothing when a line of it is broken.
 * parseHeader reads them into one text, Lines hands that out line by line, wordsOf splits each
 * line, and readLine adds what it says to the format and the elements. The order of lines matters:
 * a property belongs to the element declared last before it. The words are views into the text, so
 * names are copied into strings.
 */
#include "mesh/plyformat.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace zeb::mesh::ply {
namespace {

// Bounds the memory for the header at 1 MiB. When end_header and its line end don't come within
// that, parseHeader gives none.
constexpr std::uint64_t MaximalHeaderSize = 1 << 20;

std::vector<std::string_view> wordsOf(std::string_view line)
{
    constexpr std::string_view Blanks = " \t\r";
    std::vector<std::string_view> words;
    // The last word may have no blank after it, so npos becomes the size of the line; the next
    // search then starts at the end, finds nothing and ends the loop.
    for (std::size_t begin = line.find_first_not_of(Blanks); begin != line.npos;) {
        const std::size_t end = std::min(line.find_first_of(Blanks, begin), line.size());
        words.push_back(line.substr(begin, end - begin));
        begin = line.find_first_not_of(Blanks, end);
    }
    return words;
}

std::optional<Format> formatNamed(std::string_view name)
{
    if (name == "ascii")
        return Format::Text;
    if (name == "binary_little_endian")
        return Format::LittleEndian;
    if (name == "binary_big_endian")
        return Format::BigEndian;
    return {};
}

std::optional<Type> typeNamed(std::string_view name)
{
    // The number of a row is cast to Type, so the rows must keep the order of its enumerators:
    // ushort is in row 3, and so is Type::UInt16.
    static constexpr std::string_view Names[][2] = {{"char", "int8"},     {"uchar", "uint8"},   {"short", "int16"},
                                                    {"ushort", "uint16"}, {"int", "int32"},     {"uint", "uint32"},
                                                    {"float", "float32"}, {"double", "float64"}};
    for (int i = 0; i < 8; ++i) {
        if (name == Names[i][0] || name == Names[i][1])
            return Type(i);
    }
    return {};
}

/// Counts beyond the range become the highest one, which no file can hold.
std::optional<std::uint64_t> countIn(std::string_view word)
{
    std::uint64_t count = 0;
    const auto [end, error] = std::from_chars(word.begin(), word.end(), count);
    // The word must be digits to its end: 12x and -1 give none. With too many digits from_chars
    // still goes past them all, so only the error tells.
    if (end != word.end() || error == std::errc::invalid_argument)
        return {};
    return error == std::errc() ? count : std::numeric_limits<std::uint64_t>::max();
}

/// The words after "property".
std::optional<Property> propertyIn(const std::vector<std::string_view>& words)
{
    if (words.size() == 3) {
        const auto type = typeNamed(words[1]);
        return type ? std::optional(Property{std::string(words[2]), *type, {}}) : std::nullopt;
    }
    if (words.size() != 5 || words[1] != "list")
        return {};
    const auto lengthType = typeNamed(words[2]);
    const auto type = typeNamed(words[3]);
    // Records reads lengths as integers, so a real type is refused for them here.
    if (!lengthType || isReal(*lengthType) || !type)
        return {};
    return Property{std::string(words[4]), *type, lengthType};
}

/// The lines of a text, taken one after the other. The first one tells how all of them end.
class Lines
{
public:
    explicit Lines(std::string_view text)
        : m_Rest(text)
    {
        // After CR LF the end is LF, and the CR stays at the end of each line, where wordsOf drops
        // it. Only a CR without LF behind it becomes the end itself.
        const std::size_t end = text.find_first_of("\r\n");
        if (end != text.npos && text[end] == '\r' && text.substr(end, 2) != "\r\n")
            m_End = '\r';
    }

    char end() const { return m_End; }
    /// None when the next line has no end.
    std::optional<std::string_view> take()
    {
        const std::size_t size = m_Rest.find(m_End);
        if (size == m_Rest.npos)
            return {};
        const std::string_view line = m_Rest.substr(0, size);
        m_Rest.remove_prefix(size + 1);
        return line;
    }
    std::string_view rest() const { return m_Rest; }

private:
    std::string_view m_Rest;
    char m_End = '\n';
};

/// Reads one line between the first and the last; false when it is broken.
bool readLine(const std::vector<std::string_view>& words, std::optional<Format>& format, std::vector<Element>& elements)
{
    // Comments, also those that an exporter has written as free text.
    if (words.empty() || (words[0] != "format" && words[0] != "element" && words[0] != "property"))
        return true;
    if (words[0] == "format" && words.size() == 3 && words[2] == "1.0") {
        format = formatNamed(words[1]);
        return format.has_value();
    }
    if (words[0] == "element" && words.size() == 3) {
        const auto count = countIn(words[2]);
        elements.push_back({std::string(words[1]), count.value_or(0), {}});
        return count.has_value();
    }
    if (words[0] == "property" && !elements.empty()) {
        const auto property = propertyIn(words);
        if (property)
            elements.back().properties.push_back(*property);
        return property.has_value();
    }
    return false;
}

} // namespace

std::size_t sizeOf(Type type)
{
    static constexpr std::size_t Sizes[] = {1, 1, 2, 2, 4, 4, 4, 8};
    return Sizes[int(type)];
}

std::optional<Header> parseHeader(const File& file)
{
    std::string text(std::min(file.size(), MaximalHeaderSize), '\0');
    text.resize(file.read(text.data(), text.size(), 0));
    Lines lines(text);
    const auto first = lines.take();
    if (!first || (*first != "ply" && *first != "ply\r"))
        return {};
    std::optional<Format> format;
    std::vector<Element> elements;
    while (const auto line = lines.take()) {
        const auto words = wordsOf(*line);
        // The size runs up to the byte after the end of this line, where the data begin. Without a
        // format line before it there is no header.
        if (words.size() == 1 && words[0] == "end_header")
            return format ? std::optional(Header{*format, lines.end(), elements, text.size() - lines.rest().size()})
                          : std::nullopt;
        if (!readLine(words, format, elements))
            return {};
    }
    return {};
}

} // namespace zeb::mesh::ply
