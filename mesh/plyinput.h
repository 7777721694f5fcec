#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string_view>

namespace zeb::mesh::ply {

/// A regular file, open for reading.
class File
{
public:
    explicit File(const char* path);
    ~File();
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    bool isOpen() const { return m_Descriptor >= 0; }
    std::uint64_t size() const { return m_Size; }
    /// Returns the number of bytes read, which is lower only at the end of the file.
    std::size_t read(char* to, std::size_t bytes, std::uint64_t offset) const;

private:
    int m_Descriptor;
    std::uint64_t m_Size = 0;
};

/// A file from some place to its end, read in order through a buffer.
class Input
{
public:
    /// `goesOn` is asked before each reading; once it answers false, the input has ended.
    Input(const File& file, std::uint64_t begin, std::function<bool()> goesOn);

    /// What has been read, but not been taken.
    std::string_view buffered() const { return {m_Begin, std::size_t(m_End - m_Begin)}; }
    void take(std::size_t bytes) { m_Begin += bytes; }
    /// The number of bytes up to the end of the file, buffered or not.
    std::uint64_t rest() const { return m_File.size() - m_NextRead + buffered().size(); }
    /// Reads on until that many bytes or more are buffered; false when there are not so many.
    bool fill(std::uint64_t bytes);

private:
    void makeRoom(std::size_t bytes);

    const File& m_File;
    std::uint64_t m_NextRead;
    const std::function<bool()> m_GoesOn;
    std::size_t m_Capacity = 0;
    std::unique_ptr<char[]> m_Buffer;
    const char* m_Begin = nullptr;
    char* m_End = nullptr;
};

} // namespace zeb::mesh::ply
