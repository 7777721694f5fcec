#pragma once

#include <QFileInfo>
#include <QStringList>

#include <map>

namespace zeb::main {

/// Extension in upper case -> description.
using FormatDescriptions = std::map<QString, QString>;

/// For file dialogs, such as "Stanford Triangle Format (*.ply)".
inline QStringList toNameFilters(const FormatDescriptions& formats)
{
    QStringList filters;
    for (const auto& [extension, description] : formats)
        filters << QString("%1 (*.%2)").arg(description, extension.toLower());
    return filters;
}

/// The file formats that plug-ins have registered, each with what makes its reader or writer.
template <class Factory>
class FormatRegistry
{
public:
    /// False for an extension that is taken; upper and lower case are the same.
    bool add(const Factory& factory, const QString& extension, const QString& description)
    {
        m_Descriptions.emplace(extension.toUpper(), description);
        return m_Factories.emplace(extension.toUpper(), factory).second;
    }

    /// By everything behind the first dot of the file's name; null when that is unknown.
    const Factory* find(const QString& fileName) const
    {
        const auto found = m_Factories.find(QFileInfo(fileName).completeSuffix().toUpper());
        return found == m_Factories.end() ? nullptr : &found->second;
    }

    const FormatDescriptions& getDescriptions() const { return m_Descriptions; }

private:
    std::map<QString, Factory> m_Factories;
    FormatDescriptions m_Descriptions;
};

} // namespace zeb::main
