#pragma once

#include "kernel/main/form/parameterpanel.h"

class QLineEdit;

namespace zeb::gui {
class QColorFrame;
}

namespace zeb::main {

/// The editor for a parameter without a panel factory: a check box, a number field, a colour field,
/// or a line of text.
ParameterPanel* createPanelForType(AbstractParameter* parameter);

/// A line of text, for texts and lists.
class TextParameterPanel : public ParameterPanel
{
    Q_OBJECT
public:
    /// The button stands at the end of the line and helps to fill it.
    explicit TextParameterPanel(AbstractParameter* parameter, QWidget* button = nullptr);

    QString getEnteredText() const override;

protected:
    void showText(const QString& text) override;
    /// The user has chosen a text by other means than the keyboard.
    void enterText(const QString& text);
    QLineEdit* getLine() const;

private:
    QLineEdit* mp_Line;
};

/// A colour to click on, after its text.
class ColorParameterPanel : public TextParameterPanel
{
    Q_OBJECT
public:
    explicit ColorParameterPanel(AbstractParameter* parameter);

private:
    ColorParameterPanel(AbstractParameter* parameter, zeb::gui::QColorFrame* frame);
};

} // namespace zeb::main
