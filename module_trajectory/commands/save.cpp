#include "module_trajectory/commands/save.h"

#include "kernel/exception.h"
#include "kernel/io/ztarfile.h"
#include "module_trajectory/io/entrynames.h"
#include "module_trajectory/io/infoswriter.h"
#include "module_trajectory/trajectoryhandler.h"

#include <QBuffer>

using namespace zeb::trajectory;

namespace zeb::commands::trajectory {

Save::Save(zeb::io::ZTarFile* archive)
    : ArchiveCommand("Save the trajectory data into the project", "trajectorysave", archive)
{
    m_MustFinish = true;
}

void Save::execute()
{
    updateText(QObject::tr("Saving trajectory infos"));
    updateProcessed(-1);
    QBuffer buffer;
    buffer.open(QIODevice::ReadWrite);
    if (!writeInfos(buffer, *TrajectoryHandler::getInstance()) || !mp_Archive->addFile(&buffer, entries::Infos))
        throw zeb::Exception(QObject::tr("The trajectory data could not be written"));
}

} // namespace zeb::commands::trajectory
