#pragma once

#include "module_scene/tree/scene.h"

#include <QIcon>

/// What the panels have in common that show elements and let the user change them.
namespace zeb::gui {

/// Runs it as an action of the user.
void runCommand(const QString& text);
/// Whether the element can take the name that the user has typed; tells the user when another one has
/// it. An empty name counts as no change.
bool isNewName(QWidget* parent, const zeb::scene::Scene& scene, const zeb::scene::SceneElement& element,
               const QString& name);
/// Opens the panel of the element, if it has one.
void showProperties(zeb::scene::SceneElement& element);

const QIcon& getVisibilityIcon(bool isVisible);
/// "(x, y, z)" with six digits each, and more where three decimals take more.
QString formatVector(double x, double y, double z);
/// "Name: (x, y, z) mm", in the user's unit.
QString describePoint(const zeb::scene::SelectedPoint& point);
/// In the units of the model; what is next to nothing is written as 0.
QString formatVector(const zeb::math::Vector4& scaled, double scalingFactor);
/// A length in scene units as the user measures it, with its unit.
QString formatLength(double length);
/// The first three components, lengths in the units of the elements' matrices, as the user measures them, with their
/// unit. Commands take the same numbers.
QString formatLengths(const zeb::math::Vector4& lengths);
/// Four lines, one for each row.
QString formatMatrix(const zeb::math::Matrix4& matrix);
/// What a length of the user is in such a matrix: "1 mm = 2.5".
QString describeMatrixUnit();

} // namespace zeb::gui
