#pragma once

#include "kernel/main/command/archivecommand.h"
#include "module_collision/io/modelentry.h"
#include "module_collision/state/contactappearance.h"
#include "module_history/savepoint.h"

namespace zeb::collision {

/// What an archive holds of contacts.
struct StoredContacts
{
    struct Model
    {
        zeb::util::ZPointer<zeb::scene::SceneVCGModel> model;
        ModelEntry entry;
        std::vector<QColor> overlayColors;
        /// One for each step. Older files have none.
        std::vector<CollisionGroups::PosePointer> poses;
    };

    /// All models of the scene, also those without an entry.
    std::list<Model> models;
    std::map<unsigned long, QString> comments;
    /// See ContactStore::isOutdated().
    QList<quint32> outdatedSteps;
    /// See getModelCollisionDistance(), as it was then. Older files don't tell.
    std::optional<double> reach;
    DisplayValues display;
    /// Files may name one that is not there, and older ones name none.
    unsigned long currentStep = NoTimeStep;
};

} // namespace zeb::collision

namespace zeb::commands::collision {

/// Reads the contacts of the models below an element from an archive. It reads all that can be read, and then
/// fails when something was damaged. A missing entry is no error.
class Load : public zeb::main::ArchiveCommand
{
public:
    /// The root may be null. Elements may have got new names since the archive was written.
    Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root, zeb::collision::StoredContacts& result,
         const zeb::history::NewNames& names);
    void execute() override;

private:
    void readEntry(const QString& name, const std::function<void(QDataStream&)>& read);
    zeb::collision::ElementHandle findElement(const QString& name) const;
    zeb::collision::StoredContacts::Model* findStored(const zeb::collision::ElementHandle& element) const;
    void loadGeneralCollision(QDataStream& stream);
    void loadCollisionGroups(zeb::collision::StoredContacts::Model& stored);
    void loadComments(QDataStream& stream);
    void loadOverlayColors(QDataStream& stream);
    void loadCurrentStep(QDataStream& stream);
    void loadNextNumbers(QDataStream& stream);
    void loadPoses(QDataStream& stream);
    void loadOutdatedSteps(QDataStream& stream);

    const zeb::collision::ElementHandle m_Root;
    zeb::collision::StoredContacts& m_Result;
    const zeb::history::NewNames m_NewNames;
    /// The names of the models' entries, by the present names of the models.
    std::map<QString, QString> m_EntryNames;
    bool m_IsComplete = true;
};

} // namespace zeb::commands::collision
