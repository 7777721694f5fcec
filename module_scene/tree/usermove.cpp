#include "module_scene/tree/usermove.h"

#include "kernel/main/command/undoredomanager.h"
#include "kernel/main/running/macrorecorder.h"
#include "module_scene/elements/multipleelementsselection.h"
#include "module_scene/tree/scene.h"

#include <algorithm>
#include <cmath>

using zeb::main::MacroRecorder;
using zeb::main::UndoRedoManager;

namespace zeb::scene {

namespace {

using zeb::math::Matrix4;

/// Beyond what rounding makes of a move to the same place.
bool differ(const Matrix4& a, const Matrix4& b)
{
    constexpr double Rounding = 1e-14;
    return !std::equal(a.data(), a.data() + 16, b.data(),
                       [](double x, double y) { return std::abs(x - y) <= Rounding * std::max(1.0, std::abs(x)); });
}

/// The group of selected elements follows those that have moved without it.
void refitSelectionAround(SceneElement& moved)
{
    const auto selection = _GlobalScene()->getSelectionNode();
    if (!selection || selection.get() == &moved)
        return;
    const SceneElement::List members = selection->getChilds();
    if (std::any_of(members.begin(), members.end(),
                    [&moved](const auto& member) { return member == &moved || moved.hasAsChild(member, true); }))
        static_cast<MultipleElementsSelection&>(*selection).update();
}

} // namespace

UserMove::UserMove(const zeb::util::ZPointer<SceneElement>& element)
    : m_Element(element)
    , m_Start(getPose(*element))
    , m_Scale(_GlobalScene()->getGlobalScalingFactor())
    , mp_Undo(UndoRedoManager::withholdMemento([&element] { element->transformStart(true); }))
{
}

bool UserMove::isWhole() const
{
    return m_Scale == _GlobalScene()->getGlobalScalingFactor();
}

void UserMove::noteChange()
{
    const bool hasChanged =
        differ(m_Element->getTransformMatrix(), m_Start.transform) || differ(m_Element->getOrigin(), m_Start.origin);
    if (!mp_Undo || !hasChanged)
        return;
    if (isWhole())
        UndoRedoManager::addMemento(mp_Undo.release());
    mp_Undo.reset();
}

void UserMove::finish()
{
    noteChange();
    // A macro would only be refused once more, and not end with status 0. A move by nothing stays: it finds contacts.
    const bool isRefused = m_Element->getFutureTransformMatrix() != m_Element->getTransformMatrix();
    if (mp_Undo && isRefused)
        MacroRecorder::Run::leaveOut();
    refitSelectionAround(*m_Element);
    m_Element->transformFinish(nullptr);
}

} // namespace zeb::scene
