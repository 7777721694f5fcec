/*
 * Constants for vector arithmetic in double or float, among them the magnitude below which a
 * result counts as 0.
 */
#pragma once

namespace zeb::math {

template <class T>
struct NumericTraits;

template <>
struct NumericTraits<double>
{
    static constexpr double Zero = 0.0;
    static constexpr double One = 1.0;
    static constexpr double Epsilon = 1e-12;
};

template <>
struct NumericTraits<float>
{
    static constexpr float Zero = 0.0f;
    static constexpr float One = 1.0f;
    static constexpr float Epsilon = 1.1920929e-07f;
};

} // namespace zeb::math
