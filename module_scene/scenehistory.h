#pragma once

#include "kernel/main/event/event.h"
#include "module_history/savepoint.h"
#include "module_scene/model/scenevcgmodel.h"
#include "module_scene/tree/losses.h"
#include "module_scene/tree/pose.h"

namespace zeb::scene {

/// Puts the places of models, lights and clipping planes, and the selected faces, into savepoints
/// and brings them back. Removes all savepoints when elements come or go that they would not fit.
class SceneHistory
{
public:
    SceneHistory();
    ~SceneHistory();

    /// For a LossTeller: all of them, or an empty text when there are none.
    static QString describeSavepoints();

private:
    void savePositions(zeb::history::Savepoint* savepoint);
    void saveSelection(zeb::history::Savepoint* savepoint);
    void loadPositions(const QByteArray& data, const zeb::history::NewNames& names);
    void loadSelection(const QByteArray& data, const zeb::history::NewNames& names);
    void savepointRestored(const zeb::main::Event* event);
    void restoreEnded(const zeb::main::Event* event);
    void elementRenamed(const zeb::main::Event* event);
    void savepointsChanged(const zeb::main::Event* event);
    void elementAddedOrRemoved(const zeb::main::Event* event);
    /// In the loaded mesh; -1 for other faces.
    static qint64 getFaceIndex(const SceneVCGModel* model, const CFaceO* face);

    /// Lives until all others have restored their part: elements that go with that end the undo history.
    zeb::util::Guarded<std::shared_ptr<UndoOfMoves>> m_Undo;

    const LossTeller m_Losses;
};

} // namespace zeb::scene
