#pragma once

#include "kernel/math/matrix.h"

#include <QString>

#include <functional>
#include <limits>
#include <optional>

class QXmlStreamReader;
class QXmlStreamWriter;

/// How a program has the positions of a job tried by another one.
///
/// The sender opens with the messages from GridJob to Grid, without waiting for an answer. Then it sends one Point
/// after the other, and gets a Result for each before it sends the next. Bye ends it. The other program refuses by
/// closing the connection, whatever the reason.
namespace zeb::indentation::protocol {

/// With Version.
inline const QString GridJob = "GridJob";
/// The sender's identity, by which a program knows itself.
inline const QString Uuid = "UUID";
/// A complete one, with the scene and the settings.
inline const QString ProjectFile = "Project File";
inline const QString MovingName = "Moving object name";
inline const QString StaticName = "Static object name";
/// The element "grid".
inline const QString Grid = "Grid";
inline const QString Point = "PointAndRemainingPointCount";
/// The element "job", with all that was found at the position.
inline const QString Result = "Result";
inline const QString Bye = "Bye";

constexpr quint64 Version = 0xAFFE000000000001;
QByteArray writeVersion();

struct Task
{
    zeb::math::Vector4 position;
    /// How many positions the whole job has after this one.
    unsigned remaining = 0;
};
QString writeTask(const Task& task);
/// None unless there are five fields, and the first ones finite. What is no number counts as 0.
std::optional<Task> readTask(const QString& text);

// In bytes. No honest program sends more, and more is refused before any of it is held.

constexpr unsigned LongestUuid = 1 << 10;
constexpr unsigned LongestName = 1 << 16;
constexpr unsigned LongestTask = 1 << 10;
/// One with as many positions as there can be has some 450 million.
constexpr unsigned LargestGrid = 1 << 29;
/// It is held in memory where a job is served. To find more than that takes the sender about as long as to read it.
constexpr int LargestAnswer = 1 << 29;
/// What both sides can hold in a byte array.
constexpr int LargestElement = std::numeric_limits<int>::max() - 1024;

/// The payload of a message with one XML element. Null, with a warning, when it would be larger.
QByteArray writeElement(const std::function<void(QXmlStreamWriter*)>& write, int largest = LargestElement);
/// Has such a payload read without a copy of it. Once it is stopped, it seems to be cut off.
void readElement(const QByteArray& payload, const std::function<bool()>& isStopped,
                 const std::function<void(QXmlStreamReader*)>& read);

} // namespace zeb::indentation::protocol
