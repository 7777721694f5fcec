/*
 * Converts the values of QSettings to INI text and back, through the functions that
 * getSettingsFormat() registers. When reading, Reader goes through the bytes once, from group to
 * key to value, and toValue() restores the types. When writing, toFile() sorts the values into
 * groups, while escapedKey() and escapedValue() turn them into plain ASCII. The two directions
 * mirror each other, toText() with toValue() and escaped() with readEscape(), so a change to one
 * needs its counterpart.
 */
#include "kernel/io/settingsformat.h"

#include <QDataStream>
#include <QFileDevice>

#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <map>

namespace zeb::io {

namespace {

using Values = QSettings::SettingsMap;

constexpr char Variant[] = "@Variant(";
constexpr char Bytes[] = "@ByteArray(";
// Understood when reading, while toText() writes texts without it.
constexpr char Text[] = "@String(";
constexpr char Invalid[] = "@Invalid()";
/// Keys without a group stand in the first, those of a group with that name in the second.
constexpr char NoGroup[] = "General";
constexpr char GeneralGroup[] = "%General";

bool isLineEnd(char c)
{
    return c == '\n' || c == '\r';
}

bool isBlank(char c)
{
    return c == ' ' || c == '\t';
}

/// One character for each byte, also for those that are 0.
QString toCharacters(const QByteArray& bytes)
{
    return QString::fromLatin1(bytes.constData(), bytes.size());
}

/// Texts begin with "@" when they stand for something else, and with two when they do not.
QVariant toValue(const QString& text)
{
    const auto inside = [&text](const char* type) { return text.mid(int(qstrlen(type))).chopped(1); };
    if (!text.startsWith('@'))
        return text;
    if (text == Invalid)
        return QVariant();
    if (text.endsWith(')') && text.startsWith(Bytes))
        return inside(Bytes).toLatin1();
    if (text.endsWith(')') && text.startsWith(Text))
        return inside(Text);
    if (text.endsWith(')') && text.startsWith(Variant)) {
        QDataStream stream(inside(Variant).toLatin1());
        stream.setVersion(QDataStream::Qt_4_0);
        QVariant value;
        stream >> value;
        return value;
    }
    // "@@home" is the text "@home"; any other that begins with "@" stays as it is.
    return text.startsWith("@@") ? text.mid(1) : text;
}

QVariant toValue(const QStringList& texts)
{
    QVariantList values;
    bool areTexts = true;
    for (const QString& text : texts) {
        values << toValue(text);
        areTexts &= values.last().type() == QVariant::String;
    }
    return areTexts ? QVariant(QVariant(values).toStringList()) : values;
}

class Reader
{
public:
    // Starts behind a UTF-8 byte-order mark, which would otherwise become part of the first key or
    // hide a "[" there.
    explicit Reader(const QByteArray& text)
        : m_Text(text)
        , m_At(text.startsWith("\xef\xbb\xbf") ? 3 : 0)
    {
    }

    void read(Values& values)
    {
        QString group;
        while (skipBlankLines()) {
            if (peek() == ';')
                takeLineUntil('\n');
            else if (peek() == '[')
                group = readGroup();
            else if (const QByteArray key = takeLineUntil('='); isAt('='))
                values.insert(group + toKey(key), readValue());
        }
        // A line that begins with "=" outside a group has an empty key.
        values.remove(QString());
    }

private:
    // The end of the text looks like the end of a line, so loops that stop at line ends need no
    // check of their own.
    char peek() const { return m_At < m_Text.size() ? m_Text[m_At] : '\n'; }
    bool isAt(char c) const { return m_At < m_Text.size() && m_Text[m_At] == c; }

    bool skipBlankLines()
    {
        while (m_At < m_Text.size() && (isLineEnd(m_Text[m_At]) || isBlank(m_Text[m_At])))
            ++m_At;
        return m_At < m_Text.size();
    }

    /// What stands before the character, or the rest of the line without it.
    QByteArray takeLineUntil(char end)
    {
        const int begin = m_At;
        while (!isLineEnd(peek()) && peek() != end)
            ++m_At;
        return m_Text.mid(begin, m_At - begin).trimmed();
    }

    // "[General]" gives no prefix, "[%General]" gives "General/" and "[a\b]" gives "a/b/".
    QString readGroup()
    {
        const QByteArray name = takeLineUntil(']').mid(1).trimmed();
        takeLineUntil('\n');
        if (name.compare(NoGroup, Qt::CaseInsensitive) == 0)
            return QString();
        if (name.compare(GeneralGroup, Qt::CaseInsensitive) == 0)
            return name.mid(1) + '/';
        return toKey(name) + '/';
    }

    // Undoes escapedKey(): "%20" is a blank, "%U20AC" the euro sign and "\" a slash. A "%" without
    // enough digits behind it stands for itself.
    static QString toKey(const QByteArray& text)
    {
        QString key;
        for (int i = 0; i < text.size(); ++i) {
            const int digits = text[i] != '%' ? 0 : text.mid(i + 1, 1) == "U" ? 4 : 2;
            const QByteArray number = text.mid(i + (digits == 4 ? 2 : 1), digits);
            bool isNumber = false;
            const ushort code = number.toUShort(&isNumber, 16);
            if (digits > 0 && isNumber && number.size() == digits) {
                key += QChar(code);
                i += digits == 4 ? 5 : 2;
            } else {
                key += text[i] == '\\' ? QChar('/') : QChar(uchar(text[i]));
            }
        }
        return key;
    }

    /// Commas outside quotes make a list, and a line goes on in the next one within quotes.
    QVariant readValue()
    {
        ++m_At;
        QStringList texts{QString()};
        int firm = 0; // so much of the last text keeps its blanks
        bool isQuoted = false;
        for (; m_At < m_Text.size() && (isQuoted || !isLineEnd(m_Text[m_At])); ++m_At) {
            const char c = m_Text[m_At];
            if (c == '\\') {
                texts.last() += readEscape();
                firm = texts.last().size();
            } else if (c == '"') {
                isQuoted = !isQuoted;
                firm = texts.last().size();
            } else if (!isQuoted && c == ';') {
                takeLineUntil('\n');
                break;
            } else if (!isQuoted && c == ',') {
                // Blanks before a comma go, unless they were quoted or escaped: "a "  , b gives
                // the texts "a " and "b", the first with its blank.
                trimEnd(texts.last(), std::exchange(firm, 0));
                texts << QString();
            } else if (isQuoted || !isBlank(c) || !texts.last().isEmpty()) {
                texts.last() += QChar(uchar(c));
            }
        }
        trimEnd(texts.last(), firm);
        return texts.size() == 1 ? toValue(texts.first()) : toValue(texts);
    }

    static void trimEnd(QString& text, int firm)
    {
        while (text.size() > firm && isBlank(text.back().toLatin1()))
            text.chop(1);
    }

    /// Leaves the position at the last character of the escape.
    QString readEscape()
    {
        constexpr char Names[] = "abfnrtv\"?'\\";
        constexpr char Meanings[] = "\a\b\f\n\r\t\v\"?'\\";
        ++m_At;
        if (const char* const name = isLineEnd(peek()) ? nullptr : std::strchr(Names, peek()))
            return QChar(Meanings[name - Names]);
        if (peek() == 'x')
            return readNumber(m_At + 1, 16);
        if (peek() >= '0' && peek() <= '7')
            return readNumber(m_At, 8);
        // A backslash before a line end gives nothing and lets the value go on in the next line;
        // CR LF counts as one end.
        if (peek() == '\r' && m_Text.mid(m_At + 1, 1) == "\n")
            ++m_At;
        return QString();
    }

    // Takes all digits that follow, however many, and keeps the lowest 16 bits: "\x12345" gives
    // the character 0x2345. Without a digit the text is empty.
    QString readNumber(int begin, int base)
    {
        ushort code = 0;
        const auto digitAt = [&](int i) {
            bool isDigit = false;
            const int digit = m_Text.mid(i, 1).toInt(&isDigit, base);
            return isDigit ? digit : -1;
        };
        int at = begin;
        for (; digitAt(at) >= 0; ++at)
            code = ushort(code * base + digitAt(at));
        m_At = at - 1;
        return at > begin ? QString(QChar(code)) : QString();
    }

    const QByteArray m_Text;
    // May pass the end by one after a backslash that ends the text, so compare it with "<" and not
    // with "!=".
    int m_At;
};

// Numbers and booleans are written as plain text and come back as texts. A text with a leading "@"
// gets a second one, so that toValue() does not take it for a type.
QString toText(const QVariant& value)
{
    switch (int(value.type())) {
    case QVariant::Invalid:
        return Invalid;
    case QVariant::ByteArray:
        return Bytes + toCharacters(value.toByteArray()) + ')';
    case QVariant::Bool:
    case QVariant::Int:
    case QVariant::UInt:
    case QVariant::LongLong:
    case QVariant::ULongLong:
    case QVariant::Double:
        return value.toString();
    case QVariant::String:
        return (value.toString().startsWith('@') ? "@" : "") + value.toString();
    }
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    // Must be the version that toValue() reads with.
    stream.setVersion(QDataStream::Qt_4_0);
    stream << value;
    return Variant + toCharacters(bytes) + ')';
}

bool isPlain(QChar c)
{
    return c >= ' ' && c <= '~';
}

// A tab followed by "b" becomes "\x9\x62", since readNumber() would take "\x9b" for a single
// character.
QByteArray escaped(const QString& text)
{
    QByteArray line;
    bool isAfterNumber = false;
    for (const QChar c : text) {
        // A digit would belong to the number before it.
        const bool needsNumber = !isPlain(c) || (isAfterNumber && std::isxdigit(c.toLatin1()));
        isAfterNumber = needsNumber && c != '\n';
        if (c == '\n')
            line += "\\n";
        else if (needsNumber)
            line += "\\x" + QByteArray::number(c.unicode(), 16);
        else if (c == '"' || c == '\\')
            (line += '\\') += c.toLatin1();
        else
            line += c.toLatin1();
    }
    // Outside quotes, readValue() would drop outer blanks, split at "," and take ";" for the start
    // of a comment.
    const bool needsQuotes = line.startsWith(' ') || line.endsWith(' ') ||
                             std::any_of(line.cbegin(), line.cend(), [](char c) { return std::strchr(";,=", c); });
    return needsQuotes ? '"' + line + '"' : line;
}

// An empty list becomes "@Invalid()", and a QVariantList of one value goes as a whole into
// "@Variant(". A QStringList of one is written as its text, from which QVariant makes a list again
// on demand.
QByteArray escapedValue(const QVariant& value)
{
    const QVariantList values = value.toList();
    const bool isList = value.type() == QVariant::StringList || value.type() == QVariant::List;
    // A list of one value would come back as that value.
    if (!isList || values.isEmpty() || (value.type() == QVariant::List && values.size() == 1))
        return escaped(isList && values.isEmpty() ? QString(Invalid) : toText(value));
    QByteArrayList texts;
    for (const QVariant& one : values)
        texts << escaped(toText(one));
    return texts.join(", ");
}

// "a b/c" gives "a%20b\c". A "%" is encoded too, as "%25", so no group name can be confused with
// the "%General" of toFile().
QByteArray escapedKey(const QString& key)
{
    QByteArray text;
    for (const QChar c : key) {
        if (c == '/')
            text += '\\';
        else if (isPlain(c) && (c.isLetterOrNumber() || QString("_-.").contains(c)))
            text += c.toLatin1();
        else
            text += (c.unicode() < 256 ? "%" + QString("%1").arg(c.unicode(), 2, 16, QChar('0'))
                                       : "%U" + QString("%1").arg(c.unicode(), 4, 16, QChar('0')))
                        .toUpper()
                        .toLatin1();
    }
    return text;
}

QByteArray toFile(const Values& values)
{
    // In the sorted values, keys without a group can stand between those of groups. The map
    // collects them, so each group gets one heading.
    std::map<QByteArray, QByteArray> groups;
    for (auto value = values.begin(); value != values.end(); ++value) {
        // Only the first slash separates the group: "net/proxy/host" becomes "proxy\host" under
        // "[net]".
        const int slash = value.key().indexOf('/');
        const QByteArray group = escapedKey(value.key().left(std::max(slash, 0)));
        const bool isGeneral = group.compare(NoGroup, Qt::CaseInsensitive) == 0;
        groups[slash < 0   ? NoGroup
               : isGeneral ? '%' + group
                           : group] +=
            escapedKey(value.key().mid(slash + 1)) + '=' + escapedValue(value.value()) + '\n';
    }
    QByteArrayList parts;
    for (const auto& [group, lines] : groups)
        parts << '[' + group + "]\n" + lines;
    return parts.join('\n');
}

bool read(QIODevice& file, Values& values)
{
    Reader(file.readAll()).read(values);
    return true;
}

/// The device is a new file, which takes the place of the old one only after true.
bool write(QIODevice& device, const Values& values)
{
    // The cast is not checked: the device must be a file, as fsync() needs its handle.
    auto& file = static_cast<QFileDevice&>(device);
    const QByteArray text = toFile(values);
    // write() may only fill a buffer, so a full disk can show first in flush() or fsync().
    return file.write(text) == text.size() && file.flush() && fsync(file.handle()) == 0;
}

} // namespace

QSettings::Format getSettingsFormat()
{
    // Registered once, as each call of registerFormat() takes another of the few custom formats
    // that QSettings has room for.
    static const QSettings::Format format = QSettings::registerFormat("conf", &read, &write);
    return format;
}

} // namespace zeb::io
