#pragma once

#include "kernel/main/usersettings.h"
#include "module_project/projectsettings.h"

#include <cmath>

namespace zeb::trajectory {

namespace settings {

using zeb::project::ProjectSetting;

inline constexpr ProjectSetting<bool> Approximation{"settings/trajectoryapproximation", true};
inline constexpr ProjectSetting<int> ApproximationValue{"settings/trajectoryapproxvalue", 5};
inline constexpr ProjectSetting<bool> DeflectAngleLimitation{"settings/deflectanglelimitation", true};
/// In degrees.
inline constexpr ProjectSetting<int> DeflectAngleAllowed{"settings/deflectangleallowed", 72};
inline constexpr ProjectSetting<bool> SmallestPossible{"settings/smallestpossible", true};
inline constexpr ProjectSetting<bool> BreakFree{"settings/breakfree", true};
inline constexpr ProjectSetting<int> DegreeSteps{"settings/degreesteps", 5};
inline constexpr ProjectSetting<int> DegreeMax{"settings/degreemax", 350};
inline constexpr ProjectSetting<bool> AllowSkipping{"settings/allowskipping", true};
inline constexpr ProjectSetting<bool> AllowProperMotion{"settings/allowpropermotion", false};
inline constexpr ProjectSetting<bool> CheckOnlyAgainstOwnGroup{"settings/checkonlyagainstowngroup", true};
inline constexpr ProjectSetting<bool> UseStackingForProperMotion{"settings/usestackingforpropermotion", false};
inline constexpr ProjectSetting<bool> AllowMoveBack{"settings/allowmoveback", true};
/// Every how many triangles of a result one is drawn.
inline constexpr ProjectSetting<unsigned int> ResultTriangles{"settings/resulttriangles", 2};

/// Whether the end of a calculation is heard.
inline constexpr zeb::main::UserSetting<bool> SystemBeep{"settings/setsystembeepontrajectoryfinish", true};

} // namespace settings

/// How a run deals with obstacles. The numbers are as they were stored, which may be outside their ranges.
struct TrajectorySettings
{
    /// As the open project has them. Moving back switches stacking off.
    static TrajectorySettings read();

    bool approximation = settings::Approximation.defaultValue;
    /// The finest step of the approximation is 10 to the power of minus this.
    int approximationValue = settings::ApproximationValue.defaultValue;
    bool deflectAngleLimitation = settings::DeflectAngleLimitation.defaultValue;
    /// In radians.
    double deflectAngleAllowed = settings::DeflectAngleAllowed.defaultValue / 180.0 * M_PI;
    bool smallestPossible = settings::SmallestPossible.defaultValue;
    bool breakFree = settings::BreakFree.defaultValue;
    int degreeSteps = settings::DegreeSteps.defaultValue;
    int degreeMax = settings::DegreeMax.defaultValue;
    bool allowSkipping = settings::AllowSkipping.defaultValue;
    bool allowProperMotion = settings::AllowProperMotion.defaultValue;
    bool checkOnlyAgainstOwnGroup = settings::CheckOnlyAgainstOwnGroup.defaultValue;
    bool useStackingForProperMotion = settings::UseStackingForProperMotion.defaultValue;
    bool allowMoveBack = settings::AllowMoveBack.defaultValue;
};

} // namespace zeb::trajectory
