#pragma once

#include "kernel/log/logger.h"
#include "kernel/main/parameter/abstractparameter.h"
#include "kernel/main/parameter/castclassmanager.h"

#include <type_traits>

namespace zeb::main {

/// A parameter with a value of type T, unset at first. A client's pointer that is bound to it
/// follows every change. Must not be used on two threads at the same time.
template <class T>
class Parameter : public AbstractParameter
{
public:
    Parameter(const QString& name, const QString& description, const QString& question = QString(), bool visible = true,
              ParameterPanelFactory* factory = nullptr)
        : AbstractParameter(name, description, question, visible, factory)
    {
        mp_Type = &typeid(T);
        if constexpr (!std::is_same_v<T, QString>)
            m_CastClass = CastClassManager::createCastClassForType(typeid(T));
    }

    using AbstractParameter::bind;

    bool castString(const QString& text) override
    {
        T* value = nullptr;
        try {
            value = fromText(text);
        } catch (...) {
            zeb::log::Logger::log(1000, "Parameter::castString() There was an error!");
            return false;
        }
        replaceValue(value);
        return true;
    }

    QString toString() override
    {
        if (!mp_Value)
            return QString();
        if constexpr (std::is_same_v<T, QString>) {
            if (!m_CastClass)
                return *mp_Value;
        }
        return m_CastClass ? m_CastClass->toString(mp_Value) : QString();
    }

    void deleteValue() override { replaceValue(nullptr); }

    void takeValue(AbstractParameter* other) override
    {
        auto* const source = dynamic_cast<Parameter<T>*>(other);
        if (!source || source == this || source->mp_Value == mp_Value)
            return;
        replaceValue(source->mp_Value);
        m_Shared = true;
    }

    bool hasValue() const override { return mp_Value != nullptr; }

    QString toDebugString() override
    {
        return QString::asprintf("%p (%s): value: %p  binded: %p\n", static_cast<void*>(this),
                                 getParameterName().toLocal8Bit().constData(), static_cast<void*>(mp_Value),
                                 static_cast<void*>(mp_Binding));
    }

    void* getValuePointer() const override { return mp_Value; }

    void setValuePointer(void* value) override
    {
        if (value != mp_Value)
            replaceValue(static_cast<T*>(value));
    }

    void bind(void* target) override
    {
        replaceValue(nullptr);
        mp_Binding = static_cast<T**>(target);
        if (mp_Binding)
            mp_Value = *mp_Binding;
    }

protected:
    T* mp_Value = nullptr;
    T** mp_Binding = nullptr;

private:
    T* fromText(const QString& text)
    {
        if constexpr (std::is_same_v<T, QString>) {
            if (!m_CastClass)
                return new QString(text);
        }
        return m_CastClass ? static_cast<T*>(m_CastClass->fromString(text)) : nullptr;
    }

    void replaceValue(T* value)
    {
        freeValue();
        mp_Value = value;
        m_Shared = false;
        if (mp_Binding)
            *mp_Binding = value;
    }

    void freeValue()
    {
        if (!m_DeleteOnSet || !mp_Value || m_Shared)
            return;
        try {
            if (m_CastClass && m_CastClass->needsSpecialDeletion())
                m_CastClass->deleteValue(mp_Value);
            else
                delete mp_Value;
        } catch (...) {
            zeb::log::Logger::log(1000, "Save your data!");
        }
    }

    /// The value belongs to the parameter that it was taken from.
    bool m_Shared = false;
};

} // namespace zeb::main
