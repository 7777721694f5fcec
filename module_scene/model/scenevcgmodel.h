#pragma once

#include "module_scene/model/meshmodel.h"
#include "module_scene/tree/sceneelement.h"

#include <QColor>

#include <atomic>
#include <set>
#include <shared_mutex>

namespace zeb::scene {

/// A triangle mesh in the scene, with its looks and its selected faces.
///
/// An element that a project could not give its mesh has none; every operation bears that.
class SceneVCGModel : public SceneElement
{
public:
    static const QString TypeName;
    static const bool m_Registered;

    using FaceSet = std::set<const CFaceO*>;

    struct Settings
    {
        bool wireframe = false;
        QColor modelColor = QColor(255, 255, 255);
        QColor ambientColor = QColor::fromRgbF(0.23f, 0.09f, 0.03f);
        QColor diffuseColor = QColor::fromRgbF(0.55f, 0.21f, 0.07f);
        QColor specularColor = QColor::fromRgbF(0.58f, 0.22f, 0.07f);
        double shininess = 51.2f;
        /// Lights the model with the three colours above in place of the model colour.
        bool advancedColoring = false;
        /// For the caps that clipping planes draw.
        QColor clippingColor = QColor(0, 204, 0);
    };

    /// Takes the mesh over; it may be null.
    SceneVCGModel(MeshModel* mesh, QString name);
    ~SceneVCGModel() override;
    static SceneElement* createElement();

    QString getTypeName() const override;
    QWidget* createCustomGUI() override;

    /// Null for an element without mesh.
    MeshModel* getMeshModel() const { return mp_MeshModel.get(); }
    /// Fits the element to a new mesh.
    void initMeshModel();

    QColor getModelColor() const { return getSettings().modelColor; }
    QColor getAmbientColor() const { return getSettings().ambientColor; }
    QColor getDiffuseColor() const { return getSettings().diffuseColor; }
    QColor getSpecularColor() const { return getSettings().specularColor; }
    QColor getClippingColor() const { return getSettings().clippingColor; }
    double getShininess() const { return getSettings().shininess; }
    bool isAdvancedColoringEnabled() const { return getSettings().advancedColoring; }
    bool isWireframeEnabled() const { return getSettings().wireframe; }
    bool isRenderPerFaceEnabled() const { return m_RenderPerFace; }
    bool isRenderNormalsEnabled() const { return m_RenderNormals; }
    Settings getSettings() const { return m_Settings.get(); }

    /// Colours that are not valid are ignored.
    void setModelColor(const QColor& color);
    void setAmbientColor(const QColor& color);
    void setDiffuseColor(const QColor& color);
    void setSpecularColor(const QColor& color);
    void setClippingColor(const QColor& color);
    /// 0 for values outside 0 to 128.
    void setShininess(double shininess);
    void enableAdvancedColoring(bool enable);
    void setWireframeEnabled(bool enable);
    void setRenderPerFace(bool enable);
    void setRenderNormals(bool enable);
    void setSettings(const Settings& settings);

    /// The centre of the mesh before its loader moved it.
    zeb::math::Vector3 getPreSetCenter() const { return m_PreSetCenter.get(); }
    void setPreSetCenter(const zeb::math::Vector3& center) { m_PreSetCenter = center; }

    /// Keeps the model from being drawn while its mesh is replaced. The view waits meanwhile, so the
    /// holder must not wait for the application thread.
    void setRenderLock(bool lock);

    // A selected face is in the set and has the flag Selected. Those with a list tell the observers.
    bool addFaceSelection(const CFaceO* face);
    bool removeFaceSelection(const CFaceO* face);
    void toggleFaceSelection(const CFaceO* face);
    void addFaceSelection(const std::vector<unsigned>& indices);
    void removeFaceSelection(const std::vector<unsigned>& indices);
    void toggleFaceSelection(const std::vector<unsigned>& indices);
    void clearFaceSelection();
    bool isFaceSelected(const CFaceO* face) const;
    bool isFaceSelected() const;
    /// The live set, for the thread that changes the selection; others take copySelectedFaces().
    const FaceSet& getSelectedFaces() const;
    FaceSet copySelectedFaces() const;

    /// Looks at the first n faces.
    double getAverageEdgeLength(unsigned n) const;
    /// Whether a mesh of this size can be worked with; tells the log.
    static bool checkForMemory(unsigned vertices, unsigned faces);

    using SceneElement::intersect;
    /// The ray in scene coordinates against the faces: the nearest hit. Without one the results are
    /// not touched, but for hitFace, which is null when only the model's box was met.
    bool intersect(const vcg::Line3<double>& ray, const CFaceO** hitFace, vcg::Point3<double>& hitPoint, double& t,
                   bool snapToVertex);

    void drawGL() override;
    void initializeGL() override;
    void glDrawSelectedFaces();

    void saveTo(QXmlStreamWriter* writer, zeb::io::ZTarFile* archive, const std::atomic<bool>& abort) override;
    void loadFrom(QXmlStreamReader* reader, zeb::io::ZTarFile* archive, Scene* scene,
                  std::atomic<bool>& abort) override;

private:
    template <class T>
    void changeSetting(T Settings::*setting, const T& value);
    void setColor(QColor Settings::*setting, const QColor& color);
    bool isPartOfMesh(const CFaceO* face) const;
    bool select(CFaceO& face);
    bool deselect(CFaceO& face);
    void toggle(CFaceO& face);
    template <class Change>
    void changeFaceSelection(const std::vector<unsigned>& indices, const Change& change);
    void applyColors(const Settings& settings);
    void drawMesh(bool asWireframe);
    void drawNormals();
    void collectSelectedCorners();
    void loadMesh(const QString& entry, zeb::io::ZTarFile* archive, std::atomic<bool>& abort);

    std::unique_ptr<MeshModel> mp_MeshModel;
    /// For the application thread alone.
    QPointer<QWidget> mp_Panel;
    int m_StoredDrawMode = vcg::GLW::DrawNone;
    zeb::util::Guarded<Settings> m_Settings;
    std::atomic<bool> m_RenderPerFace{true};
    std::atomic<bool> m_RenderNormals{false};
    zeb::util::Guarded<zeb::math::Vector3> m_PreSetCenter;
    mutable std::shared_mutex m_SelectionLock;
    FaceSet m_SelectedFaces;
    /// Cleared under the selection lock by every change; the next drawing collects the corners anew.
    bool m_AreCornersCurrent = true;
    /// Three for each selected face, for the application thread alone.
    std::vector<vcg::Point3<float>> m_SelectedCorners;
};

} // namespace zeb::scene
