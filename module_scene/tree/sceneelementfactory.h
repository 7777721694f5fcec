#pragma once

#include <QString>

#include <map>

namespace zeb::scene {

class SceneElement;

/// Creates elements by the name of their type, which is also the one in project files.
class SceneElementFactory
{
public:
    typedef SceneElement* (*CreateFunction)();

    /// Registers a type as long as it lives, so that the type goes with its library.
    class Register
    {
    public:
        /// The name must outlive this object: declare it first.
        Register(const QString& type, CreateFunction create);
        ~Register();

    private:
        const QString& m_Type;
    };

    static SceneElementFactory* getInstance();
    ~SceneElementFactory();

    /// False when the name is taken: the first function stays.
    bool registerElement(QString type, CreateFunction create);
    bool unregisterElement(QString type);
    bool isRegistered(const QString& type);
    /// A new element without any handle yet; null for an unknown type.
    SceneElement* createElement(const QString& type);

private:
    SceneElementFactory() = default;

    static SceneElementFactory* mp_This;
    std::map<QString, CreateFunction> m_Types;
};

} // namespace zeb::scene
