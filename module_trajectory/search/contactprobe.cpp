/*
 * Answers questions about one placement of the mover and stores its contacts as a time step.
 * place() sets the matrices that the later calls work with, so it has to come before them; until
 * then everything is where it stood at construction. Questions about a single model use searches
 * of their own, which are made once and kept.
 */
#include "module_trajectory/search/contactprobe.h"

#include "mesh/parallel.h"
#include "module_collision/detection/collisionhandler.h"
#include "module_collision/handler.h"

using namespace zeb::collision;
using zeb::mesh::parallel::runUnlessStopped;

namespace zeb::trajectory {

// The members build on one another in the order of their declaration: the matrices go into the
// detection request, and that into the search.
ContactProbe::ContactProbe(const WalkRequest& request)
    : m_Request(request)
    , m_Matrices(createMatrixMapForCollision({}, {}, request.byUnit))
    , m_Detection(request.mover, request.byModel, request.byUnit, m_Matrices)
    , m_Groups(Handler::getInstance()->getCollisionGroups())
    , m_Search(request.algorithm->createSearch(m_Detection))
{
}

void ContactProbe::place(const Matrix4& transform)
{
    place(createMatrixMapForCollision(m_Request.mover, transform, m_Request.byUnit));
}

void ContactProbe::place(ElementMatrixMap matrices)
{
    m_Matrices = std::move(matrices);
    m_Search.place(m_Matrices);
}

bool ContactProbe::isFree(const ContactSearch& search) const
{
    // Stays false when the work is stopped before it sets an answer, so a stop never passes for a
    // free place.
    bool isFree = false;
    runUnlessStopped(m_Request.isStopped, [&] { isFree = !search.penetrates(); });
    return isFree;
}

bool ContactProbe::isFreeAlone(const ElementHandle& group, const ElementHandle& model, const Matrix4& matrix,
                               bool onlyOwnGroup)
{
    // The group is not part of the key: a kept search goes on using the group with which it was
    // first made.
    auto known = m_SearchesAlone.find({model.get(), onlyOwnGroup});
    if (known == m_SearchesAlone.end())
        known =
            m_SearchesAlone.insert({{model.get(), onlyOwnGroup}, createSearchAlone(group, model, onlyOwnGroup)}).first;
    ContactSearch& search = known->second;
    // The whole placement first, then the one model that deviates from it; the other way round,
    // the map would overwrite the model's own matrix.
    search.place(m_Matrices);
    search.place(model.get(), matrix);
    return isFree(search);
}

ModelFaceMap ContactProbe::findCrossingFaces() const
{
    ModelFaceMap faces;
    runUnlessStopped(m_Request.isStopped, [&] { faces = m_Search.findCrossingFaces(); });
    return faces;
}

ContactSearch ContactProbe::createSearchAlone(const ElementHandle& group, const ElementHandle& model,
                                              bool onlyOwnGroup) const
{
    // Works on copies, because the main search's request must go on describing the whole mover. In
    // this one only the given model is moving.
    DetectionRequest alone = m_Detection;
    GroupBindingMap byModel = m_Request.byModel;
    reBuildPartAndVCGMaps(group, model, alone.byUnit, byModel, onlyOwnGroup);
    alone.movingModels = {model};
    return m_Request.algorithm->createSearch(alone);
}

Vector4 ContactProbe::getNormal(const ElementHandle& model, const zeb::scene::CFaceO& face) const
{
    // With 0 as the fourth component the translation drops out: a model shifted by 5 keeps the
    // normal (0, 0, 1).
    return m_Matrices.at(model) * Vector4(face.N()[0], face.N()[1], face.N()[2], 0);
}

bool ContactProbe::storeTimeStep(bool replacesLast) const
{
    Handler* const handler = Handler::getInstance();
    // Searched before the lock is taken, so the slow part holds up nobody, and a stop here leaves
    // the stored steps as they are.
    ModelRegionsMap contacts;
    if (!runUnlessStopped(m_Request.isStopped, [&] { contacts = m_Search.findContacts(); }))
        return false;
    // Nobody finds the step missing in between.
    std::unique_lock<ReadWriteLock> replacing;
    if (replacesLast) {
        replacing = std::unique_lock(handler->getGuiDeleteLock());
        // Tested under the lock and before the deletion; when the models have changed since the
        // request, the old step is kept.
        if (handler->getGeneration() != m_Detection.generation)
            return false;
        deleteLastTimeStep(m_Groups);
    }
    if (!handler->appendTimeStep(m_Groups, std::move(contacts), m_Matrices, m_Detection.generation))
        return false;
    // Lets go of the lock, if one was taken, before the time is synchronised.
    replacing = {};
    handler->syncTimeT();
    return true;
}

} // namespace zeb::trajectory
