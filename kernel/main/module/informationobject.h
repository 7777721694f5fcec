#pragma once

#include <QIcon>
#include <QString>
#include <QUrl>

#include <list>

/// What a plug-in tells about itself; its C function getInfos() returns one by value.
/// The third text may be empty, the last is HTML.
struct AdditionalInformation
{
    QString identifier, description, third, about;
};

namespace zeb::main {

/// What the program tells of a module.
class InformationObject
{
public:
    /// A module may have a page and one for its updates; the program shows neither.
    InformationObject(const QString& description, const QString& name, const QIcon& icon, const QUrl& = {},
                      const QUrl& = {})
        : m_Description(description)
        , m_Name(name)
        , m_Icon(icon)
    {
    }

    QString getDescription() const { return m_Description; }
    /// The name that ModuleManager::getModule looks for.
    QString getName() const { return m_Name; }
    QIcon getIcon() const { return m_Icon; }

    /// The list itself: who adds a record also removes and deletes it.
    std::list<AdditionalInformation*>& getAdditionalInformations() { return m_AdditionalInformations; }

private:
    QString m_Description;
    QString m_Name;
    QIcon m_Icon;
    std::list<AdditionalInformation*> m_AdditionalInformations;
};

} // namespace zeb::main
