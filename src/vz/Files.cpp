#include "vz/Files.h"
#include "vz/Log.h"
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace vz {

namespace fs = std::filesystem;

std::optional<std::string> readFile(const std::string& path)
{
    std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "rb"), std::fclose);
    if (!file)
        return {};
    std::string bytes;
    char block[65536];
    while (size_t size = std::fread(block, 1, sizeof block, file.get()))
        bytes.append(block, size);
    if (std::ferror(file.get())) // a folder opens, but doesn't read
        return {};
    return bytes;
}

/// Writes everything to an open file, and waits until it is on the disk.
static bool writeToDisk(int file, std::string_view bytes)
{
    while (!bytes.empty()) {
        ssize_t written = ::write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        bytes.remove_prefix(static_cast<size_t>(written));
    }
    return ::fdatasync(file) == 0;
}

void syncFolderOf(const std::string& file)
{
    // A file's name stands in its folder, which has to be written to the disk as well.
    auto path = fs::path(file).parent_path();
    int folder = ::open(path.empty() ? "." : path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (folder < 0)
        return;
    ::fsync(folder);
    ::close(folder);
}

bool writeFile(const std::string& path, std::string_view bytes, unsigned mode)
{
    std::string fresh = path + ".new";
    int file = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, mode);
    bool written = file >= 0 && writeToDisk(file, bytes);
    if (file >= 0)
        written &= ::close(file) == 0;
    if (written && std::rename(fresh.c_str(), path.c_str()) == 0)
        return true;
    logError("can't write {}: {}", path, std::strerror(errno));
    std::remove(fresh.c_str());
    return false;
}

std::string programFolder()
{
    std::error_code error;
    auto program = fs::read_symlink("/proc/self/exe", error);
    return error ? "." : program.parent_path().string();
}

// --- a folder

Folder::Folder(std::string path) : path_(std::move(path))
{
    while (path_.size() > 1 && path_.ends_with('/'))
        path_.pop_back();
}

std::optional<std::string> Folder::path(std::string_view name) const
{
    if (name.find('\0') != std::string_view::npos || fs::path(name).is_absolute())
        return {};
    // Symbolic links are resolved first, so that no link in the folder leads out of it.
    std::error_code error;
    auto root = fs::weakly_canonical(fs::absolute(path_), error);
    auto real = fs::weakly_canonical(fs::absolute(path_) / name, error);
    if (error)
        return {};
    auto [rootEnd, _] = std::mismatch(root.begin(), root.end(), real.begin(), real.end());
    if (rootEnd != root.end()) {
        logError("{} lies outside {}", name, path_);
        return {};
    }
    return path_ + "/" + std::string(name);
}

bool Folder::has(std::string_view name) const
{
    std::error_code error;
    auto at = path(name);
    return at && fs::is_regular_file(*at, error);
}

bool Folder::hasFolder(std::string_view name) const
{
    std::error_code error;
    auto at = path(name);
    return at && fs::is_directory(*at, error);
}

std::optional<std::string> Folder::read(std::string_view name) const
{
    auto at = path(name);
    return at ? readFile(*at) : std::nullopt;
}

bool Folder::write(std::string_view name, std::string_view bytes) const
{
    auto at = path(name);
    if (!at)
        return false;
    std::error_code error;
    fs::create_directories(fs::path(*at).parent_path(), error);
    return writeFile(*at, bytes);
}

bool Folder::makeFolder(std::string_view name) const
{
    auto at = path(name);
    std::error_code error;
    if (at)
        fs::create_directories(*at, error);
    return at && fs::is_directory(*at, error);
}

bool Folder::remove(std::string_view name) const
{
    auto at = path(name);
    std::error_code error;
    if (!at || fs::equivalent(*at, path_, error))
        return false; // the folder itself stays
    return fs::remove_all(*at, error) > 0 && !error;
}

// --- the game's folders

Files& Files::get()
{
    static Files files;
    return files;
}

void Files::open(const std::string& writable, const std::string& cache)
{
    writable_ = Folder(writable);
    cache_ = Folder(cache);
    writable_.makeFolder("");
    cache_.makeFolder("");
}

void Files::addSearchPath(const std::string& folder)
{
    removeSearchPath(folder);
    searched_.insert(searched_.begin(), Folder(folder));
}

void Files::removeSearchPath(std::string_view folder)
{
    std::erase_if(searched_, [wanted = Folder(std::string(folder))](auto& one) { return one.path() == wanted.path(); });
}

std::optional<std::string> Files::find(std::string_view name) const
{
    for (auto& folder : searched_)
        if (folder.has(name) || folder.hasFolder(name))
            return folder.path(name);
    return {};
}

}
