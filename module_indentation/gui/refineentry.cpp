/*
 * Readies the GUI entry of the "refine" command for one job and returns its action: whether places
 * are given decides the parameter set, and the job name and places go in as defaults.
 */
#include "module_indentation/gui/refineentry.h"

#include "kernel/main/command/command.h"
#include "kernel/main/module/modulemanager.h"
#include "module_scene/tree/scene.h"

using namespace zeb::main;

namespace zeb::gui::indentation {

namespace {

// Both enums index lists that the command itself defines, so their values must follow its order
// there.
enum ParameterSetIndex { RefineAll, RefinePredefinedPoints };
enum ParameterIndex { JobName = 0, Results = 11 };

// The numbers 3 and 7 become "[3,7]".
QString formatList(const std::vector<int>& numbers)
{
    QStringList texts;
    for (const int number : numbers)
        texts << QString::number(number);
    return "[" + texts.join(',') + "]";
}

} // namespace

QAction* prepareRefineEntry(const QString& jobName, const std::vector<int>& results)
{
    Command& refine = *ModuleManager::getCommand("refine");
    const ParameterSet& set = refine.getParameterSets()[results.empty() ? RefineAll : RefinePredefinedPoints];
    set.getParameterList()[JobName]->setDefaultParameterForDefaultGUI(jobName);
    if (!results.empty())
        set.getParameterList()[Results]->setDefaultParameterForDefaultGUI(formatList(results));

    CommandGUIDescriptor& entry = *refine.getCommandGUIDescriptors().front();
    entry.useOnly({set});
    entry.enableQAction(!results.empty() || !zeb::scene::_GlobalScene()->isTransformLocked());
    return entry.getQAction();
}

} // namespace zeb::gui::indentation
