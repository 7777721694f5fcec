#pragma once

#include "kernel/main/parameter/parameterset.h"

#include <QStringList>

#include <optional>

namespace zeb::main {

/// A parameter set, and the argument that each of its parameters gets.
struct ArgumentMatch
{
    ParameterSet* set = nullptr;
    /// As written, quotes included; shorter than the set when the last ones take their default texts.
    QStringList arguments;

    /// Gives the parameters their values. What does not convert is unset afterwards.
    void fill() const;
};

/// Finds the parameter set that the arguments of a command string are meant for. One empty
/// argument stands for empty parentheses. Nothing when they fit no set; a command without sets takes
/// no arguments, and the match has no set.
std::optional<ArgumentMatch> matchArguments(std::deque<ParameterSet>& sets, const QStringList& arguments);

/// The command string that runs a command with the present values of a set, which may be null.
QString writeCommandString(const QString& name, const ParameterSet* set);

} // namespace zeb::main
