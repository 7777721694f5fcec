/*
 * Lists the plain lines of a scene with their length and colour, and offers renaming, deleting and
 * recolouring. Scene events go to m_Refresher, whose callback updateList() gathers the lines and
 * leaves the rows to updateRows(). A row keeps only a weak handle and reads name, length and
 * colour when it is painted. User actions go out as commands, so the list changes only when the
 * scene's events come back.
 */
#include "module_scene/gui/setuplinesgui.h"

#include "kernel/events/globalevents.h"
#include "kernel/gui/look.h"
#include "kernel/log/warn.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"
#include "module_scene/commands/element/renamesceneelement.h"
#include "module_scene/elements/linessceneelement.h"
#include "module_scene/gui/elementpanels.h"
#include "module_scene/gui/updaterows.h"
#include "module_scene/tree/sceneevents.h"

#include <QColorDialog>
#include <QContextMenuEvent>
#include <QMenu>

#include <typeinfo>

using zeb::log::warn;
using zeb::scene::LinesSceneElement;
using zeb::scene::Scene;
using zeb::scene::SceneElement;
using zeb::util::quoteArgument;
using zeb::util::ZPointer;

namespace zeb::gui {

/// Shows its lines as they are at the moment, so that it only has to be painted again.
class SetupLinesGUI::LinesItem : public QListWidgetItem
{
public:
    // Remembers the lines without keeping them alive, so a row may for a while stand for lines
    // that are gone.
    explicit LinesItem(const ZPointer<LinesSceneElement>& lines)
        : QListWidgetItem(nullptr, UserType)
        , shown(lines.get())
    {
        setFlags(Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsEnabled);
    }

    QVariant data(int role) const override
    {
        const auto lines = shown.lock();
        if (!lines)
            return QListWidgetItem::data(role);
        switch (role) {
        case Qt::DisplayRole:
            // The length is only for show; the editor gets the bare name from the EditRole below,
            // so that it is not typed into the new name.
            return lines->getName() + " (" + formatLength(lines->getLength()) + ")";
        case Qt::EditRole:
            return lines->getName();
        case Qt::DecorationRole: // Selecting a row covers its background.
            return lines->getColor();
        case Qt::BackgroundRole:
            return QBrush(lines->getColor());
        case Qt::ForegroundRole:
            // Keeps the text readable on the lines' own colour. Pure blue has a grey value of 39
            // and gets white text, pure yellow has 215 and gets black.
            return QBrush(qGray(lines->getColor().rgb()) < 128 ? Qt::white : Qt::black);
        default:
            return QListWidgetItem::data(role);
        }
    }

    // Nothing is stored for an edit: the name goes to rename(), and the row keeps showing the old
    // one until the scene has changed. An edit needs the row to be in its list, as the timer is
    // bound to that list.
    void setData(int role, const QVariant& value) override
    {
        auto* const list = static_cast<SetupLinesGUI*>(listWidget());
        if (role == Qt::EditRole)
            // Not from inside the editor, which a message box must not outlast.
            QTimer::singleShot(0, list, [list, renamed = shown, name = value.toString()] {
                if (const auto lines = renamed.lock())
                    list->rename(*lines, name);
            });
        else
            QListWidgetItem::setData(role, value);
    }

    // Asks for the EditRole because the displayed text has the length attached. It is empty when
    // the lines are gone.
    QString getName() const { return data(Qt::EditRole).toString(); }

    const ShownElement<LinesSceneElement> shown;
};

SetupLinesGUI::SetupLinesGUI(const ZPointer<Scene>& scene, QWidget* parent)
    : QListWidget(parent)
    , m_Scene(scene)
    , mp_ContextMenu(new QMenu(this))
    , m_Refresher([this] { updateList(); })
{
    setEditTriggers(EditKeyPressed);
    setUniformItemSizes(true);
    setIconSize(zeb::gui::getIconSize(16));
    mp_ContextMenu->addAction(tr("Delete"), this, &SetupLinesGUI::deleteItem);
    mp_ContextMenu->addAction(tr("Change color"), this, &SetupLinesGUI::changeColor);
    // Does nothing for a row whose lines have been removed but which is still listed.
    connect(this, &QListWidget::itemDoubleClicked, this, [](QListWidgetItem* item) {
        if (const auto lines = static_cast<LinesItem*>(item)->shown.lock())
            showProperties(*lines);
    });

    using namespace zeb::events;
    // Besides lines that come and go, this covers what alters a painted row: name, unit, length,
    // colour and settings.
    m_Refresher.follow({SCENE_ELEMENT_ADDED, SCENE_ELEMENT_REMOVED, SCENE_ELEMENT_RENAMED, SCENE_MEASURING_CHANGED,
                        LINESSCENEELEMENT_DATACHANGED, LINESSCENEELEMENT_COLORCHANGED, SETTINGS_CHANGED});
    updateList();
}

void SetupLinesGUI::updateList(const Scene::sChangeInfos*)
{
    // Only an exact match of the dynamic type is taken, so a class derived from LinesSceneElement
    // is left out, and the static_cast needs no further test.
    std::list<ZPointer<LinesSceneElement>> lines;
    for (const auto& element : m_Scene->getElementList())
        // Other modules derive lines of their own, which they list themselves.
        if (SceneElement& candidate = *element; typeid(candidate) == typeid(LinesSceneElement))
            lines.push_back(static_cast<LinesSceneElement*>(&candidate));
    updateRows<LinesItem>(*this, lines, [](const auto& line) { return new LinesItem(line); });
}

const SetupLinesGUI::LinesItem* SetupLinesGUI::getCurrentItem() const
{
    if (!currentItem())
        warn("No current item found");
    // Every row is made by updateList() as a LinesItem, which the cast relies on. Casting null
    // gives null, so callers have to test the result.
    return static_cast<LinesItem*>(currentItem());
}

void SetupLinesGUI::deleteItem()
{
    if (const LinesItem* const item = getCurrentItem())
        runCommand("removesceneelement(" + quoteArgument(item->getName()) + ")");
}

void SetupLinesGUI::changeColor()
{
    const LinesItem* const item = getCurrentItem();
    if (!item)
        return;
    // The row may go while the dialog is open.
    const ShownElement<LinesSceneElement> shown = item->shown;
    // The dialog starts with the lines' present colour, which the row supplies as its background.
    // Events go on while it is open, so the item must not be used after this line.
    const QColor color = QColorDialog::getColor(item->background().color(), this);
    // A cancelled dialog returns an invalid colour. The name is read only now, so a rename in the
    // meantime is respected. The command takes components from 0 to 1: pure red is sent as 1,0,0.
    if (const auto lines = shown.lock(); lines && color.isValid())
        runCommand(QString("setlinecolor(%1,%2,%3,%4)")
                       .arg(quoteArgument(lines->getName()), QString::number(color.redF()),
                            QString::number(color.greenF()), QString::number(color.blueF())));
}

void SetupLinesGUI::rename(const SceneElement& lines, const QString& name)
{
    // Both names are quoted, and the old one is always sent, so the command does not depend on
    // what is focused.
    if (isNewName(this, *m_Scene, lines, name))
        runCommand(zeb::commands::scene::RenameSceneElement::getCommandString(quoteArgument(lines.getName()),
                                                                              quoteArgument(name)));
}

void SetupLinesGUI::contextMenuEvent(QContextMenuEvent* event)
{
    // Both menu actions work on the current row, so no menu opens over empty space.
    if (itemAt(event->pos()))
        mp_ContextMenu->popup(event->globalPos());
}

} // namespace zeb::gui
