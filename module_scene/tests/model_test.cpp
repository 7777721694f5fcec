/*
 * Checks a single triangle model without the rest of the program: which faces are selected, where
 * rays meet it, when it tells its observers, and how it is written to a project and read back.
 * ModelTest works on one small mesh with a deleted face and counts the notifications. StorageTest
 * keeps the archive bytes and the XML between saving and loading, so a test can look at the stored
 * mesh or spoil it before it is read again. Several cases repeat the work with a model that has no
 * mesh at all.
 */
#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "kernel/main/event/zobserver.h"
#include "module_scene/tests/fixtures.h"

#include <QBuffer>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>
#include <QtEndian>

#include <cmath>
#include <thread>

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::ElementsAre;
using testing::IsEmpty;
using vcg::Point3;

// Needs its model set before it is attached, since update() asks it for the selection.
struct ChangeCounter : zeb::util::ZObserver
{
    SceneVCGModel* model = nullptr;
    int changes = 0;

    void update(void*, void*) override
    {
        ++changes;
        model->isFaceSelected(); // observers may ask at once
    }
};

/// Two triangles behind each other, a deleted one between them, and a changed one at the end.
struct ModelTest : testing::Test
{
    // Face 0 lies at z = 0 and face 2 at z = 2, both with legs of length 1; face 1 shares the edge
    // from vertex 0 to vertex 1 with face 0.
    zeb::util::ZPointer<SceneVCGModel> model = new SceneVCGModel(
        makeMesh({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 2}, {1, 0, 2}, {0, 1, 2}}, {{0, 1, 2}, {0, 1, 5}, {3, 4, 5}}),
        "model");
    // Refers into the model, so it has to be declared after it.
    CMeshO& mesh = model->getMeshModel()->m_Mesh;
    ChangeCounter counter;

    ModelTest()
    {
        // A deleted face keeps its slot, so the indices 0 to 2 stay valid; only the count of live
        // faces is lowered, by hand.
        mesh.face[1].setFlags(FaceFlag::Deleted);
        --mesh.fn;
        counter.model = model.get();
        model->attachObserver(&counter);
    }
    // The counter is declared after the model and therefore destroyed before it; attached, it
    // would leave the model with a dangling observer.
    ~ModelTest() override { model->detachObserver(&counter); }
};

TEST_F(ModelTest, KeepsFlagAndSetOfSelectedFacesTogether)
{
    const std::unique_ptr<MeshModel> stranger(makeTriangle());
    // True comes back only for a face that is newly selected. One already selected, a deleted one
    // and one of another mesh are refused.
    EXPECT_TRUE(model->addFaceSelection(&mesh.face[2]));
    EXPECT_FALSE(model->addFaceSelection(&mesh.face[2]));
    EXPECT_FALSE(model->addFaceSelection(&mesh.face[1]));
    EXPECT_FALSE(model->addFaceSelection(&stranger->m_Mesh.face[0]));
    // Adding single faces is silent, so whoever does it has to announce the change.
    EXPECT_EQ(counter.changes, 0);

    // Face 0 goes on and face 2, selected above, goes off. The deleted face 1 and the index 3
    // beyond the end are passed over, and the whole list makes one notification.
    model->toggleFaceSelection({0, 1, 2, 3});
    EXPECT_EQ(counter.changes, 1);
    EXPECT_THAT(model->getSelectedFaces(), ElementsAre(&mesh.face[0]));
    EXPECT_TRUE(mesh.face[0].flags() & FaceFlag::Selected);
    EXPECT_FALSE(mesh.face[2].flags() & FaceFlag::Selected);

    model->addFaceSelection(&mesh.face[2]);
    model->clearFaceSelection();
    EXPECT_FALSE(mesh.face[2].flags() & FaceFlag::Selected);
    // An empty list selects nothing but still notifies: one change from the toggle, one from the
    // clearing, one from here.
    model->addFaceSelection(std::vector<unsigned>());
    EXPECT_EQ(counter.changes, 3);
    EXPECT_FALSE(mesh.face[0].flags() & FaceFlag::Selected);
    EXPECT_FALSE(model->isFaceSelected());
}

TEST_F(ModelTest, AnswersWhereARayMeetsIt)
{
    const CFaceO* face = nullptr;
    Point3<double> hit;
    double t = 0;

    // t is the share of the way from the first point to the second: from z = 7 down to -3 are 10
    // units, and the upper face at z = 2 is met after 5, hence 0.5.
    ASSERT_TRUE(model->intersect({{0.2, 0.2, 7}, {0.2, 0.2, -3}}, &face, hit, t, false));
    EXPECT_EQ(face, &mesh.face[2]);
    EXPECT_NEAR(t, 0.5, 1e-12);
    // With true as the last argument the hit is moved to a corner of the face: (0.2, 0.2, 0)
    // becomes (0, 0, 0). Coming from below, the ray meets face 0 first.
    ASSERT_TRUE(model->intersect({{0.2, 0.2, -5}, {0.2, 0.2, 5}}, &face, hit, t, true));
    EXPECT_EQ(face, &mesh.face[0]);
    EXPECT_EQ(hit, Point3<double>(0, 0, 0));

    // This ray leads away from the whole model, and the face from the call before stays in the
    // variable. A caller must go by the returned value.
    EXPECT_FALSE(model->intersect({{0.2, 0.2, -5}, {0.2, 0.2, -9}}, &face, hit, t, false));
    EXPECT_EQ(face, &mesh.face[0]);
    // This one passes through the box but beside the triangles, as 0.9 + 0.9 is more than 1; here
    // the face is set to null.
    EXPECT_FALSE(model->intersect({{0.9, 0.9, -5}, {0.9, 0.9, 5}}, &face, hit, t, false));
    EXPECT_EQ(face, nullptr);

    model->setScalingFactor(10);
    model->translate(100, 0, 0);
    // Rays and hits are in coordinates of the scene: (102 - 100) / 10 = 0.2 leads to the same spot
    // as before, and the corner at the origin is reported at x = 100.
    ASSERT_TRUE(model->intersect({{102, 2, -5}, {102, 2, 5}}, &face, hit, t, true));
    EXPECT_EQ(hit, Point3<double>(100, 0, 0));
}

TEST(Model, IsMetAlsoWhenItsBoxIsFlat)
{
    SceneVCGModel model(makeTriangle(), "T");
    Point3<double> hit;
    double t = 0;
    // The triangle lies in z = 0, so its box has no depth; a test of the box that needs some would
    // miss it. The face may be null if it is not wanted.
    ASSERT_TRUE(model.intersect({{0.2, 0.2, 5}, {0.2, 0.2, -5}}, nullptr, hit, t, false));
    EXPECT_EQ(t, 0.5);
    EXPECT_EQ(hit, Point3<double>(0.2, 0.2, 0));
    ASSERT_TRUE(model.intersect({{0.2, 0.2, 5}, {0.2, 0.2, -5}}, nullptr, hit, t, true));
    EXPECT_EQ(hit, Point3<double>(0, 0, 0));
    EXPECT_FALSE(model.intersect({{2, 2, 5}, {2, 2, -5}}, nullptr, hit, t, false));
}

TEST(Model, ItsBoxIsMetByRaysThatLeaveItThroughAnySide)
{
    // The first two vertices span a box from -1 to 1 on each axis.
    SceneVCGModel model(makeMesh({{-1, -1, -1}, {1, 1, 1}, {1, 0, 0}}, {{0, 1, 2}}), "M");
    for (unsigned side = 0; side < 6; ++side)
        for (const auto& [u, v] : {std::pair(0.5, 0.0), {-0.5, 0.0}, {0.0, 0.5}, {0.0, -0.5}}) {
            zeb::math::Vector4 onSide(0, 0, 0, 1);
            // side % 3 picks the axis and side < 3 its sign, while u and v go to the other two
            // axes. Side 4 gives y = -1, z = u, x = v.
            onSide[side % 3] = side < 3 ? 1 : -1;
            onSide[(side + 1) % 3] = u;
            onSide[(side + 2) % 3] = v;
            double t = 0;
            EXPECT_TRUE(model.intersect({0, 0, 0, 1}, onSide, &t)) << side;
            // The ray starts in the middle and ends exactly on the side, so the end of a ray still
            // counts as met.
            EXPECT_EQ(t, 1) << side;
        }
}

TEST_F(ModelTest, MeasuresItsEdges)
{
    EXPECT_EQ(model->getAverageEdgeLength(0), 0);
    // The mean of the legs 1 and 1 and the hypotenuse of the first face, about 1.138. Without a
    // mesh the answer is not a number, which compares unequal even to itself.
    EXPECT_NEAR(model->getAverageEdgeLength(1), (2 + std::sqrt(2)) / 3, 1e-12);
    EXPECT_TRUE(std::isnan(SceneVCGModel(nullptr, "").getAverageEdgeLength(1)));
}

TEST_F(ModelTest, SettersTellOnlyOfWhatTheyAccept)
{
    // An invalid colour, a colour already set and a switch already off change nothing and must
    // stay silent.
    model->setModelColor(QColor());
    model->setClippingColor(model->getClippingColor());
    model->setRenderNormals(false);
    EXPECT_EQ(counter.changes, 0);
    model->setShininess(128);
    EXPECT_EQ(model->getShininess(), 128);
    // Above 128 the value is not cut to 128 but falls to 0, and that is announced like any other
    // change.
    model->setShininess(128.5);
    EXPECT_EQ(model->getShininess(), 0);
    EXPECT_EQ(counter.changes, 2);
}

TEST_F(ModelTest, BuildsDataForTheLoadedMeshWhicheverIsShown)
{
    MeshModel& holder = *model->getMeshModel();
    holder.replaceVariableMesh(new CMeshO, true);
    holder.toggleMesh(MeshModel::VARIABLE_MESH);
    // The empty variable mesh is the one shown now, yet the data must be built for m_Mesh.
    holder.updateDataMask(MeshModel::DATA_FACE_FACE | MeshModel::DATA_BORDER_FLAGS);
    EXPECT_TRUE(mesh.isEnabled(CMeshO::FaceFace));
    // The first edge of face 0 is shared only with the deleted face 1, so it counts as a border.
    EXPECT_TRUE(mesh.face[0].flags() & FaceFlag::BorderEdge0);

    // Without a variable mesh the holder falls back to the original. Choosing the variable one
    // again is allowed, but then there is nothing to draw and Render says so.
    holder.deleteVariableRenderedMesh();
    EXPECT_TRUE(holder.isOriginalMeshActive());
    holder.toggleMesh(MeshModel::VARIABLE_MESH);
    EXPECT_FALSE(holder.Render(vcg::GLW::DrawSmooth, vcg::GLW::ColorNone, vcg::GLW::TextureNone));
    auto* const late = new CMeshO;
    // The mesh arrives while its kind is already chosen, so the renderer has to pick it up without
    // another toggle.
    holder.replaceVariableMesh(late, true);
    EXPECT_EQ(holder.mp_Renderer->mesh(), late);
}

TEST(Model, BearsToHaveNoMesh)
{
    std::atomic<bool> abort{false};
    SceneVCGModel model(nullptr, "");
    QString text;
    QXmlStreamWriter writer(&text);
    writer.writeStartElement("element");
    // No archive is needed when there is no mesh to put into it, and the XML then names no file.
    model.saveTo(&writer, nullptr, abort);
    EXPECT_FALSE(text.contains("filename"));

    const CFaceO* face = nullptr;
    Point3<double> hit;
    double t = 0;
    EXPECT_FALSE(model.intersect({{0, 0, 1}, {0, 0, 0}}, &face, hit, t, false));
    // The face is still null here, and a null face is refused like a foreign one.
    EXPECT_FALSE(model.addFaceSelection(face));
    model.toggleFaceSelection({0});
    model.initializeGL();
    model.drawGL();
}

TEST(Model, MayDieOnAnyThread)
{
    // The only handle is created and dropped on the other thread, so the model loses its last
    // owner there.
    std::thread([] { const ElementHandle model = new SceneVCGModel(makeTriangle(), "model"); }).join();
    // Lets anything that the death of the model has queued for this thread run before the test
    // ends.
    QCoreApplication::processEvents();
}

TEST(Model, ChecksForMemory)
{
    EXPECT_TRUE(SceneVCGModel::checkForMemory(0, 0));
    EXPECT_FALSE(SceneVCGModel::checkForMemory(-1, -1));
}

/// A project archive in memory, and the settings of one model.
struct StorageTest : testing::Test
{
    // Belongs together with xml, which holds the name of the mesh's entry in this archive; save()
    // renews both.
    QByteArray archiveData;
    QString xml;

    void save(SceneVCGModel& model)
    {
        archiveData.clear();
        xml.clear();
        QBuffer buffer(&archiveData);
        zeb::io::ZTarFile archive(&buffer);
        ASSERT_TRUE(archive.open(QIODevice::WriteOnly));
        QXmlStreamWriter writer(&xml);
        // The settings need an element around them, which load() steps into before it reads them
        // one by one.
        writer.writeStartElement("element");
        model.saveTo(&writer, &archive, false);
        writer.writeEndElement();
        // The archive has to be closed before its bytes are used by the other methods.
        ASSERT_TRUE(archive.close());
    }

    void load(SceneVCGModel& model)
    {
        QBuffer buffer(&archiveData);
        zeb::io::ZTarFile archive(&buffer);
        ASSERT_TRUE(archive.open(QIODevice::ReadOnly));
        std::atomic<bool> abort{false};
        QXmlStreamReader reader(xml);
        reader.readNextStartElement();
        while (reader.readNextStartElement()) {
            model.loadFrom(&reader, &archive, nullptr, abort);
            // A setting that was read to its end leaves the reader on the end tag. One that was
            // not is skipped, or the loop would go on inside of it.
            if (!reader.isEndElement())
                reader.skipCurrentElement();
        }
        EXPECT_FALSE(abort);
    }

    // Takes the text between the first opening tag and the closing tag after it.
    QString entryName() const { return xml.section("<filename>", 1).section("</filename>", 0, 0); }

    QByteArray entry()
    {
        QBuffer buffer(&archiveData);
        zeb::io::ZTarFile archive(&buffer);
        archive.open(QIODevice::ReadOnly);
        const std::unique_ptr<QIODevice> device(archive.getFile(entryName()));
        // A missing entry reads as empty.
        return device ? device->readAll() : QByteArray();
    }

    /// An archive that holds only this mesh.
    void replaceEntry(QByteArray content)
    {
        // The name comes from the unchanged XML, so load() finds the new content where it expects
        // the saved mesh.
        const QString name = entryName();
        archiveData.clear();
        QBuffer buffer(&archiveData);
        zeb::io::ZTarFile archive(&buffer);
        QBuffer device(&content);
        device.open(QIODevice::ReadOnly);
        ASSERT_TRUE(archive.open(QIODevice::WriteOnly) && archive.addFile(&device, name) && archive.close());
    }
};

TEST_F(StorageTest, AMeshHasPackedRecords)
{
    SceneVCGModel model(makeTriangle(60, 80), "T");
    save(model);
    // No padding between the fields: 8 bytes of counts, three vertices of 52 bytes up to place
    // 164, then 40 bytes for the face.
    EXPECT_EQ(entry().size(), 204);
    // The counts of vertices and faces, 3 and 1, as 32 bit numbers with the low byte first.
    EXPECT_TRUE(entry().startsWith(QByteArray::fromHex("0300000001000000")));
    // The face begins with the indices of its corners, 0, 1 and 2.
    EXPECT_EQ(entry().mid(164, 12), QByteArray::fromHex("000000000100000002000000"));

    CMeshO& mesh = model.getMeshModel()->m_Mesh;
    mesh.enable(CMeshO::FaceColor);
    mesh.faceColor(0) = {1, 2, 3, 4};
    save(model);
    // Colours add four bytes for the one face, behind everything else, and only once they are
    // enabled.
    EXPECT_EQ(entry().size(), 208);
    EXPECT_TRUE(entry().endsWith(QByteArray::fromHex("01020304")));
}

TEST_F(StorageTest, AModelComesBackWithoutWhatWasDeleted)
{
    // Face 0 stands on vertex 0, which is deleted below, and face 2 is deleted itself, so only
    // face 1 can come back.
    SceneVCGModel model(makeMesh({{9, 9, 9}, {0, 0, 0}, {1.0 / 3, 0, 0}, {0, 1, 0}}, {{0, 1, 2}, {1, 2, 3}, {3, 2, 1}}),
                        "T");
    MeshModel& holder = *model.getMeshModel();
    holder.m_Mesh.vert[0].setFlags(VertexFlag::Deleted);
    holder.m_Mesh.face[2].setFlags(FaceFlag::Deleted);
    holder.m_Mesh.face[1].N() = {0, 0, 1};
    holder.m_DrawMode = vcg::GLW::DrawFlat;
    model.setModelColor(QColor(1, 2, 3));
    model.setShininess(12.5);
    model.setWireframeEnabled(true);
    // So many digits that the six which Qt writes by default would lose the fraction.
    model.setPreSetCenter({100019.3351234567, -2, 0.5});
    save(model);

    SceneVCGModel loaded(nullptr, "");
    load(loaded);
    const CMeshO& mesh = loaded.getMeshModel()->m_Mesh;
    EXPECT_EQ(mesh.vn, 3);
    EXPECT_EQ(mesh.fn, 1);
    ASSERT_EQ(mesh.face.size(), 2u);
    // The vertices close ranks: 1, 2 and 3 became 0, 1 and 2, so the last corner of the remaining
    // face is now vertex 2.
    EXPECT_EQ(mesh.vert.indexOf(mesh.face[0].V(2)), 2);
    // Compared exactly, because coordinates are stored in binary and 1/3 must not be rounded on
    // the way.
    EXPECT_EQ(mesh.vert[1].P()[0], 1.0 / 3);
    EXPECT_EQ(mesh.face[0].N(), Point3<double>(0, 0, 1));
    EXPECT_EQ(mesh.vert[0].owner, &loaded);
    // A face without a neighbour at an edge points to itself there, so the links were built while
    // loading.
    EXPECT_EQ(mesh.face[0].neighbour(0).face, &mesh.face[0]);
    EXPECT_FALSE(mesh.isEnabled(CMeshO::FaceColor));
    EXPECT_EQ(loaded.getMeshModel()->m_DrawMode, vcg::GLW::DrawFlat);
    EXPECT_FALSE(loaded.getMeshModel()->m_Loading);
    EXPECT_EQ(loaded.getModelColor(), QColor(1, 2, 3));
    EXPECT_EQ(loaded.getShininess(), 12.5);
    EXPECT_TRUE(loaded.isWireframeEnabled());
    EXPECT_EQ(loaded.getPreSetCenter(), zeb::math::Vector3(100019.3351234567, -2, 0.5));
    // The diagonal of the box around the three live vertices, about 1.054; the deleted one at (9,
    // 9, 9) would have made it far longer.
    EXPECT_NEAR(loaded.getBoundingSphereDiameter(), std::hypot(1.0 / 3, 1), 1e-12);
}

TEST_F(StorageTest, SelectedFacesAreWrittenAsSuchAndComeBackUnselected)
{
    SceneVCGModel model(makeTriangle(), "T");
    save(model);
    const QByteArray unselected = entry();
    model.addFaceSelection(std::vector<unsigned>{0});
    save(model);
    // The mark of a selected face goes into the stored bytes, but the loader must drop it: the set
    // of selected faces starts empty, and mark and set have to agree.
    EXPECT_NE(entry(), unselected);

    SceneVCGModel loaded(nullptr, "");
    load(loaded);
    EXPECT_FALSE(loaded.isFaceSelected());
    EXPECT_FALSE(loaded.getMeshModel()->m_Mesh.face[0].flags() & FaceFlag::Selected);
}

TEST_F(StorageTest, RefusesMeshesThatAreNotWhatTheySay)
{
    SceneVCGModel model(makeTriangle(), "T");
    save(model);
    const QByteArray good = entry();
    // Overwrites four bytes of a copy, low byte first, and leaves the good mesh as it is.
    const auto withNumber = [&good](int place, quint32 number) {
        QByteArray bad = good;
        qToLittleEndian(number, bad.data() + place);
        return bad;
    };
    // Nothing at all, half a head, one byte too few, three too many; then counts far beyond the
    // data, a corner with index 3 where only 0 to 2 exist, and a first coordinate that is not a
    // number (its upper half starts at 12).
    const QByteArray cases[] = {
        QByteArray(),      good.left(7),      good.left(203),     good + "abc",
        withNumber(0, -1), withNumber(4, -1), withNumber(168, 3), withNumber(12, 0x7ff80000),
    };
    for (const QByteArray& bad : cases) {
        replaceEntry(bad);
        SceneVCGModel loaded(nullptr, "");
        EXPECT_THROW(load(loaded), zeb::Exception) << bad.size();
        // A failed load leaves the model without a mesh rather than with half of one.
        EXPECT_EQ(loaded.getMeshModel(), nullptr);
    }
    // Only the XML changes, so it now names an entry that the archive does not hold.
    xml.replace("models/", "missing/");
    EXPECT_THROW(load(model), zeb::Exception);
}

TEST_F(StorageTest, TellsWhenAMeshCouldNotBeSaved)
{
    SceneVCGModel model(makeTriangle(), "T");
    // This archive has no device and was never opened, so writing the mesh must fail aloud;
    // otherwise the XML would name a mesh that is nowhere.
    zeb::io::ZTarFile closed(nullptr);
    QXmlStreamWriter writer(&xml);
    writer.writeStartElement("element");
    EXPECT_THROW(model.saveTo(&writer, &closed, false), zeb::Exception);
}

} // namespace
} // namespace zeb::scene
