#pragma once

#include <QPointer>

class QScriptEngine;
class QScriptValue;

namespace zeb::diagram::report {

class ScriptWrapper;

/// An object of a report that scripts can reach. Its wrapper holds a counted reference to it, so it must be one that
/// is counted, not one on the stack. Application thread.
class ScriptableObject
{
public:
    ScriptableObject() = default;
    /// The copy is unknown to scripts.
    ScriptableObject(const ScriptableObject&) {}
    ScriptableObject& operator=(const ScriptableObject&) = delete;
    virtual ~ScriptableObject() = default;

    /// The same value for as long as the engine lives, with whatever scripts have attached to it.
    QScriptValue getScriptValue(QScriptEngine* engine);

protected:
    /// A new wrapper; null for what scripts may not see.
    virtual ScriptWrapper* createScriptObject() = 0;

private:
    /// The engine owns it.
    QPointer<QObject> mp_Wrapper;
};

} // namespace zeb::diagram::report
