#include "app/models/recruit/WishModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/rules/wish.h"
#include "table/recruit.pb.h"
#include "vz/bits.h"

WishModel::WishModel()
{
    onMessage(&WishModel::onDipperQueryRes);
    onMessage(&WishModel::onDipperGachaRes);
    onMessage(&WishModel::onDipperBoxAwardRes);
    onMessage(&WishModel::onDipperTaskAwardRes);
}

WishModel& WishModel::get()
{
    if (!app.wishModel)
        app.wishModel = std::make_shared<WishModel>();
    return *app.wishModel;
}

void WishModel::wishGachaReq()
{
    send(msg::DipperGachaReq());
}

void WishModel::getProgressBoxRewardReq(int box)
{
    ask(&msg::DipperBoxAwardReq::set_index, box - 1);
}

void WishModel::getTaskRewardReq(int64_t task)
{
    ask(&msg::DipperTaskAwardReq::set_entry, task);
}

void WishModel::onDipperQueryRes(const msg::DipperQueryRes& reply)
{
    player_ = reply.player();
    records_.assign(reply.records().begin(), reply.records().end());
    app.events.dispatch(WISH_REFRESH_VIEW);
}

void WishModel::onDipperGachaRes(const msg::DipperGachaRes& reply)
{
    player_ = reply.player();
    if (!reply.records().empty())
        records_.assign(reply.records().begin(), reply.records().end());
    app.events.dispatch(WISH_GACHA_RES, prizesOf(reply));
}

void WishModel::onDipperBoxAwardRes(const msg::DipperBoxAwardRes& reply)
{
    app.events.dispatch(WISH_PROGRESS_OPEN_BOX, static_cast<int>(reply.index()) + 1);
}

void WishModel::onDipperTaskAwardRes(const msg::DipperTaskAwardRes& reply)
{
    app.events.dispatch(WISH_TASK_REWARD, reply.entry());
}

// --- the tree

const table::DipperLevelInfo* WishModel::getWishTreeLevelVo() const
{
    return treeLevelOf(getWishValue());
}

template<class Rows>
auto WishModel::rowOfLevel(const Rows& rows) const -> decltype(&*rows.begin())
{
    auto level = getWishTreeLevelVo();
    return player_ && level ? rowFor(*player_, rows, level->level()) : nullptr;
}

const table::DipperPrizePoolInfo* WishModel::getWishLevelPrizesVo() const
{
    return rowOfLevel(app.configUtils->getDipperPrizePoolInfos());
}

const table::DipperChestInfo* WishModel::getWishCurrChestVo() const
{
    return rowOfLevel(app.configUtils->getDipperChestInfos());
}

int64_t WishModel::getWishValue() const
{
    return app.roleModel->getItemNum(ITEM_WISH_ENTRY);
}

double WishModel::rateOf(int64_t days) const
{
    auto row = app.configUtils->getDipperAccelerateInfo(std::clamp<int64_t>(days, 0, 31));
    return row ? row->accelerate() : 0;
}

double WishModel::getAccleRate() const
{
    return player_ ? rateOf(player_->dipper_days()) : 0;
}

double WishModel::getYesAccleRate() const
{
    return player_ ? rateOf(player_->dipper_days() - (player_->dipper_times() > 0)) : 0;
}

bool WishModel::getProgressBoxStatus(int box) const
{
    return vz::hasBit(app.roleModel->getRoleStats().dipper_box_stat(), box);
}

bool WishModel::hasTaskToClaim()
{
    auto waits = [](auto& task) { return task.status() == TREE_TASK_COMPLETE; };
    return std::ranges::any_of(app.roleModel->getDipperTasks(), waits) ||
           std::ranges::any_of(app.roleModel->getPrevDipperTasks(), waits);
}

int64_t WishModel::getRestTimes() const
{
    auto level = getWishTreeLevelVo();
    return player_ && level ? std::max<int64_t>(0, level->times() - player_->dipper_times()) : 0;
}

std::vector<WishModel::WishPrize> WishModel::parseJsonPrizes(std::string_view text)
{
    std::vector<WishPrize> prizes;
    for (auto& numbers : Setting(text).pairs()) {
        auto at = [&](size_t i) { return static_cast<int64_t>(numbers[i]); };
        if (numbers.size() < 3)
            continue;
        auto& prize = prizes.emplace_back(WishPrize{at(0), at(1), at(2), {}, {}});
        if (numbers.size() > 3)
            prize.max_num = at(3);
        if (numbers.size() > 4)
            prize.rateNum = at(4);
    }
    return prizes;
}

std::string WishModel::numToSt(int64_t amount)
{
    constexpr int64_t TEXT_TEN_THOUSAND = 4476, TEXT_THOUSAND = 500000182;
    if (amount > 10000)
        return std::to_string(amount / 10000) + text(TEXT_TEN_THOUSAND);
    if (amount > 1000)
        return std::to_string(amount / 1000) + text(TEXT_THOUSAND);
    return std::to_string(amount);
}
