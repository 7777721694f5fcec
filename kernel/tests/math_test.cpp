/*
 * Checks vectors, matrices, quaternions, boxes and colour gradients against values that can be
 * worked out by hand. The cases fix conventions that callers depend on, such as the storage order,
 * the sign of a rotation and the numbering of corners, and the treatment of tiny, singular or
 * truncated input. They share no state, just two helpers for comparing matrices and reading error
 * messages.
 */
#include "kernel/exception.h"
#include "kernel/math/box4.h"
#include "kernel/math/matrix.h"
#include "kernel/math/quaternion.h"
#include "kernel/util/colorgradient.h"

#include <gmock/gmock.h>

#include <limits>

using namespace zeb::math;

namespace {

constexpr double kPi = 3.14159265358979323846;

// Compares the 16 elements with an absolute tolerance and names the index of a mismatch.
void expectNear(const Matrix4& a, const Matrix4& b, double tolerance = 1e-12)
{
    for (unsigned i = 0; i < 16; ++i)
        EXPECT_NEAR(a[i], b[i], tolerance) << "element " << i;
}

// Turns an exception into its text so that it can be compared directly. Other exception types pass
// through and fail the test.
std::string messageOf(const std::function<void()>& function)
{
    try {
        function();
    } catch (const zeb::Exception& exception) {
        return exception.what();
    }
    return "nothing thrown";
}

} // namespace

TEST(Vector, DropsWhatIsBelowEpsilon)
{
    const Vector4 x(1, 0, 0, 0);
    EXPECT_EQ(Vector4(1, 1e-20, 0, 0) - x, Vector4());
    // A component of exactly Epsilon is kept; smaller ones become zero. The same goes for the dot
    // product below, where 1e-7 * 1e-7 = 1e-14 counts as 0.
    EXPECT_EQ(x + Vector4(0, NumericTraits<double>::Epsilon, 0, 0), Vector4(1, NumericTraits<double>::Epsilon, 0, 0));
    EXPECT_EQ(Vector4(1e-7, 0, 0, 0).dot(Vector4(1e-7, 0, 0, 0)), 0);
    EXPECT_EQ(Vector4(1, 2, 3, 4).dot(Vector4(1, 1, 1, 1)), 10) << "the last component counts";
    EXPECT_EQ(Vector4(Vector3(1, 2, 3)), Vector4(1, 2, 3, 1));
}

TEST(Vector, Homogenizes)
{
    Vector4 vector(2, 4, 6, 2);
    vector.homogenize();
    EXPECT_EQ(vector, Vector4(1, 2, 3, 1));

    // The last component is already 1, so nothing is divided and even a tiny component remains.
    Vector4 tiny(1e-20, 0, 0, 1);
    tiny.homogenize();
    EXPECT_EQ(tiny[0], 1e-20) << "left as it is";

    EXPECT_EQ(messageOf([] { Vector4(1, 2, 3, 0).homogenize(); }),
              "Vector cannot homogenized, because last element is zero.");
}

TEST(Vector, MeasuresAngles)
{
    EXPECT_DOUBLE_EQ(getAngle(Vector3(1, 0, 0), Vector3(0, 1, 0)), kPi / 2);
    // A zero vector has no direction. The result -1 lies outside the range of real angles, 0 to
    // pi, and so can mark this case.
    EXPECT_EQ(getAngle(Vector3(1, 0, 0), Vector3()), -1.0);
    // The product of these short vectors is about 1e-14, which dot() treats as 0. The angle must
    // still be 45 degrees and not 90.
    EXPECT_DOUBLE_EQ(getAngle(Vector3(1e-7, 0, 0), Vector3(1e-7, 1e-7, 0)), kPi / 4);
    // Rounding carries some of the quotients beyond 1, where the arc cosine is not a number.
    for (double length = 0.1; length < 10; length += 0.1)
        EXPECT_LT(getAngle(Vector3(length, length, length), Vector3(length, length, length)), 1e-7);
}

TEST(Matrix, InvertsWhatIsNotSingular)
{
    EXPECT_EQ(Matrix4::createIdentity().getInverse(), Matrix4::createIdentity());

    const Matrix4 shift = Matrix4::createTranslation(1, 2, 3);
    EXPECT_EQ(shift.getInverse(), Matrix4::createTranslation(-1, -2, -3));
    // The translation sits in elements 12 to 14 of the flat storage.
    EXPECT_EQ(shift[12], 1);
    EXPECT_EQ(shift[14], 3);
    EXPECT_EQ(shift * Vector4(0, 0, 0, 1), Vector4(1, 2, 3, 1));

    // Columns out of order, so that the interchanges must be undone.
    Matrix4 mixed;
    // The diagonal elements 0 and 5 are zero although the determinant is -105, so elimination
    // cannot do without interchanges.
    const double values[16] = {0, 0, 7, 1, 3, 0, 0, 2, 0, -5, 1, 0, 0, 0, 0, 1};
    std::copy(values, values + 16, mixed.data());
    expectNear(mixed * mixed.getInverse(), Matrix4::createIdentity());
    expectNear(mixed.getInverse() * mixed, Matrix4::createIdentity());

    Matrix4 singular = Matrix4::createIdentity();
    singular(2, 2) = 0;
    EXPECT_EQ(messageOf([&] { singular.getInverse(); }), "Can't build inverse, because it's a singular matrix!");
}

TEST(Quaternion, IsTheCounterpartOfTheRotation)
{
    const Matrix4 quarter = Matrix4::createRotation(Vector4(0, 0, 1, 0), kPi / 2);
    // These two signs fix the direction of the rotation together with the index order; swapping
    // the indices would give the opposite turn.
    EXPECT_NEAR(quarter(0, 1), 1, 1e-15);
    EXPECT_NEAR(quarter(1, 0), -1, 1e-15);

    // Each axis by nearly half a turn takes another branch.
    const Vector4 axes[] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0.6, 0, 0.8, 0}};
    // A quaternion and its negative describe the same rotation. With angles below pi the expected
    // w is positive, which settles the sign. At 3.1 it is just cos(1.55), about 0.02, too small to
    // divide by with good accuracy.
    for (const Vector4& axis : axes)
        for (const double angle : {0.1, kPi / 2, 3.1}) {
            const Matrix4 rotation = Matrix4::createRotation(axis, angle);
            const Quaternion<double> quaternion(rotation);
            for (unsigned i = 0; i < 3; ++i)
                EXPECT_NEAR(quaternion[i], axis[i] * std::sin(angle / 2), 1e-12);
            EXPECT_NEAR(quaternion.w(), std::cos(angle / 2), 1e-12);
            expectNear(quaternion.getMatrix(), rotation);
        }
}

TEST(Box4, KeepsTheOrderOfItsCornersWhenMapped)
{
    // The arguments are centre and size. Corner 0 is the centre plus half the size, (1+1, 2+2,
    // 3+3), and corner 4 is the centre minus it.
    const Box4 box(Vector4(1, 2, 3, 1), Vector4(2, 4, 6, 0));
    EXPECT_EQ(box.getVertex(0), Vector4(2, 4, 6, 1));
    EXPECT_EQ(box.getVertex(4), Vector4(0, 0, 0, 1));
    EXPECT_TRUE(Box4().isEmpty());

    const Box4 moved = box.transformed(Matrix4::createTranslation(1, 0, 0));
    EXPECT_EQ(moved.getVertex(0), Vector4(3, 4, 6, 1));
    EXPECT_EQ(moved.getSize(), box.getSize());
    // Scaling is done about the origin, so the centre moves too: 2 + 2 = 4 in x. About the centre
    // it would be 1 + 2 = 3.
    EXPECT_EQ(box.scaled(2).getVertex(0), Vector4(4, 8, 12, 1));
    EXPECT_EQ(box.scaled(2).getSize(), Vector4(4, 8, 12, 0));
}

TEST(ColorGradient, MixesBetweenStopsAndSurvivesAStream)
{
    zeb::util::ColorGradient gradient;
    EXPECT_FALSE(gradient.interpolate(0).isValid());
    gradient.addStop(0, Qt::red);
    // A second stop at the same position replaces the first, so black is expected at 0.
    gradient.addStop(0, Qt::black);
    gradient.addStop(1, QColor(200, 100, 0, 55));
    gradient.setInterpolateRange(10, 20);

    QByteArray bytes;
    QDataStream writer(&bytes, QIODevice::WriteOnly);
    // The number behind the gradient shows that reading consumes exactly the bytes that were
    // written.
    writer << gradient << qint32(7);
    zeb::util::ColorGradient read;
    qint32 next = 0;
    QDataStream reader(bytes);
    reader >> read >> next;
    EXPECT_EQ(next, 7);
    EXPECT_EQ(read.getStopColor(0), QColor(Qt::black));
    // 15 is halfway between 10 and 20, so red is (0 + 200) / 2 = 100 and alpha (255 + 55) / 2 =
    // 155. Values outside the range take the colour of the nearer end.
    EXPECT_EQ(read.interpolate(15).rgba(), qRgba(100, 50, 0, 155));
    EXPECT_EQ(read.interpolate(99).rgba(), qRgba(200, 100, 0, 55));
    EXPECT_EQ(read.interpolate(-99).rgba(), qRgba(0, 0, 0, 255));

    // The stream now ends within the gradient. The failed read must leave the target unchanged.
    bytes.truncate(40);
    QDataStream damaged(bytes);
    damaged >> read;
    EXPECT_NE(damaged.status(), QDataStream::Ok);
    EXPECT_EQ(read.interpolate(99).rgba(), qRgba(200, 100, 0, 55)) << "keeps what it had";
}
