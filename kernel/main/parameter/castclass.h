#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"

#include <QColor>
#include <QString>
#include <QStringList>

#include <optional>
#include <vector>

namespace zeb::main {

/// Converts between text and value, in the C locale. Counted: keep it in a ZPointer, never delete it.
class CastClass : public zeb::util::ZMemoryManaged<CastClass>
{
public:
    virtual ~CastClass();

    /// A new value, or null.
    virtual void* fromString(const QString& text) = 0;
    virtual bool isCastable(const QString& text) = 0;
    virtual QString toString(const void* value) = 0;
    virtual void deleteValue(void* value) = 0;

    /// Values are freed with deleteValue.
    bool needsSpecialDeletion() const { return m_NeedsSpecialDeletion; }

protected:
    bool m_NeedsSpecialDeletion = false;
};

/// The four functions for values of type T, made of reading and writing one.
template <class T>
class ValueCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override
    {
        std::optional<T> value = read(text);
        return value ? new T(std::move(*value)) : nullptr;
    }
    bool isCastable(const QString& text) override { return read(text).has_value(); }
    QString toString(const void* value) override { return write(*static_cast<const T*>(value)); }
    void deleteValue(void* value) override { delete static_cast<T*>(value); }

protected:
    /// Nothing when the text does not convert.
    virtual std::optional<T> read(const QString& text) const = 0;
    virtual QString write(const T& value) const = 0;
};

/// "1" or "0", also "true" or "false".
class BoolCastClass : public ValueCastClass<bool>
{
protected:
    std::optional<bool> read(const QString& text) const override;
    QString write(const bool& value) const override;
};

class IntegerCastClass : public ValueCastClass<int>
{
protected:
    std::optional<int> read(const QString& text) const override;
    QString write(const int& value) const override;
};

class UnsignedIntegerCastClass : public ValueCastClass<unsigned int>
{
protected:
    std::optional<unsigned int> read(const QString& text) const override;
    QString write(const unsigned int& value) const override;
};

/// Writes the shortest text that reads back to the same number; refuses what is not finite.
class FloatCastClass : public ValueCastClass<float>
{
protected:
    std::optional<float> read(const QString& text) const override;
    QString write(const float& value) const override;
};

/// Writes the shortest text that reads back to the same number; refuses what is not finite.
class DoubleCastClass : public ValueCastClass<double>
{
protected:
    std::optional<double> read(const QString& text) const override;
    QString write(const double& value) const override;
};

/// "#rrggbb" or a colour name.
class QColorCastClass : public ValueCastClass<QColor>
{
protected:
    std::optional<QColor> read(const QString& text) const override;
    QString write(const QColor& value) const override;
};

/// [a,b], or a plain text split at commas, blanks at the ends dropped.
class QStringVectorCastClass : public ValueCastClass<std::vector<QString>>
{
protected:
    std::optional<std::vector<QString>> read(const QString& text) const override;
    QString write(const std::vector<QString>& value) const override;
};

/// Written like a vector of texts.
class QStringListCastClass : public ValueCastClass<QStringList>
{
protected:
    std::optional<QStringList> read(const QString& text) const override;
    QString write(const QStringList& value) const override;
};

/// [1,2], for int, unsigned int and double. All elements must convert, and there is at least one.
template <class T>
class VectorCastClass : public ValueCastClass<std::vector<T>>
{
public:
    /// Without a converter of its own, the one of T.
    explicit VectorCastClass(CastClass* element = nullptr);

protected:
    std::optional<std::vector<T>> read(const QString& text) const override;
    QString write(const std::vector<T>& value) const override;

private:
    zeb::util::ZPointer<CastClass> m_Element;
};

extern template class VectorCastClass<int>;
extern template class VectorCastClass<unsigned int>;
extern template class VectorCastClass<double>;

} // namespace zeb::main
