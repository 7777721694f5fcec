/*
 * Base for commands that work on an archive handed to them: it keeps the pointer and builds a
 * descriptor, without any entry.
 */
#include "kernel/main/command/archivecommand.h"

#include "kernel/exception.h"

namespace zeb::main {

ArchiveCommand::ArchiveCommand(const QString& description, const QString& name, zeb::io::ZTarFile* archive)
    : Command(new CommandDescriptor(description, name))
    , mp_Archive(archive)
{
}

Command* ArchiveCommand::clone() const
{
    throw zeb::Exception("cloning of this command is not allowed");
}

} // namespace zeb::main
