#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

namespace zeb::mesh {

/// An empty folder that goes with all that is in it.
class Folder
{
public:
    Folder()
    {
        if (!mkdtemp(m_Path.data()))
            throw std::runtime_error("Cannot make " + m_Path);
    }
    ~Folder() { std::filesystem::remove_all(m_Path); }
    Folder(const Folder&) = delete;
    Folder& operator=(const Folder&) = delete;

    std::string operator/(const std::string& name) const { return m_Path + "/" + name; }

private:
    std::string m_Path = std::filesystem::temp_directory_path() / "mesh_XXXXXX";
};

} // namespace zeb::mesh
