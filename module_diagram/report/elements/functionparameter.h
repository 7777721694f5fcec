/*
 * Makes a value that lives elsewhere usable as a parameter, by keeping a copy in the base class.
 * Reading refreshes the copy through one function; setting changes the copy first and then passes
 * it on through the other.
 */
#pragma once

#include "kernel/main/parameter/parameter.h"

#include <functional>

namespace zeb::diagram {

/// A parameter whose value lives elsewhere, and is read and written by two functions.
template <class T>
class FunctionParameter : public zeb::main::Parameter<T>
{
    using Base = zeb::main::Parameter<T>;

public:
    FunctionParameter(const QString& name, std::function<T()> read, std::function<void(const T&)> write)
        : Base(name, "noDesc")
        , m_Read(std::move(read))
        , m_Write(std::move(write))
    {
        // Calls the base version, as the override would go on to pass the value.
        Base::setValuePointer(new T(m_Read()));
    }

    bool castString(const QString& text) override
    {
        const bool isCast = Base::castString(text);
        pass();
        return isCast;
    }

    void setValuePointer(void* value) override
    {
        Base::setValuePointer(value);
        pass();
    }

    QString toString() override
    {
        getValuePointer();
        return Base::toString();
    }

    void* getValuePointer() const override
    {
        if (this->mp_Value)
            *this->mp_Value = m_Read();
        return this->mp_Value;
    }

private:
    /// A text that did not convert has left no value.
    void pass()
    {
        // Without a value the present one is fetched again. An equal value is not written, which
        // spares the owner a needless change. The value is copied first, because getValuePointer
        // may overwrite the original during the write.
        if (!this->mp_Value)
            Base::setValuePointer(new T(m_Read()));
        else if (const T value = *this->mp_Value; value != m_Read())
            m_Write(value);
    }

    std::function<T()> m_Read;
    std::function<void(const T&)> m_Write;
};

} // namespace zeb::diagram
