/*
 * Holds the blocks of a savepoint by type and turns them into a record and back: version, name,
 * count, then pairs of type and bytes. New names of elements are kept beside the blocks and travel
 * as one more pair under a reserved type. The lock guards the savepoint's name and the new names;
 * the blocks are read without it, so they must be complete before other threads see the savepoint.
 */
#include "module_history/savepoint.h"

#include "module_history/savepointentry.h"

#include <QDateTime>

namespace zeb::history {

namespace {

constexpr qint32 RecordVersion = 1;
/// Stands among the blocks of a record, where readers that do not know it pass it over.
constexpr char NewNamesBlock[] = "newnames";

QByteArray toBlock(const NewNames& names)
{
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    // Fixed here, so that the inner block does not depend on the version set in the outer stream.
    stream.setVersion(SavepointStreamVersion);
    stream << names;
    return block;
}

NewNames toNames(const QByteArray& block)
{
    NewNames names;
    QDataStream stream(block);
    stream.setVersion(SavepointStreamVersion);
    stream >> names;
    return names;
}

} // namespace

Savepoint::Data::Data(const QString& type, const QByteArray& data)
    : m_Type(type)
    , m_Data(data)
{
}

QString Savepoint::makeName()
{
    return QString("Savepoint %1").arg(QDateTime::currentDateTime().toString(Qt::TextDate));
}

Savepoint::Savepoint(const QString& name)
    : m_Name(name.isEmpty() ? makeName() : name)
{
}

Savepoint::~Savepoint() = default;

QString Savepoint::getName() const
{
    std::lock_guard lock(m_NameMutex);
    return m_Name;
}

void Savepoint::setName(const QString& name)
{
    std::lock_guard lock(m_NameMutex);
    m_Name = name;
}

// Blocks alone count, so a savepoint with nothing but new names is still taken as empty by
// HistoryHandler::addSavepoint.
int Savepoint::getCount() const
{
    return static_cast<int>(m_Data.size());
}

QStringList Savepoint::getTypes() const
{
    QStringList types;
    for (const auto& [type, data] : m_Data)
        types << type;
    return types;
}

QByteArray Savepoint::getData(const QString& type) const
{
    const auto found = m_Data.find(type);
    return found == m_Data.end() ? QByteArray() : found->second->getData();
}

void Savepoint::addData(const QString& type, const QByteArray& data)
{
    addData(new Data(type, data));
}

void Savepoint::addData(Data* data)
{
    m_Data[data->getType()].reset(data);
}

void Savepoint::followName(const QString& former, const QString& present)
{
    const std::lock_guard lock(m_NameMutex);
    // A stored name leads straight to the latest one: after a to b and b to c, the map holds a to
    // c, not two steps.
    QStringList stored = m_NewNames.keys(former);
    // One that was renamed already has left its name to an element that came after the savepoint.
    if (stored.isEmpty() && !m_NewNames.contains(former))
        stored << former;
    for (const QString& name : stored)
        m_NewNames[name] = present;
}

NewNames Savepoint::getNewNames() const
{
    const std::lock_guard lock(m_NameMutex);
    return m_NewNames;
}

void Savepoint::save(QDataStream& stream) const
{
    const NewNames names = getNewNames();
    // The pair with the new names counts as one more block: two blocks and some renamed elements
    // give 3.
    stream << RecordVersion << getName() << static_cast<qint32>(m_Data.size() + !names.isEmpty());
    for (const auto& [type, data] : m_Data)
        stream << type << data->getData();
    if (!names.isEmpty())
        stream << QString(NewNamesBlock) << toBlock(names);
}

Savepoint* Savepoint::load(QDataStream& stream)
{
    qint32 version = 0;
    stream >> version;
    if (version != RecordVersion)
        return nullptr;
    QString name;
    quint32 count = 0;
    stream >> name >> count;
    auto savepoint = std::make_unique<Savepoint>(name);
    // A damaged count can be huge, so the loop also ends at the first failed read instead of
    // running through it.
    for (quint32 i = 0; i < count && stream.status() == QDataStream::Ok; ++i) {
        QString type;
        QByteArray data;
        stream >> type >> data;
        if (type == NewNamesBlock)
            savepoint->m_NewNames = toNames(data);
        else
            savepoint->addData(type, data);
    }
    // The caller owns the result; a savepoint that was read only in part is deleted here.
    return stream.status() == QDataStream::Ok ? savepoint.release() : nullptr;
}

} // namespace zeb::history
