#pragma once

#include "kernel/log/logger.h"

namespace zeb::main {

/// How a command says that it did not do what was asked: the text appears once in the console, and a
/// batch run ends with status 2. A script goes on. Warnings and errors of the log do as much by themselves.
/// A macro that is being recorded loses the command's line, which would only be refused once more.
void refuse(const QString& text);
/// Writes the text to the log too, at level 3000 or 4000.
void refuse(int level, const QString& text, zeb::log::Place place = zeb::log::Place());
/// The same with a warning of the log.
void refuseWithWarning(const QString& text, zeb::log::Place place = zeb::log::Place());
/// For a command that has done, or will do, something else that was asked: a macro keeps its line.
void refusePart(const QString& text);
void refusePart(int level, const QString& text, zeb::log::Place place = zeb::log::Place());

/// The refusals of all commands since the program started.
unsigned countRefusals();

} // namespace zeb::main
