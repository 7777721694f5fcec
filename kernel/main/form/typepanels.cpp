/*
 * Chooses an editor by the type of a parameter and implements the check box, number, text and
 * colour panels. Each constructor installs its widget, shows the default text and then connects
 * the widget's signals to edited() and editingFinished(). Text and colour panels share one line
 * edit, which may have a button beside it. Texts set by the program through showText() are not
 * reported as edits; enterText() is the way to set a text on the user's behalf and report it.
 */
#include "kernel/main/form/typepanels.h"

#include "kernel/gui/numberfield.h"
#include "kernel/gui/qcolorframe.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLineEdit>

namespace zeb::main {

namespace {

class CheckBoxParameterPanel : public ParameterPanel
{
public:
    explicit CheckBoxParameterPanel(AbstractParameter* parameter)
        : ParameterPanel(parameter)
        , mp_Box(new QCheckBox)
    {
        setEditor(mp_Box);
        CheckBoxParameterPanel::showText(parameter->getDefaultParameterForDefaultGUI());
        // The signal clicked comes only from the user, not from setChecked(), so showing a value
        // is no edit.
        connect(mp_Box, &QCheckBox::clicked, this, [this] {
            emit edited();
            emit editingFinished(mp_Parameter);
        });
    }

    QString getEnteredText() const override { return mp_Box->isChecked() ? "1" : "0"; }

protected:
    // Other texts, the empty one included, clear the box.
    void showText(const QString& text) override { mp_Box->setChecked(text == "1" || text == "true"); }

private:
    QCheckBox* mp_Box;
};

class NumberParameterPanel : public ParameterPanel
{
public:
    // The field asks the parameter itself whether a text converts, so the parameter must outlive
    // the field.
    explicit NumberParameterPanel(AbstractParameter* parameter)
        : ParameterPanel(parameter)
        , mp_Field(new zeb::gui::NumberField([parameter](const QString& text) { return parameter->isCastable(text); }))
    {
        setEditor(mp_Field);
        NumberParameterPanel::showText(parameter->getDefaultParameterForDefaultGUI());
        connect(mp_Field, &zeb::gui::NumberField::edited, this, &ParameterPanel::edited);
        connect(mp_Field, &QAbstractSpinBox::editingFinished, this, [this] { emit editingFinished(mp_Parameter); });
    }

    QString getEnteredText() const override { return mp_Field->getNumber(); }

protected:
    void showText(const QString& text) override { mp_Field->setText(text); }

private:
    zeb::gui::NumberField* mp_Field;
};

bool isNumber(const std::type_info& type)
{
    return type == typeid(int) || type == typeid(unsigned int) || type == typeid(float) || type == typeid(double);
}

} // namespace

ParameterPanel* createPanelForType(AbstractParameter* parameter)
{
    const std::type_info& type = parameter->getType();
    if (type == typeid(bool))
        return new CheckBoxParameterPanel(parameter);
    if (isNumber(type))
        return new NumberParameterPanel(parameter);
    if (type == typeid(QColor))
        return new ColorParameterPanel(parameter);
    // Types without an editor of their own, lists for example, are typed as text and converted by
    // the parameter.
    return new TextParameterPanel(parameter);
}

TextParameterPanel::TextParameterPanel(AbstractParameter* parameter, QWidget* button)
    : ParameterPanel(parameter)
    , mp_Line(new QLineEdit)
{
    mp_Line->setPlaceholderText(parameter->getQuestion());
    if (button) {
        auto* const row = new QWidget;
        // The row stands for the editor in a form, so focus set on it has to reach the line.
        row->setFocusProxy(mp_Line);
        auto* const layout = new QHBoxLayout(row);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(mp_Line, 1);
        layout->addWidget(button);
        setEditor(row);
    } else {
        setEditor(mp_Line);
    }
    // Named with its class because a virtual call in a constructor does not reach overrides of
    // derived classes.
    TextParameterPanel::showText(parameter->getDefaultParameterForDefaultGUI());
    // Qt sends textEdited only for typing and not for setText(), which is why enterText() emits
    // its signals itself.
    connect(mp_Line, &QLineEdit::textEdited, this, &ParameterPanel::edited);
    connect(mp_Line, &QLineEdit::editingFinished, this, [this] { emit editingFinished(mp_Parameter); });
}

QString TextParameterPanel::getEnteredText() const
{
    return mp_Line->text();
}

void TextParameterPanel::showText(const QString& text)
{
    mp_Line->setText(text);
}

void TextParameterPanel::enterText(const QString& text)
{
    mp_Line->setText(text);
    emit edited();
    emit editingFinished(mp_Parameter);
}

QLineEdit* TextParameterPanel::getLine() const
{
    return mp_Line;
}

ColorParameterPanel::ColorParameterPanel(AbstractParameter* parameter)
    : ColorParameterPanel(parameter, new zeb::gui::QColorFrame)
{
}

// Receives the frame as an argument so that it can serve as the button of the base class and still
// be connected here.
ColorParameterPanel::ColorParameterPanel(AbstractParameter* parameter, zeb::gui::QColorFrame* frame)
    : TextParameterPanel(parameter, frame)
{
    const auto showColor = [frame](const QString& text) {
        // A half-typed text such as "#ff" is no valid colour and gives the frame an invalid QColor
        // until the text is complete.
        frame->setColor(QColor::isValidColor(text) ? text : QColor());
    };
    // The base constructor has already filled the line before the connection below exists, so the
    // first colour is shown by hand.
    showColor(getEnteredText());
    // Uses textChanged rather than textEdited, so the frame also follows texts that showText()
    // sets.
    connect(getLine(), &QLineEdit::textChanged, frame, showColor);
    connect(frame, &zeb::gui::QColorFrame::colorSelected, this,
            [this](const QColor& color) { enterText(color.name()); });
}

} // namespace zeb::main
