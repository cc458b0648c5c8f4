#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vz {

/// The whole file; empty if it can't be read.
std::optional<std::string> readFile(const std::string& path);
/// Replaces the file in one step: until then the old one stays whole. `mode` has its access rights, as for the system's
/// own calls.
bool writeFile(const std::string& path, std::string_view bytes, unsigned mode = 0644);
/// Makes sure that a new file survives a power failure, and all others in its folder.
void syncFolderOf(const std::string& file);

/// The folder of the running program, where the build also puts its data.
std::string programFolder();

/// A folder for files that the game writes or downloads. Names that lead out of it, such as "../a", are refused.
class Folder
{
public:
    explicit Folder(std::string path);

    const std::string& path() const { return path_; }
    /// The full path of a name, whether it exists or not; empty when it leads out of the folder.
    std::optional<std::string> path(std::string_view name) const;

    bool has(std::string_view name) const;
    bool hasFolder(std::string_view name) const;
    std::optional<std::string> read(std::string_view name) const;
    /// Creates missing folders.
    bool write(std::string_view name, std::string_view bytes) const;
    bool makeFolder(std::string_view name) const;
    /// With everything in it.
    bool remove(std::string_view name) const;

private:
    std::string path_;
};

/// The game's folders.
class Files
{
public:
    static Files& get();

    /// Creates both if they don't exist.
    void open(const std::string& writable, const std::string& cache);
    const Folder& writable() const { return writable_; }
    const Folder& cache() const { return cache_; }

    /// `find` looks through these folders in order; new ones are added in front.
    void addSearchPath(const std::string& folder);
    void removeSearchPath(std::string_view folder);
    std::optional<std::string> find(std::string_view name) const;

private:
    Folder writable_{"."};
    Folder cache_{"."};
    std::vector<Folder> searched_;
};

}
