/*
 * Keeps the guild's red packets in step with the server and reports changes as events on
 * app.events. Replies land in state_: setShownPackets replaces the whole packet map, while
 * markReceived and the change notice alter single entries. Counters for packets given and robbed
 * sit beside the map and have events of their own, because they can change after the packet event
 * has gone out. The group buying at the end passes its query and purchase replies on inside
 * events.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/gained.h"
#include "app/models/guild/GuildModel.h"

void GuildModel::listenToPackets()
{
    onMessage(&GuildModel::onGuildRedPacketsSysQueryRes);
    onMessage(&GuildModel::onGuildRedPacketsSysGetRes);
    onMessage(&GuildModel::onGuildGrantRedPacketsQueryRes);
    onMessage(&GuildModel::onGuildGrantRedPacketsRes);
    onMessage(&GuildModel::onGuildRobRedPacketsQueryRes);
    onMessage(&GuildModel::onGuildRobRedPacketsRes);
    onMessage(&GuildModel::onGuildRedPacketsChangeNotify);
    forwardAs<msg::GuildRedPacketsRecordsRes>(GUILD_RED_PACKETS_RECORDS_RES);
    forwardAs<msg::GuildRedPacketsLadderRes>(GUILD_RED_PACKETS_LADDER_RES);
}

// Returns nullptr for an unknown id. The pointer leads into the map, which setShownPackets clears,
// so don't keep it beyond the next reply.
const msg::GuildRedPacketEntry* GuildModel::getRedPacketsDataByID(int64_t packet) const
{
    auto found = state_.redPackets.find(packet);
    return found == state_.redPackets.end() ? nullptr : &found->second;
}

const msg::GuildRedPacketEntry* GuildModel::getRedPacketsDataByEntry(int64_t kind) const
{
    // If several packets share a kind, the first in the map's order is returned.
    for (auto& [id, packet] : state_.redPackets)
        if (packet.record_info().red_packet_entry() == kind)
            return &packet;
    return nullptr;
}

/// The model only has the packets that the open screen shows: the guild's own, or those that members give. Each of the
/// two screens loads its packets when it comes to the top.
template<class Packets>
void GuildModel::setShownPackets(const Packets& packets)
{
    // Clearing first drops the packets of the other screen. An empty reply therefore leaves an
    // empty map, and still sends the event.
    state_.redPackets.clear();
    for (auto& packet : packets)
        state_.redPackets[packet.record_info().red_packet_id()] = packet;
    app.events.dispatch(GUILD_RED_PACKETS_CHANGE);
}

void GuildModel::markReceived(int64_t packet)
{
    // Uses find and not [], so that a reply for a packet that is no longer in the map doesn't add
    // a blank entry.
    if (auto found = state_.redPackets.find(packet); found != state_.redPackets.end())
        found->second.set_is_receive(true);
    app.events.dispatch(GUILD_RED_PACKETS_CHANGE);
}

// --- the guild's own

void GuildModel::onGuildRedPacketsSysQueryRes(const msg::GuildRedPacketsSysQueryRes& reply)
{
    setShownPackets(reply.red_packets());
    app.events.dispatch(GUILD_RED_PACKETS_SYS_QUERY_RES);
}

void GuildModel::onGuildRedPacketsSysGetRes(const msg::GuildRedPacketsSysGetRes& reply)
{
    markReceived(reply.red_packet_id());
    showRedPacketsRewards(prizesOf(reply.red_award()));
}

// --- those that members give

/// How many packets of a kind the player has given, by the kind's index from 1. Empty until that is loaded.
std::optional<int64_t> GuildModel::getBuyTimesByIndex(int64_t index) const
{
    if (!state_.buyTimes)
        return {};
    // With the counts {2, 0, 5}, index 3 gives 5, while 0 and 4 are out of range and give 0.
    return index >= 1 && index <= static_cast<int64_t>(state_.buyTimes->size()) ? (*state_.buyTimes)[index - 1] : 0;
}

void GuildModel::onGuildGrantRedPacketsQueryRes(const msg::GuildGrantRedPacketsQueryRes& reply)
{
    // Even an empty list counts as loaded, so getBuyTimesByIndex then answers 0 instead of
    // nothing.
    state_.buyTimes.emplace(reply.red_buy_times().begin(), reply.red_buy_times().end());
    app.events.dispatch(GUILD_GRANT_RED_PACKETS_QUERY_RES);
}

void GuildModel::onGuildGrantRedPacketsRes(const msg::GuildGrantRedPacketsRes& reply)
{
    auto kind = app.configUtils->getGuildRedPacketsConfigById(reply.red_entry());
    // Counts that aren't loaded yet stay that way, since a list started here would lack the
    // earlier gifts. An index below 1 has to be kept out, because place - 1 is unsigned and would
    // wrap around.
    if (state_.buyTimes && kind && kind->index() >= 1) {
        auto place = static_cast<size_t>(kind->index());
        // Only grows the list, filling with 0: with 2 counts and index 4 it gets 4 places, and the
        // fourth then becomes 1.
        state_.buyTimes->resize(std::max(state_.buyTimes->size(), place));
        (*state_.buyTimes)[place - 1]++;
        app.events.dispatch(GUILD_RED_PACKETS_BUY_TIMES_CHANGE);
    }
    showRedPacketsRewards(prizesOf(reply.red_award()));
    app.events.dispatch(GUILD_GRANT_RED_PACKETS_RES);
}

void GuildModel::onGuildRobRedPacketsQueryRes(const msg::GuildRobRedPacketsQueryRes& reply)
{
    setShownPackets(reply.red_packets());
    app.events.dispatch(GUILD_ROB_RED_PACKETS_QUERY_RES);
    setRobTimes(reply.receive_red_packet_times());
}

void GuildModel::onGuildRobRedPacketsRes(const msg::GuildRobRedPacketsRes& reply)
{
    markReceived(reply.red_packet_id());
    showRedPacketsRewards(prizesOf(reply.red_award()));
    // Counts on from the last known number; the next query reply overwrites it.
    setRobTimes(state_.robTimes + 1);
}

void GuildModel::setRobTimes(int64_t times)
{
    state_.robTimes = times;
    app.events.dispatch(GUILD_RED_PACKETS_ROB_TIMES_CHANGE);
}

// A packet that isn't in the map yet is added as not received. For a known one only record_info is
// replaced, so its received mark stays.
void GuildModel::onGuildRedPacketsChangeNotify(const msg::GuildRedPacketsChangeNotify& notice)
{
    *state_.redPackets[notice.crp().red_packet_id()].mutable_record_info() = notice.crp();
    app.events.dispatch(GUILD_RED_PACKETS_CHANGE);
}

// --- buying together

void GuildModel::listenToHappyBuy()
{
    onMessage(&GuildModel::onGuildHappyBuyQueryRes);
    onMessage(&GuildModel::onGuildHappyBuyBuyRes);
    onMessage(&GuildModel::onGuildHappyBuyLadderRes);
}

/// The reply lists the goods, and separately how often the player has bought some of them. The screen gets one list.
void GuildModel::onGuildHappyBuyQueryRes(const msg::GuildHappyBuyQueryRes& reply)
{
    HappyBuy record{
        .award = reply.award(), .guild_point = reply.guild_point(), .my_point = reply.my_point(), .itemInfo = {}};
    for (auto& goods : reply.iteminfo()) {
        // Goods missing from buy_info count as bought 0 times: goods 7 and 8 with a count of 2 for
        // 8 alone become 0 and 2.
        auto bought = std::ranges::find(reply.buy_info(), goods.id(), &msg::HappyBuyCount::id);
        record.itemInfo.push_back({goods, bought == reply.buy_info().end() ? 0 : bought->buy_times()});
    }
    app.events.dispatch(GUILD_HAPPY_BUY_QUERY_RES, record);
}

void GuildModel::guildHappyBuyBuyReq(int64_t goods, int64_t amount)
{
    msg::GuildHappyBuyBuyReq request;
    request.set_id(goods);
    request.set_amount(amount);
    send(request);
}

void GuildModel::onGuildHappyBuyBuyRes(const msg::GuildHappyBuyBuyRes& reply)
{
    app.events.dispatch(GUILD_HAPPY_BUY_BUY_RES, withoutEmpty(prizesOf(reply.rewards())));
}
