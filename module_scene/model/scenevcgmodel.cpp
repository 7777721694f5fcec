/*
 * Manages a mesh element apart from its drawing and storage: it sets up a new mesh, changes
 * settings, keeps the selected faces, measures edges and memory, and finds where a ray hits. A
 * change of Settings is stored first and then passed on with triggerPropertyChange(). A change of
 * the selection holds the selection lock while it keeps each face's flag and the set in step and
 * marks the drawn corners as outdated; where observers are told, that follows after the lock is
 * released. Picking tests the model's box before its faces.
 */
#include "module_scene/model/scenevcgmodel.h"

#include "kernel/log/warn.h"
#include "kernel/util/meminfo.h"
#include "mesh/geometry.h"
#include "mesh/memory.h"
#include "module_scene/gui/vcgmodelgui.h"
#include "module_scene/model/meshentry.h"
#include "module_scene/tree/sceneelementfactory.h"

using vcg::Point3;
using zeb::log::logError;
using zeb::log::Logger;
using zeb::math::Vector4;

namespace zeb::scene {

namespace {

Vector4 asVector(const Point3<double>& point, double w)
{
    return {point[0], point[1], point[2], w};
}

/// Without a cause: no project brings the change back, so the scene does not count as changed.
void tellUnstoredChange(SceneElement& element)
{
    element.informObservers(nullptr);
}

/// The corner of the face that lies nearest to the point when the mesh is placed in the scene.
Point3<double> nearestCorner(const CFaceO& face, const vcg::Matrix44<double>& placement, const Point3<double>& point)
{
    // Compared after placement, since a matrix that scales the axes differently can change which
    // corner is nearest. Of equal distances the first wins: V(0) and V(1) both 2 away give V(0).
    const Point3<double> corners[] = {placement * face.V(0)->P(), placement * face.V(1)->P(),
                                      placement * face.V(2)->P()};
    return *std::min_element(std::begin(corners), std::end(corners), [&](const auto& a, const auto& b) {
        return vcg::length(a - point) < vcg::length(b - point);
    });
}

} // namespace

const QString SceneVCGModel::TypeName = "SceneVCGModel";
// Must stay below TypeName: statics of one source file are initialised in the order of their
// definitions, and registerElement() would otherwise be handed a string that is not constructed
// yet.
const bool SceneVCGModel::m_Registered = SceneElementFactory::getInstance()->registerElement(TypeName, createElement);

SceneVCGModel::SceneVCGModel(MeshModel* mesh, QString name)
    : SceneElement(name)
    , mp_MeshModel(mesh)
{
    m_HasCustomGUI = true;
    m_HasScalingFactor = true;
    m_Serializable = true;
    m_Intersectable = true;
    m_OriginChangeable = true;
    if (!mp_MeshModel)
        return;
    mp_MeshModel->m_DrawMode = vcg::GLW::DrawSmooth;
    initMeshModel();
}

SceneVCGModel::~SceneVCGModel()
{
    announceDeletion();
}

SceneElement* SceneVCGModel::createElement()
{
    return new SceneVCGModel(nullptr, QString());
}

QString SceneVCGModel::getTypeName() const
{
    return TypeName;
}

QWidget* SceneVCGModel::createCustomGUI()
{
    if (!mp_Panel)
        mp_Panel = (new zeb::gui::VCGModelGUI(this))->getDockWidget();
    return mp_Panel;
}

void SceneVCGModel::initMeshModel()
{
    constexpr int UsesLists = 0x4;
    constexpr int HasVertexColors = 0x200;
    mp_MeshModel->mp_Renderer->addHints(UsesLists | HasVertexColors);

    CMeshO& mesh = mp_MeshModel->m_Mesh;
    for (CVertexO& vertex : mesh.vert)
        vertex.owner = this;
    if (mesh.bbox.isEmpty())
        return;
    // A box that is set already is kept. A new one has its centre as a point (w = 1) and its size
    // as a direction (w = 0): corners (0,0,0) and (2,4,6) give (1,2,3,1) and (2,4,6,0).
    if (m_BoundingBox.get().isEmpty())
        m_BoundingBox = zeb::math::Box4(asVector(mesh.bbox.center(), 1), asVector(mesh.bbox.max - mesh.bbox.min, 0));
    m_HasBoundingBox = true;
    setScalingFactor(getScalingFactor());
}

template <class T>
void SceneVCGModel::changeSetting(T Settings::*setting, const T& value)
{
    m_Settings.with([&](Settings& settings) { settings.*setting = value; });
    triggerPropertyChange();
}

void SceneVCGModel::setColor(QColor Settings::*setting, const QColor& color)
{
    if (color.isValid())
        changeSetting(setting, color);
}

void SceneVCGModel::setModelColor(const QColor& color)
{
    setColor(&Settings::modelColor, color);
}

void SceneVCGModel::setAmbientColor(const QColor& color)
{
    setColor(&Settings::ambientColor, color);
}

void SceneVCGModel::setDiffuseColor(const QColor& color)
{
    setColor(&Settings::diffuseColor, color);
}

void SceneVCGModel::setSpecularColor(const QColor& color)
{
    setColor(&Settings::specularColor, color);
}

void SceneVCGModel::setClippingColor(const QColor& color)
{
    if (color != getClippingColor())
        setColor(&Settings::clippingColor, color);
}

void SceneVCGModel::setShininess(double shininess)
{
    // OpenGL accepts only 0 to 128. A value outside is not brought to the nearer limit: 51.2
    // stays, 200 becomes 0, and so does NaN, for which the comparisons fail.
    changeSetting(&Settings::shininess, shininess >= 0 && shininess <= 128 ? shininess : 0);
}

void SceneVCGModel::enableAdvancedColoring(bool enable)
{
    changeSetting(&Settings::advancedColoring, enable);
}

void SceneVCGModel::setWireframeEnabled(bool enable)
{
    changeSetting(&Settings::wireframe, enable);
}

void SceneVCGModel::setRenderPerFace(bool enable)
{
    // exchange() swaps and returns the old value in one step, so if two threads switch to the same
    // value at once, only one of them tells the observers.
    if (m_RenderPerFace.exchange(enable) != enable)
        tellUnstoredChange(*this);
}

void SceneVCGModel::setRenderNormals(bool enable)
{
    if (m_RenderNormals.exchange(enable) != enable)
        tellUnstoredChange(*this);
}

void SceneVCGModel::setSettings(const Settings& settings)
{
    m_Settings = settings;
    triggerPropertyChange();
}

void SceneVCGModel::setRenderLock(bool lock)
{
    if (!mp_MeshModel)
        return;
    // The mutex is recursive and belongs to the thread that locked it: each call with true needs
    // one with false from the same thread. The mesh model must be the same at both calls, or
    // another mutex would be unlocked.
    if (lock)
        mp_MeshModel->m_MeshMutex.lock();
    else
        mp_MeshModel->m_MeshMutex.unlock();
}

bool SceneVCGModel::isPartOfMesh(const CFaceO* face) const
{
    return mp_MeshModel && mp_MeshModel->m_Mesh.face.contains(face);
}

// The three below are called with the selection lock held, for faces of the mesh.

bool SceneVCGModel::select(CFaceO& face)
{
    face.setFlags(FaceFlag::Selected);
    m_AreCornersCurrent = false;
    // The growth of the set shows whether the face is new: selecting one of two selected faces
    // again leaves the size at 2 and returns false.
    const std::size_t oldSize = m_SelectedFaces.size();
    // Lists of faces mostly ascend, and then the hint saves the search.
    m_SelectedFaces.insert(m_SelectedFaces.end(), &face);
    return m_SelectedFaces.size() > oldSize;
}

bool SceneVCGModel::deselect(CFaceO& face)
{
    face.clearFlags(FaceFlag::Selected);
    m_AreCornersCurrent = false;
    return m_SelectedFaces.erase(&face) > 0;
}

void SceneVCGModel::toggle(CFaceO& face)
{
    if (!deselect(face))
        select(face);
}

bool SceneVCGModel::addFaceSelection(const CFaceO* face)
{
    if (!isPartOfMesh(face) || face->isDeleted())
        return false;
    const std::lock_guard guard(m_SelectionLock);
    return select(const_cast<CFaceO&>(*face));
}

bool SceneVCGModel::removeFaceSelection(const CFaceO* face)
{
    // Deleted faces are let through, unlike when adding: a face deleted after its selection can
    // still be taken out of the set.
    if (!isPartOfMesh(face))
        return false;
    const std::lock_guard guard(m_SelectionLock);
    return deselect(const_cast<CFaceO&>(*face));
}

void SceneVCGModel::toggleFaceSelection(const CFaceO* face)
{
    if (!isPartOfMesh(face) || face->isDeleted())
        return;
    {
        const std::lock_guard guard(m_SelectionLock);
        toggle(const_cast<CFaceO&>(*face));
    }
    // The inner block has released the lock by now. An observer calling isFaceSelected() on this
    // thread would otherwise block on it, as a shared_mutex is not recursive.
    tellUnstoredChange(*this);
}

template <class Change>
void SceneVCGModel::changeFaceSelection(const std::vector<unsigned>& indices, const Change& change)
{
    // Without a mesh the count is 0, so every index is unknown and the null pointer is not
    // followed. With 10 faces, the list {3, 12, 15} changes face 3 and reports 12 with a hint at
    // others. A repeated index is handled each time: toggling {4, 4} leaves face 4 as it was.
    const std::size_t faceCount = mp_MeshModel ? mp_MeshModel->m_Mesh.face.size() : 0;
    std::vector<unsigned> unknown;
    {
        const std::lock_guard guard(m_SelectionLock);
        for (const unsigned index : indices) {
            if (index >= faceCount)
                unknown.push_back(index);
            else if (CFaceO& face = mp_MeshModel->m_Mesh.face[index]; !face.isDeleted())
                change(face);
        }
    }
    if (!unknown.empty())
        logError(QString("Given face isn't part of that model! '%1' has no face %2%3.")
                     .arg(getName(), QString::number(unknown.front()),
                          unknown.size() > 1 ? ", nor others of the list" : ""));
    tellUnstoredChange(*this);
}

void SceneVCGModel::addFaceSelection(const std::vector<unsigned>& indices)
{
    changeFaceSelection(indices, [this](CFaceO& face) { select(face); });
}

void SceneVCGModel::removeFaceSelection(const std::vector<unsigned>& indices)
{
    changeFaceSelection(indices, [this](CFaceO& face) { deselect(face); });
}

void SceneVCGModel::toggleFaceSelection(const std::vector<unsigned>& indices)
{
    changeFaceSelection(indices, [this](CFaceO& face) { toggle(face); });
}

void SceneVCGModel::clearFaceSelection()
{
    {
        const std::lock_guard guard(m_SelectionLock);
        // The flags go first, because the set tells which faces bear them; the cost thus depends
        // on the selection and not on the size of the mesh.
        for (const CFaceO* const face : m_SelectedFaces)
            const_cast<CFaceO*>(face)->clearFlags(FaceFlag::Selected);
        m_SelectedFaces.clear();
        m_AreCornersCurrent = false;
    }
    tellUnstoredChange(*this);
}

bool SceneVCGModel::isFaceSelected(const CFaceO* face) const
{
    const std::shared_lock guard(m_SelectionLock);
    return m_SelectedFaces.count(face) > 0;
}

bool SceneVCGModel::isFaceSelected() const
{
    const std::shared_lock guard(m_SelectionLock);
    return !m_SelectedFaces.empty();
}

const SceneVCGModel::FaceSet& SceneVCGModel::getSelectedFaces() const
{
    return m_SelectedFaces;
}

SceneVCGModel::FaceSet SceneVCGModel::copySelectedFaces() const
{
    const std::shared_lock guard(m_SelectionLock);
    return m_SelectedFaces;
}

double SceneVCGModel::getAverageEdgeLength(unsigned n) const
{
    // Needed for the countdown below: --n would wrap 0 to the largest unsigned value, and the loop
    // would run on through the mesh.
    if (n == 0)
        return 0;
    double sum = 0;
    double edges = 0;
    if (mp_MeshModel)
        for (const CFaceO& face : mp_MeshModel->m_Mesh.face) {
            // The modulo closes the triangle with the edge from corner 2 to 0. An edge shared by
            // two visited faces counts twice; one face with sides 3, 4 and 5 gives 12 / 3 = 4.
            for (int edge = 0; edge < 3; ++edge)
                sum += vcg::length(face.V(edge)->P() - face.V((edge + 1) % 3)->P());
            edges += 3;
            if (--n == 0)
                break;
        }
    return sum / edges;
}

bool SceneVCGModel::checkForMemory(unsigned vertices, unsigned faces)
{
    const auto mebibytes = [](quint64 bytes) { return static_cast<unsigned long long>(bytes >> 20); };
    const auto log = [](int level, const char* format, auto... values) { Logger::log(level, format, values...); };

    const quint64 total = MeshEntry::Counts{vertices, faces}.estimateMemory();
    // Twice the estimate is demanded: a mesh estimated at 700 MiB needs 1400 and is refused when
    // 1200 are available, even if the trial allocation succeeds.
    const quint64 needed = 2 * total;
    const quint64 available = zeb::util::MemInfo::getAvailableMemory();
    log(3000, "Vertex Count: %u, needed vertex memory: %llu MiB", vertices,
        mebibytes(MeshEntry::Counts{vertices, 0}.estimateMemory()));
    log(3000, "Face Count: %u, needed face memory: %llu MiB", faces,
        mebibytes(MeshEntry::Counts{0, faces}.estimateMemory()));
    log(3000, "Total memory needed for working: %llu MiB", 2 * mebibytes(total));
    log(3000, "Available physical memory: %llu MiB", mebibytes(available));

    try {
        // Given back at once; this only tries whether such an amount is granted. A system may
        // grant more than it has in physical memory, hence the separate comparison below.
        zeb::mesh::memory::release(zeb::mesh::memory::allocate(needed), needed);
    } catch (const std::bad_alloc&) {
        log(1000, "Could not allocate requested memory (%llu MiB)!", 2 * mebibytes(total));
        return false;
    }
    if (needed > available) {
        log(2000, "More memory (%llu MiB) requested than physical memory is available (%llu MiB).",
            2 * mebibytes(total), mebibytes(available));
        return false;
    }
    return true;
}

bool SceneVCGModel::intersect(const vcg::Line3<double>& ray, const CFaceO** hitFace, Point3<double>& hitPoint,
                              double& t, bool snapToVertex)
{
    // The box comes first to spare a ray that misses it the search through the faces; such a miss
    // leaves even hitFace untouched.
    if (!mp_MeshModel || !intersect(asVector(ray.origin, 1), asVector(ray.second, 1), nullptr))
        return false;
    const auto placement = vcg::Matrix44<double>::fromColumns(getCompleteTransformMatrix().data());
    const CFaceO* face = nullptr;
    const bool isHit = zeb::mesh::nearestHit(mp_MeshModel->m_Mesh, placement, ray, face, hitPoint, t);
    // Only the point moves to the corner; t still belongs to the place where the ray met the face.
    if (isHit && snapToVertex)
        hitPoint = nearestCorner(*face, placement, hitPoint);
    if (hitFace)
        *hitFace = face;
    return isHit;
}

} // namespace zeb::scene
