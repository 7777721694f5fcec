#include "mesh/contact/shape.h"

namespace zeb::mesh::contact {

struct Shape::Kept
{
};

Shape::Shape(const scene::CMeshO& mesh)
    : m_Mesh(mesh)
    , mp_Kept(std::make_unique<Kept>())
{
}

Shape::~Shape() = default;

} // namespace zeb::mesh::contact
