#include "app/rules/livefight.h"
#include "app/models/logic/constants.h"

namespace live {

Operation Operation::read(vz::ByteReader& packet)
{
    Operation operation;
    operation.flag = packet.read<uint8_t>();
    operation.guid = packet.read<uint8_t>();
    operation.value = packet.read<uint8_t>();
    operation.team = packet.read<uint16_t>();
    return operation;
}

void Operation::write(vz::ByteWriter& packet) const
{
    packet.write<uint8_t>(flag).write<uint8_t>(guid).write<uint8_t>(value).write<uint16_t>(team);
}

std::optional<logic::Op> Operation::at(int tick) const
{
    // The engine's command has no field for the team, so the team takes one that this kind of command doesn't need.
    switch (flag) {
    case logic::OP_FLAG_SPELL: // a unit casts the spell in a slot
        return logic::Op{.tick = tick, .guid = guid, .spell = value, .flag = flag, .mode = team};
    case logic::OP_FLAG_MODE: // a team changes its mode
        return logic::Op{.tick = tick, .guid = guid, .spell = team, .flag = flag, .mode = value};
    case logic::OP_FLAG_SURRENDER: // the team gives up
        return logic::Op{.tick = tick, .guid = team, .flag = flag};
    default:
        return {};
    }
}

namespace {

// Places in the random table: what encodes the result, and what the stars.
constexpr size_t OF_RESULT = 11, OF_STAR = 47, TABLE_SIZE = 64;

/// Encodes a byte of the result with a number of the fight's random table, so that only players of this fight can
/// report a valid one. The same call decodes it again. Fights without a complete table send the byte as it is.
uint8_t encodeOrDecode(uint8_t value, std::span<const double> urandom, size_t place)
{
    if (urandom.size() < TABLE_SIZE)
        return value;
    auto number = static_cast<uint32_t>(urandom[place]); // the server draws whole numbers from 0 to 9999
    return static_cast<uint8_t>(value ^ (number & 0xff));
}

}

std::string write(const Finish& finish, std::span<const double> urandom)
{
    vz::ByteWriter packet;
    packet.write<uint8_t>(FINISH)
        .write<uint8_t>(encodeOrDecode(finish.result, urandom, OF_RESULT))
        .write<uint8_t>(encodeOrDecode(finish.star, urandom, OF_STAR));
    for (uint16_t value : finish.random) // three numbers that belong to the packet, but have no meaning
        packet.write<uint16_t>(value);
    return packet.bytes;
}

Finish readFinish(vz::ByteReader& packet, std::span<const double> urandom)
{
    Finish finish;
    finish.result = encodeOrDecode(packet.read<uint8_t>(), urandom, OF_RESULT);
    finish.star = encodeOrDecode(packet.read<uint8_t>(), urandom, OF_STAR);
    for (auto& value : finish.random)
        value = packet.read<uint16_t>();
    return finish;
}

}
