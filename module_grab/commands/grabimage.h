#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"
#include "kernel/main/form/parameterpanelfactory.h"
#include "kernel/math/matrix.h"
#include "module_grab/rendering/tiledimage.h"

#include <QImage>

namespace zeb::gui {
class ScenePanel;
}

namespace zeb::commands::grab {

/// Saves what the active view shows as a picture of any width.
class GrabImage : public zeb::main::Command
{
public:
    static const QString CommandName;

    GrabImage();
    /// A command for one run, from any thread, that fills the caller's image at its size and saves nothing. The matrix
    /// is a camera as ScenePanel::getScaledTransformMatrix() gives it. All three stay the caller's and last for the
    /// run.
    ///
    /// The image gets the format ARGB32; where nothing is drawn it holds the background colour with alpha 0. What is
    /// half transparent has its own colour there.
    GrabImage(QImage* image, const zeb::math::Matrix4* matrix, zeb::gui::ScenePanel* panel);
    ~GrabImage() override;

    void execute() override;

private:
    enum SetID { ToFile = 1, ToImage = 10000 };

    void scenePanelChanged(const zeb::main::Event* event);
    void grabToFile();
    void grabToImage();
    void writeFile(const QString& path, QImage& image, const zeb::math::Matrix4& camera, QSize view);
    /// Draws the scene into the image; false when that failed or was stopped. The size is that of the view.
    bool saveImage(QImage* image, const zeb::math::Matrix4& camera, QSize view, zeb::grab::Background background);

    std::unique_ptr<zeb::main::FileParameterPanelFactory> mp_FilePanelFactory;
};

} // namespace zeb::commands::grab
