#pragma once

#include "module_trajectory/io/xmltools.h"

#include <deque>

namespace zeb::trajectory {

/// The lists of a result as a project has them. They grow with what is really in the file, never with a count, and
/// numbers that are not finite are 0.
template <class Step>
struct StoredSteps
{
    std::deque<Step> steps;
    std::deque<Poses> matrices;
    std::deque<bool> isProperMotion;
    DeltaMap deltas;

    /// Both read from the start tag of "timesteps" or "deltas" to its end tag.
    void readTimeSteps(QXmlStreamReader& reader, ElementFinder& elements);
    void readDeltas(QXmlStreamReader& reader, ElementFinder& elements);
};

extern template struct StoredSteps<zeb::math::Vector4>;
extern template struct StoredSteps<ResultTriangle>;

} // namespace zeb::trajectory
