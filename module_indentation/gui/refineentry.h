#pragma once

#include <QString>

#include <vector>

class QAction;

namespace zeb::gui::indentation {

/// The entry of "refine", which then asks how to refine the job: its best results, or those at these places of the
/// sorted list. Disabled while the scene's transforms are locked, but not for results that the user has chosen: to
/// refine them waits for the calculation that runs.
QAction* prepareRefineEntry(const QString& jobName, const std::vector<int>& results = {});

} // namespace zeb::gui::indentation
