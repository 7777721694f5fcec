#pragma once

#include "mesh/plyinput.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The header of PLY files.
namespace zeb::mesh::ply {

enum Code {
    NoError = 0,
    CannotOpen = 1,
    NoHeader = 2,
    UnexpectedEnd = 3,
    MissingProperty = 4,
    IndexOutOfRange = 5,
    InvalidValue = 6,
    TooLarge = 7,
    Stopped = -1
};

enum class Format { Text, LittleEndian, BigEndian };

enum class Type { Int8, UInt8, Int16, UInt16, Int32, UInt32, Float, Double };

constexpr bool isReal(Type type)
{
    return type == Type::Float || type == Type::Double;
}

/// In bytes, as binary data.
std::size_t sizeOf(Type type);

struct Property
{
    std::string name;
    Type type;
    std::optional<Type> lengthType; // of lists only
};

struct Element
{
    std::string name;
    std::uint64_t count;
    std::vector<Property> properties;
};

struct Header
{
    Format format;
    char lineEnd; // the character that ends a line; a CR before it counts as blank
    std::vector<Element> elements;
    std::uint64_t size; // in bytes
};

/// None when the file doesn't begin with a sound header.
std::optional<Header> parseHeader(const File& file);

} // namespace zeb::mesh::ply
