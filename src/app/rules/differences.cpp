#include "app/rules/differences.h"
#include "app/rules/equipment.h"
#include "app/rules/spirit.h"
#include "message/hero.pb.h"
#include "message/login.pb.h"

namespace differences {

void compare(Deltas& deltas, Kind kind, int64_t refer, const Values* before, const Values& after,
             size_t fieldsAlwaysSent)
{
    msg::NotificationDelta delta;
    std::string flags; // a bit for each field, set if it is sent
    bool hasAnyChanged = false;
    for (size_t id = 0; id < after.size(); id++) {
        if (!after[id]) // a number that stands for no field
            continue;
        bool hasChanged = !before || (*before)[id] != after[id];
        hasAnyChanged |= hasChanged;
        bool isSentAnyway = id < fieldsAlwaysSent;
        if (!hasChanged && !isSentAnyway)
            continue;
        flags.resize(std::max(flags.size(), id / 8 + 1));
        flags[id / 8] |= static_cast<char>(1 << id % 8);
        delta.add_data(*after[id]);
    }
    if (!hasAnyChanged)
        return;
    delta.set_ident(kind);
    delta.set_refer(refer);
    delta.set_flags(flags);
    *deltas.Add() = std::move(delta);
}

namespace {

/// The first field of a record that can be removed. A removed one is sent without the others.
enum Operation : int64_t { REMOVED, CHANGED };

/// Compares lists of belongings, which players can gain and lose. A changed one is sent with all its fields, because
/// the client may not have it yet. Of a lost one only the first field is sent, which says `REMOVED`.
template<class Record>
void compareOwned(Deltas& deltas, Kind kind, const List<Record>& before, const List<Record>& after,
                  Values (*values)(const Record&))
{
    compare(deltas, kind, before, after, &Record::id, values, ALL);
    auto owned = byKey(after, &Record::id);
    for (auto& record : before)
        if (!owned.contains(record.id()))
            compare(deltas, kind, record.id(), nullptr, {REMOVED});
}

/// In the order of `NOTIFY_AF`, which has no field for the id: the notification names the artifact by its `refer`.
Values artifactValues(const msg::ArtifactRecord& artifact)
{
    Values values{CHANGED,        artifact.entry(), artifact.hero_entry(),  artifact.position(),
                  artifact.exp(), artifact.level(), artifact.refine_part(), artifact.refine_level()};
    append(values, artifact.gemstone(), GEM_SOCKETS);
    return values;
}

/// In the order of `NOTIFY_ES`.
Values spiritValues(const msg::ElementSpriteRecord& spirit)
{
    Values values{CHANGED, spirit.id(), spirit.entry(), spirit.hero_entry(), spirit.level()};
    append(values, spirit.holes(), SPIRIT_HOLES);
    return values;
}

/// In the order of `NOTIFY_EJ`.
Values jewelValues(const msg::ElementJewelRecord& jewel)
{
    return {CHANGED, jewel.id(), jewel.entry(), jewel.hero_entry(), jewel.position(), jewel.exp(), jewel.sprite_id()};
}

/// In the order of `NOTIFY_DC`.
Values crystalValues(const msg::DragonCrystalRecord& crystal)
{
    return {CHANGED,         crystal.id(),       crystal.entry(),     crystal.position(), crystal.level_exp(),
            crystal.level(), crystal.star_exp(), crystal.star_level()};
}

}

void compareBelongings(Deltas& deltas, const msg::QueryMyselfHeroRes& before, const msg::QueryMyselfHeroRes& after)
{
    compareOwned(deltas, proto::ARTIFACT_CHANGE, before.artifacts(), after.artifacts(), artifactValues);
    compareOwned(deltas, proto::ELEMENT_SPRITE_CHANGE, before.element_sprite(), after.element_sprite(), spiritValues);
    compareOwned(deltas, proto::ELEMENT_JEWEL_CHANGE, before.element_jewel(), after.element_jewel(), jewelValues);
    compareOwned(deltas, proto::DRAGON_CRYSTAL_CHANGE, before.dragon_crystal(), after.dragon_crystal(), crystalValues);
}

}
