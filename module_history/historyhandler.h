#pragma once

#include "kernel/main/event/event.h"
#include "module_history/savepoint.h"

#include <QIcon>

#include <boost/function.hpp>

#include <deque>

namespace zeb::util {
class ZObserver;
}

namespace zeb::history {

/// Keeps the savepoints, and what each module contributes to them. Any thread.
///
/// A module registers a type with a function that writes its state into a savepoint, and listens to
/// SAVEPOINT_RESTORE to read it back.
class HistoryHandler
{
public:
    typedef boost::function<void(Savepoint*)> CollectFunction;

    class Type
    {
    public:
        Type(const QString& typeName, CollectFunction* function, const QString& name, const QIcon& icon);

        QString getTypeName() const { return m_TypeName; }
        CollectFunction* getFunction() const { return mp_Function.get(); }
        /// For the user.
        QString getName() const { return m_Name; }
        /// The program's icon when the type has none.
        QIcon getIcon() const;

    private:
        QString m_TypeName;
        std::unique_ptr<CollectFunction> mp_Function;
        QString m_Name;
        QIcon m_Icon;
    };
    typedef std::map<QString, std::shared_ptr<const Type>> Types;

    /// The first call decides whether savepoints are kept in project files: the group "Project" must
    /// be announced by then.
    static HistoryHandler* getInstance();
    ~HistoryHandler();

    /// Takes the function, which runs on the thread that creates a savepoint and may store nothing.
    /// The first registration of a type stays.
    void registerType(const QString& typeName, CollectFunction* function, const QString& name, const QIcon& icon);
    void unregisterType(const QString& typeName);
    Types getRegisteredTypes() const;
    /// For two types that make no sense without each other: whoever stores or restores one gets both.
    void joinTypes(const QString& one, const QString& other);
    /// With those that are joined to them, as far as they are registered.
    QStringList completeTypes(QStringList typeNames) const;

    /// In the order in which they were added. Names may repeat; the oldest is found.
    std::deque<SavepointPtr> getSavepoints() const;
    SavepointPtr getSavepoint(const QString& name) const;
    /// The wanted name, with a number if there is a savepoint of that name already.
    QString findFreeName(const QString& wanted) const;

    /// A savepoint without data is dropped.
    void addSavepoint(const SavepointPtr& savepoint);
    /// The savepoint lives on while there is a handle to it.
    void removeSavepoint(const SavepointPtr& savepoint);
    bool deleteSavepoint(const QString& name);
    void clearSavepoints();
    void renameSavepoint(Savepoint& savepoint, const QString& name);

    /// Creates a savepoint with the command, as an action of the user, and returns when that has ended; the calling
    /// thread goes on with its events meanwhile. No name stands for Savepoint::makeName(), no types mean all. The
    /// observer, which may be null, is attached to the command's future.
    void executeCreateSavepoint(const QString& name, const QStringList& typeNames, zeb::util::ZObserver* observer);

private:
    class CreateSavepointCommandObserver;

    HistoryHandler();
    void projectSave(const zeb::main::Event* event);
    void projectLoading(const zeb::main::Event* event);
    void projectOpened(const zeb::main::Event* event);
    void projectNew(const zeb::main::Event* event);

    static HistoryHandler* mp_This;
    mutable std::mutex m_Mutex;
    std::deque<SavepointPtr> m_Savepoints;
    Types m_RegisteredTypes;
    std::map<QString, QString> m_JoinedTypes;
};

} // namespace zeb::history

Q_DECLARE_METATYPE(std::shared_ptr<const zeb::history::HistoryHandler::Type>)
