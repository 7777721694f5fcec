#pragma once

#include "module_project/projectsettings.h"

namespace zeb::indentation {

/// The scene in the hands of a job from another machine. Begins and ends empty, and gives back the settings that the
/// user had for his project.
class BorrowedScene
{
public:
    BorrowedScene();
    ~BorrowedScene();
    BorrowedScene(const BorrowedScene&) = delete;
    BorrowedScene& operator=(const BorrowedScene&) = delete;

private:
    const zeb::project::ProjectSettings::Values m_Settings;
    /// What the user has set before loading a first model. A scene with models takes its own along.
    const double m_Measuring;
};

} // namespace zeb::indentation
