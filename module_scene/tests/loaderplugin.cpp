#include "module_scene/io/importer.h"

/// Both register their format, but only one says that it is usable.
extern "C" bool doRegister()
{
    zeb::io::scene::Importer::getInstance()->registerLoader(nullptr, TEST_FORMAT, "For tests");
    return QString(TEST_FORMAT) == "usable";
}

extern "C" AdditionalInformation getInfos()
{
    return {TEST_FORMAT, QString(), QString(), QString()};
}
