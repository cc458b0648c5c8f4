#include "server/oldWorld.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <charconv>
#include <filesystem>
#include <map>

namespace server {

namespace {

// A part: the mark, its length and its digest in hexadecimal digits, and a save::World.
constexpr std::string_view WHOLE = "\1world: ", CHANGE = "\1change:";
constexpr size_t LENGTH = 16, DIGEST = 32, HEAD = WHOLE.size() + LENGTH + DIGEST;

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
    bool hasWorld = false;  // one of the files had a whole world
    bool isDamaged = false; // the last one

    /// Reads a file; the oldest comes first. If the world at its beginning is damaged, its changes are made to the
    /// world of the file before.
    void read(std::string_view text)
    {
        isDamaged = text.empty();
        if (readWorldWithoutParts(text))
            return;
        while (!text.empty()) {
            if (auto bytes = readPart(text)) {
                add(*bytes, text.starts_with(WHOLE));
                text.remove_prefix(HEAD + bytes->size());
                continue;
            }
            isDamaged = true;
            text.remove_prefix(std::min({text.find(WHOLE, 1), text.find(CHANGE, 1), text.size()})); // to the next part
        }
    }

    save::World take() { return std::move(world_); }

private:
    /// Before there were parts, a file was the world and nothing else. False if the file isn't of that time.
    bool readWorldWithoutParts(std::string_view text)
    {
        save::World world;
        bool hasParts = text.starts_with('\1');
        bool isParsed = !hasParts && world.ParseFromArray(text.data(), static_cast<int>(text.size()));
        // Other bytes may be parsed by chance, but only a world says when it was opened.
        bool isWorld = isParsed && world.opened() > 0;
        if (isWorld)
            add(text, /*isWhole=*/true);
        return isWorld;
    }

    /// Adds a part: a whole world, which replaces the one before, or changes of that one.
    void add(std::string_view bytes, bool isWhole)
    {
        save::World part;
        part.ParsePartialFromArray(bytes.data(), static_cast<int>(bytes.size()));
        if (isWhole) {
            world_.Clear();
            players_.clear();
        }
        hasWorld |= isWhole;
        for (auto& player : *part.mutable_players())
            updatePlayer(player);
        updateMessages(*world_.mutable_state(), *part.mutable_state());
        // Only single values are left, which `MergeFrom` replaces by the newer ones. To lists it would append.
        part.clear_players();
        part.clear_state();
        world_.MergeFrom(part);
    }

    /// Updates a player of the world, or adds a new one.
    void updatePlayer(save::Player& changed)
    {
        auto [place, isNew] = players_.emplace(changed.account(), world_.players_size());
        auto& player = isNew ? *world_.add_players() : *world_.mutable_players(place->second);
        player.set_account(changed.account());
        player.set_token(changed.token());
        updateMessages(*player.mutable_state(), *changed.mutable_state());
    }

    using State = google::protobuf::RepeatedPtrField<save::Kept>;
    /// Replaces the messages that have changed, and adds new ones.
    static void updateMessages(State& state, State& changed)
    {
        for (auto& change : changed) {
            auto old = std::ranges::find(state, change.type(), &save::Kept::type);
            (old == state.end() ? *state.Add() : *old) = std::move(change);
        }
    }

    save::World world_;
    std::map<std::string, int> players_; // their places, by account
};

}

/// The oldest first.
static std::vector<std::string> filesOf(const std::string& path)
{
    std::vector<std::string> files{path + ".2", path + ".1", path};
    std::erase_if(files, [](auto& file) { return !std::filesystem::exists(file); });
    return files;
}

std::optional<save::World> readOldWorld(const std::string& path)
{
    Builder builder;
    for (auto& file : filesOf(path)) {
        builder.read(vz::readFile(file).value_or(""));
        if (builder.isDamaged)
            vz::logError("{} is damaged", file);
    }
    return builder.hasWorld ? std::optional(builder.take()) : std::nullopt;
}

void renameOldWorld(const std::string& path)
{
    for (auto& file : filesOf(path)) {
        std::filesystem::remove(file + ".old");
        std::filesystem::create_hard_link(file, file + ".old");
        if (file != path) // the old world stays at `path` until the new one replaces it, so a crash loses nothing
            std::filesystem::remove(file);
    }
}

}
