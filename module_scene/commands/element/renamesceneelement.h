#pragma once

#include "module_scene/commands/scenecommand.h"

namespace zeb::commands::scene {

class RenameSceneElement : public SceneCommand
{
public:
    static const char* const CommandName;

    RenameSceneElement();
    void execute() override;

    /// For the focused element.
    static QString getCommandString(const QString& newName);
    static QString getCommandString(const QString& currentName, const QString& newName);
    /// Letters with their marks, digits, blanks, '_' and '-'.
    static bool isAllowed(const QString& name);

protected:
    void focusChanged() override {}

private:
    bool readNames(QString& currentName, QString& newName) const;
};

} // namespace zeb::commands::scene
