#pragma once

#include "module_fittingtools/commands/fittingcommand.h"
#include "module_fittingtools/geometry/point.h"

#include <QObjectCleanupHandler>

#include <optional>

namespace zeb::commands::fittingtools {

/// Cuts a model with a plane through two points, and adds the two lines that lead from one point to the other.
class FitToLine : public FittingCommand
{
public:
    static constexpr char CommandName[] = "fittoline";

    FitToLine();
    ~FitToLine() override;

    void execute() override;

protected:
    void focusChanged() override;

private:
    enum SetID { ByNormal = 0, ByList = 1, ByAngle = 2 };
    struct Cut
    {
        QString name;
        zeb::fittingtools::Point first, second, normal;
    };

    void createParameterSets();
    void pointsChanged(const zeb::main::Event*) { focusChanged(); }
    void useSelectedElement();
    void openDialog(const Model& model, const zeb::math::Vector4& first, const zeb::math::Vector4& second);

    // Nothing after a refusal.
    std::optional<Cut> readList() const;
    std::optional<Cut> takeSelectedPoints() const;

    std::array<zeb::fittingtools::Polyline, 2> findLines(const zeb::scene::SceneVCGModel& model, const Cut& cut);

    /// The windows that are open; they go with the command, while there is still a scene.
    QObjectCleanupHandler m_Dialogs;
};

} // namespace zeb::commands::fittingtools
