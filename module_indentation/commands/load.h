#pragma once

#include "kernel/main/command/archivecommand.h"
#include "module_indentation/gridmanager.h"

class QXmlStreamReader;

namespace zeb::commands::indentation {

/// Replaces the grid jobs by those of an archive of any version. Fails when a job or the index could not be read; the
/// other jobs are there all the same.
class Load : public zeb::main::ArchiveCommand
{
public:
    /// The jobs name elements below the root.
    Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root);
    void execute() override;

private:
    /// False for a version that is not known.
    bool readIndex(QIODevice& device);
    void readReferences(QXmlStreamReader& index);
    void readDocument(const QString& name);
    void readJobs(QXmlStreamReader& reader);
    void check(const QXmlStreamReader& reader, const QString& entry);

    const zeb::indentation::ElementHandle m_Root;
    zeb::indentation::GridManager::Jobs m_Jobs;
    bool m_IsComplete = true;
};

} // namespace zeb::commands::indentation
