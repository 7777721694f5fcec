/*
 * Keeps a closure and calls it in execute(); an exception from it passes through and so reports
 * the failure.
 */
#include "kernel/main/command/functioncommand.h"

namespace zeb::util {

FunctionCommand::FunctionCommand(boost::function<void()> function, bool internal,
                                 zeb::main::CommandDescriptor* descriptor)
    : Command(descriptor)
    , m_Function(std::move(function))
{
    m_Internal = internal;
}

void FunctionCommand::execute()
{
    m_Function();
}

} // namespace zeb::util
