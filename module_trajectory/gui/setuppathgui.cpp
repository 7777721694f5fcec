/*
 * Lets the user choose which model or group moves along the path points, and starts the run. The
 * entries of the box and m_Offered run in parallel, so an index in one is an index in the other. A
 * refresh refills both together when the candidates change and then selects the element of the
 * trajectory info, while a choice in the box goes to m_Choice.
 */
#include "module_trajectory/gui/setuppathgui.h"

#include "kernel/gui/qborderlayout.h"
#include "kernel/log/warn.h"
#include "module_scene/tree/sceneevents.h"
#include "module_trajectory/elements/scenepath.h"
#include "module_trajectory/gui/pathlist.h"
#include "module_trajectory/trajectorystart.h"

#include <QComboBox>
#include <QPushButton>

using namespace zeb::scene::trajectory;
using zeb::log::warn;
using zeb::trajectory::ElementHandle;
using zeb::trajectory::MoverChoice;
using zeb::trajectory::TrajectoryHandler;

namespace zeb::gui::trajectory {

SetupPathGUI::SetupPathGUI()
    : SetupPanel(TrajectoryHandler::SIMPLE, new PathList(ScenePath::TypeName, ScenePathPoint::TypeName,
                                                         {"hidesceneelement", "removesceneelement", "translate"}))
    , mp_FocusElements(new QComboBox)
{
    // Long names must not widen the dock.
    mp_FocusElements->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    mp_FocusElements->setToolTip(tr("The model or group that moves along the path"));
    mp_Layout->addWidget(mp_FocusElements, QBorderLayout::North);
    connect(mp_FocusElements, qOverload<int>(&QComboBox::currentIndexChanged), this, [this] {
        if (const ElementHandle element = getCurrentElement()) {
            m_Choice.choose(element);
            // The project stores it.
            zeb::scene::_GlobalScene()->setChanged(true);
        }
    });
    using namespace zeb::events;
    m_Refresher.follow({SCENE_ELEMENT_ADDED, SCENE_ELEMENT_REMOVED, SCENE_ELEMENT_RENAMED});
}

void SetupPathGUI::updateGUI()
{
    SetupPanel::updateGUI();
    updateFocusElements();
    // One to move, and one to meet.
    mp_StartButton->setEnabled(!isCalculating() && m_Offered.size() >= 2);
}

void SetupPathGUI::updateFocusElements()
{
    // Refilling and selecting would otherwise count as a choice by the user and mark the project
    // as changed.
    const QSignalBlocker blocker(mp_FocusElements);
    const auto candidates = MoverChoice::getCandidates();
    // Refilled only for other elements or another order. A new name needs no refill, as the loop
    // below sets each text anew.
    if (!std::equal(candidates.begin(), candidates.end(), m_Offered.begin(), m_Offered.end())) {
        m_Offered.clear();
        mp_FocusElements->clear();
        for (const ElementHandle& element : candidates) {
            m_Offered.emplace_back(element.get());
            mp_FocusElements->addItem(QString());
        }
    }

    // If this element is no candidate, no entry is selected here. The box then keeps its own,
    // which is the first after a refill, and "Start" uses that one.
    const ElementHandle chosen = TrajectoryHandler::getInstance()->getTrajectoryInfo()->getSceneElement();
    int index = 0;
    for (const ElementHandle& element : candidates) {
        mp_FocusElements->setItemText(index, element->getName());
        if (element == chosen)
            mp_FocusElements->setCurrentIndex(index);
        ++index;
    }
}

ElementHandle SetupPathGUI::getCurrentElement() const
{
    const int index = mp_FocusElements->currentIndex();
    // The index is -1 while the box is empty.
    const ElementHandle element = index < 0 ? nullptr : m_Offered[index].lock();
    // Something else may still hold an element that has left the scene, so a successful lock is
    // not enough.
    return element && zeb::scene::_GlobalScene()->isExisting(element.get()) ? element : nullptr;
}

void SetupPathGUI::startPressed()
{
    const ElementHandle element = getCurrentElement();
    if (!element)
        return warn("No element to apply path selected!");
    // Without a length nothing starts, and readLambda() has already given the warning.
    if (const auto lambda = readLambda())
        zeb::trajectory::startTrajectory(element.get(), *lambda);
}

} // namespace zeb::gui::trajectory
