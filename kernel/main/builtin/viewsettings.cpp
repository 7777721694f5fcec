/*
 * Registers the command that opens the settings view, either at a page given by name or without
 * naming one. The view is created together with the command and used again at each call.
 */
#include "kernel/main/command/command.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/overseer.h"
#include "kernel/main/parameter/parameter.h"
#include "kernel/main/running/macrorecorder.h"
#include "kernel/main/window/settingsview.h"

#include <QPointer>

namespace zeb::commands {

using namespace zeb::main;

namespace {

class ViewSettings : public Command, public Unrecorded
{
public:
    ViewSettings()
        : Command(new CommandDescriptor(QObject::tr("Shows the settings"), "viewsettings"))
        , mp_Page(new Parameter<QString>(QObject::tr("page"), QObject::tr("\"Global\" or \"Settings\"")))
        , mp_View(new SettingsView(Overseer::getMainWindow()))
    {
        m_ExecutionMode = Application;

        ParameterSet withPage(0, QObject::tr("Page"));
        withPage.addParameter(mp_Page);
        const ParameterSet withoutPage(1, QString());
        getParameterSets() = {withPage, withoutPage};

        auto* const entry =
            new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("File"), 60, "viewsettings",
                                     QObject::tr("Settings …"), new QIcon(":/image/settings.png"));
        entry->getQAction()->setToolTip(getDescription());
        // Ties the menu entry to the set without parameters, so that a click needs no page.
        entry->useOnly({withoutPage});
        getCommandGUIDescriptors().push_back(entry);
    }

    // If the main window has already deleted the view, the QPointer is null and the delete does
    // nothing; so the view is freed once, whichever goes first.
    ~ViewSettings() override { delete mp_View; }

    // The ID tells the two sets apart: 0 is the one with the page. For the other an empty text is
    // passed, since mp_Page is not part of it.
    void execute() override { mp_View->open(getSelectedID() == 0 ? mp_Page->toString() : QString()); }

private:
    Parameter<QString>* mp_Page;
    /// The main window deletes it when it goes first.
    QPointer<SettingsView> mp_View;
};

const bool isRegistered = HostFactory::registerCommand<ViewSettings>();

} // namespace

} // namespace zeb::commands
