#pragma once

#include <QObject>
#include <QTextCursor>

class QAction;
class QActionGroup;
class QComboBox;
class QFontComboBox;
class QMainWindow;
class QTextEdit;
class QToolBar;

namespace zeb::gui::diagram {

/// What a tool works on: the selection, or else the word under the cursor.
QTextCursor getSelectionOrWord(const QTextEdit& edit);

/// The tool bars "Format" and "Font" of a window: they show the format at the cursor of a text edit, and change it.
class TextFormatTools : public QObject
{
    Q_OBJECT
public:
    /// Belongs to the text edit.
    TextFormatTools(QMainWindow* window, QTextEdit* edit);

    void showFormatAtCursor();

private:
    void createStyleTools(QToolBar* bar);
    void createAlignmentTools(QToolBar* bar);
    void createFontTools(QToolBar* bar);

    void mergeProperty(int property, const QVariant& value);
    void textFamily(const QString& family);
    void textSize(double points);
    void stepTextSize(bool isLarger);
    void textColor();

    void showFormat(const QTextCharFormat& format);
    void showSize(double points);
    void showColor(const QColor& color);
    void showAlignment();

    QTextEdit* mp_TextEdit;
    QAction* mp_Bold = nullptr;
    QAction* mp_Italic = nullptr;
    QAction* mp_Underline = nullptr;
    QAction* mp_Color = nullptr;
    /// Each action has its alignment as data.
    QActionGroup* mp_Alignments = nullptr;
    QFontComboBox* mp_FontBox = nullptr;
    QComboBox* mp_SizeBox = nullptr;
};

} // namespace zeb::gui::diagram
