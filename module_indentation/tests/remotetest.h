#pragma once

#include "module_indentation/tests/fixtures.h"
#include "module_indentation/tests/frames.h"
#include "tests/support/freeport.h"

#include <QDir>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

/// For tests that speak the language of shared jobs themselves, byte for byte.
namespace zeb::indentation::fixtures {

using zeb::test::findFreePort;
using zeb::test::TemporaryFolder;

} // namespace zeb::indentation::fixtures
