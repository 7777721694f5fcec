#pragma once

#include "kernel/util/zpointer.h"
#include "module_diagram/report/channels.h"

#include <QScriptEngine>
#include <QScriptable>

namespace zeb::diagram::report {

class ElementList;
class ScriptableObject;

/// What a script sees of an object of a report: the public slots of a derived class.
class ScriptWrapper : public QObject, protected QScriptable
{
    Q_OBJECT
public:
    /// With the first call, the engine takes the wrapper over.
    QScriptValue getOwnValue(QScriptEngine* engine);

protected:
    /// Its value in the calling engine; null for none.
    QScriptValue toValue(ScriptableObject* object) const;
    QScriptValue toArray(const ElementList& elements) const;
    /// Undefined for an empty id.
    QScriptValue findById(const ElementList& elements, const QString& id) const;

    /// The wrapper that an argument is or inherits from, or null; warns of an argument that is no object at all.
    static QObject* unwrap(const QScriptValue& value, zeb::log::Place place);

private:
    QScriptValue m_Value;
};

/// Keeps the object alive until the engine ends.
template <class T>
class ScriptObject : public ScriptWrapper
{
public:
    explicit ScriptObject(T* object)
        : m_Object(object)
    {
    }

    /// The object that a script's argument stands for; null when it is anything else.
    static T* fromValue(const QScriptValue& value, zeb::log::Place place = zeb::log::Place())
    {
        const auto* const wrapper = dynamic_cast<ScriptObject*>(unwrap(value, place));
        return wrapper ? wrapper->m_Object.get() : nullptr;
    }

protected:
    const zeb::util::ZPointer<T> m_Object;
};

/// Makes the class global under its short name, for use with "new"; returns its value.
QScriptValue registerConstructor(QScriptEngine* engine, const QMetaObject& type,
                                 QScriptEngine::FunctionSignature constructor);

} // namespace zeb::diagram::report
