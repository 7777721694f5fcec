#pragma once

#include "module_scene/io/loader.h"

namespace zeb::io::scene::ply {

/// Reads the "Stanford Triangle Format". Its errors go to Qt's message handler.
class PLYLoader : public Loader
{
public:
    static Loader* create();

    /// Reads the header only.
    bool checkMemory(QString fileName) override;

protected:
    bool load() override;

private:
    bool readFile();
    bool progressCallback(int position, const char* text);
};

} // namespace zeb::io::scene::ply
