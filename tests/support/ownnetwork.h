#pragma once

namespace zeb::test {

/// For the first line of a test that needs a discovery daemon: if (runsInOwnNetwork()) return;
///
/// Runs that test once more, in a network of its own where it goes on. Skips it where the machine allows no
/// such network.
bool runsInOwnNetwork();

} // namespace zeb::test
