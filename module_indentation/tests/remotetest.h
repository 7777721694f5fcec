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

/// "startindentation" for the tile above the plate.
inline const QString SmallJob = "startindentation([plate,tile],1,5,5,90,90,90,90,[0,0,1],16,30,0.25,1,10,0,10)";

} // namespace zeb::indentation::fixtures
