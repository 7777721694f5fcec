#pragma once

#include <QString>

/// How a project goes from one program to another: a frame with the name of the protocol, "Filesize"
/// with the size in 8 bytes, little-endian, and "File" with the content. The receiver never answers.
namespace zeb::project {

constexpr char TransferProtocol[] = "Project v0.1";

/// The size in the largest unit that it exceeds.
inline QString describeSize(qint64 size, const char* inBytes, const char* inKiB, const char* inMiB)
{
    constexpr qint64 KiB = 1024;
    constexpr qint64 MiB = 1024 * KiB;
    if (size <= KiB)
        return QString(inBytes).arg(size);
    return size <= MiB ? QString(inKiB).arg(size / KiB) : QString(inMiB).arg(size / MiB);
}

} // namespace zeb::project
