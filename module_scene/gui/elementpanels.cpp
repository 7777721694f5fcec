/*
 * Turns points, lengths and matrices into text in the user's unit, and holds small helpers for
 * commands, names, panels and icons. The conversions share the measure system and the measuring of
 * the global scene. describePoint() and formatLength() multiply by the measuring and let measure()
 * convert. formatLengths() and describeMatrixUnit() start at the other end: they ask how long one
 * unit of the user is in the scene, and divide by that or print it.
 */
#include "module_scene/gui/elementpanels.h"

#include "kernel/main/command/command.h"
#include "kernel/main/overseer.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/userlengths.h"

#include <QMessageBox>

#include <algorithm>
#include <cmath>

using zeb::scene::Scene;
using zeb::scene::SceneElement;

namespace zeb::gui {

void runCommand(const QString& text)
{
    zeb::main::Overseer::executeCommand(text, zeb::main::Command::Application, true);
}

bool isNewName(QWidget* parent, const Scene& scene, const SceneElement& element, const QString& name)
{
    // Comes before the question of availability, so that confirming the old name or a blank one
    // ends without a warning.
    if (name == element.getName() || name.trimmed().isEmpty())
        return false;
    if (scene.isNameAvailable(name))
        return true;
    QMessageBox::warning(parent, QObject::tr("Warning"),
                         QObject::tr("A element with the given name does already exists."));
    return false;
}

void showProperties(SceneElement& element)
{
    if (QWidget* const properties = element.getCustomGUI()) {
        properties->show();
        properties->raise();
    }
}

// Each icon is loaded at the first call, and later calls return references to the same two
// objects.
const QIcon& getVisibilityIcon(bool isVisible)
{
    // Never destroyed: pictures must not outlast the application.
    static const auto& shown = *new QIcon(":/module_scene/image/sphere.png");
    static const auto& hidden = *new QIcon(":/module_scene/image/hide.png");
    return isVisible ? shown : hidden;
}

QString formatVector(double x, double y, double z)
{
    // Six digits would hide metres in survey coordinates.
    const auto format = [](double number) {
        // The maximum with 1 keeps the logarithm away from zero and gives numbers below 1 one
        // digit before the point. For 1234567.891 this yields 7, so 10 digits are written and
        // three decimals remain; 12.5 yields 2, and the sum of 5 is raised to 6. Beyond 15 digits
        // a double is not exact in decimal.
        const double digitsBefore = std::floor(std::log10(std::max(1.0, std::abs(number)))) + 1;
        return QString::number(number, 'g', int(std::clamp(digitsBefore + 3, 6.0, 15.0)));
    };
    return QString("(%1, %2, %3)").arg(format(x), format(y), format(z));
}

QString formatVector(const zeb::math::Vector4& scaled, double scalingFactor)
{
    const auto unscale = [&](unsigned i) {
        const double value = scaled[i] / scalingFactor;
        // Rounding leaves tiny remainders, which the 'g' format would write with an exponent.
        return std::abs(value) < zeb::math::NumericTraits<double>::Epsilon ? 0 : value;
    };
    return formatVector(unscale(0), unscale(1), unscale(2));
}

QString describePoint(const zeb::scene::SelectedPoint& point)
{
    const auto* const system = zeb::util::MeasureSystem::getInstance();
    // The measure serves as a factor for the whole vector, of which the first three components are
    // printed.
    const zeb::math::Vector4 place =
        point.getTransformedPoint() * system->measure(zeb::scene::_GlobalScene()->getMeasuring());
    return point.getElementName() + ": " + formatVector(place[0], place[1], place[2]) + " " +
           system->getMeasureExtension();
}

QString formatLength(double length)
{
    const auto* const system = zeb::util::MeasureSystem::getInstance();
    const double measured = system->measure(zeb::scene::_GlobalScene()->getMeasuring() * length);
    return QString::number(measured) + " " + system->getMeasureExtension();
}

QString formatLengths(const zeb::math::Vector4& lengths)
{
    const auto* const system = zeb::util::MeasureSystem::getInstance();
    // If one unit of the user is 2.5 in the scene, a component of 5 is shown as 2.
    const double unit = toSceneLength(*zeb::scene::_GlobalScene(), system->unmeasure(1));
    return formatVector(lengths, unit) + " " + system->getMeasureExtension();
}

QString formatMatrix(const zeb::math::Matrix4& matrix)
{
    QString text;
    for (unsigned row = 0; row < 4; ++row) {
        QStringList entries;
        // Seven places with three decimals keep the columns even from -99.999 to 999.999 in a font
        // of fixed width; 1 gets two leading spaces.
        for (unsigned column = 0; column < 4; ++column)
            entries << QString("%1").arg(matrix(row, column), 7, 'f', 3);
        text += "[ " + entries.join(", ") + "]\n";
    }
    return text;
}

QString describeMatrixUnit()
{
    const auto* const system = zeb::util::MeasureSystem::getInstance();
    return QString("1 %1 = %2")
        .arg(system->getMeasureExtension(),
             QString::number(toSceneLength(*zeb::scene::_GlobalScene(), system->unmeasure(1))));
}

} // namespace zeb::gui
