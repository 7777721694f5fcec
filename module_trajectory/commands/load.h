#pragma once

#include "kernel/main/command/archivecommand.h"
#include "module_trajectory/io/storedsteps.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QXmlStreamReader>

namespace zeb::io {
class BoundedReader;
}

namespace zeb::commands::trajectory {

/// Reads the results from an archive of any version. Fails when an entry is damaged; what came before the damage stays.
class Load : public zeb::main::ArchiveCommand
{
public:
    /// The entries name elements below the root, some of which may have got new names.
    Load(zeb::io::ZTarFile* archive, zeb::scene::SceneElement* root, const zeb::history::NewNames& names);
    void execute() override;

private:
    void readInfos(QIODevice& entry);
    void readVersion(const QString& version);
    void readVersion_0_456();
    void readVersion_0_3();
    void readOldSetting();
    bool isAtStart(const char* tag) const { return m_Reader.isStartElement() && isAt(tag); }
    bool isAt(const char* tag) const { return m_Reader.name() == QLatin1String(tag); }
    bool isAtMovingElement() const { return isAtStart("activeelement") || isAtStart("targetelement"); }
    void readBlockOrMode();
    template <class Step>
    void readPartOfBlock(zeb::trajectory::StoredSteps<Step>& block);
    void setLambda(const QString& text);
    bool setMovingElement(const QString& name);
    void store(zeb::trajectory::StoredSteps<zeb::math::Vector4> block);
    void store(zeb::trajectory::StoredSteps<zeb::trajectory::ResultTriangle> block);

    void readOldEntry(const QString& name, void (Load::*read)(zeb::io::BoundedReader&));
    void readOldPoints(zeb::io::BoundedReader& reader);
    void readOldTriangles(zeb::io::BoundedReader& reader);

    const zeb::trajectory::ElementHandle m_Root;
    zeb::trajectory::TrajectoryHandler& m_Handler = *zeb::trajectory::TrajectoryHandler::getInstance();
    const zeb::history::NewNames m_NewNames;
    zeb::trajectory::ElementFinder m_Elements{m_Root.get(), m_NewNames};
    QXmlStreamReader m_Reader;
    /// The block that is being read.
    zeb::trajectory::TrajectoryHandler::MODE m_Block = zeb::trajectory::TrajectoryHandler::SIMPLE;
    /// The element whose way the old entry of the advanced result tells.
    zeb::trajectory::ElementHandle m_AdvancedElement;
    bool m_IsComplete = true;
};

} // namespace zeb::commands::trajectory
