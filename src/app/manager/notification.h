#pragma once
#include "message/common.pb.h"

/// Calls with every field that a change names, and its value: the mask has a bit for each field, lowest first, and the
/// values follow in the same order.
template<class Call>
void forEachField(const msg::NotificationDelta& change, Call call)
{
    auto& flags = change.flags();
    int next = 0;
    for (size_t field = 0; field < flags.size() * 8 && next < change.data_size(); field++)
        if (flags[field / 8] >> field % 8 & 1)
            call(static_cast<int>(field), change.data(next++));
}
