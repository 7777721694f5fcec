/*
 * Puts the end of a walk into words for the user: one sentence for how it ended and, where
 * vertices were left out, a second one that lists them.
 */
#include "module_trajectory/search/ending.h"

#include "module_scene/tree/losses.h"

#include <QObject>

namespace zeb::trajectory {

namespace {

QString describeKind(const WalkEnding& ending)
{
    const QString steps = ending.steps == 1 ? QObject::tr("one step") : QObject::tr("%1 steps").arg(ending.steps);
    switch (ending.kind) {
    case WalkEnding::Arrived:
        return QObject::tr("The path was calculated to its last %1, in %2.").arg(ending.vertex, steps);
    case WalkEnding::Near:
        return QObject::tr("The path ends less than a step before its last %1, after %2.").arg(ending.vertex, steps);
    case WalkEnding::Stopped:
        return QObject::tr("The path was stopped after %1.").arg(steps);
    case WalkEnding::Stuck:
        break;
    case WalkEnding::NotBegun:
        return {};
    }
    // Only a stuck walk gets here. The texts are filled in by one call, so a percent sign with a
    // digit in the reason is not taken for a placeholder.
    return QObject::tr("The path is stuck after %1, on the way to %2 %3: %4.")
        .arg(steps, ending.vertex, QString::number(ending.target), ending.reason);
}

} // namespace

QString describe(const WalkEnding& ending)
{
    const QString text = describeKind(ending);
    if (ending.leftOut.empty())
        return text;
    QStringList numbers;
    for (const std::size_t number : ending.leftOut)
        numbers << QString::number(number);
    // The vertex word gets an s for two or more numbers, so it has to be a singular that forms its
    // plural that way.
    return text + ' ' +
           (numbers.size() == 1 ? QObject::tr("It left out %1 %2.") : QObject::tr("It left out the %1s %2."))
               .arg(ending.vertex, zeb::scene::joinTexts(numbers));
}

} // namespace zeb::trajectory
