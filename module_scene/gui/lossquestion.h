#pragma once

#include <QStringList>

/// What the user hears of results that a change of the scene takes from him. The losses are those of findLosses(), and
/// elements that go along.
namespace zeb::gui {

/// Asks before the change; true without a question when nothing is lost. On the application thread.
bool confirmLosses(const QString& title, const QStringList& losses);

/// For the console, in one line, when the change is made: scripts are not asked. Nothing when nothing is lost.
void announceLosses(const QStringList& losses);

} // namespace zeb::gui
