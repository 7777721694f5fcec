/*
 * Builds a box's eight corners from centre and size, and maps them by a matrix. Corners are mapped
 * one by one and not rebuilt from the size, so a rotated box keeps its turned corners.
 */
#include "kernel/math/box4.h"

#include "kernel/log/logger.h"

namespace zeb::math {

namespace {

constexpr int CornerSigns[8][3] = {{1, 1, 1},    {1, -1, 1},  {-1, -1, 1}, {-1, 1, 1},
                                   {-1, -1, -1}, {-1, 1, -1}, {1, 1, -1},  {1, -1, -1}};

void logLine(const QString& line)
{
    // The text goes in as an argument, so a percent sign in it is not read as a format.
    zeb::log::Logger::log(4000, "%s", qPrintable(line));
}

QString toText(const Vector4& vector)
{
    return QString("(%1, %2, %3, %4)").arg(vector[0]).arg(vector[1]).arg(vector[2]).arg(vector[3]);
}

} // namespace

Box4::Box4(const Vector4& center, const Vector4& size)
    : m_Center(center)
    , m_Size(size)
{
    for (unsigned i = 0; i < 8; ++i) {
        // With centre 10 and size 4 on an axis, the corners lie at 12 and 8.
        for (unsigned axis = 0; axis < 3; ++axis)
            m_Vertices[i][axis] = center[axis] + CornerSigns[i][axis] * size[axis] / 2;
        // Makes the corner a point, so that translations move it.
        m_Vertices[i][3] = 1;
    }
}

Box4 Box4::transformed(const Matrix4& matrix) const
{
    Box4 result;
    result.m_Center = matrix * m_Center;
    result.m_Size = m_Size;
    for (unsigned i = 0; i < 8; ++i)
        result.m_Vertices[i] = matrix * m_Vertices[i];
    return result;
}

Box4 Box4::scaled(double factor) const
{
    Box4 result = transformed(Matrix4::createScaling(factor));
    // transformed() copies the size unchanged, so it is scaled here.
    result.m_Size = m_Size * factor;
    return result;
}

void Box4::dump() const
{
    logLine("Center: " + toText(m_Center));
    logLine("Size: " + toText(m_Size));
    for (unsigned i = 0; i < 8; ++i)
        logLine(QString("Vertex #%1: ").arg(i) + toText(m_Vertices[i]));
}

} // namespace zeb::math
