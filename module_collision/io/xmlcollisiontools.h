#pragma once

#include "module_collision/groups/collisiongroups.h"

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::collision {

/// The groups of several models as the element "allcollisiongroups" of somebody's XML document. Faces and
/// vertices are stored as indices, and models by their names.
class XMLCollisionTools
{
public:
    static void writeCollisionGroups(QXmlStreamWriter* writer, const CollisionGroupsMap& groups);

    /// Reads from the element's start to its end, and makes new groups for the models below the root. What does
    /// not fit them is logged and skipped. None when the reader stands elsewhere, or the document ends too early.
    static std::optional<CollisionGroupsMap> readCollisionGroups(QXmlStreamReader* reader,
                                                                 const zeb::scene::SceneElement* root);
};

} // namespace zeb::collision
