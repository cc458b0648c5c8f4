#pragma once
#include "server/Player.h"
#include "server/Residents.h"
#include "server/Server.h"
#include "server/friends.h"
#include "server/guild.h"
#include "server/lineups.h"

namespace server {

/// What one player sees of another when he taps his name. Every kind of card has these fields.
template<class Card>
void describe(Player& viewer, Player& who, int64_t lineup, Card& card)
{
    auto& info = who.info();
    card.set_owner(info.id());
    card.set_district(info.district());
    card.set_district_name(info.server_name());
    card.set_guid(info.guid());
    card.set_name(info.nickname());
    card.set_level(info.level());
    card.set_vip(info.vip());
    card.set_avatar(info.avatar());
    card.set_frame(info.frame());
    card.set_ability(info.ability());
    card.set_guild(guildNameOf(who));
    card.set_offline_time(awaySince(who));
    card.set_friend_status(static_cast<int64_t>(relationOf(viewer, info.id())));
    auto& units = lineupOf(who, lineup).units();
    for (int i = 0; i < units.size(); i++) {
        auto hero = units[i] ? who.hero(units[i]) : nullptr;
        if (!hero)
            continue;
        auto& shown = *card.mutable_lineups()->add_hero();
        shown.set_entry(hero->entry());
        shown.set_quality(hero->quality());
        shown.set_star(hero->star());
        shown.set_star_level(hero->star_level());
        shown.set_level(hero->level());
        shown.set_grade(hero->grade());
        shown.set_ability(hero->ability());
        shown.set_position(i + 1);
    }
}

}
