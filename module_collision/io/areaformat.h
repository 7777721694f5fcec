#pragma once

#include "kernel/main/overseer.h"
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
        QString text = QString::number(zeb::util::MeasureSystem::getInstance()->measureArea(area * factor), 'g', 6);
        return m_UsesPoint ? text : text.replace('.', ',');
    }

private:
    const float m_Measuring = float(zeb::scene::_GlobalScene()->getMeasuring());
    const bool m_UsesPoint = zebSettings()->value("settings/setdecimaldelimiter", ".").toString() == ".";
};

} // namespace zeb::collision
