#pragma once

#include "kernel/main/form/parameterpanel.h"

class QLabel;
class QTextDocument;

namespace zeb::gui::diagram {

/// Shows the source of an HTML text in one line, with a button that opens it in the rich-text editor.
class HTMLParameterPanel : public zeb::main::ParameterPanel
{
    Q_OBJECT
public:
    explicit HTMLParameterPanel(zeb::main::AbstractParameter* parameter);

    bool confirmParameter() override;
    void updateWidget() override;
    QString getEnteredText() const override { return m_Html; }

protected:
    void showText(const QString& text) override;

private slots:
    void showEditor();
    void saveChanges(bool& ok, const QTextDocument* doc);

private:
    QString m_Html;
    QLabel* mp_ValueLabel;
};

} // namespace zeb::gui::diagram
