#pragma once

#include "module_history/savepoint.h"
#include "module_scene/io/xmlvalues.h"
#include "module_trajectory/results/steptypes.h"

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::trajectory {

/// The order in which files list what a map has for its elements. That of the map would not last: a loaded project
/// creates its elements in another order.
template <class Map>
std::multimap<QString, typename Map::mapped_type> sortByName(const Map& byElement)
{
    std::multimap<QString, typename Map::mapped_type> byName;
    for (const auto& [element, value] : byElement)
        byName.emplace(element->getName(), value);
    return byName;
}

/// Finds the elements that a file names. Each name is searched, and warned of, once.
class ElementFinder
{
public:
    explicit ElementFinder(const zeb::scene::SceneElement* root, const zeb::history::NewNames& names = {})
        : mp_Root(root)
        , m_NewNames(names)
    {
    }

    /// Null, with a warning, when there is none below the root.
    ElementHandle find(const QString& name);

private:
    const zeb::scene::SceneElement* mp_Root;
    const zeb::history::NewNames m_NewNames;
    std::map<QString, ElementHandle> m_Known;
};

/// The block "elementmatrices", in which files keep a matrix for each of several elements, by name and to the bit.
/// Where these are the elements' own transforms, their origins stand beside them.
class XMLTools
{
public:
    using NamedPoses = std::map<QString, zeb::scene::xml::StoredPose>;

    XMLTools() = delete;

    static void writeElementMatrices(QXmlStreamWriter* writer, const ElementMatrixMap* matrices);
    static void writeElementPoses(QXmlStreamWriter* writer, const Poses* poses);

    /// From the block's start tag to its end tag. Elsewhere they warn and read nothing.
    static NamedPoses readElementMatrices(QXmlStreamReader* reader);
    /// Names that no element below the root has are left out, with a warning.
    static ElementMatrixMap readElementMatrices(QXmlStreamReader* reader, const zeb::scene::SceneElement* root);
    /// The same, for a file with many blocks.
    static ElementMatrixMap readElementMatrices(QXmlStreamReader* reader, ElementFinder& elements);
    static Poses readElementPoses(QXmlStreamReader* reader, ElementFinder& elements);
};

} // namespace zeb::trajectory
