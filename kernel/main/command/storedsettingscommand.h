#pragma once

#include "kernel/main/command/settingscommand.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/checkedparameter.h"
#include "kernel/main/parameter/parameter.h"

#include <functional>

namespace zeb::main {

/// A section of the settings view in which each parameter stands for a stored setting, such as a UserSetting. The form,
/// and a call that leaves a parameter out, start from what is stored at that moment.
class StoredSettingsCommand : public SettingsCommand
{
public:
    /// Stores all values or none.
    void execute() override;

protected:
    class AbstractField : public CheckedParameter
    {
    public:
        using CheckedParameter::findFault;

        virtual bool isComplete() const = 0;
        /// Why the value is refused; empty when it is not.
        virtual QString findFault() const = 0;
        virtual void store() const = 0;
    };

    template <class T>
    class Field : public Parameter<T>, public AbstractField
    {
    public:
        Field(const QString& name, const QString& description, std::function<T()> read,
              std::function<void(const T&)> write)
            : Parameter<T>(name, description)
            , write(std::move(write))
            , m_Read(std::move(read))
        {
        }

        /// The form offers these names instead of numbers.
        void showChoices(const std::map<QString, int>& choices)
        {
            show(std::make_unique<ComboBoxParameterPanelFactory>(choices));
            toText = [choices](int value) {
                for (const auto& [name, number] : choices)
                    if (number == value)
                        return name;
                return QString();
            };
        }
        void showSlider(double minimum, double maximum, double step = 1)
        {
            show(std::make_unique<SliderParameterPanelFactory>(minimum, maximum, step));
        }
        void show(std::unique_ptr<ParameterPanelFactory> editor)
        {
            mp_Editor = std::move(editor);
            this->setParameterPanelFactory(mp_Editor.get());
        }
        void refuseUnless(std::function<bool(const T&)> isValid, const QString& message)
        {
            m_IsValid = std::move(isValid);
            m_Message = message;
        }

        QString getDefaultParameterForDefaultGUI() const override { return toText(m_Read()); }
        /// An empty list has no text to convert.
        bool isComplete() const override { return this->hasValue() || std::is_same_v<T, QStringList>; }
        QString findFault() const override { return findFaultOf(getEntered()); }
        QString findFault(const QString& text) const override
        {
            Parameter<T> entered{QString(), QString()};
            entered.castString(text);
            const QString fault = entered.hasValue() ? findFaultOf(*entered.template getValue<T>()) : QString();
            entered.deleteValue();
            return fault;
        }
        void store() const override { write(getEntered()); }
        T getEntered() const { return this->hasValue() ? *this->mp_Value : T(); }

        std::function<void(const T&)> write;
        std::function<QString(const T&)> toText = [](const T& value) {
            if constexpr (std::is_arithmetic_v<T>)
                return QString::number(value);
            else if constexpr (std::is_same_v<T, QStringList>)
                return value.join(", ");
            else
                return QVariant(value).toString();
        };

    private:
        QString findFaultOf(const T& value) const { return m_IsValid && !m_IsValid(value) ? m_Message : QString(); }

        std::function<T()> m_Read;
        std::function<bool(const T&)> m_IsValid;
        QString m_Message;
        std::unique_ptr<ParameterPanelFactory> mp_Editor;
    };

    /// Shown in this group of the settings view, at this position and with this title.
    StoredSettingsCommand(CommandDescriptor* descriptor, const QString& group, int position, const QString& title,
                          const QString& setName);

    template <class Setting>
    Field<typename Setting::Type>& add(const Setting& setting, const QString& name, const QString& description)
    {
        return addAs<typename Setting::Type>(setting, name, description);
    }
    /// The parameter has another type than the setting.
    template <class T, class Setting>
    Field<T>& addAs(const Setting& setting, const QString& name, const QString& description)
    {
        m_SettingsPage = Setting::Page;
        auto* const field = new Field<T>(
            name, description, [setting] { return setting.read(); },
            [setting](const T& value) { setting.write(value); });
        getParameterSets().front().addParameter(field);
        m_Fields.push_back(field);
        return *field;
    }

    /// Everything converts and is valid. False when nothing has changed after all.
    virtual bool store();

    /// Refusals go to the log as warnings, instead of to the console alone.
    bool m_LogsRefusals = false;

private:
    QString findFault() const;

    /// The parameter set owns them.
    std::vector<AbstractField*> m_Fields;
};

} // namespace zeb::main
