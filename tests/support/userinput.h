#pragma once

#include "kernel/main/overseer.h"
#include "kernel/main/running/commandprocessor.h"
#include "kernel/main/running/macrorecorder.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QApplication>
#include <QColorDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>
#include <QTest>
#include <QTimer>

#include <gmock/gmock.h>

#include <functional>

/// Runs the event loop until the value is the expected one.
#define EXPECT_SOON(value, expected)                                                                                   \
    do {                                                                                                               \
        (void)QTest::qWaitFor([&] { return testing::Value(value, expected); }, 60000);                                 \
        EXPECT_THAT(value, expected);                                                                                  \
    } while (false)

inline void PrintTo(const QString& text, std::ostream* stream)
{
    *stream << '"' << text.toStdString() << '"';
}

/// What a user does to panels, and what comes of it.
namespace zeb::test {

/// The command strings that are run as actions of the user while it lives.
class UserCommands
{
public:
    UserCommands() { mp_Recorder->start(); }
    ~UserCommands() { mp_Recorder->stop(); }

    /// Those that still run may change theirs.
    QStringList getAll() const { return mp_Recorder->getLines(); }
    /// All since the last call.
    QStringList take()
    {
        const QStringList lines = getAll();
        return lines.mid(std::exchange(m_Taken, lines.size()));
    }

private:
    zeb::main::MacroRecorder* mp_Recorder = zeb::main::Overseer::getCommandProcessor()->getMacroRecorder();
    int m_Taken = 0;
};

/// Does something that opens a dialog, and returns when the dialog has got its answer.
template <class Dialog>
void answer(const std::function<void()>& action, const std::function<void(Dialog&)>& reply)
{
    bool isAnswered = false;
    QTimer timer;
    QObject::connect(&timer, &QTimer::timeout, [&] {
        if (auto* const dialog = qobject_cast<Dialog*>(QApplication::activeModalWidget())) {
            timer.stop();
            reply(*dialog);
            isAnswered = true;
        }
    });
    timer.start(1);
    action();
    EXPECT_SOON(isAnswered, true);
}

/// The text of the message box that the action opens.
inline QString answerBox(QMessageBox::StandardButton button, const std::function<void()>& action)
{
    QString text;
    answer<QMessageBox>(action, [&](QMessageBox& box) {
        text = box.text();
        box.button(button)->click();
    });
    return text;
}

/// An invalid colour cancels the dialog.
inline void answerColor(const QColor& color, const std::function<void()>& action)
{
    answer<QColorDialog>(action, [&](QColorDialog& dialog) {
        dialog.setCurrentColor(color);
        color.isValid() ? dialog.accept() : dialog.reject();
    });
}

inline void click(QAbstractItemView& view, const QModelIndex& index, Qt::KeyboardModifiers modifiers = {})
{
    QTest::mouseClick(view.viewport(), Qt::LeftButton, modifiers, view.visualRect(index).center());
}

inline void doubleClick(QAbstractItemView& view, const QModelIndex& index)
{
    click(view, index);
    QTest::mouseDClick(view.viewport(), Qt::LeftButton, {}, view.visualRect(index).center());
}

/// Opens the context menu at a place of the viewport; null when none comes.
inline QMenu* openMenu(QAbstractItemView& view, const QPoint& place)
{
    QContextMenuEvent event(QContextMenuEvent::Mouse, place, view.viewport()->mapToGlobal(place));
    QApplication::sendEvent(view.viewport(), &event);
    return qobject_cast<QMenu*>(QApplication::activePopupWidget());
}

inline void chooseFromMenu(QAbstractItemView& view, const QModelIndex& index, const QString& entry)
{
    QMenu* const menu = openMenu(view, view.visualRect(index).center());
    ASSERT_TRUE(menu);
    for (QAction* const action : menu->actions())
        if (action->text() == entry)
            return QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(action).center());
    FAIL() << "No entry " << entry.toStdString();
}

/// Replaces the text of a field and presses Return.
inline void type(QWidget* field, const QString& text)
{
    QTest::keyClick(field, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(field, Qt::Key_Delete);
    QTest::keyClicks(field, text);
    QTest::keyClick(field, Qt::Key_Return);
}

/// Edits the current item; returns the text that its editor began with.
inline QString editCurrent(QAbstractItemView& view, const QString& text)
{
    QTest::keyClick(&view, Qt::Key_F2);
    auto* const editor = qobject_cast<QLineEdit*>(view.indexWidget(view.currentIndex()));
    if (!editor) {
        ADD_FAILURE() << "No editor";
        return {};
    }
    const QString before = editor->text();
    type(editor, text);
    EXPECT_SOON(view.indexWidget(view.currentIndex()), nullptr);
    // What the edit has put off comes before this.
    bool isDone = false;
    QTimer::singleShot(0, &view, [&] { isDone = true; });
    EXPECT_SOON(isDone, true);
    return before;
}

} // namespace zeb::test
