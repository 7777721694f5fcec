#include "kernel/main/parameter/parameterset.h"

#include "kernel/main/form/panelfactory.h"
#include "kernel/main/form/parametersetpanel.h"

#include <QLabel>
#include <QVBoxLayout>

#include <algorithm>

namespace zeb::main {

ParameterSet::ParameterSet(int id, const QString& name)
    : m_ID(id)
    , m_Name(name)
{
}

void ParameterSet::addParameter(AbstractParameter* parameter)
{
    m_Parameters.push_back(parameter);
}

std::deque<AbstractParameter*>& ParameterSet::getParameterList()
{
    return m_Parameters;
}

const std::deque<AbstractParameter*>& ParameterSet::getParameterList() const
{
    return m_Parameters;
}

int ParameterSet::getID() const
{
    return m_ID;
}

void ParameterSet::setID(int id)
{
    m_ID = id;
}

QString ParameterSet::getParameterSetName() const
{
    return m_Name;
}

void ParameterSet::setParameterSetName(const QString& name)
{
    m_Name = name;
}

void ParameterSet::setShortHelp(const QString& text)
{
    m_ShortHelp = text;
}

void ParameterSet::setParameterSetPanelFactory(PanelFactory* factory)
{
    mp_PanelFactory = factory;
}

QWidget* ParameterSet::getParameterSetPanel()
{
    QWidget* const editor = mp_PanelFactory ? mp_PanelFactory->createPanel(this) : createDefaultPanel();
    if (m_ShortHelp.isEmpty())
        return editor;

    auto* const panel = new QWidget;
    panel->setFocusProxy(editor);
    auto* const layout = new QVBoxLayout(panel);
    layout->setContentsMargins(0, 0, 0, 0);
    auto* const help = new QLabel(m_ShortHelp);
    help->setWordWrap(true);
    layout->addWidget(help);
    layout->addWidget(editor);
    return panel;
}

QWidget* ParameterSet::createDefaultPanel()
{
    mp_Panel = new ParameterSetPanel(m_Parameters);
    if (m_ShowsValues)
        mp_Panel->updateWidgets();
    return mp_Panel;
}

/// Counts for a panel that is made later, too.
void ParameterSet::updateParameterWidgets()
{
    m_ShowsValues = true;
    if (mp_Panel)
        mp_Panel->updateWidgets();
}

bool ParameterSet::parametersConfirmed()
{
    if (!checkPanel())
        return false;
    if (mp_Panel)
        mp_Panel->setParameters();
    return true;
}

bool ParameterSet::checkPanel()
{
    return !mp_Panel || mp_Panel->check();
}

QStringList ParameterSet::getEnteredTexts() const
{
    if (mp_Panel)
        return mp_Panel->getEnteredTexts();
    QStringList texts;
    for (AbstractParameter* parameter : m_Parameters)
        texts.append(parameter->toString());
    return texts;
}

bool ParameterSet::save(QXmlStreamWriter& writer) const
{
    writer.writeStartElement("parameterset");
    writer.writeAttribute("name", m_Name);
    writer.writeAttribute("id", QString::number(m_ID));
    for (AbstractParameter* parameter : m_Parameters) {
        writer.writeStartElement("parameter");
        writer.writeAttribute("name", parameter->getParameterName());
        writer.writeAttribute("description", parameter->getParameterDescription());
        writer.writeAttribute("question", parameter->getQuestion());
        writer.writeAttribute("default", parameter->getDefaultParameterForDefaultGUI());
        writer.writeAttribute("value", parameter->toString());
        writer.writeEndElement();
    }
    writer.writeEndElement();
    return !writer.hasError();
}

bool ParameterSet::update(QXmlStreamReader& reader)
{
    while (reader.readNextStartElement()) {
        if (reader.name() == QLatin1String("parameterset"))
            return readParameters(reader);
        reader.skipCurrentElement();
    }
    return false;
}

bool ParameterSet::readParameters(QXmlStreamReader& reader)
{
    while (reader.readNextStartElement()) {
        if (reader.name() == QLatin1String("parameter"))
            readValue(reader.attributes());
        reader.skipCurrentElement();
    }
    return !reader.hasError();
}

void ParameterSet::readValue(const QXmlStreamAttributes& attributes)
{
    const auto name = attributes.value("name");
    const auto parameter = std::find_if(m_Parameters.begin(), m_Parameters.end(), [&](AbstractParameter* candidate) {
        return candidate->getParameterName() == name;
    });
    if (parameter == m_Parameters.end() || !attributes.hasAttribute("value"))
        return;

    const QString text = attributes.value("value").toString();
    if ((*parameter)->isCastable(text))
        (*parameter)->castString(text);
    else if (text.isEmpty())
        (*parameter)->deleteValue();
}

void ParameterSet::recycle()
{
    for (AbstractParameter* parameter : m_Parameters) {
        parameter->deleteValue();
        delete parameter;
    }
    m_Parameters.clear();
}

} // namespace zeb::main
