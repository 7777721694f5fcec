#pragma once

#include "mesh/types.h"

namespace zeb::io::scene {

struct ColoredRegion
{
    vcg::Color4b color;
    /// Indices of live faces.
    std::vector<std::uint32_t> faces;
};

/// Gives the regions their colours and all else the base colour, faces and vertices alike.
///
/// The vertices on a region's border are doubled, so that no colour runs over it: the region gets the new
/// ones, which are appended region after region in the order of their originals. Of the last region, an
/// inner vertex keeps the base colour when each of its faces touches the border. Without CMeshO::FaceFace
/// every edge of a region counts as border.
void recolor(zeb::scene::CMeshO& mesh, vcg::Color4b base, const std::vector<ColoredRegion>& regions);

/// Drops the faces outside the regions, and keeps every vertex.
void keepOnly(zeb::scene::CMeshO& mesh, const std::vector<ColoredRegion>& regions);

} // namespace zeb::io::scene
