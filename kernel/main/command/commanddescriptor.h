/*
 * Holds the two texts that describe a command; without setters, they change only when a whole
 * object is assigned.
 */
#pragma once

#include <QString>

namespace zeb::main {

class CommandDescriptor
{
public:
    CommandDescriptor(const QString& description, const QString& name)
        : m_Description(description)
        , m_Name(name)
    {
    }

    QString getDescription() const { return m_Description; }
    QString getName() const { return m_Name; }

private:
    QString m_Description;
    QString m_Name;
};

} // namespace zeb::main
