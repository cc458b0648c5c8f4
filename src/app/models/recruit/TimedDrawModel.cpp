#include "app/models/recruit/TimedDrawModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/prizes.h"
#include "message/login.pb.h"
#include "table/recruit.pb.h"
#include <fmt/format.h>

TimedDrawModel::TimedDrawModel()
{
    listen(app.events, NEW_HERO, [this](const msg::HeroRecord& hero) { newHeroes_.insert(hero.entry()); });
    onReply(&TimedDrawModel::onTimedHeroLuckyLadderRes);
    onReply(&TimedDrawModel::onTimedHeroLuckyPraiseRes);
}

void TimedDrawModel::requestGacha(bool ten)
{
    newHeroes_.clear();
    sendGacha(ten);
}

void TimedDrawModel::requestGetScoreBox(int box)
{
    sendBox(box);
}

/// The ranks of a tier, such as "4-10" or "3". It begins after the last rank of the tier before, 0 for the first tier.
static std::string ranksText(int64_t lastRankBefore, int64_t lastRank)
{
    bool isFirstTier = lastRankBefore == 0; // only the winner
    bool hasSeveral = !isFirstTier && lastRankBefore + 1 < lastRank;
    return hasSeveral ? fmt::format("{}-{}", lastRankBefore + 1, lastRank) : std::to_string(lastRank);
}

/// Reads the tiers of the ranking. The server sends pairs, the last rank of a tier and the score that it needs, and a
/// list with the prizes of each tier.
template<class Detail>
void TimedDrawModel::setTiers(const Detail& detail)
{
    tiers_.clear();
    int64_t lastRankBefore = 0;
    for (auto& tier : Setting(detail.rank_req()).pairs()) {
        if (tier.size() < 2)
            continue;
        auto rank = static_cast<int64_t>(tier[0]), score = static_cast<int64_t>(tier[1]);
        auto index = static_cast<int>(tiers_.size());
        auto awards = index < detail.rank_prizes_size() ? detail.rank_prizes(index) : msg::PrizeList();
        tiers_.push_back({ranksText(lastRankBefore, rank), score, prizesOf(awards.prize())});
        lastRankBefore = rank;
    }
}

template<class Detail>
void TimedDrawModel::setDetail(const Detail& detail)
{
    hasMainData_ = true;
    start_ = detail.start_time();
    end_ = shownUntil_ = detail.end_time();
    boxes_.clear();
    for (auto& box : detail.point_prizes())
        boxes_.emplace_back(box.prize().begin(), box.prize().end());
    boxPoints_.assign(detail.box_points().begin(), detail.box_points().end());
    boxPoints_.resize(boxes_.size()); // each box needs a number, even if the server has sent too few
    setTiers(detail);
}

void TimedDrawModel::setLadder(const google::protobuf::RepeatedPtrField<msg::TimedHeroLadderRow>& places)
{
    ladder_.assign(places.begin(), places.end());
    events.dispatch(PLACES);
}

void TimedDrawModel::onTimedHeroLuckyLadderRes(const msg::TimedHeroLuckyLadderRes& reply)
{
    luckiest_.assign(reply.rows().begin(), reply.rows().end());
    canPraise_ = !reply.praised();
    events.dispatch(LUCKIEST);
}

void TimedDrawModel::onTimedHeroLuckyPraiseRes(const msg::TimedHeroLuckyPraiseRes& reply)
{
    canPraise_ = false;
    for (auto& row : luckiest_)
        if (row.id() == reply.id())
            row.set_praises(reply.praises());
    events.dispatch(PRAISED);
}

/// Adds new records, and removes those that were withdrawn.
void TimedDrawModel::addRecords(const google::protobuf::RepeatedPtrField<msg::TimedSummonRecord>& records)
{
    for (auto& record : records) {
        std::erase_if(records_, [&](auto& each) { return each.id() == record.id(); });
        if (!record.has_status() || record.status())
            records_.push_back(record);
    }
    std::ranges::sort(records_, std::greater(), &msg::TimedSummonRecord::id);
}

void TimedDrawModel::onDrawn(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes, bool ten)
{
    events.dispatch(GACHA, {{prizes.begin(), prizes.end()}, 0, ten, newHeroes_});
}

void TimedDrawModel::onBoxOpened(int64_t boxes, int64_t index)
{
    stats_.set_box_stats(boxes);
    events.dispatch(BOX, static_cast<int>(index) + 1);
}

// --- on this server

TimedHeroModel::TimedHeroModel(Type type) : type_(type)
{
    onReply(&TimedHeroModel::onTimedHeroQueryRes);
    onReply(&TimedHeroModel::onTimedHeroGachaRes);
    onReply(&TimedHeroModel::onTimedHeroPointAwardRes);
    onMessage(&TimedHeroModel::onTimedSummonNotify);
    onMessage<msg::TimedHeroLadderNotify>([this](auto& notice) { setLadder(notice.ladder()); });
    auto costOf = [type](const char* setting) {
        int64_t cost = 0;
        for (auto& pair : app.configUtils->getVariable(setting).pairs())
            if (pair.size() == 2 && pair[0] == static_cast<int>(type))
                cost = static_cast<int64_t>(pair[1]);
        return cost;
    };
    oneCost_ = costOf("ACTIVITY_TIMED_HERO_GACHA_COST");
    tenCost_ = costOf("ACTIVITY_TIMED_HERO_GACHA_COST_TEN");
}

void TimedHeroModel::requestMainData()
{
    msg::TimedHeroQueryReq request;
    request.set_need_info(true);
    request.set_typ(type_);
    send(request);
}

void TimedHeroModel::sendGacha(bool ten)
{
    msg::TimedHeroGachaReq request;
    request.set_ten(ten);
    request.set_typ(type_);
    send(request);
}

void TimedHeroModel::sendBox(int box)
{
    msg::TimedHeroPointAwardReq request;
    request.set_idx(box - 1);
    request.set_typ(type_);
    send(request);
}

void TimedHeroModel::onTimedHeroQueryRes(const msg::TimedHeroQueryRes& reply)
{
    if (reply.typ() != type_) // only a faulty server answers about another type than it was asked for
        return;
    setDetail(reply.detail());
    auto row = app.configUtils->getTimeHeroInfo(reply.detail().timed_hero_info_id());
    prize_ = {reply.detail().hero_entry(), reply.detail().hero_entry_category(), row ? row->try_stage() : 0};
    stats_ = reply.stats();
    setLadder(reply.ladder().records());
    records_.clear();
    addRecords(reply.record());
    events.dispatch(MAIN_DATA);
}

void TimedHeroModel::onTimedHeroGachaRes(const msg::TimedHeroGachaRes& reply, const msg::TimedHeroGachaReq& request)
{
    stats_.set_points(reply.points());
    stats_.set_free_used(reply.free_used());
    onDrawn(reply.prizes(), request.ten());
}

void TimedHeroModel::onTimedHeroPointAwardRes(const msg::TimedHeroPointAwardRes& reply,
                                              const msg::TimedHeroPointAwardReq& request)
{
    onBoxOpened(reply.box_stats(), request.idx());
}

void TimedHeroModel::onTimedSummonNotify(const msg::TimedSummonNotify& notice)
{
    if (notice.typ() != type_)
        return;
    addRecords(notice.record());
    events.dispatch(RECORDS);
}

// --- for all servers

LimitedTimeGodModel::LimitedTimeGodModel()
{
    onReply(&LimitedTimeGodModel::onGlobalTimedHeroQueryRes);
    onReply(&LimitedTimeGodModel::onGlobalTimedHeroGachaRes);
    onReply(&LimitedTimeGodModel::onGlobalTimedHeroPointAwardRes);
    onReply(&LimitedTimeGodModel::onGlobalTimedHeroQueryServersRes);
    send(msg::GlobalTimedHeroQueryServersReq());
    oneCost_ = setting("GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST");
    tenCost_ = setting("GLOBAL_ACTIVITY_TIMED_HERO_GACHA_COST_TEN");
}

void LimitedTimeGodModel::requestMainData()
{
    ask(&msg::GlobalTimedHeroQueryReq::set_need_info, true);
}

void LimitedTimeGodModel::sendGacha(bool ten)
{
    ask(&msg::GlobalTimedHeroGachaReq::set_ten, ten);
}

void LimitedTimeGodModel::sendBox(int box)
{
    ask(&msg::GlobalTimedHeroPointAwardReq::set_idx, box - 1);
}

void LimitedTimeGodModel::onGlobalTimedHeroQueryRes(const msg::GlobalTimedHeroQueryRes& reply)
{
    setDetail(reply.detail());
    shownUntil_ = reply.detail().end_time_show(); // after the last draw, this screen stays for the ranking
    vip_ = reply.detail().vip();
    auto row = app.configUtils->getLimitedGodInfo(reply.detail().hero_entry());
    prize_ = {reply.detail().hero_entry(), TYPE_HERO, row ? row->try_stage() : 0};
    stats_ = reply.stats();
    setLadder(reply.ladder().records());
    events.dispatch(MAIN_DATA);
}

void LimitedTimeGodModel::onGlobalTimedHeroQueryServersRes(const msg::GlobalTimedHeroQueryServersRes& reply)
{
    servers_.clear();
    for (auto& server : reply.items())
        servers_.push_back(server.server_name());
}

void LimitedTimeGodModel::onGlobalTimedHeroGachaRes(const msg::GlobalTimedHeroGachaRes& reply,
                                                    const msg::GlobalTimedHeroGachaReq& request)
{
    stats_ = reply.stats();
    setLadder(reply.ladder().records());
    onDrawn(reply.prizes(), request.ten());
}

void LimitedTimeGodModel::onGlobalTimedHeroPointAwardRes(const msg::GlobalTimedHeroPointAwardRes& reply,
                                                         const msg::GlobalTimedHeroPointAwardReq& request)
{
    onBoxOpened(reply.box_stats(), request.idx());
}
