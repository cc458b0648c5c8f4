#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vz {

/// The whole file, or nothing.
std::optional<std::string> readFile(const std::string& path);
/// Writes a new file and puts it in the place of the old one, which so stays whole until then. The mode says who
/// may read it, as for the system's own calls.
bool writeFile(const std::string& path, std::string_view bytes, unsigned mode = 0644);
/// Everything, to an open file; it is on the disk when this answers true.
bool writeAll(int file, std::string_view bytes);
/// Makes new names in the folder of that file last.
void syncFolder(const std::string& path);

/// Where the running program lies, with what the build has put beside it.
std::string programFolder();

/// A folder in which the game keeps what it writes or downloads. Names that would lead out of it name nothing.
class Folder
{
public:
    explicit Folder(std::string path);

    const std::string& path() const { return path_; }
    /// Where the name lies, whether it exists or not; nothing when that is outside.
    std::optional<std::string> path(std::string_view name) const;

    bool has(std::string_view name) const;
    bool hasFolder(std::string_view name) const;
    std::optional<std::string> read(std::string_view name) const;
    /// Makes the folders on the way.
    bool write(std::string_view name, std::string_view bytes) const;
    bool makeFolder(std::string_view name) const;
    /// With everything in it.
    bool remove(std::string_view name) const;

private:
    std::string path_;
};

/// Where the game finds its files.
class Files
{
public:
    static Files& get();

    /// Both are made when they aren't there.
    void open(const std::string& writable, const std::string& cache);
    const Folder& writable() const { return writable_; }
    const Folder& cache() const { return cache_; }

    /// A name is found in the first of these folders that has it; new ones go in front.
    void addSearchPath(const std::string& folder);
    void removeSearchPath(std::string_view folder);
    std::optional<std::string> find(std::string_view name) const;

private:
    Folder writable_{"."};
    Folder cache_{"."};
    std::vector<Folder> searched_;
};

}
