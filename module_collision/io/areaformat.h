#pragma once

#include "kernel/main/usersettings.h"
#include "module_scene/tree/measuresystem.h"
#include "module_scene/tree/scene.h"

#include <QLocale>

namespace zeb::collision {

/// The area of a group as tables have it: in the user's unit, with six digits and the user's decimal delimiter.
class AreaFormat
{
public:
    /// While the user has chosen no delimiter, a table for spreadsheets has that of the desktop, as they do, and any
    /// other a point.
    explicit AreaFormat(bool isForSpreadsheets = false)
        : m_UsesPoint(zeb::main::DecimalDelimiter.readOr(isForSpreadsheets ? QString(QLocale::system().decimalPoint())
                                                                           : ".") == ".")
    {
    }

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
    const bool m_UsesPoint;
};

} // namespace zeb::collision
