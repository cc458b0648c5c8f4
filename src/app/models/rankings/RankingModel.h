#pragma once
#include "app/manager/constants/rankings.h"
#include "app/models/ModelBase.h"
#include "message/common.pb.h"
#include <array>
#include <deque>

/// Lists of the best: what a screen of rankings offers, and what the server answered. Each tab is asked for once.
/// Screens with lists of their own hand them to the constructor.
class RankingModel : public ModelBase
{
public:
    /// One place in a ranking: a player's, or a guild's. Which fields are filled depends on the ranking.
    struct Row
    {
        std::string rank, district, id, guid, name, avatar, frame, level, guid_name, guid_people, guid_level, isRobot;
        std::string arg1, arg2;

        int64_t number(std::string Row::*field) const;
        int64_t place() const { return number(&Row::rank); }
    };
    using Column = std::string Row::*;
    using Columns = std::vector<Column>;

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
        std::function<void(RankingModel&)> request;
    };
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

    /// Asks for the list of the tab that is being requested.
    void ask(const google::protobuf::Message& request) { send(request); }

    /// A tab's list has come.
    std::function<void(size_t index)> onPage;

private:
    void hearLadders();
    template<class Reply>
    void ladderCame(const Reply& reply)
    {
        dealLadder(reply.ladder());
    }
    void dealLadder(const msg::Ladder& ladder);
    void ladderRefused();

    std::vector<Tab> tabs_;
    std::map<size_t, Page> pages_;
    std::deque<size_t> asked_; // tabs, in the order in which the server answers
};
