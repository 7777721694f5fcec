#pragma once

#include "kernel/main/command/command.h"
#include "kernel/main/event/event.h"
#include "kernel/main/event/zobserver.h"
#include "module_project/recentprojects.h"

#include <QMenu>
#include <QObject>

namespace zeb::commands::project {

/// Shows the recent projects at the end of the menu "Project", behind its last separator.
class UpdateProjectMenu : public QObject, public zeb::main::Command, public zeb::util::ZObserver
{
    Q_OBJECT
public:
    UpdateProjectMenu();
    ~UpdateProjectMenu() override;

    void execute() override;
    zeb::main::Command* clone() const override;
    /// Comes when the host has built its menus anew.
    void update(void* data, void* observed) override;

private slots:
    void loadProject(QString file);

private:
    void fill(QMenu& menu);
    void projectLoadedOrSaved(const zeb::main::Event* event);

    zeb::project::RecentProjects m_RecentProjects;
};

} // namespace zeb::commands::project
