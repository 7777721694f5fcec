/*
 * Makes parameter editors for which the type alone is not enough, such as lists of choices,
 * sliders and file fields. A factory keeps the recipe, for instance the entries or a function that
 * makes a slider or a dialog, and createPanel() builds a new panel from it at each call. The
 * panels turn their widgets' state into texts and back, so a form can treat them like other
 * panels. Panels given to registerPanel() are refreshed together by updatePanels(); the
 * createPanel() methods here leave the registration to their callers.
 */
#include "kernel/main/form/parameterpanelfactory.h"

#include "kernel/gui/wheelguard.h"
#include "kernel/gui/zfiledialog.h"
#include "kernel/main/form/typepanels.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QLocale>
#include <QMessageBox>
#include <QPushButton>
#include <QSlider>

#include <algorithm>
#include <cmath>

namespace zeb::main {

namespace {

// Shows a number beside a slider that knows only whole steps. The value is the minimum plus steps
// times step size: with minimum 0.5 and step 0.5, position 3 reads "2".
class SliderParameterPanel : public ParameterPanel
{
public:
    /// The slider counts steps from the minimum.
    SliderParameterPanel(AbstractParameter* parameter, QSlider* slider, double minimum, double step)
        : ParameterPanel(parameter)
        , mp_Slider(slider)
        , mp_Number(new QLabel)
        , m_Minimum(minimum)
        , m_Step(step)
    {
        zeb::gui::guardWheel(slider);
        auto* const row = new QWidget;
        // The row becomes the editor of the panel, so focus given to it must be passed on to the
        // slider.
        row->setFocusProxy(slider);
        auto* const layout = new QHBoxLayout(row);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->addWidget(slider, 1);
        layout->addWidget(mp_Number);
        setEditor(row);

        const QFontMetrics metrics = mp_Number->fontMetrics();
        mp_Number->setMinimumWidth(std::max(metrics.horizontalAdvance(getText(slider->minimum())),
                                            metrics.horizontalAdvance(getText(slider->maximum()))));
        mp_Number->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        // Needed once by hand, because valueChanged does not come when the slider already stands
        // at the value it is given.
        mp_Number->setText(getEnteredText());
        connect(slider, &QSlider::valueChanged, this, [this] { mp_Number->setText(getEnteredText()); });
        // Qt sends actionTriggered before the slider has taken over its new value. The queued
        // connection lets edited() arrive afterwards, when getEnteredText() gives the new number.
        // Setting the value from code does not trigger it.
        connect(slider, &QSlider::actionTriggered, this, &ParameterPanel::edited, Qt::QueuedConnection);
        connect(slider, &QSlider::sliderReleased, this, [this] { emit editingFinished(mp_Parameter); });
    }

    QString getEnteredText() const override { return getText(mp_Slider->value()); }

    void showText(const QString& text) override
    {
        bool isNumber = false;
        const double value = text.toDouble(&isNumber);
        // Rounding matters: with minimum 0 and step 0.1, "0.3" divides to slightly less than 3,
        // and a plain cast would give step 2. QSlider limits the result to its range, and a text
        // that is no number leaves the slider where it is.
        if (isNumber)
            mp_Slider->setValue(static_cast<int>(std::lround((value - m_Minimum) / m_Step)));
    }

private:
    /// Ten digits hide the noise of a step such as 0.1.
    QString getText(int steps) const { return QString::number(m_Minimum + steps * m_Step, 'g', 10); }

    QSlider* mp_Slider;
    QLabel* mp_Number;
    double m_Minimum;
    double m_Step;
};

// A text line with a button that opens a file dialog. It remembers the text taken from the dialog,
// so that mayRun() asks about replacing a file only when the name came from elsewhere.
class FileParameterPanel : public TextParameterPanel
{
public:
    FileParameterPanel(AbstractParameter* parameter, const boost::function<QFileDialog*()>& create)
        : FileParameterPanel(parameter, create, new QPushButton(tr("Browse…")))
    {
    }

    /// A name that was typed is treated like one in the dialog.
    bool mayRun() override
    {
        const QString typed = getEnteredText();
        if (typed.isEmpty() || typed == m_Chosen)
            return true;
        // The dialog is not shown here; it is made only to learn whether it saves and how it
        // completes a name. Without a dialog the cast gives null, and the command may run.
        const std::unique_ptr<QFileDialog> dialog(m_Create());
        const auto* const saving = qobject_cast<zeb::util::ZFileDialog*>(dialog.get());
        if (!saving || saving->acceptMode() != QFileDialog::AcceptSave)
            return true;
        const QString name = saving->completed(typed);
        // The completed name goes into the line first, so the command gets the same name that the
        // question is about.
        if (name != typed)
            enterText(name);
        // No is the default button, so pressing Enter at the question does not replace the file. A
        // Yes is not remembered, and the next run asks again.
        return !QFileInfo(name).isFile() ||
               QMessageBox::warning(window(), saving->windowTitle(),
                                    tr("%1 already exists.\nDo you want to replace it?").arg(name),
                                    QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
    }

private:
    // Takes the button as an argument because the base constructor needs it for the row, and the
    // body needs it again for the connection.
    FileParameterPanel(AbstractParameter* parameter, const boost::function<QFileDialog*()>& create, QPushButton* button)
        : TextParameterPanel(parameter, button)
        , m_Create(create)
    {
        // Push buttons in a QDialog are auto-default, and Enter in a text field could otherwise
        // open the file dialog.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this] { chooseFile(); });
    }

    void chooseFile()
    {
        const std::unique_ptr<QFileDialog> dialog(m_Create());
        if (!dialog || dialog->exec() != QDialog::Accepted || dialog->selectedFiles().isEmpty())
            return;
        const QStringList files = dialog->selectedFiles();
        // A text parameter takes only the first file; other types get all files as one text in the
        // form that the list cast writes. It is stored before enterText() sends its signals, so a
        // listener already finds it matching the line.
        m_Chosen = mp_Parameter->isText() ? files.first() : QStringListCastClass().toString(&files);
        enterText(m_Chosen);
    }

    boost::function<QFileDialog*()> m_Create;
    /// In the dialog, which has asked already.
    QString m_Chosen;
};

} // namespace

ParameterPanelFactory::~ParameterPanelFactory() = default;

void ParameterPanelFactory::registerPanel(ParameterPanel* panel)
{
    // Deleted panels leave null pointers behind. Removing them here keeps the list from growing
    // with each form that was opened and closed.
    m_Panels.remove_if([](const QPointer<ParameterPanel>& known) { return known.isNull(); });
    m_Panels.push_back(panel);
}

void ParameterPanelFactory::updatePanels()
{
    for (const QPointer<ParameterPanel>& panel : m_Panels) {
        if (panel)
            panel->refresh();
    }
}

ComboBoxParameterPanelFactory::ComboBoxParameterPanelFactory(const std::map<QString, int>& values)
    : m_Values(values)
{
}

ComboBoxParameterPanelFactory::ComboBoxParameterPanelFactory(const std::list<QString>& texts)
    : m_Texts(texts)
{
}

/// Entries with numbers stand in the order of their numbers.
QStringList ComboBoxParameterPanelFactory::getChoices() const
{
    // A multimap, because several names may share a number; those keep the alphabetical order of
    // m_Values.
    std::multimap<int, QString> byValue;
    for (const auto& [name, value] : m_Values)
        byValue.emplace(value, name);
    QStringList choices(m_Texts.begin(), m_Texts.end());
    for (const auto& [value, name] : byValue) {
        const QString number = QString::number(value);
        // The name "on" with number 1 becomes "1 = on", while the names "1" and "1 = on" stay as
        // they are, so the number is not told twice.
        const bool tellsItself = name == number || name.startsWith(number + " = ");
        choices.append(tellsItself ? name : number + " = " + name);
    }
    return choices;
}

QString ComboBoxParameterPanelFactory::getArgument(const QString& shown) const
{
    // Looks for the bare name as the combo box shows it: with "on" standing for 1, "on" gives "1".
    // A text that is no known name, such as a number typed directly, passes unchanged.
    const auto found = m_Values.find(shown);
    return found == m_Values.end() ? shown : QString::number(found->second);
}

ParameterPanel* ComboBoxParameterPanelFactory::createPanel(AbstractParameter* parameter)
{
    // The panel reads m_Texts by reference, so this factory must outlive it. The numbered entries
    // below are copied into the panel instead.
    if (m_Values.empty())
        return new ComboBoxParameterPanel(parameter, m_Texts);

    std::multimap<int, QString> byNumber;
    for (const auto& [name, number] : m_Values)
        byNumber.emplace(number, name);
    ComboBoxParameterPanel::Entries entries;
    for (const auto& [number, name] : byNumber)
        entries.emplace_back(name, QString::number(number));
    return new ComboBoxParameterPanel(parameter, entries);
}

SliderParameterPanelFactory::SliderParameterPanelFactory(boost::function<QSlider*()> create)
    : m_Create(std::move(create))
{
}

SliderParameterPanelFactory::SliderParameterPanelFactory(double minimum, double maximum, double step)
    : m_Create([=] {
        auto* const slider = new QSlider(Qt::Horizontal);
        // The slider runs from 0 to the number of steps: 0 to 1 in steps of 0.1 gives 10. The step
        // divides, so it must not be zero.
        slider->setRange(0, static_cast<int>(std::lround((maximum - minimum) / step)));
        return slider;
    })
    , m_Minimum(minimum)
    , m_Step(step)
    , m_ShowsDefault(true)
{
}

ParameterPanel* SliderParameterPanelFactory::createPanel(AbstractParameter* parameter)
{
    auto* const panel = new SliderParameterPanel(parameter, m_Create(), m_Minimum, m_Step);
    if (m_ShowsDefault)
        panel->showText(parameter->getDefaultParameterForDefaultGUI());
    return panel;
}

FileParameterPanelFactory::FileParameterPanelFactory(boost::function<QFileDialog*()> create)
    : m_Create(std::move(create))
{
}

ParameterPanel* FileParameterPanelFactory::createPanel(AbstractParameter* parameter)
{
    return new FileParameterPanel(parameter, m_Create);
}

ParameterPanel* QColorParameterPanelFactory::createPanel(AbstractParameter* parameter)
{
    return new ColorParameterPanel(parameter);
}

} // namespace zeb::main
