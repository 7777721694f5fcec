#pragma once

#include "module_collision/groups/collisiongroups.h"
#include "module_history/savepoint.h"

class QXmlStreamReader;
class QXmlStreamWriter;

namespace zeb::collision {

/// Finds the models that a file names. Each name is searched, and complained of, once.
class ModelFinder
{
public:
    /// The new names are those of models that were renamed since the file was written.
    explicit ModelFinder(const zeb::scene::SceneElement* root, const zeb::history::NewNames& names = {})
        : mp_Root(root)
        , m_NewNames(names)
    {
    }

    /// Null, with a message, when no model below the root has the name.
    const zeb::scene::SceneVCGModel* find(const QString& name);

private:
    const zeb::scene::SceneElement* mp_Root;
    const zeb::history::NewNames m_NewNames;
    std::map<QString, const zeb::scene::SceneVCGModel*> m_Known;
};

/// The groups of several models as the element "allcollisiongroups" of a larger XML document. Faces and
/// vertices are stored as indices, and models by their names.
class XMLCollisionTools
{
public:
    static void writeCollisionGroups(QXmlStreamWriter* writer, const CollisionGroupsMap& groups);

    /// Reads from the element's start to its end, and makes new groups for the models that are found. What does
    /// not fit them is logged and skipped. None when the reader stands elsewhere, or the document ends too early.
    static std::optional<CollisionGroupsMap> readCollisionGroups(QXmlStreamReader* reader, ModelFinder& models);
};

} // namespace zeb::collision
