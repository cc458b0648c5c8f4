#pragma once
#include "app/models/logic/FightInput.h"
#include "app/models/logic/constants.h"
#include <map>

namespace logic {

/// The recorded commands of a replay, one of each kind a tick.
class Commander
{
public:
    void Init(const std::vector<Op>& records);
    const Op* PeekSpell(int tick) const { return peek(OP_FLAG_SPELL, tick); }
    const Op* PeekMode(int tick) const { return peek(OP_FLAG_MODE, tick); }
    const Op* PeekSurrender(int tick) const { return peek(OP_FLAG_SURRENDER, tick); }
    void Clear();
    /// The tick of the next command, from the given one on.
    int nextTick(int from) const;

private:
    const Op* peek(int flag, int tick) const;

    std::map<int, Op> commands_[3]; ///< by flag and tick
};

}
