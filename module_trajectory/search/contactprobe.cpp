#include "module_trajectory/search/contactprobe.h"

#include "mesh/contact/triangles.h"
#include "module_collision/detection/collisionhandler.h"
#include "module_collision/detection/placing.h"
#include "module_collision/handler.h"

namespace contact = zeb::mesh::contact;
using namespace zeb::collision;
using zeb::scene::SceneElement;

namespace zeb::trajectory {

namespace {

/// The contact faces of one model, in the scene.
struct Side
{
    void insertInto(ModelFaceMap& all, const contact::Indices& places) const
    {
        if (places.empty())
            return;
        FaceSet::sequence_type chosen;
        for (const std::uint32_t place : places)
            chosen.push_back(*faces->nth(place));
        all[model].insert(boost::container::ordered_unique_range, chosen.begin(), chosen.end());
    }

    const SceneElement* model;
    const FaceSet* faces;
    contact::Triangles placed;
};

} // namespace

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

bool ContactProbe::isFreeAlone(const ElementHandle& group, const ElementHandle& model, const Matrix4& matrix,
                               bool onlyOwnGroup)
{
    auto known = m_SearchesAlone.find({model.get(), onlyOwnGroup});
    if (known == m_SearchesAlone.end())
        known =
            m_SearchesAlone.insert({{model.get(), onlyOwnGroup}, createSearchAlone(group, model, onlyOwnGroup)}).first;
    ContactSearch& search = known->second;
    search.place(m_Matrices);
    search.place(model.get(), matrix);
    return !search.penetrates();
}

ContactSearch ContactProbe::createSearchAlone(const ElementHandle& group, const ElementHandle& model,
                                              bool onlyOwnGroup) const
{
    DetectionRequest alone = m_Detection;
    GroupBindingMap byModel = m_Request.byModel;
    reBuildPartAndVCGMaps(group, model, alone.byUnit, byModel, onlyOwnGroup);
    alone.movingModels = {model};
    return m_Request.algorithm->createSearch(alone);
}

const ModelFaceMap& ContactProbe::findCrossingFaces()
{
    if (m_CrossingMatrices == m_Matrices)
        return m_CrossingFaces;

    const ModelFaceMap contactFaces = m_Search.findContactFaces();
    std::vector<Side> moving, resting;
    for (const ElementHandle& model : m_Search.getModels())
        if (const auto found = contactFaces.find(model.get()); found != contactFaces.end())
            (isMoving(model) ? moving : resting)
                .push_back({model.get(), &found->second,
                            contact::placeFaces(toContactMatrix(m_Matrices.at(model)), found->second)});

    m_CrossingFaces.clear();
    for (const Side& other : resting)
        for (const Side& own : moving) {
            const contact::Intersecting crossing = contact::findIntersecting(own.placed, other.placed);
            own.insertInto(m_CrossingFaces, crossing.first);
            other.insertInto(m_CrossingFaces, crossing.second);
        }
    m_CrossingMatrices = m_Matrices;
    return m_CrossingFaces;
}

Vector4 ContactProbe::getNormal(const ElementHandle& model, const zeb::scene::CFaceO& face) const
{
    return m_Matrices.at(model) * Vector4(face.N()[0], face.N()[1], face.N()[2], 0);
}

bool ContactProbe::appendTimeStep() const
{
    Handler* const handler = Handler::getInstance();
    if (!handler->appendTimeStep(m_Groups, m_Search.findContacts(), m_Detection.generation))
        return false;
    handler->syncTimeT();
    return true;
}

} // namespace zeb::trajectory
