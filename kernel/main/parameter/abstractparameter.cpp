#include "kernel/main/parameter/abstractparameter.h"

#include <mutex>

namespace zeb::main {

namespace {

/// Commands set default texts on their threads while forms read them; one for all, since that is rare.
std::mutex g_DefaultTextMutex;

} // namespace

AbstractParameter::AbstractParameter(const QString& name, const QString& description, const QString& question,
                                     bool visible, ParameterPanelFactory* factory)
    : mp_Type(&typeid(void))
    , m_DeleteOnSet(true)
    , m_Name(name)
    , m_Description(description)
    , m_Question(question)
    , m_Visible(visible)
    , mp_PanelFactory(factory)
{
}

AbstractParameter::~AbstractParameter() = default;

bool AbstractParameter::isCastable(const QString& text) const
{
    return m_CastClass ? m_CastClass->isCastable(text) : isText();
}

bool AbstractParameter::isText() const
{
    return *mp_Type == typeid(QString);
}

const std::type_info& AbstractParameter::getType() const
{
    return *mp_Type;
}

QString AbstractParameter::getParameterName() const
{
    return m_Name;
}

QString AbstractParameter::getParameterDescription() const
{
    return m_Description;
}

QString AbstractParameter::getQuestion() const
{
    return m_Question;
}

bool AbstractParameter::isVisible() const
{
    return m_Visible;
}

QString AbstractParameter::getDefaultParameterForDefaultGUI() const
{
    const std::lock_guard lock(g_DefaultTextMutex);
    return m_DefaultText;
}

void AbstractParameter::setDefaultParameterForDefaultGUI(const QString& text)
{
    const std::lock_guard lock(g_DefaultTextMutex);
    m_DefaultText = text;
}

void AbstractParameter::setParameterPanelFactory(ParameterPanelFactory* factory)
{
    mp_PanelFactory = factory;
}

ParameterPanelFactory* AbstractParameter::getParameterPanelFactory() const
{
    return mp_PanelFactory;
}

void AbstractParameter::setCastClass(CastClass* converter)
{
    m_CastClass = converter;
}

void AbstractParameter::disableDeleteOnSet(bool disable)
{
    m_DeleteOnSet = !disable;
}

bool AbstractParameter::isOfType(const std::type_info& type) const
{
    if (*mp_Type == type)
        return true;
    qCritical("Invalid type! (%s <-> %s)", type.name(), mp_Type->name());
    return false;
}

} // namespace zeb::main
