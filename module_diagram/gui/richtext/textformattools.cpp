/*
 * Fills two tool bars for a text edit and keeps them in step with its cursor. A tool changes the
 * text through mergeProperty(), or sets the alignment directly at the text edit. The signals of
 * the text edit lead back through showFormat() and showAlignment() into the tools. The switches
 * listen to triggered and the boxes to textActivated, which come from the user and not from
 * setChecked() or setCurrentIndex(), so showing a format does not change the text.
 */
#include "module_diagram/gui/richtext/textformattools.h"

#include "kernel/gui/typednumber.h"
#include "module_diagram/gui/icon.h"

#include <QActionGroup>
#include <QApplication>
#include <QColorDialog>
#include <QFontComboBox>
#include <QLineEdit>
#include <QMainWindow>
#include <QTextEdit>
#include <QToolBar>

using zeb::diagram::getIcon;

namespace zeb::gui::diagram {

namespace {

QAction* addSwitch(QToolBar* bar, const char* icon, const QString& text, const QKeySequence& shortcut = {})
{
    QAction* const action = bar->addAction(getIcon(icon), text);
    action->setShortcut(shortcut);
    action->setCheckable(true);
    return action;
}

} // namespace

// The cursor is a copy, so selecting the word here does not change the selection that the user
// sees. Where there is no word, the result has no selection either.
QTextCursor getSelectionOrWord(const QTextEdit& edit)
{
    QTextCursor cursor = edit.textCursor();
    if (!cursor.hasSelection())
        cursor.select(QTextCursor::WordUnderCursor);
    return cursor;
}

TextFormatTools::TextFormatTools(QMainWindow* window, QTextEdit* edit)
    : QObject(edit)
    , mp_TextEdit(edit)
{
    QToolBar* const format = window->addToolBar(tr("Format"));
    createStyleTools(format);
    format->addSeparator();
    createAlignmentTools(format);
    createFontTools(window->addToolBar(tr("Font")));
    // The slots use the tools made above, so the connections come after them.
    connect(edit, &QTextEdit::currentCharFormatChanged, this, &TextFormatTools::showFormat);
    connect(edit, &QTextEdit::cursorPositionChanged, this, &TextFormatTools::showAlignment);
}

void TextFormatTools::createStyleTools(QToolBar* bar)
{
    mp_Bold = addSwitch(bar, "textbold", tr("Bold"), Qt::CTRL + Qt::Key_B);
    mp_Italic = addSwitch(bar, "textitalic", tr("Italic"), Qt::CTRL + Qt::Key_I);
    mp_Underline = addSwitch(bar, "textunderline", tr("Underline"), Qt::CTRL + Qt::Key_U);
    connect(mp_Bold, &QAction::triggered, this,
            [this](bool on) { mergeProperty(QTextFormat::FontWeight, int(on ? QFont::Bold : QFont::Normal)); });
    connect(mp_Italic, &QAction::triggered, this, [this](bool on) { mergeProperty(QTextFormat::FontItalic, on); });
    connect(mp_Underline, &QAction::triggered, this, [this](bool on) {
        // Off is written as NoUnderline rather than left out, since a merge overrides only the
        // properties that are set.
        mergeProperty(QTextFormat::TextUnderlineStyle,
                      int(on ? QTextCharFormat::SingleUnderline : QTextCharFormat::NoUnderline));
    });
}

void TextFormatTools::createAlignmentTools(QToolBar* bar)
{
    // The group is exclusive by default, so checking one alignment clears the others.
    mp_Alignments = new QActionGroup(this);
    const auto add = [&](const char* icon, const QString& text, Qt::Alignment alignment) {
        QAction* const action = mp_Alignments->addAction(addSwitch(bar, icon, text));
        // Left and Right both carry AlignAbsolute. With it, right-aligned text (0x12) would match
        // the data of Left (0x11) in showAlignment(); without it, the data are 0x1 and 0x2.
        action->setData(int(alignment & ~Qt::AlignAbsolute));
        connect(action, &QAction::triggered, this, [this, alignment] { mp_TextEdit->setAlignment(alignment); });
    };
    add("text_left", tr("Left"), Qt::AlignLeft | Qt::AlignAbsolute);
    add("text_center", tr("Center"), Qt::AlignHCenter);
    add("text_right", tr("Right"), Qt::AlignRight | Qt::AlignAbsolute);
    add("text_block", tr("Justified"), Qt::AlignJustify);
}

void TextFormatTools::createFontTools(QToolBar* bar)
{
    mp_FontBox = new QFontComboBox;
    bar->addWidget(mp_FontBox);
    connect(mp_FontBox, &QComboBox::textActivated, this, &TextFormatTools::textFamily);

    mp_SizeBox = new QComboBox;
    mp_SizeBox->setEditable(true);
    // The steps go from entry to entry, in their order.
    mp_SizeBox->setInsertPolicy(QComboBox::NoInsert);
    // It would make 20 of a 2.
    mp_SizeBox->setCompleter(nullptr);
    mp_SizeBox->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    mp_SizeBox->setMinimumContentsLength(4);
    for (const int size : QFontDatabase::standardSizes())
        mp_SizeBox->addItem(QString::number(size));
    showSize(QApplication::font().pointSizeF());
    bar->addWidget(mp_SizeBox);
    connect(mp_SizeBox, &QComboBox::textActivated, this, [this](const QString& entry) { textSize(entry.toDouble()); });
    connect(mp_SizeBox->lineEdit(), &QLineEdit::editingFinished, this, [this] {
        // Leaving the box without typing must not give a mixed selection one size. The mark is set
        // by typing, and showSize() resets it with the text. An entry that gives no number becomes
        // 0, which textSize() does not apply.
        if (mp_SizeBox->lineEdit()->isModified())
            textSize(readTypedNumber(mp_SizeBox->currentText()).value_or(0));
    });

    bar->addSeparator();
    const auto addStep = [&](const char* icon, const QString& text, Qt::Key key, bool isLarger) {
        bar->addAction(getIcon(icon), text, this, [=] { stepTextSize(isLarger); })->setShortcut(Qt::CTRL + key);
    };
    addStep("fontsizedown", tr("Font-size decremenet"), Qt::Key_Minus, false);
    addStep("fontsizeup", tr("Font-size increment"), Qt::Key_Plus, true);
    bar->addSeparator();
    mp_Color = bar->addAction(tr("Foreground color"), this, &TextFormatTools::textColor);
    showColor(Qt::black);
}

// The format holds just the changed property, so a merge keeps the rest: making text bold leaves
// its colours alone.
void TextFormatTools::mergeProperty(int property, const QVariant& value)
{
    QTextCharFormat format;
    format.setProperty(property, value);
    // Text that came as HTML also has a list of families, which goes before the single one.
    if (property == QTextFormat::FontFamily)
        format.setFontFamilies({value.toString()});
    // The first merge changes the selection or the word, the second also sets the format for what
    // is typed next, even where there is no word.
    getSelectionOrWord(*mp_TextEdit).mergeCharFormat(format);
    mp_TextEdit->mergeCurrentCharFormat(format);
}

void TextFormatTools::textFamily(const QString& family)
{
    mergeProperty(QTextFormat::FontFamily, family);
}

/// Anything but a size leaves the text as it is.
void TextFormatTools::textSize(double points)
{
    if (points > 0)
        mergeProperty(QTextFormat::FontPointSize, points);
    // Also after a rejected entry, which thereby gives way to the size at the cursor.
    showFormatAtCursor();
}

/// To the next entry of the list, from a size between two of them too.
void TextFormatTools::stepTextSize(bool isLarger)
{
    // Text that gives no number counts as 0: a step up then leads to the first entry, and a step
    // down does nothing.
    const double size = readTypedNumber(mp_SizeBox->currentText()).value_or(0);
    const QList<int> sizes = QFontDatabase::standardSizes();
    // With the entries 11, 12 and 14, a size of 13 puts both bounds at 14, so the steps lead to 14
    // and 12. From 12, the upper bound is 14 and the lower one 12 itself, whose predecessor is 11.
    // At either end of the list there is no further step.
    const auto above = std::upper_bound(sizes.begin(), sizes.end(), size);
    const auto below = std::lower_bound(sizes.begin(), sizes.end(), size);
    if (isLarger && above != sizes.end())
        textSize(*above);
    if (!isLarger && below != sizes.begin())
        textSize(*std::prev(below));
}

void TextFormatTools::textColor()
{
    const QColor color = QColorDialog::getColor(mp_TextEdit->textColor(), mp_TextEdit->window());
    // A cancelled dialog returns an invalid colour.
    if (!color.isValid())
        return;
    mergeProperty(QTextFormat::ForegroundBrush, QBrush(color));
    showColor(color);
}

// Updates the tools without waiting for a signal, which does not come if the text and the cursor
// stay the same.
void TextFormatTools::showFormatAtCursor()
{
    showAlignment();
    showFormat(mp_TextEdit->currentCharFormat());
}

void TextFormatTools::showFormat(const QTextCharFormat& format)
{
    // The format may set only some parts of the font, the others come from the default font of the
    // document.
    const QFont font = format.font().resolve(mp_TextEdit->document()->defaultFont());
    // QFontInfo names the family that is really used, which differs from the wanted one if that is
    // not installed.
    mp_FontBox->setCurrentIndex(mp_FontBox->findText(QFontInfo(font).family()));
    showSize(font.pointSizeF());
    mp_Bold->setChecked(font.bold());
    mp_Italic->setChecked(font.italic());
    mp_Underline->setChecked(font.underline());
    // Without a foreground the format returns a default brush, whose colour is black.
    showColor(format.foreground().color());
}

void TextFormatTools::showSize(double points)
{
    // A font that is set in pixels has a point size of -1, which leaves the box empty.
    const QString text = points > 0 ? QString::number(points) : QString();
    // The index goes first, since changing it replaces the edit text as well. A size such as 10.5
    // that is not in the list gives -1, and then appears through the edit text alone.
    mp_SizeBox->setCurrentIndex(mp_SizeBox->findText(text));
    mp_SizeBox->setEditText(text);
}

void TextFormatTools::showColor(const QColor& color)
{
    QPixmap patch(16, 16);
    patch.fill(color);
    mp_Color->setIcon(patch);
}

void TextFormatTools::showAlignment()
{
    for (QAction* const action : mp_Alignments->actions()) {
        // The alignment may hold further bits, such as AlignAbsolute, so a common bit decides and
        // not equality.
        if (mp_TextEdit->alignment() & action->data().toInt()) {
            action->setChecked(true);
            return;
        }
    }
}

} // namespace zeb::gui::diagram
