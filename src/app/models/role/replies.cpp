#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/festival.h"
#include "app/manager/events/heroes.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "message/activity.pb.h"
#include "message/artifact.pb.h"
#include "message/bag.pb.h"
#include "message/battle.pb.h"
#include "message/carnival.pb.h"
#include "message/escort.pb.h"
#include "message/explore.pb.h"
#include "message/guild.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message/pokedex.pb.h"
#include "message/practice.pb.h"
#include "message/recruit.pb.h"
#include "message/relic.pb.h"
#include "message/rune.pb.h"
#include "message/store.pb.h"
#include "message/tournament.pb.h"
#include "vz/Button.h"

namespace {

enum Text : int64_t { TEXT_SHARED = 8054, TEXT_DIAMONDS = 500000533, TEXT_RECHARGED = 8053, TEXT_DIAMOND = 8040 };

}

void RoleModel::listenToReplies()
{
    onMessage(&RoleModel::dealNotification);
    onMessage(&RoleModel::onHeroGetNotify);
    onMessage(&RoleModel::onGuildInfoChangeNotify);
    onMessage(&RoleModel::onGeneralTeamInviteNotify);
    onMessage(&RoleModel::dealPayBack);
    onMessage(&RoleModel::dealLuckWish);

    // `announce` dispatches the event alone, `forwardAs` with the message.

    // Upgrades of a hero. His screen shows what each has brought.
    announce<msg::HeroUpgradeRes>(HERO_EVOLUTION);
    announce<msg::HeroUpStarRes>(HERO_UPSTAR);
    announce<msg::HeroUpLevelRes>(HERO_LEVEL_UP);
    announce<msg::HeroEquipUpqualityRes>(HERO_EQUIP_UPGRADE);
    announce<msg::HeroEquipAwakenRes>(HERO_EQUIP_AWAKEN);
    announce<msg::FetterUpgradeRes>(HERO_FETTER_UPGRADE);

    // Any screen can wait for these, also for a single kind of upgrade.
    announce<msg::HeroEquipUpqualityRes>(HERO_EQUIP_UPQUALITY_RES);
    announce<msg::HeroEquipAwakenRes>(HERO_EQUIP_AWAKEN_RES);
    announce<msg::HeroCallRes>(HERO_ACTIVE);
    announce<msg::BuyExpPotionRes>(BUY_EXP_RES);
    announce<msg::HeroUpSpellRes>(HERO_UP_SPELL);
    announce<msg::SyncSpellPointRes>(SYNC_SPELL_POINT);
    announce<msg::BuySpellPointRes>(BUY_SPELL_POINT);
    forwardAs<msg::QueryBuySpellPointRes>(QUERY_BUY_SPELL_POINT);
    announce<msg::HeroEquipDownStarRes>(EQUIP_DOWN_STARS_RES);
    announce<msg::HeroMagicLevelupRes>(MAGIC_LEVEL_UP_RES);
    forwardAs<msg::InventoryComposeRes>(INVENTORY_COMPOSE_RES);
    announce<msg::PayBackAwardRes>(GET_PAY_BACK_AWARD);
    announce<msg::PhoneBindRes>(PHONE_BIND_RESPONSE);
    forwardAs<msg::MatchGroupNotify>(MELEE_GROUP_PUBLIC_TIP_EVENT);
    forwardAs<msg::MatchMasterNotify>(MELEE_ELIMINATE_PUBLICK_TIP_EVENT);

    listenToUpgradeReplies();
    listenToRecords();
    listenToNotices();
}

/// Replies to upgrades and exchanges. What has changed comes by notifications. These replies only tell the screens that
/// the request has succeeded, and some add what luck has given, such as further levels.
void RoleModel::listenToUpgradeReplies()
{
    auto& events = app.events;
    onMessage<msg::HeroEquipUpLevelRes>([&, this](auto& reply) {
        events.dispatch(HERO_EQUIP_LEVEL_UP);
        events.dispatch(EQUIP_INTENSIFY_EVENT_TXT, {StrengthenText::LevelUp, reply.cri_hit_times(),
                                                    reply.levelup_times(), reply.level_add(), upgradesAllPieces_});
        events.dispatch(ARTIFACT_REFINE_RES); // for equipment, in spite of its name
    });
    onMessage<msg::HeroEquipRefineRes>([&](auto& reply) {
        events.dispatch(EQUIP_INTENSIFY_EVENT_TXT, {StrengthenText::Refine, reply.cri_times()});
        events.dispatch(HERO_EQUIP_AWAKEN); // tells the hero's screen of refinements too, in spite of its name
    });
    onMessage<msg::ArtifactRefineRes>([&](auto& reply) {
        events.dispatch(GROWTH_REQUESTED, {AttrStyleTYPE::ARTIFACT_REFINE});
        events.dispatch(EQUIP_INTENSIFY_EVENT_TXT, {StrengthenText::Refine, reply.cri_times()});
    });
    onMessage<msg::GachaWeekHeroRes>([&](auto& reply) {
        if (reply.has_entry())
            events.dispatch(GACHA_WEEK_HERO_RES, reply.entry());
    });
    onMessage<msg::SoulStoneConvertRes>([&, this](auto&) {
        events.dispatch(PRIZES_GAINED, {{.entry = conversion_.item, .amount = conversion_.amount}});
        events.dispatch(SOUL_STONE_CONVERT_RES);
    });
    onMessage<msg::ActiveFriendshipRes>([&, this](auto&) {
        if (state_.isInitSuccess) // nothing is announced before
            events.dispatch(ACTIVE_FRIENDSHIP_RES, friendship_);
    });
}

/// Replies that change the player's state.
void RoleModel::listenToRecords()
{
    auto& events = app.events;
    onMessage<msg::RuneDecomposeRes>([this](auto& reply) { setOneRuneData(reply.rune_id()); }); // removes the rune
    onMessage<msg::PracticeQueryRes>([&, this](auto& reply) {
        state_.runes.clear();
        for (auto& rune : reply.runes())
            state_.runes[rune.id()] = rune;
        events.dispatch(RUNE_REAL_CHANGED);
    });
    onMessage<msg::PlayerLineupNotify>([this](auto& notice) {
        setLineInfo(FIGHT_TYPE_LEVEL, {notice.units().begin(), notice.units().end()});
    });
    onMessage(&RoleModel::onSetLineupRes);
    onRefusal<msg::SetLineupRes>(&RoleModel::onSetLineupRefused);
    onMessage(&RoleModel::onFightReporterRes);
    onRefusal<msg::FightReporterRes>(&RoleModel::onFightReporterRefused);
    onMessage(&RoleModel::onCarnivalShopQueryRes);
    onMessage<msg::FundQueryRes>([&, this](auto& reply) {
        state_.fund = reply;
        if (state_.isInitSuccess)
            events.dispatch(ACTIVIETY_FUND_REDPOT_UPDATE);
    });
    onMessage<msg::ActivityDropQueryRes>([&, this](auto& reply) {
        state_.activityDrops.assign(reply.cads().begin(), reply.cads().end());
        events.dispatch(UPDATE_FESTIVAL_OPEN_CHANGE_EVENT, ACTIVITY_POS_NORMAL);
    });
    onMessage<msg::MonsterPokedexNotify>([&, this](auto& notice) {
        auto& known = state_.monstersInBook;
        known.insert(known.end(), notice.entry().begin(), notice.entry().end());
        events.dispatch(MONSTER_EVENT_NOTIFY);
    });
    onMessage(&RoleModel::onTalentUpgradeConfirmRes);
    onMessage(&RoleModel::onExploreBossBuyItemFightRes);
}

/// A line-up was saved. For the main one, the reply also has the order in which its heroes cast their ultimates.
void RoleModel::onSetLineupRes(const msg::SetLineupRes& reply)
{
    auto& order = reply.super_prioritys();
    std::vector<int64_t> formerOrder;
    if (!order.empty())
        formerOrder = std::exchange(state_.superPriorities, {order.begin(), order.end()});
    app.events.dispatch(LINE_CHANGE_RESULT, formerOrder); // nobody listens to this one at present
    app.events.dispatch(LINE_CHANGE_RESULT_RES, true);
}

void RoleModel::onSetLineupRefused()
{
    app.events.dispatch(LINE_CHANGE_RESULT_RES, false);
}

/// Takes over how much the player has bought on each day of the current carnival.
void RoleModel::onCarnivalShopQueryRes(const msg::CarnivalShopQueryRes& reply)
{
    int64_t day = getCarnivalBegin();
    for (int64_t bought : reply.carnival_shop())
        state_.carnivalShop[day++] = bought;
    if (reply.carnival_shop_size() > 0)
        app.events.dispatch(CARNIVAL_SHOP_CHANGED);
}

/// Takes over a hero's talents from the reply, because no notification tells of them.
void RoleModel::onTalentUpgradeConfirmRes(const msg::TalentUpgradeConfirmRes& reply)
{
    if (auto hero = getHeroByHeroEntry(reply.hero_entry()); hero && reply.has_talent_info())
        *hero->record.mutable_talent_info() = reply.talent_info();
    app.events.dispatch(HERO_TALENT_UP_CONFIRM);
}

/// Notes how many tickets for boss fights the player has bought today. No notification tells that.
void RoleModel::onExploreBossBuyItemFightRes(const msg::ExploreBossBuyItemFightRes& reply)
{
    if (!state_.daily) // not loaded yet
        return;
    int64_t boughtToday = reply.bought_today();
    if (!reply.has_bought_today()) { // older servers only send the tickets of this purchase
        boughtToday = state_.daily->buy_explore_fight_times();
        for (auto& tickets : reply.award())
            boughtToday += tickets.amount();
    }
    state_.daily->set_buy_explore_fight_times(boughtToday);
    app.events.dispatch(DAILY_STATS_CHANGED);
}

/// Notifications that only show something to the player.
void RoleModel::listenToNotices()
{
    auto& events = app.events;
    onMessage<msg::ExploreBossIsSharedNotify>([&](auto& notice) {
        if (notice.has_boss_info())
            events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_EXPLORE, notice});
    });
    onMessage<msg::GuildRedPacketsChangeNotify>([&](auto& notice) {
        if (notice.crp().is_grant()) // somebody has given a new packet; else one is empty now
            events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_GUILD_RED_PACKET, notice});
    });
    onMessage<msg::GuildExchangeOwnerNotify>([&](auto& notice) { // others have given what the player had asked for
        events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_DONATE, notice});
    });
    onMessage<msg::TransportArriveNotify>([&](auto& notice) {
        events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_TRANSPORT, notice});
    });
    onMessage<msg::RelicRobNotify>([&](auto& notice) {
        events.dispatch(SHOW_NOTIFY_TIPS, {NOTIFY_EXPLORE_ARTIFACT_ROBBED, notice});
    });

    onMessage<msg::ExploreBossFriendsSharedRes>([](auto&) { toast(text(TEXT_SHARED), colors::ITEM_NAME_ORGIN_COLOR); });
    onMessage<msg::GoldDiamondBuyDiamondRes>([](auto&) { toast(TEXT_DIAMONDS); });
    onMessage<msg::RechargeNotify>([](auto& notice) {
        vz::playButtonSound("DIAMOND");
        toast(text(TEXT_RECHARGED) + text(WORD_GAINED) + std::to_string(notice.diamond()) + text(TEXT_DIAMOND),
              colors::ITEM_NAME_ORGIN_COLOR);
    });
}

/// Buys potions that give heroes experience. Other items have other requests, in spite of the name.
void RoleModel::buyItem(int64_t item, int64_t amount)
{
    msg::BuyExpPotionReq request;
    request.set_item(item);
    request.set_amount(amount);
    send(request);
}

void RoleModel::syncSpellPointReq()
{
    send(msg::SyncSpellPointReq());
}

void RoleModel::buySpellPointReq()
{
    send(msg::BuySpellPointReq());
}

void RoleModel::queryBuySpellPointReq()
{
    send(msg::QueryBuySpellPointReq());
}

void RoleModel::phoneBindReq(const std::string& phone)
{
    ask<msg::PhoneBindReq>([&](auto& request) { request.set_phone(phone); });
}
