#pragma once

namespace zeb::lod {

/// Default levels are given in per mill of a model's faces.
constexpr int LowestLevel = 1;
constexpr int FullDetail = 1000;

int getDefaultLevel();
void setDefaultLevel(int level);

/// From now on every mesh model gets the default level before it joins the global scene. A second call does nothing.
void applyDefaultLevelToNewModels();

} // namespace zeb::lod
