#include "kernel/main/parameter/argumentmatch.h"

#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/main/parameter/parameterstringanalyzer.h"

#include <algorithm>

namespace zeb::main {

using zeb::util::ParameterStringAnalyzer;

namespace {

/// Converters of all other types read quotes themselves: to a list, "[a]" in quotes is one text.
QString readableText(const AbstractParameter& parameter, const QString& argument)
{
    return parameter.isText() ? ParameterStringAnalyzer::unquote(argument) : argument;
}

bool isCastable(const AbstractParameter& parameter, const QString& argument)
{
    return parameter.isCastable(readableText(parameter, argument));
}

/// Whether the arguments from this one on convert for the parameters at the same places.
bool allConvert(const ParameterSet& set, const QStringList& arguments, int first = 0)
{
    for (int i = first; i < arguments.size(); ++i)
        if (!isCastable(*set.getParameterList()[i], arguments[i]))
            return false;
    return true;
}

QString getDefaultArgument(const AbstractParameter& parameter)
{
    const QString shown = parameter.getDefaultParameterForDefaultGUI();
    const ParameterPanelFactory* const editors = parameter.getParameterPanelFactory();
    return editors ? editors->getArgument(shown) : shown;
}

template <class Condition>
ParameterSet* findSet(std::deque<ParameterSet>& sets, const Condition& condition)
{
    const auto found = std::find_if(sets.begin(), sets.end(), condition);
    return found == sets.end() ? nullptr : &*found;
}

int countOf(const ParameterSet& set)
{
    return static_cast<int>(set.getParameterList().size());
}

bool beginsWithText(const ParameterSet& set)
{
    return countOf(set) > 0 && set.getParameterList().front()->isText();
}

/// Texts written without quotes may hold commas: joins the first arguments, so that the set gets
/// as many as it has parameters. Nothing when a list is among them: that was never meant as a part of a text.
std::optional<QStringList> joinSurplus(const ParameterSet& set, const QStringList& arguments)
{
    const int joined = arguments.size() - countOf(set) + 1;
    const QStringList parts = arguments.mid(0, joined);
    const auto isList = [](const QString& part) { return ParameterStringAnalyzer::isList(part.trimmed()); };
    if (std::any_of(parts.begin(), parts.end(), isList))
        return std::nullopt;
    return QStringList(parts.join(',')) + arguments.mid(joined);
}

std::optional<ArgumentMatch> matchJoined(std::deque<ParameterSet>& sets, const QStringList& arguments)
{
    std::optional<ArgumentMatch> best;
    for (ParameterSet& set : sets) {
        const bool isLarger = !best || countOf(set) > countOf(*best->set);
        if (!isLarger || countOf(set) >= arguments.size() || !beginsWithText(set))
            continue;
        const std::optional<QStringList> joined = joinSurplus(set, arguments);
        if (joined && allConvert(set, *joined, 1))
            best = ArgumentMatch{&set, *joined};
    }
    return best;
}

} // namespace

void ArgumentMatch::fill() const
{
    if (!set)
        return;
    int index = 0;
    for (AbstractParameter* parameter : set->getParameterList()) {
        const bool isGiven = index < arguments.size();
        const QString text = isGiven ? readableText(*parameter, arguments[index]) : getDefaultArgument(*parameter);
        if ((isGiven || !text.isEmpty()) && parameter->isCastable(text))
            parameter->castString(text);
        else
            parameter->deleteValue();
        ++index;
    }
}

std::optional<ArgumentMatch> matchArguments(std::deque<ParameterSet>& sets, const QStringList& arguments)
{
    const bool hasEmptyParentheses = arguments.size() == 1 && arguments.front().trimmed().isEmpty();
    const QStringList given = hasEmptyParentheses ? QStringList() : arguments;
    const int count = given.size();
    if (sets.empty())
        return count == 0 ? std::make_optional<ArgumentMatch>() : std::nullopt;

    const auto hasSameCount = [count](const ParameterSet& set) { return countOf(set) == count; };
    if (ParameterSet* set = findSet(sets, [&](const auto& s) { return hasSameCount(s) && allConvert(s, given); }))
        return ArgumentMatch{set, given};

    const auto isOneText = [](const ParameterSet& set) { return countOf(set) == 1 && beginsWithText(set); };
    if (hasEmptyParentheses)
        if (ParameterSet* set = findSet(sets, isOneText))
            return ArgumentMatch{set, arguments};

    if (const std::optional<ArgumentMatch> joined = matchJoined(sets, given))
        return joined;
    if (ParameterSet* set = findSet(sets, hasSameCount))
        return ArgumentMatch{set, given};
    if (ParameterSet* set = findSet(sets, [count](const ParameterSet& s) { return countOf(s) > count; }))
        return ArgumentMatch{set, given};
    return std::nullopt;
}

QString writeCommandString(const QString& name, const ParameterSet* set)
{
    if (!set || set->getParameterList().empty())
        return name;
    QStringList arguments;
    for (AbstractParameter* parameter : set->getParameterList()) {
        const QString text = parameter->toString();
        arguments.append(parameter->isText() ? zeb::util::quoteArgument(text) : text);
    }
    return QString("%1(%2)").arg(name, arguments.join(','));
}

} // namespace zeb::main
