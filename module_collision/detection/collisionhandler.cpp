/*
 * Takes one detection from its arguments to its result. calculateCollision() packs them into a
 * request for the virtual detect(), which can call deliver() to run the search and store the
 * outcome as the method demands.
 */
#include "module_collision/detection/collisionhandler.h"

#include "module_collision/handler.h"

namespace zeb::collision {

void CollisionHandler::calculateCollision(const ElementHandle& mover, const GroupBindingMap& byModel,
                                          const GroupBindingMap& byUnit, const CollisionGroupsMap& groups,
                                          const ElementMatrixMap& matrices)
{
    detect(DetectionRequest(mover, byModel, byUnit, matrices), groups);
}

void CollisionHandler::deliver(const DetectionRequest& request, const CollisionGroupsMap& groups)
{
    const ContactSearch search = createSearch(request);
    if (m_Method == MODEL_FACE_MAP) {
        m_ModelFaceMap = search.findContactFaces();
        m_Collision = !m_ModelFaceMap.empty();
    } else {
        ModelRegionsMap contacts = search.findContacts();
        // Read before the contacts are moved away. The step is appended even when there are none.
        m_Collision = !contacts.empty();
        Handler::getInstance()->appendTimeStep(groups, std::move(contacts), request.matrices, request.generation);
    }
    emit process(100);
}

} // namespace zeb::collision
