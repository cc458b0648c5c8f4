/*
 * Holds the state of the older guild boss in one message, data_, which an enter reply replaces as
 * a whole and later replies and notifications patch. The getters read that copy, so handlers
 * update it before they dispatch. Fights and purchases are counted here on each reply, until the
 * next enter reply brings the server's numbers.
 */
#include "app/models/guildboss/GuildGVEModel.h"
#include "app/models/RoleBase.h"

GuildGVEModel::GuildGVEModel()
{
    onReply(&GuildGVEModel::onGveEnterRes);
    onReply(&GuildGVEModel::onGveEnterFightRes);
    onReply(&GuildGVEModel::onGveBuyFightTimesRes);
    onReply(&GuildGVEModel::onGveBuyBuffRes);
    onReply(&GuildGVEModel::onGveGetDailyAwardRes);
    onReply(&GuildGVEModel::onGveGetAttackAwardRes);
    onMessage<msg::GveChangeNotify>([this](auto& notice) {
        *data_.mutable_info() = notice.info();
        *data_.mutable_attack_awards() = notice.attack_awards();
        events.dispatch(GUILD_GVE_INFO_CHANGE);
    });
    onMessage<msg::GveBuffNotify>([this](auto& notice) {
        data_.set_buff_effect(notice.buff_effect());
        events.dispatch(GUILD_GVE_INFO_CHANGE);
    });
}

/// Adds up the prizes; each item once, sorted by id.
static Prizes sumOf(const google::protobuf::RepeatedField<int64_t>& drops)
{
    // The key has both refer and category, so equal ids of different categories stay apart. The
    // map's order sorts the result.
    std::map<std::pair<int64_t, int64_t>, msg::ClientPrizeEntry> sums;
    for (int64_t drop : drops)
        for (auto& prize : app.role().getItemsByDropId(drop)) {
            auto& sum = sums[{prize.refer(), prize.category()}];
            // The amount so far must be saved, because copying the prize overwrites it. Amounts of
            // 5 and then 3 give 0 + 5, then 5 + 3 = 8.
            int64_t before = sum.amount();
            sum = prize;
            sum.set_amount(before + prize.amount());
        }
    Prizes prizes;
    for (auto& [thing, sum] : sums)
        prizes.push_back(sum);
    return prizes;
}

Prizes GuildGVEModel::getDailyAwardDrop() const
{
    google::protobuf::RepeatedField<int64_t> drop;
    drop.Add(data_.daily_award_drop_id());
    return sumOf(drop);
}

Prizes GuildGVEModel::getAttackAwards() const
{
    return sumOf(data_.attack_awards());
}

void GuildGVEModel::onGveEnterRes(const msg::GveEnterRes& reply)
{
    data_ = reply;
    events.dispatch(GUILD_GVE_INFO_CHANGE);
}

/// The fight begins, and takes the place of the screen. So no GUILD_GVE_INFO_CHANGE has to draw the new numbers there.
void GuildGVEModel::onGveEnterFightRes(const msg::GveEnterFightRes& reply)
{
    data_.set_rest_fight_times(data_.rest_fight_times() - 1);
    // canClaimDaily reads this count: going from 2 to 3 makes the daily prize claimable, unless it
    // was already taken.
    data_.set_own_fight_times(data_.own_fight_times() + 1);
    events.dispatch(GVE_ENTER_FIGHT_RES, reply);
}

void GuildGVEModel::onGveBuyFightTimesRes(const msg::GveBuyFightTimesRes&)
{
    data_.set_rest_fight_times(data_.rest_fight_times() + 1);
    data_.set_buy_fight_times(data_.buy_fight_times() + 1);
    events.dispatch(GUILD_GVE_INFO_CHANGE);
}

/// Only counts the purchase; the buff itself comes as a notification to all members.
void GuildGVEModel::onGveBuyBuffRes(const msg::GveBuyBuffRes&)
{
    data_.set_buy_buff_times(data_.buy_buff_times() + 1);
}

void GuildGVEModel::onGveGetDailyAwardRes(const msg::GveGetDailyAwardRes&)
{
    // Set before the events, so that listeners already find canClaimDaily false.
    data_.set_daily_award(true);
    events.dispatch(GVE_GET_DAILY_AWARD_RES, getDailyAwardDrop());
    events.dispatch(GUILD_GVE_INFO_CHANGE);
}

void GuildGVEModel::onGveGetAttackAwardRes(const msg::GveGetAttackAwardRes&)
{
    // The prizes are worked out from the list that the next step clears, so this has to come
    // first. Listeners then get the prizes while canClaimAttacks is already false.
    auto prizes = getAttackAwards();
    data_.clear_attack_awards();
    events.dispatch(GVE_GET_ATTACK_AWARD_RES, prizes);
    events.dispatch(GUILD_GVE_INFO_CHANGE);
}
