/*
 * Registers the settings command for the decimal delimiter of exported numbers: a point, a comma
 * or "default". The cast class admits just these three texts, and the panel offers them in a combo
 * box. "default" is not stored as a value but expressed by a missing key, which the reading side
 * turns back into the same word.
 */
#include "kernel/main/command/storedsettingscommand.h"
#include "kernel/main/form/parameterpanel.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/usersettings.h"

namespace zeb::commands {

using namespace zeb::main;

namespace {

/// While the user has chosen none: that of the desktop in exports for Excel, and a point in others.
constexpr char Default[] = "default";

/// ".", "," or the default.
class DelimiterCastClass : public ValueCastClass<QString>
{
protected:
    std::optional<QString> read(const QString& text) const override
    {
        // Another text, such as ";", gives no value. Nothing is trimmed here, so a comma with a
        // blank before it is refused as well.
        return text == "." || text == "," || text == Default ? std::make_optional(text) : std::nullopt;
    }
    QString write(const QString& value) const override { return value; }
};

class DelimiterPanelFactory : public ParameterPanelFactory
{
public:
    ParameterPanel* createPanel(AbstractParameter* parameter) override
    {
        // The second text of each pair is the value, so it has to be one that
        // DelimiterCastClass::read() accepts.
        return new ComboBoxParameterPanel(parameter,
                                          {{QObject::tr("As on the desktop for Excel, else a point"), Default},
                                           {QObject::tr("Point, as in 1.5"), "."},
                                           {QObject::tr("Comma, as in 1,5"), ","}});
    }
};

class SetDecimalDelimiter : public StoredSettingsCommand
{
public:
    SetDecimalDelimiter()
        : StoredSettingsCommand(new CommandDescriptor(QObject::tr("Chooses the decimal delimiter of exported numbers"),
                                                      "setdecimaldelimiter"),
                                QObject::tr("Global"), 10, QObject::tr("Numbers in exported files"),
                                QObject::tr("Numbers in exported files"))
    {
        m_LogsRefusals = true;
        auto& delimiter = add(DecimalDelimiter, QObject::tr("Decimal delimiter"), QString());
        delimiter.setCastClass(new DelimiterCastClass);
        delimiter.show(std::make_unique<DelimiterPanelFactory>());
        // A point that was chosen holds for more files than one that is only the default.
        delimiter.toText = [](const QString&) { return DecimalDelimiter.readOr(Default); };
        // Removing the key restores the state in which nothing was chosen. If the word itself were
        // stored, readers of the setting would find "default" where a delimiter belongs.
        delimiter.write = [](const QString& chosen) {
            if (chosen == Default)
                zebSettings()->remove(DecimalDelimiter.key);
            else
                DecimalDelimiter.write(chosen);
        };
    }
};

const bool isRegistered = HostFactory::registerCommand<SetDecimalDelimiter>();

} // namespace

} // namespace zeb::commands
