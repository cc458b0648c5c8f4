#pragma once
#include "message/common.pb.h"
#include "vz/Log.h"

/// Calls the function for every field in a change notification, with its value. The mask has a bit for each field,
/// lowest first, and the values follow in the same order. Unknown fields, from `count` on, are skipped, and so are
/// fields without a value.
template<class Call>
void forEachField(const msg::NotificationDelta& change, int count, Call call)
{
    auto& flags = change.flags();
    int next = 0;
    for (int field = 0; field < static_cast<int>(flags.size()) * 8; field++) {
        if (!(flags[static_cast<size_t>(field) / 8] >> field % 8 & 1))
            continue;
        if (field >= count)
            return vz::logError("Change {} names a field {}, there are {}", change.ident(), field, count);
        if (next == change.data_size())
            return vz::logError("Change {} has no value for field {}", change.ident(), field);
        call(field, change.data(next++));
    }
}
