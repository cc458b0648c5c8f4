#pragma once
#include <cstdint>
#include <string>

/// A disk that forgets what wasn't synced. `simulateDisk` puts it under one folder: from then on the functions by which
/// this process changes files are those in Disk.cpp, for SQLite too, and they remember what was synced since when.
namespace powercut {

/// How a server ends, and which of its changes since the last sync are then on the disk. What was synced always stays.
enum class Ending {
    Kill,            // only the process ends: all
    LostWrites,      // the power goes: none
    ReorderedWrites, // the power goes: any sectors of any files. Names changed in order, as on a journaling file system
    DamagedWrites,   // the power goes: any sectors, some of them torn or full of nonsense, and names in any order
};

struct DiskOptions
{
    std::string folder; // as an absolute path
    Ending ending = Ending::Kill;
    int64_t cutAt = 0;                // the change or sync during which the process ends; the first is 1
    int64_t fullFrom = 0, fullTo = 0; // between these changes nothing can grow
    bool hasSharedMemory = true;      // some network and container disks have none
    uint64_t seed = 0;
};

/// Whatever lies in the folder counts as synced.
void simulateDisk(const DiskOptions& options);
bool isDiskFull();

/// Ends the process at once, with this status. The folder then holds what is on the disk.
constexpr int CUT = 77;
[[noreturn]] void cut();

}
