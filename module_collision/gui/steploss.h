#pragma once

#include <QString>

/// What the user hears before all time steps go.
namespace zeb::gui::collision {

/// In a few words, as in "54 time steps"; an empty text when none of them has contacts or a comment.
QString describeSteps();

/// Before others take their place: asks, unless nothing is lost by it. What goes with them is named too, if there is
/// any. On the application thread.
bool mayReplaceSteps(const QString& title, const QString& whatGoesWithThem = {});

} // namespace zeb::gui::collision
