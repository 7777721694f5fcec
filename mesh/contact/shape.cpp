#include "mesh/contact/shape.h"

#include "mesh/contact/tree.h"

#include <mutex>
#include <optional>

namespace zeb::mesh::contact {
namespace {

/// A value that the first thread to ask for it makes. Later ones take no lock; after an exception the next tries anew.
template <class T>
class Lazy
{
public:
    template <class Make>
    const T& get(const Make& make)
    {
        if (isMade())
            return *m_Value;
        const std::lock_guard guard(m_Mutex);
        if (!m_Value)
            m_Value.emplace(make());
        m_IsMade.store(true, std::memory_order_release);
        return *m_Value;
    }

    bool isMade() const { return m_IsMade.load(std::memory_order_acquire); }

private:
    std::mutex m_Mutex;
    std::atomic<bool> m_IsMade{false};
    std::optional<T> m_Value;
};

} // namespace

struct Shape::Kept
{
    Lazy<vcg::Box3<double>> box;
    Lazy<Tree> tree;
};

Shape::Shape(const scene::CMeshO& mesh)
    : m_Mesh(mesh)
    , mp_Kept(std::make_unique<Kept>())
{
}

Shape::~Shape() = default;

const vcg::Box3<double>& Shape::box() const
{
    return mp_Kept->box.get([&] { return boxAround(m_Mesh); });
}

// The builder never waits for work of another caller (see parallel.h), so it cannot run into its own lock.
const Tree& Shape::tree() const
{
    return mp_Kept->tree.get([&] { return Tree(m_Mesh); });
}

bool Shape::hasTree() const
{
    return mp_Kept->tree.isMade();
}

} // namespace zeb::mesh::contact
