#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"

#include <QString>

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

class BoolCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

class IntegerCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

class UnsignedIntegerCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

class FloatCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

/// Writes the shortest text that reads back to the same number; refuses what is not finite.
class DoubleCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

/// "#rrggbb" or a colour name.
class QColorCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

/// Values are std::vector<QString>: [a,b], or a plain text split at commas, blanks at the ends dropped.
class QStringVectorCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

/// Values are QStringList, written like a vector of texts.
class QStringListCastClass : public CastClass
{
public:
    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;
};

/// Values are std::vector<T>, for int, unsigned int and double.
template <class T>
class VectorCastClass : public CastClass
{
public:
    /// Without a converter of its own, the one of T.
    explicit VectorCastClass(CastClass* element = nullptr);

    void* fromString(const QString& text) override;
    bool isCastable(const QString& text) override;
    QString toString(const void* value) override;
    void deleteValue(void* value) override;

private:
    zeb::util::ZPointer<CastClass> m_Element;
};

extern template class VectorCastClass<int>;
extern template class VectorCastClass<unsigned int>;
extern template class VectorCastClass<double>;

} // namespace zeb::main
