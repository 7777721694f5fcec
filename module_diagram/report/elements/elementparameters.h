#pragma once

#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/customdataobject.h"
#include "module_diagram/report/elements/elementgroup.h"
#include "module_diagram/report/elements/functionparameter.h"

#include <QScopedValueRollback>

#include <vector>

namespace zeb::diagram::report {

/// Makes panels of one class.
template <class Panel>
class SimpleParameterPanelFactory : public zeb::main::ParameterPanelFactory
{
public:
    zeb::main::ParameterPanel* createPanel(zeb::main::AbstractParameter* parameter) override
    {
        return new Panel(parameter);
    }
};

/// The values of one element as parameters. A report has an element for every number, and hardly any is ever
/// edited, so the values stay in the element and the parameters call its getters and setters.
class ElementParameters : public zeb::util::CustomDataObject
{
public:
    explicit ElementParameters(Element* element)
        : mp_Element(element)
    {
    }

    /// The element is going: its parameters are empty from now on.
    void detach() { mp_Element = nullptr; }

    template <class T>
    zeb::main::AbstractParameter* addFunctions(const QString& group, const QString& name, std::function<T()> read,
                                               std::function<void(const T&)> write)
    {
        const auto readIfThere = [this, read] { return mp_Element ? read() : T(); };
        const auto writeSilently = [this, write](const T& value) {
            if (!mp_Element)
                return;
            {
                const QScopedValueRollback silence(mp_Element->m_FiresEvents, false);
                write(value);
            }
            for (ElementGroup* around = mp_Element->getGroup(); around; around = around->getGroup())
                around->adjustSize();
        };
        auto* const parameter = new FunctionParameter<T>(name, readIfThere, writeSilently);
        addParameter(parameter, group);
        return parameter;
    }

    template <class Kind, class T, class Argument>
    zeb::main::AbstractParameter* add(const QString& group, const QString& name, T (Kind::*get)() const,
                                      void (Kind::*set)(Argument))
    {
        auto* const element = static_cast<Kind*>(mp_Element);
        return addFunctions<T>(
            group, name, [=] { return (element->*get)(); }, [=](const T& value) { (element->*set)(value); });
    }

    /// A number that is chosen by its name in a combo box.
    template <class Kind, class Enum>
    void addChoice(const QString& group, const QString& name, Enum (Kind::*get)() const, void (Kind::*set)(Enum),
                   const std::map<QString, int>& choices)
    {
        auto* const element = static_cast<Kind*>(mp_Element);
        const auto write = [=](const int& number) {
            for (const auto& choice : choices) {
                if (choice.second == number)
                    (element->*set)(Enum(number));
            }
        };
        setPanelFactory(addFunctions<int>(
                            group, name, [=] { return int((element->*get)()); }, write),
                        std::make_unique<zeb::main::ComboBoxParameterPanelFactory>(choices));
    }

    void setPanelFactory(zeb::main::AbstractParameter* parameter,
                         std::unique_ptr<zeb::main::ParameterPanelFactory> factory)
    {
        parameter->setParameterPanelFactory(factory.get());
        m_Factories.push_back(std::move(factory));
    }

private:
    Element* mp_Element;
    std::vector<std::unique_ptr<zeb::main::ParameterPanelFactory>> m_Factories;
};

} // namespace zeb::diagram::report
