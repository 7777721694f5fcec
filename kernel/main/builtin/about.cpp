/*
 * Registers the command "about", whose dialog lists the modules with their plug-ins in a tree and
 * shows a text on the current entry below it. Each tree item carries its text in a data role,
 * filled while the tree is built, so a change of the current item only has to hand that text to
 * the browser. The dialog is filled once, in its constructor, and nothing here keeps a pointer to
 * it afterwards.
 */
#include "kernel/gui/look.h"
#include "kernel/main/command/command.h"
#include "kernel/main/hostmodule.h"
#include "kernel/main/module/modulemanager.h"
#include "kernel/main/overseer.h"
#include "kernel/main/running/macrorecorder.h"

#include <QDialog>
#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QTextBrowser>
#include <QTreeWidget>

namespace zeb::commands {

using namespace zeb::main;

namespace {

// Qt leaves the roles from UserRole on to the program, so the views do not draw what is stored
// under it.
constexpr int AboutRole = Qt::UserRole;

QTreeWidgetItem* makeItem(const QString& name, const QString& description, const QString& about)
{
    auto* const item = new QTreeWidgetItem({name, description});
    item->setToolTip(1, description);
    // The browser reads this text as HTML, so a plain description is escaped; otherwise a "<" in
    // it could begin a tag. The about text goes in as it is and may hold markup.
    item->setData(0, AboutRole, about.isEmpty() ? description.toHtmlEscaped() : about);
    return item;
}

/// The modules, each with its plug-ins below it.
QTreeWidget* makeModuleList()
{
    auto* const list = new QTreeWidget;
    list->setHeaderLabels({QObject::tr("Module"), QObject::tr("Purpose")});
    for (const Module* module : ModuleManager::getModules()) {
        InformationObject* const information = module->getInformationObject();
        QTreeWidgetItem* const item = makeItem(information->getName(), information->getDescription(), QString());
        item->setIcon(0, information->getIcon());
        for (const AdditionalInformation* plugIn : information->getAdditionalInformations())
            item->addChild(makeItem(plugIn->identifier, plugIn->description, plugIn->about));
        list->addTopLevelItem(item);
    }
    list->expandAll();
    // QTreeView makes this method protected, so the public one of its base class is named. That
    // one leaves out the indentation, hence the extra room: a hint of 150 and an indentation of 20
    // give a width of 210.
    list->setColumnWidth(0, list->QAbstractItemView::sizeHintForColumn(0) + 3 * list->indentation());
    return list;
}

QLabel* makePicture()
{
    auto* const picture = new QLabel;
    picture->setPixmap(Overseer::getProgrammDescription()->getPixmap());
    // The label can grow as high as the dialog, and by default the picture would then sit halfway
    // down.
    picture->setAlignment(Qt::AlignTop);
    return picture;
}

QLabel* makeTitle()
{
    const ProgrammDescription* const program = Overseer::getProgrammDescription();
    auto* const title =
        new QLabel(QObject::tr("<h2>%1 %2</h2>Contact of solid 3D surfaces, built on %3.")
                       .arg(QCoreApplication::applicationName(), program->getVersion(), program->getBuild()));
    title->setTextFormat(Qt::RichText);
    return title;
}

void showAbout(QTextBrowser& text, const QTreeWidgetItem* item)
{
    // Else the browser would take the page of a link that was followed before for the shown one.
    text.setSource(QUrl());
    // The item is null when no entry is current; the browser is then emptied.
    text.setHtml(item ? item->data(0, AboutRole).toString() : QString());
}

/// Shows what the program consists of, and the text of the chosen part.
class AboutDialog : public QDialog
{
public:
    AboutDialog()
        : QDialog(Overseer::getMainWindow())
    {
        // execute() drops its pointer to the dialog, so closing has to free it.
        setAttribute(Qt::WA_DeleteOnClose);
        setWindowTitle(QObject::tr("About %1").arg(QCoreApplication::applicationName()));
        resize(zeb::gui::getWindowSize(720, 480));

        QTreeWidget* const modules = makeModuleList();
        auto* const text = new QTextBrowser;
        text->setOpenExternalLinks(true);
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Close);
        connect(modules, &QTreeWidget::currentItemChanged, text,
                [text](const QTreeWidgetItem* item) { showAbout(*text, item); });
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::close);
        // Has to come after the connection above, so that the signal of this first choice already
        // fills the browser.
        modules->setCurrentItem(modules->topLevelItem(0));

        auto* const content = new QVBoxLayout;
        content->addWidget(makeTitle());
        content->addWidget(modules, 1);
        content->addWidget(text, 1);
        content->addWidget(buttons);
        auto* const layout = new QHBoxLayout(this);
        layout->addWidget(makePicture());
        layout->addLayout(content, 1);
    }
};

class About : public Command, public Unrecorded
{
public:
    About()
        : Command(new CommandDescriptor(QObject::tr("Shows the modules and plug-ins of the program"), "about"),
                  new CommandGUIDescriptor(CommandGUIDescriptor::MENU, QObject::tr("Tools"), 100, "about",
                                           QObject::tr("About Tamsor"), new QIcon(":/image/about.png")))
    {
        m_ExecutionMode = Application;
    }

    // show() returns at once, so the command ends while the dialog stays open. Calling it again
    // opens a second dialog.
    void execute() override { (new AboutDialog)->show(); }
};

// Registering is a side effect of initialising this constant; its value is not read here.
const bool isRegistered = HostFactory::registerCommand<About>();

} // namespace

} // namespace zeb::commands
