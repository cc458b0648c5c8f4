/*
 * Runs the wishing tree: draws, progress boxes, daily tasks and the tree's growth. The player's
 * wish state and the draw records come from replies, while the wish value, tasks and opened boxes
 * are read from the role model. The wish value gives the tree's level, and this level together
 * with the player's state selects the table rows for prizes and chests. Until a reply has brought
 * the player's state, those rows are null and the rates and remaining draws are 0.
 */
#include "app/models/wish/WishModel.h"
#include "app/config/ConfigUtils.h"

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
    // Created at first use and owned by the app, so the reference holds only as long as the app
    // keeps this model.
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
    // Boxes count from 1 for callers but from 0 in the message: box 3 is sent as index 2. The
    // reply's handler adds the 1 again.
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
    if (!reply.records().empty()) // if it has none, the known ones still hold
        records_.assign(reply.records().begin(), reply.records().end());
    app.events.dispatch(WISH_GACHA_RES, prizesOf(reply));
}

void WishModel::onDipperBoxAwardRes(const msg::DipperBoxAwardRes& reply)
{
    constexpr int64_t NONE = -1, MANY = 100; // a faulty server may send any number
    // Clamped while still 64 bits wide, so that neither the cast to int nor the addition can
    // overflow. Index 2 becomes box 3, anything below -1 becomes 0, and 5000 becomes 101.
    app.events.dispatch(WISH_PROGRESS_OPEN_BOX, static_cast<int>(std::clamp(reply.index(), NONE, MANY)) + 1);
}

void WishModel::onDipperTaskAwardRes(const msg::DipperTaskAwardRes& reply)
{
    // Changes no state here; listeners only learn which task was rewarded.
    app.events.dispatch(WISH_TASK_REWARD, reply.entry());
}

// --- the tree

const table::DipperLevelInfo* WishModel::getWishTreeLevelVo() const
{
    // The tree's level isn't stored but found anew from the wish value at each call, so it follows
    // the item count at once.
    return treeLevelOf(getWishValue());
}

/// The row that holds now. For each level of the tree a table has several rows: for different months, and for players
/// on different levels.
template<class Rows>
auto WishModel::presentRow(const Rows& rows) const -> decltype(&*rows.begin())
{
    auto treeLevel = getWishTreeLevelVo();
    // Callers must expect null: while the player's state is unknown, or when no tree level is
    // found for the wish value.
    return player_ && treeLevel ? rowFor(*player_, rows, treeLevel->level()) : nullptr;
}

const table::DipperPrizePoolInfo* WishModel::getWishLevelPrizesVo() const
{
    return presentRow(app.configUtils->getDipperPrizePoolInfos());
}

const table::DipperChestInfo* WishModel::getWishCurrChestVo() const
{
    return presentRow(app.configUtils->getDipperChestInfos());
}

int64_t WishModel::getWishValue() const
{
    // The wish value is held as an item, so its amount is the number owned.
    return app.roleModel->getItemNum(ITEM_WISH_ENTRY);
}

double WishModel::getAccleRate() const
{
    return player_ ? growthBonus(*player_, TaskDay::Today) : 0;
}

double WishModel::getYesAccleRate() const
{
    return player_ ? growthBonus(*player_, TaskDay::Yesterday) : 0;
}

bool WishModel::getProgressBoxStatus(int box) const
{
    return vz::hasBit(app.roleModel->getRoleStats().dipper_box_stat(), box);
}

bool WishModel::hasTaskToClaim()
{
    auto canBeClaimed = [](auto& task) { return task.status() == TREE_TASK_COMPLETE; };
    // Yesterday's tasks count too. Both lists come from the role model, so this works before the
    // wish state has loaded.
    return std::ranges::any_of(app.roleModel->getDipperTasks(), canBeClaimed) ||
           std::ranges::any_of(app.roleModel->getPrevDipperTasks(), canBeClaimed);
}

int64_t WishModel::getRestTimes() const
{
    auto level = getWishTreeLevelVo();
    // Never negative: with 10 draws allowed and 12 already made, the result is 0.
    return player_ && level ? std::max<int64_t>(0, level->times() - player_->dipper_times()) : 0;
}

std::vector<WishModel::WishPrize> WishModel::parseJsonPrizes(std::string_view text)
{
    std::vector<WishPrize> prizes;
    for (auto& numbers : Setting(text).pairs()) { // also reads lists of more than two numbers
        auto at = [&](size_t column) { return static_cast<int64_t>(numbers[column]); };
        // Entries with fewer than three numbers are dropped, and this check must precede the first
        // use of at(), which reads columns unchecked. The fourth and fifth numbers are optional:
        // 1, 20, 5, 30 gives category 1, entry 20, amount 5 and max_num 30, while rateNum keeps
        // its default.
        if (numbers.size() < 3)
            continue;
        auto& prize = prizes.emplace_back(WishPrize{.category = at(0), .entry = at(1), .amount = at(2)});
        if (numbers.size() > 3)
            prize.max_num = at(3);
        if (numbers.size() > 4)
            prize.rateNum = at(4);
    }
    return prizes;
}
