#pragma once

#include "kernel/util/zmemorymanaged.h"
#include "kernel/util/zpointer.h"

#include <QByteArray>
#include <QDataStream>
#include <QMap>
#include <QMetaType>
#include <QStringList>

#include <map>
#include <memory>
#include <mutex>

namespace zeb::history {

/// By the names that a savepoint knows elements by, what they are called now. Others have kept theirs.
using NewNames = QMap<QString, QString>;

/// A named set of byte blocks, one for each type of state that was saved. Filled by one thread,
/// then only read; just its own name and those of elements may change, at any time.
class Savepoint : public zeb::util::ZMemoryManaged<Savepoint>
{
public:
    class Data
    {
    public:
        Data(const QString& type, const QByteArray& data);

        QString getType() const { return m_Type; }
        QByteArray getData() const { return m_Data; }

    private:
        QString m_Type;
        QByteArray m_Data;
    };

    /// For one that the user does not name: date and time.
    static QString makeName();
    /// An empty name stands for makeName().
    explicit Savepoint(const QString& name);
    ~Savepoint() override;

    QString getName() const;
    void setName(const QString& name);

    int getCount() const;
    QStringList getTypes() const;
    /// Null when the savepoint holds nothing of this type.
    QByteArray getData(const QString& type) const;
    /// Replaces the block of the same type.
    void addData(const QString& type, const QByteArray& data);
    /// Takes the block.
    void addData(Data* data);

    /// To be told of every element that gets another name, so that the blocks need not be written anew.
    void followName(const QString& former, const QString& present);
    NewNames getNewNames() const;

    void save(QDataStream& stream) const;
    /// Null for an unknown version and for a record that is cut off or damaged.
    static Savepoint* load(QDataStream& stream);

private:
    mutable std::mutex m_NameMutex;
    QString m_Name;
    NewNames m_NewNames;
    std::map<QString, std::unique_ptr<Data>> m_Data;
};

typedef zeb::util::ZPointer<Savepoint> SavepointPtr;

} // namespace zeb::history

Q_DECLARE_METATYPE(zeb::history::Savepoint*)
