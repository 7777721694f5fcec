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

/// Who a module is.
class InformationObject
{
public:
    InformationObject(const QString& description, const QString& name, const QIcon& icon, const QUrl& url,
                      const QUrl& updateUrl);

    QString getDescription() const;
    /// The name that ModuleManager::getModule looks for.
    QString getName() const;
    QIcon getIcon() const;

    /// The list itself: who adds a record also removes and deletes it.
    std::list<AdditionalInformation*>& getAdditionalInformations();

private:
    QString m_Description;
    QString m_Name;
    QIcon m_Icon;
    std::list<AdditionalInformation*> m_AdditionalInformations;
};

} // namespace zeb::main
