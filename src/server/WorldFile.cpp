#include "server/WorldFile.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <charconv>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fmt/format.h>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

namespace server {

namespace {

// A part: the mark, its length and its digest in hexadecimal digits, and a save::World.
constexpr std::string_view WHOLE = "\1world: ", CHANGE = "\1change:";
constexpr size_t LENGTH = 16, DIGEST = 32, HEAD = WHOLE.size() + LENGTH + DIGEST;

std::string partOf(std::string_view mark, const save::World& world)
{
    std::string bytes = world.SerializePartialAsString();
    return fmt::format("{}{:016x}{}", mark, bytes.size(), vz::md5(bytes)) + bytes;
}

/// The bytes of the part that begins the text, or nothing when it isn't whole.
std::optional<std::string_view> readPart(std::string_view text)
{
    size_t length = 0;
    if (text.size() < HEAD)
        return {};
    auto digits = text.substr(WHOLE.size(), LENGTH);
    std::from_chars(digits.data(), digits.data() + LENGTH, length, 16);
    if (length > text.size() - HEAD)
        return {};
    auto bytes = text.substr(HEAD, length);
    return vz::md5(bytes) == text.substr(WHOLE.size() + LENGTH, DIGEST) ? std::optional(bytes) : std::nullopt;
}

/// A world put together from its parts.
class Builder
{
public:
    bool isWhole = false; // some file began well
    bool isDamaged = false;

    /// Files come in the order of their age. Where one doesn't begin well, its changes go on from the one before.
    void read(std::string_view text)
    {
        isDamaged = text.empty();
        if (readOld(text))
            return;
        while (!text.empty()) {
            if (auto bytes = readPart(text)) {
                take(*bytes, text.starts_with(WHOLE));
                text.remove_prefix(HEAD + bytes->size());
                continue;
            }
            isDamaged = true;
            text.remove_prefix(std::min({text.find(WHOLE, 1), text.find(CHANGE, 1), text.size()}));
        }
    }

    save::World take() { return std::move(world_); }

private:
    /// Before there were parts, a file was the world and nothing else.
    bool readOld(std::string_view text)
    {
        save::World world;
        bool isOld = !text.starts_with('\1') && world.ParseFromArray(text.data(), static_cast<int>(text.size())) &&
                     world.opened() > 0;
        if (isOld)
            take(text, true);
        return isOld;
    }

    void take(std::string_view bytes, bool isNew)
    {
        save::World part;
        part.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()));
        if (isNew) {
            world_.Clear();
            players_.clear();
        }
        isWhole |= isNew;
        auto players = std::move(*part.mutable_players());
        auto state = std::move(*part.mutable_state());
        part.clear_players();
        part.clear_state();
        world_.MergeFrom(part);
        for (auto& player : players) {
            auto [place, isFirst] = players_.emplace(player.account(), world_.players_size());
            auto& kept = isFirst ? *world_.add_players() : *world_.mutable_players(place->second);
            kept.set_account(player.account());
            kept.set_token(player.token());
            put(*kept.mutable_state(), *player.mutable_state());
        }
        put(*world_.mutable_state(), state);
    }

    using State = google::protobuf::RepeatedPtrField<save::Kept>;
    static void put(State& state, State& changed)
    {
        for (auto& change : changed) {
            auto old = std::ranges::find(state, change.type(), &save::Kept::type);
            (old == state.end() ? *state.Add() : *old) = std::move(change);
        }
    }

    save::World world_;
    std::map<std::string, int> players_; // their places, by account
};

bool exists(const std::string& path)
{
    std::error_code error;
    return std::filesystem::exists(path, error) || error;
}

/// What can't be used is kept for somebody who can mend it.
void putAside(const std::string& path)
{
    std::string aside = path + ".broken";
    for (int number = 2; exists(aside); number++)
        aside = fmt::format("{}.broken{}", path, number);
    if (std::rename(path.c_str(), aside.c_str()) == 0)
        vz::logError("{} is damaged and is now {}", path, aside);
}

}

WorldFile::WorldFile(std::string path) : path_(std::move(path)) {}

WorldFile::~WorldFile()
{
    for (int file : {file_, lock_})
        if (file >= 0)
            ::close(file);
}

std::vector<std::string> WorldFile::files(const std::string& path)
{
    return {path, path + ".1", path + ".2", path + ".new", path + ".lock", path + ".broken"};
}

void WorldFile::lock()
{
    lock_ = ::open((path_ + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock_ >= 0 && ::flock(lock_, LOCK_EX | LOCK_NB) != 0)
        throw std::runtime_error(path_ + " belongs to a server that is running");
}

std::optional<save::World> WorldFile::load()
{
    if (path_.empty())
        return {};
    lock();
    Builder builder;
    std::vector<std::string> damaged;
    bool isThere = false;
    for (auto& path : {path_ + ".2", path_ + ".1", path_}) {
        if (!exists(path))
            continue;
        auto text = vz::readFile(path);
        if (!text)
            throw std::runtime_error(fmt::format("{} can't be read: {}", path, std::strerror(errno)));
        isThere = true;
        builder.read(*text);
        if (builder.isDamaged)
            damaged.push_back(path);
    }
    if (!isThere)
        return {};
    if (!builder.isWhole) // going on with what is left would give the numbers of lost players to others
        throw std::runtime_error(
            fmt::format("no copy of the world is whole: {}. Mend one, or take them away to begin a "
                        "new world",
                        fmt::join(damaged, ", ")));
    std::ranges::for_each(damaged, putAside);
    return builder.take();
}

bool WorldFile::begin(const save::World& world)
{
    if (path_.empty())
        return true;
    std::string part = partOf(WHOLE, world), fresh = path_ + ".new";
    int file = ::open(fresh.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0 || !vz::writeAll(file, part)) {
        vz::logError("can't write {}: {}", fresh, std::strerror(errno));
        if (file >= 0)
            ::close(file);
        std::remove(fresh.c_str());
        return false;
    }
    // At every moment the newest world has the file's own name.
    std::rename((path_ + ".1").c_str(), (path_ + ".2").c_str());
    if (::link(path_.c_str(), (path_ + ".1").c_str()) != 0 && errno != ENOENT)
        vz::logError("no copy of {}: {}", path_, std::strerror(errno));
    if (std::rename(fresh.c_str(), path_.c_str()) != 0) {
        vz::logError("can't write {}: {}", path_, std::strerror(errno));
        ::close(file);
        return false;
    }
    vz::syncFolder(path_);
    if (file_ >= 0)
        ::close(file_);
    file_ = file;
    whole_ = size_ = part.size();
    return true;
}

bool WorldFile::add(const save::World& changes)
{
    if (path_.empty())
        return true;
    std::string part = partOf(CHANGE, changes);
    if (file_ >= 0 && vz::writeAll(file_, part)) {
        size_ += part.size();
        return true;
    }
    vz::logError("can't write {}: {}", path_, std::strerror(errno));
    if (file_ >= 0 && ::ftruncate(file_, static_cast<off_t>(size_)) != 0) {
        ::close(file_); // nothing may follow a piece of a part
        file_ = -1;
    }
    return false;
}

}
