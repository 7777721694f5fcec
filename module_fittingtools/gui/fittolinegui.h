#pragma once

#include "kernel/gui/typedfield.h"
#include "module_fittingtools/scenefittolineplane.h"
#include "module_scene/gui/refresher.h"
#include "module_scene/gui/shownelement.h"
#include "module_scene/tree/scenelocker.h"

#include <QWidget>

class QSlider;

namespace zeb::gui::fittingtools {

/// Lets the user turn the preview of a cutting plane, and has the lines fitted to it.
///
/// Holds the scene's structure lock while it lives, and removes the preview from the scene at its end. It closes by
/// itself when a command has removed the preview.
class FitToLineGUI : public QWidget
{
    Q_OBJECT
public:
    explicit FitToLineGUI(const zeb::util::ZPointer<zeb::scene::fittingtools::SceneFitToLinePlane>& preview);
    ~FitToLineGUI() override;

private:
    void degreeChanged(double degree);
    void startFitToLine();
    void abortFitToLine();
    void closeWithoutPreview();

    const zeb::util::ZPointer<zeb::scene::Scene> m_Scene;
    const zeb::scene::SceneLocker m_StructureLock;
    const ShownElement<zeb::scene::fittingtools::SceneFitToLinePlane> m_Preview;
    Refresher m_Refresher;
    /// In hundredths of a degree.
    QSlider* mp_Slider;
    DecimalField* mp_Degree;
};

} // namespace zeb::gui::fittingtools
