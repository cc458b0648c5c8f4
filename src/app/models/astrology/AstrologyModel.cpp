#include "app/models/astrology/AstrologyModel.h"
#include "app/config/ConfigUtils.h"
#include "app/rules/astrology.h"
#include "message/login.pb.h"

AstrologyModel::AstrologyModel()
{
    onMessage(&AstrologyModel::onAstrologyQueryRes);
    onMessage(&AstrologyModel::onAstrologySummonRes);
    onMessage(&AstrologyModel::onAstrologyMasterActiveRes);
    onMessage<msg::MyselfZeroNotify>([this](auto&) { getAllStatus(); }); // the counters start anew each day
    // The server never refuses this query. So it was lost with the connection, and is sent again.
    onRefusal<msg::AstrologyQueryRes>(&AstrologyModel::getAllStatus);
    onRefusal<msg::AstrologySummonRes>(&AstrologyModel::onFailure);
    onRefusal<msg::AstrologyMasterActiveRes>(&AstrologyModel::onFailure);
}

/// Asks one of the five masters, counted from 1, for a reading, which brings a prize.
void AstrologyModel::startAstrology(int64_t index)
{
    startErroHandle(); // if no reply comes in time, the reading counts as failed
    ask(&msg::AstrologySummonReq::set_master_index, index);
}

/// Activates the fourth master for diamonds. Otherwise masters become active only by luck, after a reading with the one
/// before.
void AstrologyModel::masterActive()
{
    startErroHandle(); // if no reply comes in time, the purchase counts as failed
    send(msg::AstrologyMasterActiveReq());
}

/// If no reply comes in time, that counts as a failure.
void AstrologyModel::startErroHandle()
{
    constexpr double TIMEOUT = 11; // seconds
    timeout_ = after(TIMEOUT, [this] { onFailure(); });
}

void AstrologyModel::onFailure()
{
    timeout_.stop();
    events.dispatch(ASTROLOGY_RES_ERRO_EVENT);
}

// --- replies

void AstrologyModel::onAstrologyQueryRes(const msg::AstrologyQueryRes& reply)
{
    active_.assign(reply.master_is_active().begin(), reply.master_is_active().end());
    readingsToday_ = reply.astrology_summon_times();
    purchasesToday_ = reply.master_actived_times();
    isLoaded_ = true;
    events.dispatch(ASTROLOGY_GET_INFO_CPL);
}

/// A master has given a reading. After it he normally sleeps again; only the first one is always active. With luck he
/// stays active, too (`is_again`). The next master may also wake up (`is_success`), whether this one sleeps or not.
void AstrologyModel::onAstrologySummonRes(const msg::AstrologySummonRes& reply)
{
    constexpr int64_t ALWAYS_ACTIVE = 1;
    int64_t index = std::clamp<int64_t>(reply.master_index(), 1, MASTERS);
    readingsToday_++;
    setActive(index, index == ALWAYS_ACTIVE || reply.is_again());
    bool isNext = reply.is_success() && index < MASTERS;
    if (isNext)
        setActive(index + 1);
    finishSummon({.prizes = prizesOf(reply), .isAgain = reply.is_again(), .index = index, .isNext = isNext});
}

/// The player has activated the fourth master for diamonds. Like a reading, that also brings a prize.
void AstrologyModel::onAstrologyMasterActiveRes(const msg::AstrologyMasterActiveRes& reply)
{
    purchasesToday_++;
    setActive(MASTER_FOR_SALE);
    finishSummon({.prizes = prizesOf(reply), .index = MASTER_FOR_SALE});
}

void AstrologyModel::setActive(int64_t index, bool awake)
{
    if (index < 1 || index > MASTERS)
        return;
    if (active_.size() < static_cast<size_t>(index))
        active_.resize(static_cast<size_t>(index));
    active_[static_cast<size_t>(index - 1)] = awake;
}

void AstrologyModel::finishSummon(const SummonResult& result)
{
    timeout_.stop();
    if (!result.prizes.empty())
        allPrizes_.push_back(result.prizes.front()); // the only one: a reading brings a single prize
    events.dispatch(ASTROLOGY_SUMMON_SUCCESS, result);
}

// --- state

bool AstrologyModel::getActiveByIndex(int64_t index) const
{
    return index >= 1 && index <= static_cast<int64_t>(active_.size()) && active_[static_cast<size_t>(index - 1)];
}

int64_t AstrologyModel::getCurIndex() const
{
    int64_t index = MASTERS;
    while (index > 0 && !getActiveByIndex(index))
        index--;
    return index;
}

AstrologyModel::Cost AstrologyModel::cost(int64_t index) const
{
    enum { ITEM, AMOUNT, FIELDS };
    auto costs = app.configUtils->getVariable("ASTROLOGY_COST").pairs();
    auto at = static_cast<size_t>(index - 1);
    if (at >= costs.size() || costs[at].size() < FIELDS)
        return {};
    return {.item = static_cast<int64_t>(costs[at][ITEM]), .amount = static_cast<int64_t>(costs[at][AMOUNT])};
}

/// The hero whose face a master has; 0 if the setting has none for him.
int64_t AstrologyModel::heroOfMaster(int64_t index) const
{
    auto heroes = app.configUtils->getVariable("ASTROLOGY_HEAD").numbers();
    auto at = static_cast<size_t>(index - 1);
    return at < heroes.size() ? static_cast<int64_t>(heroes[at]) : 0;
}

/// Items that a reading with this master can bring, as examples for the player.
std::vector<int64_t> AstrologyModel::previewItems(int64_t index) const
{
    auto itemsOfMasters = app.configUtils->getVariable("ASTROLOGY_SHOW").pairs(); // a list of items for each master
    auto at = static_cast<size_t>(index - 1);
    if (at >= itemsOfMasters.size())
        return {};
    return {itemsOfMasters[at].begin(), itemsOfMasters[at].end()};
}

int64_t AstrologyModel::getOneBtnNeedVip() const
{
    return static_cast<int64_t>(app.configUtils->getVariable("ASTROLOGY_VIP").number());
}
