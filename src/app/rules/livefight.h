#pragma once
#include "app/models/logic/FightInput.h"
#include "vz/Bytes.h"
#include <array>
#include <optional>
#include <span>

/// The protocol between client and fight server while two players fight live. The first byte of each packet is its
/// command.
namespace live {

enum Command : uint8_t {
    LOGIN = 1,
    PREPARED = 2,
    OPERATION = 3, // of the player
    FINISH = 4,
    QUERY_OPERATIONS = 5,
    PING = 7,
    TALK = 8, // an emoticon for the other player
    START = 65,
    OPERATIONS = 66, // of both players, for the next ticks
};

/// A player's command as the server sends it to both. Its tick follows from its position in the packet.
struct Operation
{
    static constexpr size_t BYTES = 5;

    uint8_t flag = 0;
    uint8_t guid = 0;  // the caster, or the team that changes its mode
    uint8_t value = 0; // the spell's slot, or the mode
    uint16_t team = 0;

    static Operation read(vz::ByteReader& packet);
    void write(vz::ByteWriter& packet) const;
    /// As the engine's command. Empty for an unknown flag.
    std::optional<logic::Op> at(int tick) const;
};

/// The result of a fight, as a client reports it.
struct Finish
{
    uint8_t result = 0, star = 0;
    std::array<uint16_t, 3> random{}; // part of the packet, but without a meaning
};
/// Encodes the result with the fight's random table, which only the players of the fight know.
std::string write(const Finish& finish, std::span<const double> urandom);
Finish readFinish(vz::ByteReader& packet, std::span<const double> urandom);

}
