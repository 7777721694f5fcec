#pragma once

#include "kernel/main/usersettings.h"
#include "module_collision/detection/collisiontypes.h"
#include "module_project/projectsettings.h"

namespace zeb::collision::settings {

using zeb::main::NumberedSwitch;
using zeb::main::UserSetting;
using zeb::project::ProjectSetting;

/// The algorithm, by its name among the CollisionTypes.
inline const ProjectSetting<QString> HandlerName{"settings/collisionhandler", CollisionTypes::DefaultHandlerName};
/// Nearer surfaces are in contact. In the user's units.
inline constexpr ProjectSetting<double> Distance{"collisiondistance", CollisionTypes::DefaultCollisionDistance};

inline constexpr NumberedSwitch CalculatePredecessors{{"settings/collisiongroupspredecessor", true}};
inline constexpr NumberedSwitch UseFaceAdjacency{{"settings/collisiongroupsfaceadjacency", false}};

/// Whether moves that end in contact are refused, and how many percent of the vertices are tested for that.
inline constexpr NumberedSwitch RealTimeTest{{"settings/realtimecollision", true}};
inline constexpr UserSetting<int> RealTimePoints{"settings/realtimecollisionpoints", 50};

} // namespace zeb::collision::settings
