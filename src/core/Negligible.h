#pragma once

// A number that lies closer to 0 than this counts as 0, and two that differ by less are the same.
inline constexpr double Negligible = 1e-50;
