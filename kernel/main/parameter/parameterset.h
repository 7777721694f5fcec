#pragma once

#include "kernel/main/parameter/abstractparameter.h"

#include <QPointer>
#include <QStringList>
#include <QWidget>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

#include <deque>

namespace zeb::main {

class PanelFactory;
class ParameterSetPanel;

/// A named list of parameters. Copies share the parameters.
class ParameterSet
{
public:
    /// Ids are not positions.
    ParameterSet(int id, const QString& name);

    /// Keeps the order.
    void addParameter(AbstractParameter* parameter);
    std::deque<AbstractParameter*>& getParameterList();
    const std::deque<AbstractParameter*>& getParameterList() const;

    int getID() const;
    void setID(int id);
    QString getParameterSetName() const;
    void setParameterSetName(const QString& name);
    /// Shown above the panel.
    void setShortHelp(const QString& text);

    /// One editor for the whole set; not owned.
    void setParameterSetPanelFactory(PanelFactory* factory);
    /// Makes the panel; no widget exists before.
    QWidget* getParameterSetPanel();
    /// Values, or default texts where unset, into the panel.
    void updateParameterWidgets();
    /// Panel into the values; false when a text does not convert, and nothing changed.
    bool parametersConfirmed();

    /// Whether everything in the panel converts; what does not is explained there.
    bool checkPanel();
    /// What the panel holds, written or not; the values' texts when the set has an editor of its own.
    QStringList getEnteredTexts() const;

    /// Writes one element with a child per parameter, all as text.
    bool save(QXmlStreamWriter& writer) const;
    /// Starts on the start tag of the element around the set and never reads past that element.
    /// Matches by name; for types other than text an empty value means unset.
    bool update(QXmlStreamReader& reader);

    /// Frees parameters and values; the owner then deletes the set.
    void recycle();

private:
    QWidget* createDefaultPanel();
    bool readParameters(QXmlStreamReader& reader);
    void readValue(const QXmlStreamAttributes& attributes);

    int m_ID;
    QString m_Name;
    QString m_ShortHelp;
    std::deque<AbstractParameter*> m_Parameters;
    PanelFactory* mp_PanelFactory = nullptr;
    /// Null while the set has an editor of its own, which writes into the parameters itself.
    QPointer<ParameterSetPanel> mp_Panel;
    bool m_ShowsValues = false;
};

} // namespace zeb::main
