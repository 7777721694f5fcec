#include "kernel/main/builtin/storedsetting.h"
#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/parameter/parameter.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

/// "." or ",".
class DelimiterCastClass : public ValueCastClass<QString>
{
protected:
    std::optional<QString> read(const QString& text) const override
    {
        return text == "." || text == "," ? std::make_optional(text) : std::nullopt;
    }
    QString write(const QString& value) const override { return value; }
};

class DelimiterPanelFactory : public ParameterPanelFactory
{
public:
    ParameterPanel* createPanel(AbstractParameter* parameter) override
    {
        return new ComboBoxParameterPanel(
            parameter, {{QObject::tr("Point, as in 1.5"), "."}, {QObject::tr("Comma, as in 1,5"), ","}});
    }
};

class SetDecimalDelimiter : public StoredSetting
{
public:
    SetDecimalDelimiter()
        : StoredSetting(new CommandDescriptor(QObject::tr("Chooses the decimal delimiter of exported numbers"),
                                              "setdecimaldelimiter"),
                        10, QObject::tr("Numbers in exported files"), "settings/setdecimaldelimiter", createParameter(),
                        ".")
    {
    }

private:
    static AbstractParameter* createParameter()
    {
        static DelimiterPanelFactory panelFactory;
        auto* const parameter =
            new Parameter<QString>(QObject::tr("Decimal delimiter"), QString(), QString(), true, &panelFactory);
        parameter->setCastClass(new DelimiterCastClass);
        return parameter;
    }
};

const bool m_Registered = HostFactory::registerCommand<SetDecimalDelimiter>();

} // namespace

} // namespace zeb::commands
