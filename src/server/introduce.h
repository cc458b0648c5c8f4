#pragma once
#include "message/login.pb.h"

namespace server {

/// Tells in a record of any kind who somebody is: his name, level, face and frame.
template<class Record>
void introduce(Record& record, const msg::RoleInfo& who)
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
