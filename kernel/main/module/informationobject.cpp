/*
 * Keeps what the program tells of a module. Description, name and icon go out as copies, but the
 * list of additional records goes out by reference, so callers change the object's own list.
 */
#include "kernel/main/module/informationobject.h"

namespace zeb::main {

InformationObject::InformationObject(const QString& description, const QString& name, const QIcon& icon, const QUrl&,
                                     const QUrl&)
    : m_Description(description)
    , m_Name(name)
    , m_Icon(icon)
{
}

QString InformationObject::getDescription() const
{
    return m_Description;
}

QString InformationObject::getName() const
{
    return m_Name;
}

QIcon InformationObject::getIcon() const
{
    return m_Icon;
}

std::list<AdditionalInformation*>& InformationObject::getAdditionalInformations()
{
    return m_AdditionalInformations;
}

} // namespace zeb::main
