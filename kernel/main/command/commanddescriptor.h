#pragma once

#include <QString>

namespace zeb::main {

class CommandDescriptor
{
public:
    CommandDescriptor(const QString& description, const QString& name);

    QString getDescription() const;
    QString getName() const;

private:
    QString m_Description;
    QString m_Name;
};

} // namespace zeb::main
