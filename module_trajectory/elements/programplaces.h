#pragma once

#include "kernel/main/event/event.h"
#include "module_trajectory/elements/recordedposes.h"

#include <deque>

namespace zeb::trajectory {
class TrajectoryResult;
}

namespace zeb::scene::trajectory {

class SceneTriangle;
class SceneTrianglePath;

/// Knows of the parent of a triangle path whether the program has put it where it stands, or the user.
///
/// Noted is where a look at a step or the end of a run has left it, and what a triangle has recorded that goes. So a
/// place is still known when its steps are deleted or undo leads back to it.
class ProgramPlaces
{
public:
    explicit ProgramPlaces(SceneTrianglePath& path);
    ~ProgramPlaces();
    ProgramPlaces(const ProgramPlaces&) = delete;
    ProgramPlaces& operator=(const ProgramPlaces&) = delete;

    /// The poses that the program has given the parent's models; nothing when the user has moved it since. Who moves
    /// some members of a group leaves the group where it is.
    Poses find() const;

    void takeFrom(const ProgramPlaces& other);
    /// To be called before the path loses it.
    void noteTriangle(const SceneTriangle& triangle);
    void rescale(double factor);

    /// Writes nothing as long as nothing has been noted.
    void saveTo(QXmlStreamWriter& writer) const;
    void loadFrom(QXmlStreamReader& reader, Scene& scene);

private:
    struct Noted
    {
        /// One without models stands for a place that the user has chosen.
        std::deque<RecordedPoses> places;
        /// Whether anything may lead back to the last one, as undo does.
        bool isLastKept = false;
    };

    void addLoaded(const SceneElement& model, const Pose& pose);
    SceneElement::List getModels() const;
    void note(const Poses& poses);
    void noteStep(const zeb::trajectory::TrajectoryResult& result);
    bool isAlongPoints(const zeb::trajectory::TrajectoryResult& result) const;

    void stepShown(const zeb::main::Event* event);
    void timeStepChosen(const zeb::main::Event* event);
    void runEnded(const zeb::main::Event* event);
    void placeLeft(const zeb::main::Event* event);
    void projectLoaded(const zeb::main::Event* event);

    SceneTrianglePath& m_Path;
    zeb::util::Guarded<Noted> m_Noted;
};

} // namespace zeb::scene::trajectory
