#pragma once

/// Why a room can't do what a player asks for. Each is the id of its text, as all error codes.
enum RoomRefusal : int {
    ROOM_FULL = 14120,
    ROOM_GONE,
    ROOM_CLOSED,
    ROOM_FOR_GUILD,
    ROOM_NOT_READY = 14125,
    ROOM_LEADER_ONLY,
    ROOM_TOO_FEW,
    ROOM_SEAT_TAKEN,
};
