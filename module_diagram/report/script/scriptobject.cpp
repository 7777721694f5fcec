#include "module_diagram/report/script/scriptobject.h"

#include "module_diagram/report/elements/elementlist.h"

namespace zeb::diagram::report {

QScriptValue ScriptableObject::getScriptValue(QScriptEngine* engine)
{
    if (!mp_Wrapper)
        mp_Wrapper = createScriptObject();
    return mp_Wrapper ? static_cast<ScriptWrapper*>(mp_Wrapper.data())->getOwnValue(engine) : engine->nullValue();
}

QScriptValue ScriptWrapper::getOwnValue(QScriptEngine* engine)
{
    if (!m_Value.isValid())
        m_Value = engine->newQObject(this, QScriptEngine::ScriptOwnership);
    return m_Value;
}

QScriptValue ScriptWrapper::toValue(ScriptableObject* object) const
{
    return object ? object->getScriptValue(engine()) : engine()->nullValue();
}

QScriptValue ScriptWrapper::toArray(const ElementList& elements) const
{
    QScriptValue array = engine()->newArray(elements.size());
    for (quint32 i = 0; i < elements.size(); ++i)
        array.setProperty(i, toValue(elements[i]));
    return array;
}

QScriptValue ScriptWrapper::findById(const ElementList& elements, const QString& id) const
{
    return id.isEmpty() ? engine()->undefinedValue() : toValue(elements.find(id).get());
}

QObject* ScriptWrapper::unwrap(const QScriptValue& value, zeb::log::Place place)
{
    if (value.isObject())
        return (value.isQObject() ? value : value.prototype()).toQObject();
    if (value.isValid())
        warnInScript("Value is not a QObject: " + value.toString(), place);
    return nullptr;
}

QScriptValue registerConstructor(QScriptEngine* engine, const QMetaObject& type,
                                 QScriptEngine::FunctionSignature constructor)
{
    const QScriptValue value = engine->newQMetaObject(&type, engine->newFunction(constructor));
    engine->globalObject().setProperty(QString(type.className()).section("::", -1), value);
    return value;
}

} // namespace zeb::diagram::report
