#pragma once

#include <QPointer>
#include <QStringList>

#include <boost/function.hpp>

#include <list>
#include <map>

class QFileDialog;
class QSlider;

namespace zeb::main {

class AbstractParameter;
class ParameterPanel;

/// Makes the editors of parameters. Application thread; belongs to who made it, and may serve
/// several parameters.
class ParameterPanelFactory
{
public:
    virtual ~ParameterPanelFactory();

    virtual ParameterPanel* createPanel(AbstractParameter* parameter) = 0;
    /// The arguments that its editors offer, each with its name if it has another; empty where any is possible.
    virtual QStringList getChoices() const { return {}; }
    /// The argument behind a text that its editors show.
    virtual QString getArgument(const QString& shown) const { return shown; }

    /// Notifier::update() refreshes registered panels.
    void registerPanel(ParameterPanel* panel);
    void updatePanels();

private:
    std::list<QPointer<ParameterPanel>> m_Panels;
};

class ComboBoxParameterPanelFactory : public ParameterPanelFactory
{
public:
    /// Shows the names, stores the number, starts at the name in the default text.
    explicit ComboBoxParameterPanelFactory(const std::map<QString, int>& values);
    /// Stores the text.
    explicit ComboBoxParameterPanelFactory(const std::list<QString>& texts);

    ParameterPanel* createPanel(AbstractParameter* parameter) override;
    QStringList getChoices() const override;
    QString getArgument(const QString& shown) const override;

private:
    std::map<QString, int> m_Values;
    std::list<QString> m_Texts;
};

class SliderParameterPanelFactory : public ParameterPanelFactory
{
public:
    /// Called for every panel; the slider brings range and value.
    explicit SliderParameterPanelFactory(boost::function<QSlider*()> create);
    SliderParameterPanelFactory(double minimum, double maximum, double step);

    ParameterPanel* createPanel(AbstractParameter* parameter) override;

private:
    boost::function<QSlider*()> m_Create;
    double m_Minimum = 0;
    double m_Step = 1;
    /// A slider that was handed over brings its own value.
    bool m_ShowsDefault = false;
};

class FileParameterPanelFactory : public ParameterPanelFactory
{
public:
    /// Called when the user wants to choose a file; the panel deletes the dialog.
    explicit FileParameterPanelFactory(boost::function<QFileDialog*()> create);

    ParameterPanel* createPanel(AbstractParameter* parameter) override;

private:
    boost::function<QFileDialog*()> m_Create;
};

class QColorParameterPanelFactory : public ParameterPanelFactory
{
public:
    ParameterPanel* createPanel(AbstractParameter* parameter) override;
};

} // namespace zeb::main
