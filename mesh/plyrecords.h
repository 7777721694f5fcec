#pragma once

#include "mesh/plyformat.h"

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

/// The data of PLY files.
namespace zeb::mesh::ply {

/// What a mesh uses of a vertex or face: single values, and lists.
enum Value { X, Y, Z, NormalX, NormalY, NormalZ, Red, Green, Blue, Alpha, ValueCount };
enum List { Corners, TexCoords, CornerColors, ListCount };

/// One vertex or face. Colours run from 0 to 255, whatever their type in the file.
struct Record
{
    double values[ValueCount] = {};
    std::vector<double> lists[ListCount];
};

/// Whole records that lie in memory one after the other.
struct Block
{
    std::string_view data;
    std::size_t count;
};

/// Reads the records of one element. First they are only cut into blocks, which is quick; then any thread may read the
/// values of a block.
class Records
{
public:
    static constexpr std::size_t BlockSize = 1 << 12;

    Records(const Header& header, const Element& element);

    bool has(Value value) const { return m_HasValue[value]; }
    bool has(List list) const { return m_HasList[list]; }
    bool hasNormals() const { return has(NormalX) && has(NormalY) && has(NormalZ); }
    bool hasColors() const { return has(Red) && has(Green) && has(Blue); }
    /// In bytes.
    std::uint64_t smallestSize() const;

    /// Takes the next records, up to `count`, as blocks of BlockSize; the last one may be smaller. They are valid until
    /// the next call. On an error there may be sound records before it.
    Code takeBlocks(Input& input, std::uint64_t count, std::vector<Block>& blocks) const;

    /// Calls use(record) for each record until it answers an error, or the data have one.
    template <class Use>
    Code read(Block block, const Use& use) const
    {
        Record record;
        record.values[Alpha] = 255;
        Code code = NoError;
        for (std::size_t i = 0; i < block.count && code == NoError; ++i) {
            code = m_Format == Format::Text ? takeText(block.data, record) : takeBinary(block.data, record);
            if (code == NoError)
                code = use(record);
        }
        return code;
    }

private:
    struct Field
    {
        Type type;
        std::optional<Type> lengthType; // of lists only
        std::optional<int> target;      // a Value or List, if the mesh uses it
        std::size_t size;               // of one value in binary data
    };

    /// Where the length of a list stands, and what depends on it.
    struct Length
    {
        std::size_t distance; // from the end of the list before it, or from the begin of the record
        Type type;
        std::size_t size;
        std::size_t valueSize;
    };

    std::optional<std::uint64_t> sizeOfNext(Input& input) const;
    std::optional<std::uint64_t> binarySize(std::string_view data) const;
    std::uint64_t textSize(Input& input) const;
    Code takeText(std::string_view& data, Record& record) const;
    Code takeBinary(std::string_view& data, Record& record) const;
    template <class Source>
    void take(Source& source, Record& record) const;

    Format m_Format;
    char m_LineEnd;
    bool m_HasValue[ValueCount] = {};
    bool m_HasList[ListCount] = {};
    std::vector<Field> m_Fields;
    std::vector<Length> m_Lengths;
    std::size_t m_SizeBehindLists = 0; // of the values after the last list
};

} // namespace zeb::mesh::ply
