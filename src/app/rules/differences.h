#pragma once
#include "app/rules/protocol.h"
#include "message/common.pb.h"
#include <map>
#include <optional>
#include <vector>

namespace msg {
class QueryMyselfHeroRes;
}

/// Writes notifications of what differs between two states of a player.
namespace differences {

using Deltas = google::protobuf::RepeatedPtrField<msg::NotificationDelta>;

/// The fields of one record in the order of their ids.
using Values = std::vector<std::optional<int64_t>>;
constexpr std::nullopt_t UNUSED = std::nullopt; // an id that the client gives no field

using Kind = proto::NOTIFICATION;
constexpr size_t FIRST = 1, ALL = SIZE_MAX; // for `fieldsAlwaysSent`

/// Adds a notification with the fields that differ from `before`; if that is null, with all of them. With any change
/// the first `fieldsAlwaysSent` fields are sent, too: they tell which record is meant, or the client replaces the whole
/// record.
void compare(Deltas& deltas, Kind kind, int64_t refer, const Values* before, const Values& after,
             size_t fieldsAlwaysSent = 0);

/// Compares a record that is the only one of its kind.
template<class Record>
void compare(Deltas& deltas, Kind kind, const Record& before, const Record& after, Values (*values)(const Record&))
{
    constexpr int64_t NO_ID = 0; // the kind alone says which record is meant
    auto old = values(before);
    compare(deltas, kind, NO_ID, &old, values(after));
}

template<class Record>
using List = google::protobuf::RepeatedPtrField<Record>;

template<class Record, class Key>
std::map<int64_t, const Record*> byKey(const List<Record>& list, Key key)
{
    std::map<int64_t, const Record*> found;
    for (auto& record : list)
        found[(record.*key)()] = &record;
    return found;
}

/// Compares two lists of records, which have their ids in the field `key`. Doesn't tell which records are gone.
template<class Record, class Key>
void compare(Deltas& deltas, Kind kind, const List<Record>& before, const List<Record>& after, Key key,
             Values (*values)(const Record&), size_t fieldsAlwaysSent = 0)
{
    auto oldRecords = byKey(before, key);
    for (auto& record : after) {
        int64_t id = (record.*key)();
        auto found = oldRecords.find(id);
        if (found == oldRecords.end()) { // a new record
            compare(deltas, kind, id, nullptr, values(record), fieldsAlwaysSent);
            continue;
        }
        auto oldValues = values(*found->second);
        compare(deltas, kind, id, &oldValues, values(record), fieldsAlwaysSent);
    }
}

/// Adds the fields of a list that always has the same size. Entries that the record lacks are 0.
template<class Number>
void append(Values& values, const google::protobuf::RepeatedField<Number>& list, int size)
{
    for (int i = 0; i < size; i++)
        values.push_back(i < list.size() ? list[i] : 0);
}

/// The player's artifacts, spirits, jewels and crystals.
void compareBelongings(Deltas& deltas, const msg::QueryMyselfHeroRes& before, const msg::QueryMyselfHeroRes& after);

}
