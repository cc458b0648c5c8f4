#pragma once
#include "app/config/Setting.h"
#include "app/manager/constants/rankings.h"
#include "app/models/ModelBase.h"
#include "message/common.pb.h"
#include <array>

/// Rankings: the tabs of a ranking screen, and their lists from the server. Each tab's list is loaded once. Screens
/// with rankings of their own pass them to the constructor. An example of a tab:
///
///     {.rank_type = RANKING_TOWER,
///      .fun_id = FUNCTION_TOWER,
///      .name = TEXT_TOWER,
///      .columns = RankingModel::withPlayerColumns({&Row::arg1, &Row::level, &Row::arg2}), // as the server lists them
///      .ownColumns = {&Row::rank, &Row::arg1, &Row::arg2},
///      .title = {TEXT_RANK, TEXT_PLAYER, TEXT_FLOOR, TEXT_POWER},
///      .values = {&Row::arg1, &Row::arg2},
///      .request = RankingModel::rankingRequest<msg::TowerLadderReq, msg::TowerLadderRes>()}
class RankingModel : public ModelBase
{
public:
    /// One place in a ranking: a player's, or a guild's. Which fields are filled depends on the ranking.
    struct Row
    {
        std::string rank, district, id, guid, name, avatar, frame, level, guid_name, guid_people, guid_level, isRobot;
        std::string arg1, arg2, stage;

        int64_t place() const { return number(rank); }
        int64_t playerId() const { return number(id); }
        int64_t districtId() const { return number(district); }
        int64_t avatarId() const { return number(avatar); }
        int64_t frameId() const { return number(frame); }
        int64_t playerLevel() const { return number(level); }
        /// A field that holds a number; 0 if it is empty.
        static int64_t number(const std::string& field);
    };
    using Column = std::string Row::*;
    using Columns = std::vector<Column>;

    /// The request for a tab's list, and how to find the list in the reply.
    struct Request
    {
        std::shared_ptr<const Message> message;
        const msg::Ladder* (*ladderOf)(const Message& reply);
    };
    template<class RequestMessage, class ReplyMessage>
    static Request rankingRequest();
    /// One of several lists: `rankingRequest<msg::GveLadderRes>(&msg::GveLadderReq::set_ladder_type, 2)`.
    template<class ReplyMessage, class RequestMessage, class Value>
    static Request rankingRequest(void (RequestMessage::*set)(Value), std::type_identity_t<Value> value);
    /// The columns that every player's record begins with, then `more`.
    static Columns withPlayerColumns(const Columns& more);

    struct Tab
    {
        int64_t rank_type;
        int cell_type = RANKING_TYPE_NORMAL;
        int64_t fun_id = 0;           // the function that must be unlocked
        int64_t name;                 // id of a text
        Columns columns;              // the fields of each place, in the server's order
        Columns ownColumns;           // the same for the player's own place, of which the server sends fewer fields
        std::array<int64_t, 4> title; // headings of rank, name and the two values
        std::array<Column, 2> values; // the two values of a row
        Request request;
        std::string footer = {}; // the line below the list in the pop-up, such as what is needed to be in it
    };
    /// Guilds by their members' total power.
    static Tab guilds();
    /// The text for the places that get a prize, such as "4-10" or "3". `last` is the last of them. `prizes` has pairs
    /// of last place and prize.
    static std::string placeRangeText(int64_t last, const std::vector<Setting::Numbers>& prizes);
    struct Page
    {
        std::vector<Row> rows;
        Row mySelf; // rank "0": not listed
    };

    /// The rankings of the home screen.
    RankingModel();
    explicit RankingModel(std::vector<Tab> tabs);

    /// The tabs whose functions are unlocked.
    const std::vector<Tab>& getFuncs() const { return tabs_; }
    /// 0 when there is no such tab.
    size_t getIndexByRankType(int64_t rank_type) const;
    /// The list of the tab with this index, not of a type, in spite of the name. Null until it has been loaded.
    const Page* getRankDataByType(size_t index) const;
    void requestRanking(size_t index);

    /// Called when a tab's list has been loaded.
    std::function<void(size_t index)> onPage;

private:
    template<class ReplyMessage>
    static const msg::Ladder* ladderIn(const Message& reply)
    {
        auto body = dynamic_cast<const ReplyMessage*>(&reply);
        return body ? &body->ladder() : nullptr;
    }
    void onRankingReply(const Message& reply, const Message& request);
    void dealLadder(size_t index, const msg::Ladder& ladder);

    std::vector<Tab> tabs_;
    std::map<size_t, Page> pages_;
};

template<class RequestMessage, class ReplyMessage>
RankingModel::Request RankingModel::rankingRequest()
{
    return {std::make_shared<RequestMessage>(), ladderIn<ReplyMessage>};
}

template<class ReplyMessage, class RequestMessage, class Value>
RankingModel::Request RankingModel::rankingRequest(void (RequestMessage::*set)(Value),
                                                   std::type_identity_t<Value> value)
{
    auto message = std::make_shared<RequestMessage>();
    (*message.*set)(value);
    return {message, ladderIn<ReplyMessage>};
}
