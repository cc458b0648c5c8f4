#pragma once
#include "app/manager/events/role.h"
#include "app/rules/notification.h"

/// Copies the fields into a record by its setters; a field without one is dropped with its value.
template<class Record, size_t COUNT>
void copyFields(const msg::NotificationDelta& delta, Record& record, void (Record::*const (&setters)[COUNT])(int64_t))
{
    forEachField(delta, COUNT, [&](int field, int64_t value) {
        if (setters[field])
            (record.*setters[field])(value);
    });
}

inline FieldValues readFields(const msg::NotificationDelta& delta, int count)
{
    FieldValues values;
    forEachField(delta, count, [&](int field, int64_t value) { values[field] = value; });
    return values;
}
