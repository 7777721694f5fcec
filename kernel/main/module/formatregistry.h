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

    /// By the longest known extension of the file's name, which may have other dots; null when there is none.
    const Factory* find(const QString& fileName) const
    {
        const QString name = QFileInfo(fileName).fileName().toUpper();
        for (int dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1))
            if (const auto found = m_Factories.find(name.mid(dot + 1)); found != m_Factories.end())
                return &found->second;
        return nullptr;
    }

    const FormatDescriptions& getDescriptions() const { return m_Descriptions; }

private:
    std::map<QString, Factory> m_Factories;
    FormatDescriptions m_Descriptions;
};

} // namespace zeb::main
