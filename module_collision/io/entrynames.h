#pragma once

#include <QDataStream>

/// What writer and reader of the project's entries for contacts agree on.
namespace zeb::collision::entries {

constexpr char Folder[] = "collision/";
constexpr char ModelSuffix[] = ".zebcollision";
constexpr char Comments[] = "collision/comments.bin";
constexpr char OverlayColors[] = "collision/overlaycolors.bin";
constexpr char General[] = "collision/generalcollisiondata.bin";
constexpr char CurrentStep[] = "collision/currentstep.bin";
constexpr char NextNumbers[] = "collision/nextnumbers.bin";
constexpr char Poses[] = "collision/poses.bin";
constexpr char OutdatedSteps[] = "collision/outdatedsteps.bin";

/// What stands before the pose of a model in a time step.
enum PoseKind : qint8 { UnknownPose = 0, NewPose = 1, PoseOfStepBefore = 2 };

/// Texts, colours and numbers look the same in all later versions of the stream.
constexpr int StreamVersion = QDataStream::Qt_4_6;
constexpr qint32 GeneralVersion = 2;

} // namespace zeb::collision::entries
