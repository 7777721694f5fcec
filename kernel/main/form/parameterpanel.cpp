/*
 * Connects one parameter with the widget that edits it: the value or default text goes into the
 * editor through showText(), and what the user entered comes back as a text through
 * getEnteredText(). In the base class confirmParameter() only tests that text, while
 * setParameter() writes it, so a caller tests first. Derived panels hand their widget to
 * setEditor() and override the two text methods, on which the others build. The combo box panel
 * adds entries with a shown and a stored text, which a function supplies at each fill.
 */
#include "kernel/main/form/parameterpanel.h"

#include "kernel/gui/wheelguard.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/form/typepanels.h"

#include <QComboBox>
#include <QHBoxLayout>

namespace zeb::main {

ParameterPanel::ParameterPanel(AbstractParameter* parameter)
    : mp_Parameter(parameter)
{
}

/// An editor that has the focus would lose it only when this part of the panel is gone, and would still tell it.
/// In a form it is no part of the panel any more, but its focus proxy.
ParameterPanel::~ParameterPanel()
{
    setFocusProxy(nullptr);
    for (const QObject* part : findChildren<QObject*>())
        part->disconnect(this);
}

ParameterPanel* ParameterPanel::create(AbstractParameter* parameter)
{
    // A factory set on the parameter takes precedence over the choice by type.
    ParameterPanelFactory* const factory = parameter->getParameterPanelFactory();
    return factory ? factory->createPanel(parameter) : createPanelForType(parameter);
}

bool ParameterPanel::confirmParameter()
{
    return mp_Parameter->isCastable(getEnteredText());
}

bool ParameterPanel::mayRun()
{
    return true;
}

void ParameterPanel::setParameter()
{
    mp_Parameter->castString(getEnteredText());
}

QWidget* ParameterPanel::getEditorWidget() const
{
    return mp_Editor;
}

void ParameterPanel::updateWidget()
{
    showText(mp_Parameter->hasValue() ? mp_Parameter->toString() : mp_Parameter->getDefaultParameterForDefaultGUI());
}

void ParameterPanel::showDefault()
{
    showText(mp_Parameter->getDefaultParameterForDefaultGUI());
}

void ParameterPanel::refresh()
{
    updateWidget();
}

AbstractParameter* ParameterPanel::getParameter() const
{
    return mp_Parameter;
}

void ParameterPanel::setEditor(QWidget* editor)
{
    // To be called once per panel, because a widget accepts only one layout. A form may move the
    // editor into its own layout and thereby give it another parent; the QPointer turns null if
    // the editor is deleted there.
    mp_Editor = editor;
    setFocusProxy(editor);
    auto* const layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(editor);
}

QString ParameterPanel::getEnteredText() const
{
    // A panel with an editor must override this, or what the user enters reaches neither
    // confirmParameter() nor setParameter().
    return mp_Parameter->toString();
}

QString ParameterPanel::getErrorText() const
{
    const std::type_info& type = mp_Parameter->getType();
    if (type == typeid(int))
        return tr("Enter a whole number.");
    if (type == typeid(unsigned int))
        return tr("Enter a whole number that is not negative.");
    if (type == typeid(float) || type == typeid(double))
        return tr("Enter a number, such as 0.5.");
    if (type == typeid(QColor))
        return tr("Enter a colour, such as #ff8800 or red.");
    if (type == typeid(QStringList) || type == typeid(std::vector<QString>))
        return tr("Enter one or more texts, with commas between them.");
    return tr("Enter numbers in brackets, such as [1,2,3].");
}

void ParameterPanel::showText(const QString&) {}

ComboBoxParameterPanel::ComboBoxParameterPanel(AbstractParameter* parameter, std::list<QString>& texts)
    : ComboBoxParameterPanel(parameter, [&texts] {
        // The list is held by reference and read again at each fill(), so it must outlive the
        // panel.
        Entries entries;
        for (const QString& text : texts)
            entries.emplace_back(text, text);
        return entries;
    })
{
}

ComboBoxParameterPanel::ComboBoxParameterPanel(AbstractParameter* parameter, const Entries& entries)
    : ComboBoxParameterPanel(parameter, [entries] { return entries; })
{
}

ComboBoxParameterPanel::ComboBoxParameterPanel(AbstractParameter* parameter,
                                               const boost::function<Entries()>& readEntries)
    : ParameterPanel(parameter)
    , m_ReadEntries(readEntries)
    , mp_ComboBox(new QComboBox)
{
    zeb::gui::guardWheel(mp_ComboBox);
    mp_ComboBox->setPlaceholderText(tr("Choose…"));
    setEditor(mp_ComboBox);
    fill();
    showText(parameter->getDefaultParameterForDefaultGUI());
    // Qt sends activated only for a choice by the user, so showText() and fill() do not count as
    // edits.
    connect(mp_ComboBox, QOverload<int>::of(&QComboBox::activated), this, [this] {
        emit edited();
        emit editingFinished(mp_Parameter);
    });
}

/// An entry must be chosen, even where an empty text would convert.
bool ComboBoxParameterPanel::confirmParameter()
{
    return mp_ComboBox->currentIndex() >= 0 && ParameterPanel::confirmParameter();
}

void ComboBoxParameterPanel::updateWidget()
{
    fill();
    ParameterPanel::updateWidget();
}

void ComboBoxParameterPanel::refresh()
{
    // Filling clears the selection, so the shown name is kept and looked up again. If its entry is
    // gone, nothing is chosen and confirmParameter() fails until the user chooses.
    const QString chosen = mp_ComboBox->currentText();
    fill();
    showText(chosen);
}

QString ComboBoxParameterPanel::getEnteredText() const
{
    return mp_ComboBox->currentData().toString();
}

QString ComboBoxParameterPanel::getErrorText() const
{
    return tr("Choose one of the entries.");
}

void ComboBoxParameterPanel::showText(const QString& text)
{
    // Names go before stored texts: with the entry "low" storing "0", both "low" and "0" select
    // it. If neither matches, findData() gives -1 and the placeholder appears.
    const int byName = mp_ComboBox->findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive);
    mp_ComboBox->setCurrentIndex(byName >= 0 ? byName : mp_ComboBox->findData(text));
}

void ComboBoxParameterPanel::fill()
{
    mp_ComboBox->clear();
    for (const auto& [shown, stored] : m_ReadEntries())
        mp_ComboBox->addItem(shown, stored);
}

} // namespace zeb::main
