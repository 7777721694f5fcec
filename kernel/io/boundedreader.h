#pragma once

#include <QColor>
#include <QDataStream>
#include <QMap>
#include <QVariant>

#include <type_traits>

namespace zeb::io {

/// Reads what a QDataStream has written, but trusts no count, type or depth that it finds there.
///
/// The first failure stays in the stream's status, and everything read from then on is zero or empty: so
/// loops over a count end at once, and one look at isOk() after a record is enough.
class BoundedReader
{
public:
    /// The stream's device must know its size, as files, buffers and entries of archives do.
    explicit BoundedReader(QDataStream& stream)
        : m_Stream(stream)
    {
    }

    bool isOk() const { return m_Stream.status() == QDataStream::Ok; }
    /// For damage that only the caller can see.
    void fail() { m_Stream.setStatus(QDataStream::ReadCorruptData); }

    /// Whether the bytes left can hold so many items of at least this size; fails when they cannot.
    bool expect(quint64 count, unsigned bytesEach);
    /// An unsigned 32-bit count of such items; 0 after a failure.
    quint32 readCount(unsigned bytesEach);

    template <class Number, class = std::enable_if_t<std::is_arithmetic_v<Number>>>
    BoundedReader& operator>>(Number& number)
    {
        return readPlain(number);
    }
    BoundedReader& operator>>(QColor& color);
    BoundedReader& operator>>(QString& text);
    BoundedReader& operator>>(QByteArray& bytes);
    /// Numbers, texts, times, colours and simple geometry, and lists and maps of these; any other type is damage.
    BoundedReader& operator>>(QVariant& value);

    template <class T>
    BoundedReader& operator>>(QList<T>& list)
    {
        return readItems(list, [&] { list.append(read<T>()); });
    }
    template <class Key, class T>
    BoundedReader& operator>>(QMap<Key, T>& map)
    {
        return readItems(map, [&] {
            const Key key = read<Key>();
            map.insert(key, read<T>());
        });
    }

    template <class T>
    T read()
    {
        T value{};
        *this >> value;
        return value;
    }

private:
    template <class T>
    BoundedReader& readPlain(T& value)
    {
        if (isOk())
            m_Stream >> value;
        if (!isOk())
            value = T();
        return *this;
    }

    /// Reserves nothing: the container grows with what is really there.
    template <class Container, class ReadItem>
    BoundedReader& readItems(Container& container, const ReadItem& readItem)
    {
        container.clear();
        for (quint32 left = readCount(1); left > 0 && isOk(); --left)
            readItem();
        if (!isOk())
            container.clear();
        return *this;
    }

    quint32 peekWord();
    void expectSizedBlock();
    template <class Container>
    QVariant readContainerValue();

    QDataStream& m_Stream;
    int m_Depth = 0;
};

} // namespace zeb::io
