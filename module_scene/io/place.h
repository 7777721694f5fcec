#pragma once

#include "kernel/exception.h"
#include "module_scene/io/xmlvalues.h"

/// All places that come from a command, a file or the network have to pass here.
namespace zeb::scene {

/// Whether an element can stand there. A matrix without an inverse, which flattens what it places, would leave nothing
/// to move on from.
bool isPlace(const zeb::math::Matrix4& matrix);
bool isPlace(const Pose& pose);
bool isPlace(const xml::StoredPose& pose);

/// What an element throws that reads such a matrix: it is left out, and all else can still be read.
class PlaceRefused : public zeb::Exception
{
public:
    explicit PlaceRefused(const SceneElement& element, zeb::log::Place place = zeb::log::Place());
};

} // namespace zeb::scene
