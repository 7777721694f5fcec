#pragma once

#include "kernel/util/guarded.h"
#include "module_collision/groups/collisiongroups.h"
#include "module_history/savepoint.h"
#include "module_indentation/grid.h"
#include "module_scene/io/xmlvalues.h"

#include <QMdiSubWindow>
#include <QPointer>

namespace zeb::scene::indentation {
class SceneGrid;
}

namespace zeb::indentation {

using zeb::collision::ElementHandle;

/// A calculation of the maximal indentation: which element is tried where against which other one, and what was
/// found. Any thread. A run and a panel share the job that they work on, so it outlives its deletion from the list. Its
/// result window only knows it weakly, and closes when the job ends.
class GridJob : public std::enable_shared_from_this<GridJob>
{
public:
    /// A contact at one placement. It never changes, so lists of results may be copied and read freely.
    struct GridResultEntry
    {
        static constexpr std::uint64_t Unset = ~std::uint64_t(0);

        /// What describe() gives; empty without a position.
        QString getPositionText() const { return position ? describe(*position) : QString(); }

        /// Direction, position and self angle, for the user, and for panels, which read it. With both vectors only.
        QString createInfo() const;

        /// The complete matrices of all models and units at this placement.
        zeb::collision::ElementMatrixMap elementMatrices;
        /// One time step for every model of the scene; empty when a file had none.
        zeb::collision::CollisionGroupsMap collisionGroups;
        /// In the units of the mesh files.
        double area = 0;
        QString info;
        /// In the lists of the job's grid, which must live; null when a file had a bad index.
        const Vector4* position = nullptr;
        const Vector4* direction = nullptr;
        std::uint64_t positionIndex = Unset;
        std::uint64_t directionIndex = Unset;
        double selfAngle = 0;
    };
    using Result = std::shared_ptr<const GridResultEntry>;
    using Results = std::vector<Result>;

    /// "x y z" with six digits. What has the same text stands at the same place.
    static QString describe(const Vector4& position);
    /// How many results the user's settings keep; all when there is no limit.
    static std::optional<std::size_t> getLimit();
    /// Largest first; equal ones keep their order.
    static void sortByArea(Results& results);

    /// Whether both are models or groups that move on their own.
    static bool canTry(const ElementHandle& movingElement, const ElementHandle& staticElement);

    /// Notes the present poses of both. The name is the present day and minute.
    GridJob(const ElementHandle& movingElement, const ElementHandle& staticElement, GridPointer grid);
    /// For a refinement, which begins where the refined job did.
    GridJob(const GridJob& refined, GridPointer grid);
    ~GridJob();
    GridJob(const GridJob&) = delete;
    GridJob& operator=(const GridJob&) = delete;

    /// The same job in a scene with another scale.
    std::shared_ptr<GridJob> createRescaled(double factor) const;

    const GridPointer& getGrid() const { return m_Grid; }
    /// Null when a file names an element that is not there.
    const ElementHandle& getMovingElement() const { return m_MovingElement; }
    const ElementHandle& getStaticElement() const { return m_StaticElement; }
    /// Null when a file had none.
    const std::optional<zeb::scene::xml::StoredPose>& getStaticPose() const { return m_StaticPose; }
    const std::optional<zeb::scene::xml::StoredPose>& getMobilePose() const { return m_MobilePose; }
    bool hasPoses() const { return m_StaticPose && m_MobilePose; }
    QString getName() const { return m_Name.get(); }
    void setName(const QString& name) { m_Name = name; }

    Results getResults() const { return m_Results.get(); }
    void setResults(Results results) { m_Results = std::move(results); }
    Results getSortedResults() const;
    /// Sorts them and keeps the first ones; leaves all as they are when there is no limit.
    void trimResults();
    /// Counts the selected faces alone, as soon as a model of the first result has any. Results without contact regions
    /// keep the area that their file gave them. A difference marks the project as changed.
    void reCalculateArea();

    /// Opens the window with the results, or raises it. Waits for the application thread. Only for a shared job.
    void showResults();
    /// Computes all areas anew, also in the window with the results. For the application thread.
    void updateResults();
    void showSceneGrid();
    void removeSceneGrid();

    /// Calls its argument with one result after the other.
    using ResultSource = std::function<void(const std::function<void(const Result&)>&)>;

    /// The element "job" in a document that the caller has begun.
    void save(QXmlStreamWriter* writer) const;
    /// With other results, which are written as they are made, and never all held.
    void save(QXmlStreamWriter* writer, std::size_t count, const ResultSource& results) const;
    /// From the start of "job" to its end, with elements below the root. Null, with a message, when that holds no
    /// usable job. With a limit, a job that has more results than that, or others than it announces, is refused as soon
    /// as that shows.
    static std::shared_ptr<GridJob> load(QXmlStreamReader* reader, const zeb::scene::SceneElement* root,
                                         std::optional<std::size_t> mostResults = std::nullopt,
                                         const zeb::history::NewNames& names = {});

private:
    class Reader;

    GridJob();

    ElementHandle m_MovingElement;
    ElementHandle m_StaticElement;
    /// As a file has them, for elements that are not there.
    QString m_MovingName;
    QString m_StaticName;
    GridPointer m_Grid;
    std::optional<zeb::scene::xml::StoredPose> m_StaticPose;
    std::optional<zeb::scene::xml::StoredPose> m_MobilePose;
    zeb::util::Guarded<QString> m_Name;
    zeb::util::Guarded<Results> m_Results;
    zeb::util::Guarded<zeb::util::ZPointer<zeb::scene::indentation::SceneGrid>> m_SceneGrid;
    /// For the application thread.
    QPointer<QMdiSubWindow> m_ResultWindow;
};

using JobPointer = std::shared_ptr<GridJob>;

} // namespace zeb::indentation
