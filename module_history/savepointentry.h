#pragma once

#include <QDataStream>

/// How savepoints stand in a project archive: magic, version, count, then the savepoints.
namespace zeb::history {

constexpr char SavepointEntry[] = "history/savepoints.bin";
constexpr qint32 SavepointMagic = static_cast<qint32>(0xABCD00FF);
constexpr qint32 SavepointVersion = 1;
constexpr int SavepointStreamVersion = 12;

} // namespace zeb::history
