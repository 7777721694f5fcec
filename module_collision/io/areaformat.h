#pragma once

#include "kernel/main/usersettings.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/scene.h"

namespace zeb::collision {

/// The area of a group as tables have it: in the user's unit, with six digits and the user's decimal delimiter.
class AreaFormat
{
public:
    QString toText(double area) const
    {
        const float factor = m_Measuring * m_Measuring;
        return withDelimiter(
            QString::number(zeb::util::MeasureSystem::getInstance()->measureArea(area * factor), 'g', 6));
    }

    /// For the other cells of such a table: a spreadsheet that expects commas reads 12.5 as a date. A text that is no
    /// number stays as it is.
    QString withDelimiter(QString cell) const
    {
        if (m_UsesPoint)
            return cell;
        bool isNumber = false;
        cell.toDouble(&isNumber);
        return isNumber ? cell.replace('.', ',') : cell;
    }

private:
    const float m_Measuring = float(zeb::scene::_GlobalScene()->getMeasuring());
    const bool m_UsesPoint = zeb::main::DecimalDelimiter.read() == ".";
};

} // namespace zeb::collision
