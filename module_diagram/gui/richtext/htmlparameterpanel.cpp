/*
 * Edits an HTML parameter through a label that shows its source and a button that opens a
 * ZTextEditor. The text goes from the parameter through showText() into m_Html and the label, from
 * there into the editor, and back through saveChanges(). That one announces the end of editing but
 * leaves the label alone, which catches up in confirmParameter() or updateWidget().
 */
#include "module_diagram/gui/richtext/htmlparameterpanel.h"

#include "module_diagram/gui/richtext/ztexteditor.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QTextDocument>

namespace zeb::gui::diagram {

HTMLParameterPanel::HTMLParameterPanel(zeb::main::AbstractParameter* parameter)
    : ParameterPanel(parameter)
    , mp_ValueLabel(new QLabel)
{
    // An ignored width lets a long text be cut off instead of widening the panel.
    mp_ValueLabel->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    const QString description = parameter->getParameterDescription();
    mp_ValueLabel->setToolTip(description == "noDesc" ? tr("Opens the text in an editor") : description);
    HTMLParameterPanel::showText(parameter->getDefaultParameterForDefaultGUI());

    auto* const button = new QPushButton(tr("..."));
    button->setToolTip(mp_ValueLabel->toolTip());
    button->setMaximumWidth(2 * button->sizeHint().height());
    connect(button, &QPushButton::clicked, this, &HTMLParameterPanel::showEditor);

    auto* const editor = new QWidget;
    auto* const row = new QHBoxLayout(editor);
    row->setContentsMargins(0, 0, 0, 0);
    row->addWidget(mp_ValueLabel, 1);
    row->addWidget(button);
    editor->setFocusProxy(button);
    setEditor(editor);
    static_cast<QBoxLayout*>(layout())->insertWidget(0, new QLabel(parameter->getParameterName()));
}

bool HTMLParameterPanel::confirmParameter()
{
    showText(m_Html);
    return true;
}

void HTMLParameterPanel::updateWidget()
{
    // Without a value the text shown before stays, at first the default from the constructor.
    if (mp_Parameter->hasValue())
        showText(mp_Parameter->toString());
}

void HTMLParameterPanel::showText(const QString& text)
{
    m_Html = text;
    // Only the label loses the line breaks, m_Html keeps them for the editor.
    mp_ValueLabel->setText(QString(text).replace('\n', ' '));
}

/// The panel may be gone when the editor returns.
void HTMLParameterPanel::showEditor()
{
    ZTextEditor editor;
    connect(&editor, &ZTextEditor::saveChanges, this, &HTMLParameterPanel::saveChanges, Qt::DirectConnection);
    editor.setText(m_Html);
    editor.exec();
}

void HTMLParameterPanel::saveChanges(bool&, const QTextDocument* doc)
{
    // Leaving the flag as it came accepts the save.
    m_Html = doc->toHtml();
    emit editingFinished(mp_Parameter);
}

} // namespace zeb::gui::diagram
