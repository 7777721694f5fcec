/*
 * Reads words and numbers from a line of text, whatever the locale. Calling skipBlanks() and
 * takeWord() in turn walks through a line, since both shorten the view they are given; numberIn()
 * then turns a word into a value. Integers are checked against the range of their type. Real
 * numbers are split into digits and a power of ten, which a single multiplication or division
 * joins if both are small enough; the rest goes to std::from_chars.
 */
#include "mesh/plytext.h"

#include <algorithm>
#include <cfloat>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

namespace zeb::mesh::ply {
namespace {

// Doubles hold powers of ten exactly up to 10^22, as 5^22 is still below 2^53. A further entry
// would be rounded.
constexpr double PowersOfTen[] = {1e0,  1e1,  1e2,  1e3,  1e4,  1e5,  1e6,  1e7,  1e8,  1e9,  1e10, 1e11,
                                  1e12, 1e13, 1e14, 1e15, 1e16, 1e17, 1e18, 1e19, 1e20, 1e21, 1e22};

bool isBlank(char c)
{
    return c == ' ' || c == '\t' || c == '\r' || c == '\n' || c == '\v' || c == '\f';
}

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

/// A number in the usual notation: digits * 10^exponent.
struct Decimal
{
    std::uint64_t digits = 0;
    int length = 0; // of the digits, without leading zeros
    int exponent = 0;
    bool isNegative = false;
};

const char* takeSign(const char* at, const char* end, bool& isNegative)
{
    if (at == end || (*at != '-' && *at != '+'))
        return at;
    isNegative = *at == '-';
    return at + 1;
}

const char* takeDigits(const char* at, const char* end, Decimal& decimal)
{
    for (; at < end && isDigit(*at); ++at) {
        // From 20 digits on this may wrap around, so `digits` means something only after a check
        // of `length`.
        decimal.digits = decimal.digits * 10 + std::uint64_t(*at - '0');
        // Zeros count only after another digit: "007" has length 1 and "0.050" has length 2.
        decimal.length += decimal.length > 0 || *at != '0';
    }
    return at;
}

const char* takeExponent(const char* at, const char* end, Decimal& decimal)
{
    // The cap keeps exponent * 10 + 9 within an int, however many digits follow.
    constexpr int BeyondAllRanges = 100000;
    bool isNegative = false;
    int exponent = 0;
    const char* const first = takeSign(at, end, isNegative);
    for (at = first; at < end && isDigit(*at); ++at)
        exponent = std::min(exponent * 10 + (*at - '0'), BeyondAllRanges);
    decimal.exponent += isNegative ? -exponent : exponent;
    // Without digits, as in "1e" or "1e+", this is no number.
    return at == first ? nullptr : at;
}

/// Returns where the number ends, or null when it is written in another way.
const char* takeDecimal(const char* at, const char* end, Decimal& decimal)
{
    at = takeSign(at, end, decimal.isNegative);
    const char* const first = at;
    at = takeDigits(at, end, decimal);
    std::ptrdiff_t count = at - first;
    if (at < end && *at == '.') {
        const char* const fraction = at + 1;
        at = takeDigits(fraction, end, decimal);
        // Set before takeExponent() adds its part: "1.25e3" gives digits 125 and exponent -2 + 3 =
        // 1, so 1250.
        decimal.exponent = -int(at - fraction);
        count += at - fraction;
    }
    if (count == 0)
        return nullptr;
    return at < end && (*at == 'e' || *at == 'E') ? takeExponent(at + 1, end, decimal) : at;
}

/// Exact for few digits and small exponents, since then both operands are: one rounding is the right one.
std::optional<double> simpleValue(const Decimal& decimal)
{
    constexpr std::uint64_t ExactIntegers = std::uint64_t(1) << 53;
    // Up to 18 digits can't have wrapped around, so the comparison with 2^53 holds only together
    // with the first test.
    if (decimal.length > 18 || decimal.digits > ExactIntegers || std::abs(decimal.exponent) > 22)
        return {};
    const double digits = double(decimal.digits);
    const double power = PowersOfTen[std::abs(decimal.exponent)];
    const double value = decimal.exponent < 0 ? digits / power : digits * power;
    return decimal.isNegative ? -value : value;
}

/// Whether a rounded double can be rounded once more to float: not when it lies halfway between two floats, because the
/// number itself may lie beside it.
bool roundsToFloat(double value)
{
    std::uint64_t bits;
    std::memcpy(&bits, &value, sizeof bits);
    // A double has 29 bits more than a float. The mask takes these; if just the highest is set,
    // the value is exactly halfway. Below FLT_MIN floats keep fewer bits, so halfway looks
    // different there.
    return value == 0 || ((bits & 0x1fffffff) != 0x10000000 && std::abs(value) >= FLT_MIN);
}

/// For what the short way can't read: many digits, large exponents, "inf" and "nan".
template <class Real>
std::optional<double> anyValue(const char* begin, const char* end)
{
    bool isNegative = false;
    const char* const first = takeSign(begin, end, isNegative);
    // Old Windows programs write "1.#QNAN", "-1.#IND00" and "1.#INF".
    if (std::string_view(first, std::size_t(end - first)).substr(0, 3) == "1.#")
        return std::numeric_limits<double>::quiet_NaN();
    // Parsed as the target type itself, so that a float is rounded once and not by way of double.
    Real value = 0;
    // std::from_chars accepts a minus in front but no plus.
    const auto [last, error] = std::from_chars(*begin == '+' ? begin + 1 : begin, end, value);
    if (last != end || error == std::errc::invalid_argument)
        return {};
    if (error == std::errc())
        return value;
    Decimal decimal;
    takeDecimal(begin, end, decimal);
    // The number was out of range, and its size tells on which side: "1e400" has 1 + 400 > 0 and
    // becomes infinity, "1e-400" has 1 - 400 < 0 and becomes zero.
    const double size = decimal.length + decimal.exponent > 0 ? std::numeric_limits<double>::infinity() : 0;
    return decimal.isNegative ? -size : size;
}

std::optional<double> realNumber(const char* begin, const char* end, Type type)
{
    Decimal decimal;
    if (takeDecimal(begin, end, decimal) == end) {
        const std::optional<double> value = simpleValue(decimal);
        if (value && type == Type::Double)
            return value;
        // This can't overflow: 2^53 * 10^22 is about 9e37, below the largest float.
        if (value && roundsToFloat(*value))
            return float(*value);
    }
    return type == Type::Float ? anyValue<float>(begin, end) : anyValue<double>(begin, end);
}

std::optional<double> integer(const char* begin, const char* end, Type type)
{
    Decimal decimal;
    const char* const first = takeSign(begin, end, decimal.isNegative);
    // Without the first test a lone sign would read as 0. Ten digits are enough for 4294967295 and
    // fit easily into 64 bits.
    if (first == end || takeDigits(first, end, decimal) != end || decimal.length > 10)
        return {};
    const int bits = 8 * int(sizeOf(type));
    const bool isSigned = type == Type::Int8 || type == Type::Int16 || type == Type::Int32;
    const std::int64_t value = decimal.isNegative ? -std::int64_t(decimal.digits) : std::int64_t(decimal.digits);
    // With 8 bits the limits are -128 and 127 if signed, 0 and 255 if not.
    const std::int64_t high = (std::int64_t(1) << (isSigned ? bits - 1 : bits)) - 1;
    const std::int64_t low = isSigned ? -high - 1 : 0;
    return value >= low && value <= high ? std::optional(double(value)) : std::nullopt;
}

} // namespace

bool skipBlanks(std::string_view& line)
{
    const char* at = line.begin();
    while (at < line.end() && isBlank(*at))
        ++at;
    line.remove_prefix(std::size_t(at - line.begin()));
    return !line.empty();
}

std::string_view takeWord(std::string_view& line)
{
    const char* end = line.begin();
    while (end < line.end() && !isBlank(*end))
        ++end;
    // The word shares the characters of the line, so it lives no longer than they do. It is empty
    // if the line begins with a blank.
    const std::string_view word = line.substr(0, std::size_t(end - line.begin()));
    line.remove_prefix(word.size());
    return word;
}

std::optional<double> numberIn(std::string_view word, Type type)
{
    return isReal(type) ? realNumber(word.begin(), word.end(), type) : integer(word.begin(), word.end(), type);
}

} // namespace zeb::mesh::ply
