/*
 * Stores a command's description and name as they are given, unchecked, and hands them out as
 * copies.
 */
#include "kernel/main/command/commanddescriptor.h"

namespace zeb::main {

CommandDescriptor::CommandDescriptor(const QString& description, const QString& name)
    : m_Description(description)
    , m_Name(name)
{
}

QString CommandDescriptor::getDescription() const
{
    return m_Description;
}

QString CommandDescriptor::getName() const
{
    return m_Name;
}

} // namespace zeb::main
