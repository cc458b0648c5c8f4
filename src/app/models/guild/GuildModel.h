/*
 * Keeps what the client knows of the player's guild and sends the requests of its members. A
 * request goes out and returns at once; its answer arrives later in a private handler, which
 * usually writes into `State` and then dispatches an event. So a getter called right after a
 * request mostly still gives the old values, and screens should wait for the event. The
 * constructor registers the handlers through the `listenTo...` methods, which the source files
 * define by topic. Anything that must outlast the day change belongs in `State`, because the rest
 * of the object is given up then.
 */
#pragma once
#include "app/manager/events/guild.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/guild.h"
#include "app/rules/prizeboxes.h"
#include "table/guild.pb.h"

// A declaration is enough here, as `State` only holds a shared pointer to it and `gveModel()` only
// returns a reference. Code that calls its methods has to include `GveModel.h`.
class GveModel;

/// The player's guild, and all requests of its members: `app.GuildModel`. Replaced at the day change; the new one takes
/// over the state.
class GuildModel : public ModelBase
{
public:
    /// What the server has sent of the guild. Its id is 0 after the player has left it.
    struct Guild
    {
        // The reply type also serves as the record: whole replies are merged into it, and other
        // handlers set single fields.
        msg::EnterGuildRes info;
        std::vector<msg::GuildTech> techs;
        // Each application list from the server replaces it; an answered application is taken out
        // singly.
        std::vector<msg::GuildApply> applies;
        // This and the two levels below come with the application list. Until then they have these
        // defaults, even if the record is already loaded.
        bool is_auto_approve = false;
        int64_t auto_apply_level = 0;
        int64_t apply_limit = 0;
    };
    // Everything that passes from the old model to the new one. A new field that is declared
    // outside it starts afresh after the day change.
    struct State
    {
        // Replies can arrive while this is empty, so a handler must check it before writing.
        // `setGuildInfo` is the exception: it makes a record if there is none.
        std::optional<Guild> guild;
        // Set when the player asks to leave and used up by the notice that he is out. It decides
        // whether that notice shows the text about being removed.
        bool hasLeftByChoice = false; // the player has left, and wasn't removed
        // The previous value is compared with each notice about the membership, so a repeated
        // notice with guild id 0 doesn't close the screens a second time.
        bool isOutside = false;       // the server has said that the player is in no guild
        // Waits for the guild's record. There is room for one call: another `showViewPreCall`
        // before the reply replaces it. It is emptied before it runs, so it may itself register a
        // new one.
        std::function<void()> enterGuildCall;
        // A function without an entry counts as 0, which means no dot.
        std::map<int64_t, int64_t> dots; // red dots by function, from notifications of the guild

        // Replaced as a whole by each member reply; empty before the first one.
        std::vector<msg::GuildMember> members;
        std::vector<msg::GuildLog> logs;
        std::map<int64_t, int64_t> ownTechs;
        // At least 1. `setDonateLevel` also rejects levels without a table row, so a lookup with
        // this value normally finds one.
        int64_t donateLevel = 1;

        std::map<int64_t, msg::GuildExchange> exchanges;
        // It still contains the reply's own list of exchanges, which isn't updated afterwards.
        // Read exchanges from the map above instead.
        msg::GuildExchangeQueryRes exchange; // the other fields of the last reply

        std::map<int64_t, msg::GuildRedPacketEntry> redPackets; // those that the open screen shows
        std::optional<std::vector<int64_t>> buyTimes;
        int64_t robTimes = 0;

        // The constructor creates it if the state brings none, so it is set in a model that is in
        // use.
        std::shared_ptr<GveModel> gveModel; // lives on after the day change
    };
    // Takes a fresh state, or the one that `takeState` has moved out of the previous model.
    explicit GuildModel(State state);
    GuildModel() : GuildModel(State()) {}
    // Empties this model for its successor. The pointer to the boss model is null afterwards, so
    // `gveModel()` mustn't be called on the old object any more.
    State takeState() { return std::move(state_); }

    GveModel& gveModel() const { return *state_.gveModel; }

    // --- the record (GuildModel.cpp)
    /// Null until the server has answered.
    const Guild* getGuildInfo() const { return state_.guild ? &*state_.guild : nullptr; }
    /// Changes the record and notifies the screens.
    void setGuildInfo(const std::function<void(Guild&)>& change);
    // The money is an item in the guild's inventory, not a field of its own. Gives 0 while there
    // is no record.
    int64_t getGuildMoney() const;
    // Does nothing without a record. Unlike `setGuildInfo` it dispatches no event, so a caller who
    // wants the screens to redraw has to see to that.
    void setGuildMoney(int64_t amount);
    // Null for a level that the table doesn't have; `setDonateLevel` uses this as its test.
    static const table::GuildLevelInfo* getLevelInfoByLevel(int64_t level);
    // For the job of any member. `may` asks the same for the player's own job.
    static bool getPermissionByJob(int64_t job, int right) { return hasGuildRight(job, right); }
    static bool researchPowerFlag(int64_t job) { return hasGuildRight(job, MAY_RESEARCH); }
    // False while there is no record, so rights appear only once the server has answered.
    bool may(int right) const { return state_.guild && hasGuildRight(state_.guild->info.job(), right); }

    // Also clears `hasLeftByChoice`. If that stayed set from an earlier request, a later removal
    // would pass for the player's own wish and show no text.
    void EnterGuildReq();
    /// Calls a function that needs the guild's record, which is loaded first if necessary.
    void showViewPreCall(std::function<void()> call);
    // An argument without a value leaves its field out of the request, which differs from sending
    // an empty name or page 0.
    void GuildListReq(std::optional<std::string> name, std::optional<int64_t> page);
    void CreateGuildReq(const std::string& name);
    // With a setter and a value, `ask` fills that one field. Requests with several fields pass a
    // function that fills them, as `manageApply` does.
    void ApplyGuildReq(int64_t guild) { ask(&msg::ApplyGuildReq::set_guild_id, guild); }
    void AutoJoinGuildReq() { send(msg::AutoJoinGuildReq()); }
    void GuildCancelApplyReq(int64_t guild) { ask(&msg::GuildCancelApplyReq::set_guild_id, guild); }
    // Sets the mark before sending, so that it is already there when the notice about leaving
    // comes.
    void ExitGuildReq();
    // Dispatches on each call, even if the status is the same as before.
    void setGuildRedStatus(int64_t function, int64_t status);
    int64_t getRedByFunctionID(int64_t function) const;

    // --- the hall (hall.cpp)
    void GuildHallInfoReq() { send(msg::GuildHallInfoReq()); }
    void QueryGuildMemberReq() { send(msg::QueryGuildMemberReq()); }
    void guildApplyListReq() { send(msg::GuildApplyListReq()); }
    void manageApply(int64_t owner, bool agree);
    void requestApplyAuto(bool open, int64_t approveLevel, int64_t limitLevel);
    void requestSetApplyLimit(int64_t level) { ask(&msg::GuildApplyLimitReq::set_limit_level, level); }
    void GuildAppointReq(int64_t owner, int64_t job);
    void GuildKickReq(int64_t owner) { ask(&msg::GuildKickReq::set_owner, owner); }
    void EditGuildNoticeReq(const std::string& notice);
    void GuildMailReq(const std::string& body);
    void GuildLogListReq() { send(msg::GuildLogListReq()); }
    void GuildMemberLevelUpReq() { send(msg::GuildMemberLevelUpReq()); }
    void GuildGetDailyAwardReq() { send(msg::GuildGetDailyAwardReq()); }
    void GuildBadgeBuyInfoReq() { send(msg::GuildBadgeBuyInfoReq()); }
    void GuildBuyBadgeReq(int64_t badge) { ask(&msg::GuildBuyBadgeReq::set_badge_entry, badge); }
    /// 0 keeps the current one.
    void requestSaveBadge(int64_t badge, int64_t frame);
    // The setter ends in an underscore because `class` is a C++ keyword, which protobuf avoids in
    // this way.
    void requestDonate(int64_t donateClass) { ask(&msg::GuildDonateReq::set_class_, donateClass); }
    void requestGetDonateBoxReward(int64_t box) { ask(&msg::GuildProgressAwardReq::set_idx, box); }
    // The next member reply replaces the contents, so don't keep iterators or pointers to single
    // members.
    const std::vector<msg::GuildMember>& members() const { return state_.members; }
    const std::vector<msg::GuildLog>& logs() const { return state_.logs; }
    int64_t getGuildViceChairmanNum() const;
    static const table::GuildDonateInfo* getDonateInfoByClass(int64_t donateClass);
    std::vector<PrizeBox> getDonateProInfo() const;
    void setDonateLevel(int64_t level);
    bool isHaveFormInventory(int64_t item) const;
    void openSetLevelLimitDialog(bool isAuto, JoinSettings::Type type);
    void openDonateBoxPanel(int box) { app.events.dispatch(OPEN_GUILD_DONATE_BOX_PANEL, box); }

    // --- research (research.cpp)
    void GuildTechInfoReq() { send(msg::GuildTechInfoReq()); }
    // Returns nothing in spite of its name: it sends a request. The levels are read with
    // `getTechInfo`.
    void getTechSerInfo() { send(msg::PlayerGuildTechQueryReq()); }
    void requestPlayerTechLevel(int64_t tech) { ask(&msg::PlayerGuildTechLevelUpReq::set_entry, tech); }
    void requestTechLevel(int64_t tech) { ask(&msg::GuildTechLimitUpReq::set_entry, tech); }
    /// The player's own research levels by tech.
    const std::map<int64_t, int64_t>& getTechInfo() const { return state_.ownTechs; }

    // --- exchange of hero stones (exchange.cpp)
    void GuildExchangeQueryReq() { send(msg::GuildExchangeQueryReq()); }
    void GuildExchangeActiveReq(int64_t hero) { ask(&msg::GuildExchangeActiveReq::set_hero_entry, hero); }
    // Only the exchange's id is sent; `stone` is kept for the reply, to look up the reward. The
    // wanted number drops by one at once, and if the server refuses, the list is loaded again,
    // which corrects it.
    void GuildExchangeGiveReq(int64_t exchange, int64_t stone);
    const std::map<int64_t, msg::GuildExchange>& getExchanges() const { return state_.exchanges; }
    // Null if the exchange has ended or is unknown. The pointer is valid until that exchange is
    // erased or a new query reply clears the map.
    const msg::GuildExchange* getExchangeInfoByID(int64_t id) const;
    /// How many stones the owner of the exchange still needs.
    static int64_t stonesWanted(const msg::GuildExchange& exchange);
    int64_t getRestSupport() const { return state_.exchange.rest_support(); }
    int64_t getLastCreatedTime() const { return state_.exchange.my_created(); }
    struct Help
    {
        int64_t stone;
        // Copies, so the result stays valid when a later reply overwrites the stored one.
        std::vector<msg::GuildExchangeHelper> helpers;
    };
    /// Members who gave stones while the player was offline ("outline").
    Help getOutlineHelp() const;

    // --- red packets, and buying together (packets.cpp)
    void GuildRedPacketsSysQueryReq() { send(msg::GuildRedPacketsSysQueryReq()); }
    void GuildRedPacketsSysGetReq(int64_t packet) { ask(&msg::GuildRedPacketsSysGetReq::set_red_packet_id, packet); }
    void GuildGrantRedPacketsQueryReq() { send(msg::GuildGrantRedPacketsQueryReq()); }
    void GuildGrantRedPacketsReq(int64_t kind) { ask(&msg::GuildGrantRedPacketsReq::set_red_entry, kind); }
    void GuildRobRedPacketsQueryReq() { send(msg::GuildRobRedPacketsQueryReq()); }
    void GuildRobRedPacketsReq(int64_t packet) { ask(&msg::GuildRobRedPacketsReq::set_red_packet_id, packet); }
    void GuildRedPacketsRecordsReq(int64_t packet) { ask(&msg::GuildRedPacketsRecordsReq::set_red_packet_id, packet); }
    void GuildRedPacketsLadderReq() { send(msg::GuildRedPacketsLadderReq()); }
    const std::map<int64_t, msg::GuildRedPacketEntry>& getRedPacketsDatas() const { return state_.redPackets; }
    const msg::GuildRedPacketEntry* getRedPacketsDataByID(int64_t packet) const;
    const msg::GuildRedPacketEntry* getRedPacketsDataByEntry(int64_t kind) const;
    std::optional<int64_t> getBuyTimesByIndex(int64_t index) const;
    int64_t getRobTimes() const { return state_.robTimes; }
    void showRedPacketsRewards(const Prizes& prizes) { app.events.dispatch(GUILD_RED_PACKETS_REWARDS, prizes); }
    void guildHappyBuyQueryReq() { send(msg::GuildHappyBuyQueryReq()); }
    void guildHappyBuyBuyReq(int64_t goods, int64_t amount);
    void guildHappyBuyLadderReq() { send(msg::GuildHappyBuyLadderReq()); }

private:
    // Goes through `setGuildInfo`: it makes the record if necessary, takes over the donation level
    // and notifies the screens.
    void setInfo(const msg::EnterGuildRes& info);

    void onEnterGuildRes(const msg::EnterGuildRes& reply);
    void onGuildListRes(const msg::GuildListRes& reply);
    // A handler with a second parameter must be registered with `onReply`, which supplies the
    // request; `onMessage` passes the message alone.
    void onApplyGuildRes(const msg::ApplyGuildRes&, const msg::ApplyGuildReq& request);
    void onGuildCancelApplyRes(const msg::GuildCancelApplyRes&, const msg::GuildCancelApplyReq& request);
    void onGuildInfoChangeNotify(const msg::GuildInfoChangeNotify& notice);
    void onRoleChange();
    void onGuildJoyRedPointNotify(const msg::GuildJoyRedPointNotify& notice)
    {
        setGuildRedStatus(notice.function_id(), notice.status());
    }

    // The constructor calls each of these registration methods once. A handler that is declared
    // below but not registered in one of them isn't called.
    void listenToHall();
    void onGuildHallInfoRes(const msg::GuildHallInfoRes& reply);
    void onQueryGuildMemberRes(const msg::QueryGuildMemberRes& reply);
    void onGuildApplyListRes(const msg::GuildApplyListRes& reply);
    void onApproveGuildApplyRes(const msg::ApproveGuildApplyRes& reply, const msg::ApproveGuildApplyReq& request);
    // Takes nothing from the reply and only loads the members again.
    void onGuildApproveApplyAutoRes(const msg::GuildApproveApplyAutoRes&) { QueryGuildMemberReq(); }
    void onGuildApplyLimitRes(const msg::GuildApplyLimitRes& reply);
    void onEditGuildNoticeRes(const msg::EditGuildNoticeRes& reply);
    void onGuildLogListRes(const msg::GuildLogListRes& reply);
    void onGuildGetDailyAwardRes(const msg::GuildGetDailyAwardRes& reply);
    void onGuildBadgeBuyInfoRes(const msg::GuildBadgeBuyInfoRes& reply);
    void onGuildBuyBadgeRes(const msg::GuildBuyBadgeRes& reply);
    void onGuildChangeAvatarRes(const msg::GuildChangeAvatarRes& reply);
    void onGuildDonateRes(const msg::GuildDonateRes& reply, const msg::GuildDonateReq& request);
    void onGuildProgressAwardRes(const msg::GuildProgressAwardRes& reply, const msg::GuildProgressAwardReq& request);

    void listenToResearch();
    void onGuildTechInfoRes(const msg::GuildTechInfoRes& reply);
    void onPlayerGuildTechQueryRes(const msg::PlayerGuildTechQueryRes& reply);
    void onPlayerGuildTechLevelUpRes(const msg::PlayerGuildTechLevelUpRes& reply,
                                     const msg::PlayerGuildTechLevelUpReq& request);
    void onGuildTechLimitUpRes(const msg::GuildTechLimitUpRes& reply, const msg::GuildTechLimitUpReq& request);

    void listenToExchange();
    void onGuildExchangeQueryRes(const msg::GuildExchangeQueryRes& reply);
    void onGuildExchangeActiveRes(const msg::GuildExchangeActiveRes& reply);
    void onGuildExchangeGiveRes(const msg::GuildExchangeGiveRes& reply);
    void onGuildExchangeNotify(const msg::GuildExchangeNotify& notice);
    void onGuildNewExchangeNotify(const msg::GuildNewExchangeNotify& notice);

    void listenToPackets();
    void onGuildRedPacketsSysQueryRes(const msg::GuildRedPacketsSysQueryRes& reply);
    void onGuildRedPacketsSysGetRes(const msg::GuildRedPacketsSysGetRes& reply);
    void onGuildGrantRedPacketsQueryRes(const msg::GuildGrantRedPacketsQueryRes& reply);
    void onGuildGrantRedPacketsRes(const msg::GuildGrantRedPacketsRes& reply);
    void onGuildRobRedPacketsQueryRes(const msg::GuildRobRedPacketsQueryRes& reply);
    void onGuildRobRedPacketsRes(const msg::GuildRobRedPacketsRes& reply);
    void onGuildRedPacketsChangeNotify(const msg::GuildRedPacketsChangeNotify& notice);
    // Defined outside the header, so it can be called only where that definition is visible.
    template<class Packets>
    void setShownPackets(const Packets& packets);
    void markReceived(int64_t packet);
    void setRobTimes(int64_t times);

    void listenToHappyBuy();
    void onGuildHappyBuyQueryRes(const msg::GuildHappyBuyQueryRes& reply);
    void onGuildHappyBuyBuyRes(const msg::GuildHappyBuyBuyRes& reply);
    // Passes the ladder on without storing it, so a screen that opens later has to ask again.
    void onGuildHappyBuyLadderRes(const msg::GuildHappyBuyLadderRes& reply)
    {
        app.events.dispatch(GUILD_HAPPY_BUY_RANK_RES, reply.ladder());
    }

    // All data of this class that the next model inherits; the stones below are not handed over.
    State state_;
    // Stones given, by exchange: a completed exchange is already removed when the reply comes.
    std::map<int64_t, int64_t> givenStones_;
};
