/*
 * Simulates a disk that loses unsynced changes, by taking the place of the C library functions
 * with which the process opens, writes, shortens, renames and syncs files. Writes still go to the
 * real files, but they are also told to one `Disk` object, which keeps the synced content of a
 * file and the writes since then, and likewise the synced names and the later name changes.
 * Changes, refusals and syncs are counted, and at the chosen count `cut` rebuilds the folder as
 * the ending demands and ends the process. While `disk` is null nothing is recorded.
 */
#include "Disk.h"
#include "vz/Files.h"
#include "vz/Random.h"
#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdarg>
#include <dlfcn.h>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <set>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace powercut {

namespace {

constexpr size_t SECTOR = 512; // bytes, which a disk writes at a time

/// Bytes that were written at a place, or the length that a file was given.
struct Write
{
    size_t at = 0;
    std::string bytes;
    bool isLength = false;

    // A write beyond the end lengthens the content and fills the gap with zeros: 2 bytes at 5 in a
    // content of 3 give a length of 7, with zeros at 3 and 4. So a lost write before a surviving
    // one leaves a hole and shifts nothing.
    void applyTo(std::string& content) const
    {
        if (isLength)
            return content.resize(at);
        content.resize(std::max(content.size(), at + bytes.size()));
        content.replace(at, bytes.size(), bytes);
    }
};

// The content that is certain, and the later writes in their order. Names and descriptors share
// it, so a renamed or removed file goes on being recorded through a descriptor that is still open.
struct File
{
    std::string synced;
    std::vector<Write> unsynced;
    bool isShared = false; // it is also written through memory, of which nothing is ever synced
};

using Names = std::map<std::string, std::shared_ptr<File>>;

/// A new file has no old name, and a removed one no new name.
struct NameChange
{
    std::string from, to;
    std::shared_ptr<File> file;

    // The change carries the file itself, so it can be applied even when an earlier change of that
    // file was lost. A `from` that is empty or already gone erases nothing.
    void applyTo(Names& names) const
    {
        names.erase(from);
        if (!to.empty())
            names[to] = file;
    }
};

class Disk
{
public:
    explicit Disk(const DiskOptions& options) : options_(options), random_(options.seed)
    {
        for (auto& entry : std::filesystem::directory_iterator(options.folder)) {
            auto file = std::make_shared<File>();
            file->synced = vz::readFile(entry.path()).value();
            names_[entry.path().filename()] = file;
        }
        // Only the names are copied. Both maps share the files, so a sync of the content counts
        // under whichever name the disk still has.
        syncedNames_ = names_;
    }

    /// True for a file of the folder that is still to be created.
    bool lacks(const std::string& path) const { return !nameOf(path).empty() && !names_.contains(nameOf(path)); }
    // Refusals count as changes too, so the shortage passes: with bounds of 10 and 12, two
    // refusals after the 10th change bring the count to 12, and there is room again. Equal bounds
    // mean that it is never full.
    bool isFull() const { return options_.fullFrom <= changes_ && changes_ < options_.fullTo; }
    bool hasSharedMemory() const { return options_.hasSharedMemory; }
    /// Nothing for a file that lies elsewhere.
    File* opened(int descriptor) const
    {
        auto file = opened_.find(descriptor);
        return file == opened_.end() ? nullptr : file->second.get();
    }

    // Must come after `create`, because it looks the file up by name. A path elsewhere gives an
    // empty name, which is never a key of `names_`, so its descriptor stays unwatched.
    void open(int descriptor, const std::string& path)
    {
        if (path == options_.folder)
            openedFolders_.insert(descriptor);
        else if (auto file = names_.find(nameOf(path)); file != names_.end())
            opened_[descriptor] = file->second;
    }
    void close(int descriptor)
    {
        opened_.erase(descriptor);
        openedFolders_.erase(descriptor);
    }

    void create(const std::string& path) { change({"", nameOf(path), std::make_shared<File>()}); }
    void rename(const std::string& from, const std::string& to)
    {
        if (auto file = names_.find(nameOf(from)); file != names_.end())
            change({file->first, nameOf(to), file->second});
    }
    // Recorded first and counted then, so when the power goes at this very write, a part of it may
    // still reach the disk.
    void write(File& file, Write write)
    {
        file.unsynced.push_back(std::move(write));
        count();
    }
    /// When the power goes during a sync, nothing of it is certain.
    void sync(int descriptor)
    {
        count();
        if (auto file = opened(descriptor)) {
            for (auto& write : file->unsynced)
                write.applyTo(file->synced);
            file->unsynced.clear();
        } else if (openedFolders_.contains(descriptor)) {
            // Syncing a file doesn't cover its name. Until the folder itself is synced, a new file
            // may be missing after a cut, and a renamed one may have its old name.
            syncedNames_ = names_;
            unsyncedNames_.clear();
        }
    }
    int refuse()
    {
        count();
        errno = ENOSPC;
        return -1;
    }

    /// Replaces the folder's files by what the disk has of them.
    void forget()
    {
        // The real files already hold everything that was written.
        if (options_.ending == Ending::Kill)
            return;
        constexpr double SHARES[] = {.05, .5, .95};
        // One share is drawn for the whole ending, so nearly nothing, half or nearly everything
        // survives.
        share_ = options_.ending == Ending::LostWrites ? 0 : random_.oneOf(SHARES);
        // All present names go first: a lost creation must leave no file, while a lost removal or
        // rename brings an old name back.
        for (auto& [name, file] : names_)
            std::filesystem::remove(options_.folder + "/" + name);
        for (auto& [name, file] : remainingNames())
            std::ofstream(options_.folder + "/" + name, std::ios::binary) << remainsOf(*file);
    }

private:
    /// Empty for a file that lies elsewhere.
    std::string nameOf(const std::string& path) const
    {
        // The slash keeps a neighbour such as /a/bc from counting as part of /a/b. Paths are
        // compared as text, so they must begin with the folder exactly as the options spell it.
        auto folder = options_.folder + "/";
        return path.starts_with(folder) ? path.substr(folder.size()) : "";
    }

    void change(const NameChange& change)
    {
        change.applyTo(names_);
        unsyncedNames_.push_back(change);
        count();
    }

    /// Counts a change or a sync, and ends at the chosen one.
    void count()
    {
        if (++changes_ == options_.cutAt)
            cut();
    }

    bool isDamaging() const { return options_.ending == Ending::DamagedWrites; }
    bool happens(double chance) { return random_.real() < chance; }

    Names remainingNames()
    {
        Names names = syncedNames_;
        auto all = static_cast<int64_t>(unsyncedNames_.size());
        // Without damage the first changes survive and the rest are lost: if 2 is drawn out of 3,
        // two are applied and the third isn't. With damage each change is drawn by itself, so a
        // later one can survive without an earlier one.
        auto first = share_ > 0 ? random_.between(0, all) : 0;
        for (auto& change : unsyncedNames_)
            if (isDamaging() ? happens(share_) : first-- > 0)
                change.applyTo(names);
        return names;
    }

    std::string remainsOf(const File& file)
    {
        std::string content = file.synced;
        for (auto& write : file.unsynced)
            if (write.isLength && happens(share_))
                write.applyTo(content);
            else if (!write.isLength)
                applySomeSectors(write, content);
        // What is written through memory never passes through `write`, so no byte of such a file
        // is certain. Only its length stays.
        if (file.isShared && isDamaging())
            scramble(content, 0);
        return content;
    }

    // Cuts the write at the sector borders and decides about each piece separately. 600 bytes at
    // 500 become the pieces 500 to 512, 512 to 1024 and 1024 to 1100.
    void applySomeSectors(const Write& write, std::string& content)
    {
        constexpr double DAMAGED = .5;
        size_t end = write.at + write.bytes.size();
        for (size_t at = write.at, next; at < end; at = next) {
            next = std::min(end, (at / SECTOR + 1) * SECTOR);
            Write sector{at, write.bytes.substr(at - write.at, next - at)};
            if (isDamaging() && happens(DAMAGED))
                damage(sector.bytes);
            if (happens(share_))
                sector.applyTo(content);
        }
    }

    /// After some place there are the old bytes, or nonsense. It's often near the beginning, where a file's header is.
    void damage(std::string& sector)
    {
        // A random exponent favours small places: for 512 bytes, an exponent of .5 gives 22.
        auto place = static_cast<size_t>(std::pow(sector.size(), random_.real()));
        if (happens(.5))
            sector.resize(place);
        else
            scramble(sector, place);
    }
    void scramble(std::string& bytes, size_t from)
    {
        for (size_t i = from; i < bytes.size(); i++)
            bytes[i] = static_cast<char>(random_.between(0, 255));
    }

    DiskOptions options_;
    vz::Random random_;
    int64_t changes_ = 0;
    Names names_, syncedNames_;
    std::vector<NameChange> unsyncedNames_;
    std::map<int, std::shared_ptr<File>> opened_; // by descriptor
    std::set<int> openedFolders_;
    double share_ = 0; // of the unsynced changes that reach the disk
};

Disk* disk = nullptr; // until `simulateDisk`, and after the end

/// The C library's own function.
template<class Function>
Function* real(const char* name)
{
    // RTLD_NEXT skips the definitions below. A plain lookup by name could find them again, and
    // they would call themselves without end.
    return reinterpret_cast<Function*>(dlsym(RTLD_NEXT, name));
}

File* watched(int descriptor)
{
    return disk ? disk->opened(descriptor) : nullptr;
}

}

void simulateDisk(const DiskOptions& options)
{
    // Assigned only when the object is complete, so the reads in its constructor aren't recorded.
    // Descriptors opened earlier are unknown to it, so files must be opened after this.
    disk = new Disk(options);
}

bool isDiskFull()
{
    return disk->isFull();
}

void cut()
{
    // `disk` becomes null first, because `forget` removes and writes files itself, and that must
    // be neither recorded nor counted. `_exit` then skips destructors and exit handlers, which
    // could still write to the folder.
    std::exchange(disk, nullptr)->forget();
    _exit(CUT);
}

}

using namespace powercut;

// These take the place of the C library's functions in the whole process. Those with 64 in their names do the same.
extern "C" {

int open64(const char* path, int flags, ...)
{
    // Looked up once. The local name hides the global `open`, so the call below reaches the C
    // library.
    static auto open = real<int(const char*, int, ...)>("open64");
    va_list list;
    va_start(list, flags);
    // The third argument exists only with O_CREAT; reading it otherwise is undefined.
    int mode = flags & O_CREAT ? va_arg(list, int) : 0;
    va_end(list);
    bool isNew = disk && flags & O_CREAT && disk->lacks(path);
    // Refused before the real call, which would already create the file.
    if (isNew && disk->isFull())
        return disk->refuse();
    int descriptor = open(path, flags, mode);
    if (!disk || descriptor < 0)
        return descriptor;
    if (isNew)
        disk->create(path);
    disk->open(descriptor, path);
    // Emptying a file is a change of its own. When it gets lost, the old content is back.
    if (auto file = watched(descriptor); file && flags & O_TRUNC)
        disk->write(*file, {0, "", true});
    return descriptor;
}

int open(const char* path, int flags, ...)
{
    va_list list;
    va_start(list, flags);
    int mode = flags & O_CREAT ? va_arg(list, int) : 0;
    va_end(list);
    return open64(path, flags, mode);
}

int close(int descriptor)
{
    static auto close = real<int(int)>("close");
    // Forgotten before the real close, after which the system may give the same number to another
    // file.
    if (disk)
        disk->close(descriptor);
    return close(descriptor);
}

ssize_t pwrite64(int descriptor, const void* bytes, size_t size, off64_t place)
{
    static auto pwrite = real<ssize_t(int, const void*, size_t, off64_t)>("pwrite64");
    auto file = watched(descriptor);
    auto at = static_cast<size_t>(place);
    struct stat now = {};
    // Only growth is refused. In a file of 4096 bytes, 96 bytes at 4000 still go through, but 100
    // don't.
    if (file && disk->isFull() && fstat(descriptor, &now) == 0 && at + size > static_cast<size_t>(now.st_size))
        return disk->refuse();
    ssize_t written = pwrite(descriptor, bytes, size, place);
    // After a short write, only the part that reached the file is recorded.
    if (file && written > 0)
        disk->write(*file, {at, std::string(static_cast<const char*>(bytes), static_cast<size_t>(written))});
    return written;
}

ssize_t pwrite(int descriptor, const void* bytes, size_t size, off_t place)
{
    return pwrite64(descriptor, bytes, size, place);
}

ssize_t write(int descriptor, const void* bytes, size_t size)
{
    static auto write = real<ssize_t(int, const void*, size_t)>("write");
    if (!watched(descriptor))
        return write(descriptor, bytes, size);
    // Goes through `pwrite64` so that the same rules for recording and refusing apply. That leaves
    // the file's position alone, so it is moved here, and by nothing after a failure.
    ssize_t written = pwrite64(descriptor, bytes, size, lseek(descriptor, 0, SEEK_CUR));
    lseek(descriptor, std::max<ssize_t>(written, 0), SEEK_CUR);
    return written;
}

int ftruncate64(int descriptor, off64_t length)
{
    static auto ftruncate = real<int(int, off64_t)>("ftruncate64");
    int result = ftruncate(descriptor, length);
    if (auto file = watched(descriptor); file && result == 0)
        disk->write(*file, {static_cast<size_t>(length), "", true});
    return result;
}

int ftruncate(int descriptor, off_t length)
{
    return ftruncate64(descriptor, length);
}

/// The machine's own disk needn't be synced.
int fsync(int descriptor)
{
    if (disk)
        disk->sync(descriptor);
    return 0;
}

int fdatasync(int descriptor)
{
    return fsync(descriptor);
}

int rename(const char* from, const char* to) noexcept
{
    static auto rename = real<int(const char*, const char*)>("rename");
    int result = rename(from, to);
    if (disk && result == 0)
        disk->rename(from, to);
    return result;
}

int unlink(const char* path) noexcept
{
    static auto unlink = real<int(const char*)>("unlink");
    int result = unlink(path);
    if (disk && result == 0)
        disk->rename(path, "");
    return result;
}

int remove(const char* path) noexcept
{
    int result = unlink(path);
    return result != 0 && errno == EISDIR ? rmdir(path) : result;
}

void* mmap64(void* address, size_t size, int protection, int flags, int descriptor, off64_t place) noexcept
{
    static auto mmap = real<void*(void*, size_t, int, int, int, off64_t)>("mmap64");
    auto file = flags & MAP_SHARED ? watched(descriptor) : nullptr;
    if (file && !disk->hasSharedMemory()) {
        errno = ENODEV;
        return MAP_FAILED;
    }
    // Marked for `remainsOf`, as writes through this mapping call none of these functions.
    if (file)
        file->isShared = true;
    return mmap(address, size, protection, flags, descriptor, place);
}

void* mmap(void* address, size_t size, int protection, int flags, int descriptor, off_t place) noexcept
{
    return mmap64(address, size, protection, flags, descriptor, place);
}
}
