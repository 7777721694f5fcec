#pragma once

#include "kernel/math/matrix.h"

namespace zeb::scene {

// The model-view matrix of this thread's picture: where the next thing that is drawn stands before the eye.
//
// OpenGL multiplies matrices in single precision. Far from the origin of the scene, as in survey coordinates, that
// would draw models metres beside their places. So they are multiplied here, and OpenGL gets the product alone.
// For the same reason, vertices are given from a point near them (see moveTo()), never from a distant origin.

using ModelView = zeb::math::Matrix4;

/// Puts the matrix back at its end. All changes are made within one.
class MatrixScope
{
public:
    MatrixScope();
    ~MatrixScope();
    MatrixScope(const MatrixScope&) = delete;
    MatrixScope& operator=(const MatrixScope&) = delete;

private:
    const ModelView m_Before;
};

/// The identity outside of every scope.
const ModelView& getModelView();
void setModelView(const ModelView& matrix);

// As their namesakes in OpenGL, from the left to the right.

void multiplyModelView(const ModelView& matrix);
/// The next coordinates count from this point.
void moveTo(const zeb::math::Vector4& point);
void scaleBy(double factor);
/// By the right-hand rule. An axis of length 0 turns nothing.
void turnAbout(const zeb::math::Vector4& axis, double degree);

} // namespace zeb::scene
