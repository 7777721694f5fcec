#pragma once

#include <QString>

#include <vector>

class QAction;

namespace zeb::gui::indentation {

/// The entry of "refine", which then asks how to refine the job: its best results, or those at these places of the
/// sorted list. Disabled while the scene's transforms are locked.
QAction* prepareRefineEntry(const QString& jobName, const std::vector<int>& results = {});

} // namespace zeb::gui::indentation
