#pragma once
#include "app/config/Setting.h"
#include "app/manager/constants/rankings.h"
#include "app/models/ModelBase.h"
#include "message/common.pb.h"
#include <array>

/// Lists of the best: what a screen of rankings offers, and what the server answered. Each tab is asked for once.
/// Screens with lists of their own hand them to the constructor. One such tab:
///
///     {.rank_type = RANKING_TOWER,
///      .fun_id = FUNCTION_TOWER,
///      .name = TEXT_TOWER,
///      .columns = RankingModel::playerAnd({&Row::arg1, &Row::level, &Row::arg2}), // as the server lists them
///      .ownColumns = {&Row::rank, &Row::arg1, &Row::arg2},
///      .title = {TEXT_RANK, TEXT_PLAYER, TEXT_FLOOR, TEXT_POWER},
///      .values = {&Row::arg1, &Row::arg2},
///      .request = RankingModel::asks<msg::TowerLadderReq, msg::TowerLadderRes>()}
class RankingModel : public ModelBase
{
public:
    /// One place in a ranking: a player's, or a guild's. Which fields are filled depends on the ranking.
    struct Row
    {
        std::string rank, district, id, guid, name, avatar, frame, level, guid_name, guid_people, guid_level, isRobot;
        std::string arg1, arg2, stage;

        int64_t number(std::string Row::*field) const;
        int64_t place() const { return number(&Row::rank); }
    };
    using Column = std::string Row::*;
    using Columns = std::vector<Column>;

    /// How a tab's list is asked for, and where it lies in the reply.
    struct Request
    {
        std::shared_ptr<const Message> message;
        const msg::Ladder* (*ladderOf)(const Message& reply);
    };
    template<class Asked, class Answered>
    static Request asks();
    /// One of several lists: `asks<msg::GveLadderRes>(&msg::GveLadderReq::set_ladder_type, 2)`.
    template<class Answered, class Asked, class Value>
    static Request asks(void (Asked::*set)(Value), std::type_identity_t<Value> value);
    /// What every record of a player begins with, and more.
    static Columns playerAnd(const Columns& more);

    struct Tab
    {
        int64_t rank_type;
        int cell_type = RANKING_TYPE_NORMAL;
        int64_t fun_id = 0; // that must be open
        int64_t name;       // text
        Columns columns;    // of a record, in the server's order
        Columns ownColumns;
        std::array<int64_t, 4> title; // over rank, name and the two values
        std::array<Column, 2> values; // what a row shows beside rank and name
        Request request;
        std::string condition = {}; // what it takes to be listed, in the pop-up's foot
    };
    /// By the power of their members.
    static Tab guilds();
    /// "4-10" or "3", in words: the places of a prize that goes up to this one, among pairs of last place and prize.
    static std::string placesUpTo(int64_t last, const std::vector<Setting::Numbers>& prizes);
    struct Page
    {
        std::vector<Row> rows;
        Row mySelf; // rank "0": not among them
    };

    /// The town's own rankings.
    RankingModel();
    explicit RankingModel(std::vector<Tab> tabs);

    /// Those whose functions are open.
    const std::vector<Tab>& getFuncs() const { return tabs_; }
    /// The first one, if that kind isn't offered.
    size_t getIndexByRankType(int64_t rank_type) const;
    /// Nothing before the first reply.
    const Page* getRankDataByType(size_t index) const;
    void requestRanking(size_t index);

    /// A tab's list has come.
    std::function<void(size_t index)> onPage;

private:
    template<class Answered>
    static const msg::Ladder* ladderIn(const Message& reply)
    {
        auto body = dynamic_cast<const Answered*>(&reply);
        return body ? &body->ladder() : nullptr;
    }
    void replied(const Message& reply, const Message& asked);
    void dealLadder(size_t index, const msg::Ladder& ladder);

    std::vector<Tab> tabs_;
    std::map<size_t, Page> pages_;
};

template<class Asked, class Answered>
RankingModel::Request RankingModel::asks()
{
    return {std::make_shared<Asked>(), ladderIn<Answered>};
}

template<class Answered, class Asked, class Value>
RankingModel::Request RankingModel::asks(void (Asked::*set)(Value), std::type_identity_t<Value> value)
{
    auto message = std::make_shared<Asked>();
    (*message.*set)(value);
    return {message, ladderIn<Answered>};
}
