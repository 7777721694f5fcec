#pragma once

#include "kernel/main/parameter/readparameter.h"
#include "module_scene/commands/scenecommand.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace zeb::commands::scene {

/// False also for lines, which are transformable by their flag but only ever follow their points.
bool canBeMoved(const zeb::scene::SceneElement& element);

/// Moves elements, off the application thread. Its entry in the context menu of the scene tree is
/// enabled while the focused element may be moved and the transform lock is free.
class MoveCommand : public SceneCommand
{
public:
    ~MoveCommand() override;

    QWidget* getGUIWindow(zeb::main::CommandGUIDescriptor* entry) override;

protected:
    /// The icon has the command's name.
    MoveCommand(zeb::main::CommandDescriptor* descriptor, int position, const QString& text);

    /// Makes set 0, which begins with the name of an element, and set 1, which goes without it and
    /// is the one that the entry offers. Takes the parameters over.
    void addParameterSets(const QString& nameDescription, const std::vector<zeb::main::AbstractParameter*>& parameters);
    /// The element that the selected set names, or else the focused one; null when there is none.
    zeb::util::ZPointer<zeb::scene::SceneElement> findElement() const;
    /// Reads the parameters that both sets have.
    template <class... T>
    bool readMove(T&... values) const
    {
        QString name;
        return namesElement() ? zeb::main::readParameters(mp_SelectedParameterSet, name, values...)
                              : zeb::main::readParameters(mp_SelectedParameterSet, values...);
    }

    template <class T>
    static zeb::main::AbstractParameter* createParameter(const QString& name, const QString& description,
                                                         const QString& defaultText = QString())
    {
        auto* const parameter = new zeb::main::Parameter<T>(name, description);
        parameter->setDefaultParameterForDefaultGUI(defaultText);
        return parameter;
    }

    void focusChanged() override;

private:
    bool namesElement() const { return getSelectedID() == 0; }
    void transformLocked(const zeb::main::Event* event);
    void transformUnlocked(const zeb::main::Event* event);

    std::atomic<bool> m_TransformLocked{false};
    /// Focus and lock change on different threads; the entry shows what the later one found.
    std::mutex m_EntryMutex;
};

} // namespace zeb::commands::scene
