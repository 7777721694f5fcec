#pragma once

#include "kernel/main/parameter/castclass.h"
#include "kernel/util/zpointer.h"

#include <QMetaType>
#include <QString>

#include <typeinfo>

namespace zeb::main {

class ParameterPanel;
class ParameterPanelFactory;

/// A value of any type that can be read from and written as text.
class AbstractParameter
{
public:
    /// The question is a hint, not a default; the factory is not owned.
    AbstractParameter(const QString& name, const QString& description, const QString& question, bool visible,
                      ParameterPanelFactory* factory);
    /// Never frees the value.
    virtual ~AbstractParameter();

    /// True also when the converter gave nothing: ask isCastable or hasValue.
    virtual bool castString(const QString& text) = 0;
    /// Empty without a value.
    virtual QString toString() = 0;
    virtual void deleteValue() = 0;
    /// Shares the other's value.
    virtual void takeValue(AbstractParameter* other) = 0;
    virtual bool hasValue() const = 0;
    virtual QString toDebugString() = 0;
    virtual void* getValuePointer() const = 0;
    virtual void setValuePointer(void* value) = 0;
    virtual void bind(void* target) = 0;

    /// The client's pointer follows the value. A wrong type is a Qt critical message.
    template <class T>
    void bind(T** target)
    {
        if (isOfType(typeid(T)))
            bind(static_cast<void*>(target));
    }

    /// Hands over a heap value; false, and nothing changes, for a wrong type.
    template <class T>
    bool setValue(T* value)
    {
        if (!isOfType(typeid(T)))
            return false;
        setValuePointer(value);
        return true;
    }

    /// Null when unset, and for a wrong type.
    template <class T>
    T* getValue() const
    {
        return isOfType(typeid(T)) ? static_cast<T*>(getValuePointer()) : nullptr;
    }

    bool isCastable(const QString& text) const;
    /// The value is a text. Command strings hold texts quoted, see ParameterStringAnalyzer::unquote.
    bool isText() const;
    const std::type_info& getType() const;

    QString getParameterName() const;
    QString getParameterDescription() const;
    QString getQuestion() const;
    bool isVisible() const;

    /// What forms show before the user types; not a value.
    virtual QString getDefaultParameterForDefaultGUI() const;
    void setDefaultParameterForDefaultGUI(const QString& text);

    void setParameterPanelFactory(ParameterPanelFactory* factory);
    ParameterPanelFactory* getParameterPanelFactory() const;
    void setCastClass(CastClass* converter);
    /// Replaced values are not freed.
    void disableDeleteOnSet(bool disable = true);
    bool deletesOnSet() const { return m_DeleteOnSet; }

protected:
    /// Reports "Invalid type! (%s <-> %s)" when it is not.
    bool isOfType(const std::type_info& type) const;

    zeb::util::ZPointer<CastClass> m_CastClass;
    const std::type_info* mp_Type;
    bool m_DeleteOnSet;

private:
    QString m_Name;
    QString m_Description;
    QString m_Question;
    QString m_DefaultText;
    bool m_Visible;
    ParameterPanelFactory* mp_PanelFactory;
};

} // namespace zeb::main

Q_DECLARE_METATYPE(zeb::main::AbstractParameter*)
