#pragma once

#include "kernel/main/event/event.h"
#include "kernel/main/usersettings.h"

namespace zeb::diagram {

/// Has a report made of every path that was calculated, while the user's setting asks for it. The path's command ends
/// when the report is stored.
class AutomatedReports
{
public:
    static constexpr zeb::main::UserSetting<bool> AreOn{"settings/automatedcollisionreports", true};

    AutomatedReports();
    ~AutomatedReports();
    AutomatedReports(const AutomatedReports&) = delete;
    AutomatedReports& operator=(const AutomatedReports&) = delete;

private:
    void newTrajectoryPath(const zeb::main::Event* event);
};

} // namespace zeb::diagram
