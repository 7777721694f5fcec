#include "module_scene/io/importer.h"
#include "module_scene/io/loader.h"
#include "module_scene/modelplacement.h"
#include "module_scene/scenevcgmodel.h"
#include "module_scene/tests/program.h"

#include <QDir>
#include <QTemporaryDir>

#include <cmath>
#include <limits>

namespace zeb::scene {
namespace {

using namespace fixtures;
using testing::ElementsAre;
using testing::IsEmpty;
using zeb::io::scene::Importer;
using zeb::io::scene::Loader;
using zeb::math::Box4;
using zeb::math::Matrix4;

constexpr double LowerCorner[3] = {10, -4, 0};
constexpr double UpperCorner[3] = {20, 4, 2};

struct LoadingTest : ProgramTest
{
    QString write(const QString& name, const QString& content) const
    {
        QFile file(m_Directory.filePath(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content.toUtf8());
        return file.fileName();
    }

    /// A box as 12 triangles that share no vertices.
    QString writeBox(const QString& name) const
    {
        const int sides[6][4] = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}};
        QString text = "ply\nformat ascii 1.0\nelement vertex 36\nproperty double x\nproperty double y\n"
                       "property double z\nelement face 12\nproperty list uchar int vertex_indices\nend_header\n";
        for (const auto& side : sides)
            for (const int corner : {side[0], side[1], side[2], side[0], side[2], side[3]})
                text += QString("%1 %2 %3\n")
                            .arg((corner & 1 ? UpperCorner : LowerCorner)[0])
                            .arg((corner & 2 ? UpperCorner : LowerCorner)[1])
                            .arg((corner & 4 ? UpperCorner : LowerCorner)[2]);
        for (int i = 0; i < 36; i += 3)
            text += QString("3 %1 %2 %3\n").arg(i).arg(i + 1).arg(i + 2);
        return write(name, text);
    }

    QTemporaryDir m_Directory;
};

TEST_F(LoadingTest, AModelIsPreparedAndStandsWhereItWas)
{
    run(QString("loadmodel(%1,1,inplace)").arg(writeBox("box.ply")));
    EXPECT_THAT(takeWarnings(), IsEmpty());
    auto* const model = dynamic_cast<SceneVCGModel*>(find("box").get());
    ASSERT_TRUE(model);
    const CMeshO& mesh = model->getMeshModel()->m_Mesh;
    EXPECT_EQ(mesh.vn, 8);
    EXPECT_EQ(mesh.fn, 12);
    EXPECT_TRUE(mesh.isEnabled(CMeshO::FaceFace | CMeshO::VertexFace));
    EXPECT_EQ(mesh.bbox.min, vcg::Point3<double>(-5, -4, -1));
    EXPECT_EQ(mesh.bbox.max, vcg::Point3<double>(5, 4, 1));
    EXPECT_EQ(model->getPreSetCenter(), zeb::math::Vector3(15, 0, 1));
    const Matrix4& transform = model->getTransformMatrix();
    EXPECT_DOUBLE_EQ(transform(0, 3), 115.7275124715689);
    EXPECT_EQ(transform(1, 3), 0);
    EXPECT_DOUBLE_EQ(transform(2, 3), 7.715167498104595);
}

TEST_F(LoadingTest, ModelsStandBehindEachOther)
{
    const QString file = writeBox("box.ply");
    for (int i = 0; i < 3; ++i)
        run(QString("loadmodel(%1,0,inplace)").arg(file));
    const double step = 2 * scene->getGlobalScalingFactor() + 5;
    std::vector<double> positions;
    for (const auto& model : scene->getSceneElementsOfType(SceneVCGModel::TypeName))
        positions.push_back(model->getCenter()[2]);
    ASSERT_EQ(positions.size(), 3u);
    EXPECT_EQ(positions[0], 0);
    EXPECT_DOUBLE_EQ(positions[1], step);
    EXPECT_DOUBLE_EQ(positions[2], 2 * step);
}

TEST_F(LoadingTest, AnyFileNameIsFine)
{
    for (const QString name : {"a,b (2)", "50%1", "Zähne", "[x]"}) {
        run(QString("loadmodel(\"%1\",1,inplace)").arg(writeBox(name + ".ply")));
        ASSERT_TRUE(find(name)) << name.toStdString();
        run(QString("removesceneelement(%1)").arg(name));
        EXPECT_FALSE(find(name)) << name.toStdString();
    }
    run(QString("loadmodel(%1,1,inplace)").arg(writeBox("scan.final.ply")));
    EXPECT_TRUE(scene->isClean()) << "has no known suffix";
    EXPECT_THAT(takeWarnings(), IsEmpty());
}

TEST_F(LoadingTest, ABrokenFileLeavesTheSceneAsItWas)
{
    const QString header = "ply\nformat ascii 1.0\nelement vertex %1\nproperty float x\nproperty float y\n"
                           "property float z\nelement face 1\nproperty list uchar int vertex_indices\nend_header\n";
    const QString files[] = {
        write("nan.ply", header.arg(3) + "nan 0 0\n1 0 0\n0 1 0\n3 0 1 2\n"), write("huge.ply", header.arg(4000000000)),
        write("index.ply", header.arg(3) + "0 0 0\n1 0 0\n0 1 0\n3 0 1 99\n"), m_Directory.filePath("missing.ply")};
    for (const QString& file : files) {
        run(QString("loadmodel(%1,0,inplace)").arg(file));
        EXPECT_THAT(takeWarnings(), testing::Contains(QString("Could not load mesh from file '%1'").arg(file)));
        EXPECT_TRUE(scene->isClean());
    }
}

TEST_F(LoadingTest, FormatsAreFoundBySuffixAfterEveryRefresh)
{
    Importer* const importer = Importer::getInstance();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(importer->getLoadableFiles(), (std::map<QString, QString>{{"PLY", "Stanford Triangle Format"}}));
        EXPECT_TRUE(std::unique_ptr<Loader>(importer->getLoader("x.PlY")));
        EXPECT_FALSE(importer->getLoader("scan.final.ply"));
        importer->refreshPlugins();
    }
    const auto informations =
        zeb::main::ModuleManager::getModule("Scene")->getInformationObject()->getAdditionalInformations();
    ASSERT_EQ(informations.size(), 1u);
    EXPECT_EQ(informations.front()->identifier, "loader_ply");
    EXPECT_FALSE(importer->registerLoader(nullptr, "ply", "Another"));
}

TEST(ModelPlacement, BoxesMeetWhenTheyTouchAndHoweverTheyAreTurned)
{
    const Box4 cube({0, 0, 0, 1}, {2, 2, 2, 0});
    const auto moved = [&](double x, double y, double z, double angle = 0) {
        return cube.transformed(Matrix4::createTranslation(x, y, z) *
                                Matrix4::createRotation({0, 0, 1, 0}, angle * M_PI / 180));
    };
    const double diagonal = std::sqrt(2.0);
    const std::pair<Box4, bool> cases[] = {{moved(0, 0, 0), true},
                                           {moved(2, 0, 0), true},
                                           {moved(2.001, 0, 0), false},
                                           {moved(1 + diagonal - 0.001, 0, 0, 45), true},
                                           {moved(1 + diagonal + 0.001, 0, 0, 45), false},
                                           {moved(2.3, 2.3, 0, 45), false},
                                           {moved(std::nan(""), 0, 0), false},
                                           {moved(std::numeric_limits<double>::infinity(), 0, 0), false}};
    for (const auto& [box, meets] : cases) {
        EXPECT_EQ(boundingBoxesIntersect(cube, box), meets) << &box - &cases[0].first;
        EXPECT_EQ(boundingBoxesIntersect(box, cube), meets);
    }
}

} // namespace
} // namespace zeb::scene
