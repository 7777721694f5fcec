/*
 * Turns a percentage into a period and a choice whether one vertex of each period is dropped or
 * kept; the early returns leave the defaults.
 */
#include "mesh/contact/sample.h"

#include <cmath>

namespace zeb::mesh::contact {

Sample::Sample(int liveVertices, int percent)
{
    if (percent <= 1 || percent >= 100)
        return;
    const double all = liveVertices;
    const double wanted = std::trunc(percent / 100.0 * all);
    if (wanted < 1)
        return;
    if (const double ratio = all / (all - wanted); ratio >= 2) {
        m_Period = std::uint32_t(std::ceil(ratio)) + 1;
    } else if (const double period = std::floor(all / wanted) + 2; period <= all) {
        // 40 percent of 1000 gives floor(2.5) + 2 = 4.
        m_Period = std::uint32_t(period);
        m_IsSparse = true;
    }
}

} // namespace zeb::mesh::contact
