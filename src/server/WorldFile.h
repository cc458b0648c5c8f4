#pragma once
#include "save/save.pb.h"
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace server {

/// Keeps the world on disk. A file begins with the whole world; what changes is added behind it, on disk before anybody
/// is told. When that has grown as large as the world, a new file begins, and the last two stay beside it as FILE.1 and
/// FILE.2. Each part has a checksum, so a damaged one is noticed, and made up for from the older files.
class WorldFile
{
public:
    /// Without a path nothing is kept.
    explicit WorldFile(std::string path);
    ~WorldFile();
    WorldFile(const WorldFile&) = delete;

    /// The world as it was last, or nothing when there was none. Throws when there is one that can't be read or belongs
    /// to another server: only who has no world may begin a new one.
    std::optional<save::World> load();
    /// Begins a new file. False when it can't be written; the old one stays as it is.
    bool begin(const save::World& world);
    /// Adds those players and states that have changed, each whole.
    bool add(const save::World& changes);
    bool isGrown() const { return size_ > 2 * whole_ + SMALL; }

    /// Everything that it may write, for who wants to remove a world.
    static std::vector<std::string> files(const std::string& path);

private:
    static constexpr size_t SMALL = 256 << 10; // bytes

    void lock();

    std::string path_;
    int lock_ = -1;
    int file_ = -1;
    size_t whole_ = 0, size_ = 0; // of the file: its first part, and all of it
};

}
