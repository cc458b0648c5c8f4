#pragma once
#include "message/common.pb.h"
#include "vz/Log.h"

/// Calls with every field that a change names, and its value: the mask has a bit for each field, lowest first, and the
/// values follow in the same order. Fields from `count` on mean nothing to us, and those without a value stay as they
/// are.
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
