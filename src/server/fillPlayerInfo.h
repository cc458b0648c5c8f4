#pragma once
#include "message/login.pb.h"

namespace server {

/// Fills in who a player is, in a record of any type: name, level, avatar and frame.
template<class Record>
void fillPlayerInfo(Record& record, const msg::RoleInfo& who)
{
    if constexpr (requires { record.set_name(who.nickname()); })
        record.set_name(who.nickname());
    else
        record.set_nickname(who.nickname());
    record.set_level(who.level());
    record.set_avatar(who.avatar());
    record.set_frame(who.frame());
}

}
