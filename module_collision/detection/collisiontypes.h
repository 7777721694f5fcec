#pragma once

#include "kernel/util/guarded.h"
#include "module_collision/detection/collisionhandler.h"

#include <QStringList>

#include <functional>
#include <mutex>

namespace zeb::collision {

/// The algorithms that find contacts, by name, and which of them the project uses. Any thread.
class CollisionTypes
{
public:
    using CreateFunction = std::function<std::unique_ptr<CollisionHandler>()>;

    static constexpr const char* DefaultHandlerName = "octree kdtree threaded pool list global";
    static constexpr double DefaultCollisionDistance = 0.2;

    /// The registry and its algorithms live as long as the process.
    static CollisionTypes* getInstance();

    /// False, and the first one stays, when the name is taken.
    bool registerCollisionHandler(const QString& name, CreateFunction create);
    template <class Algorithm>
    static bool registerAlgorithm(const QString& name)
    {
        return getInstance()->registerCollisionHandler(name, [] { return std::make_unique<Algorithm>(); });
    }
    /// Sorted.
    QStringList getRegisteredHandlers() const;

    /// Types of elements that take part in collisions besides the models. Always true.
    bool registerAdditionalTypesForCollision(const QString& typeName);
    std::set<QString> getAdditionalCollisionTypes() const { return m_AdditionalTypes.get(); }

    /// Makes it the current one; the caller stores the name in the project. An unknown name is replaced by the
    /// default, also there. False, and the former one stays, when the algorithm cannot be initialised.
    bool chooseHandler(const QString& name);
    /// The current one, chosen anew whenever the project names another than before. Null when there is none.
    CollisionHandler* getChoosenHandler();
    /// A new one of the kind that the project names, for results of the caller's own. Null when there is no kind.
    std::unique_ptr<CollisionHandler> copyChoosenHandler(bool takeOver);

private:
    QString findFallback() const;
    bool switchTo(CollisionHandler* next);

    /// Recursive, since an algorithm's init() may ask the registry.
    mutable std::recursive_mutex m_Mutex;
    std::map<QString, CreateFunction> m_Registered;
    std::map<QString, std::unique_ptr<CollisionHandler>> m_Instances;
    CollisionHandler* mp_Current = nullptr;
    /// What the project named at the last choice.
    QString m_SeenSetting;
    zeb::util::Guarded<std::set<QString>> m_AdditionalTypes;
};

} // namespace zeb::collision
