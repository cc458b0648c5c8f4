#pragma once

/// Error codes of rooms. Like all error codes, each is the id of its text.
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
