#pragma once

#include "kernel/main/command/command.h"

#include <boost/function.hpp>

namespace zeb::util {

/// Runs a closure as a command.
class FunctionCommand : public zeb::main::Command
{
public:
    /// Internal runs have no row and are not waited for; the descriptor may be null.
    FunctionCommand(boost::function<void()> function, bool internal, zeb::main::CommandDescriptor* descriptor);

    void execute() override;

private:
    boost::function<void()> m_Function;
};

} // namespace zeb::util
