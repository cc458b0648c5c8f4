#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/store.h"
#include "app/manager/toast.h"
#include "app/models/PayingModel.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/store/RechargeModel.h"
#include "app/rules/signin.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/purchases.h"
#include "message/activity.pb.h"
#include "message/store.pb.h"
#include "table/stores.pb.h"
#include "vz/GridView.h"
#include "vz/Json.h"
#include "vz/RichText.h"
#include "vz/Text.h"
#include "vz/at.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_POINTS = 2094,
    TEXT_RECHARGE = 2528,
    TEXT_BOX = 6101,
    TEXT_TODAY = 9218,
    TEXT_TIMES = 9219,
    TEXT_PRICE = 9244,
    TEXT_BOX_EMPTY = 11602,
    TEXT_BRINGS = 48167,
    TEXT_UNTIL = 48168,
    TEXT_MALL = 48169,
    TEXT_HINT = 3000003,
    TEXT_SCORE,
    TEXT_TITLE = 150931,
};

/// The state of this page: gifts for payments of certain amounts today, and boxes for the points that they give in a
/// week.
class HonorSignModel : public PayingModel
{
public:
    struct Gift
    {
        int number; // from 0
        double price, points;
        int64_t most;
        msg::HonorDailyGift state;
    };
    struct Box
    {
        int64_t points, drop, status;
    };

    HonorSignModel()
    {
        onMessage(&HonorSignModel::onHonorSigninQueryRes);
        onMessage(&HonorSignModel::onRechargeNotify);
        onReply(&HonorSignModel::onHonorSigninDailyAwardRes);
        onReply(&HonorSignModel::onHonorSigninWeeklyAwardRes);
        query();
    }
    std::function<void()> onChange;

    int64_t points() const { return status_.points(); }

    /// The gifts for the player's level, with what the server says about each.
    std::vector<Gift> gifts() const
    {
        std::vector<Gift> gifts;
        for (auto& gift : honorGifts(status_.daily_level())) {
            auto number = static_cast<int>(gifts.size());
            bool isContentKnown = number < status_.daily_size(); // the server draws it every day
            if (!isContentKnown)
                break;
            gifts.push_back({.number = number,
                             .price = priceOf(gift.product),
                             .points = static_cast<double>(gift.points),
                             .most = gift.timesADay,
                             .state = status_.daily(number)});
        }
        return gifts;
    }

    /// The boxes for the player's level, with what the server says about each.
    std::vector<Box> boxes() const
    {
        std::vector<Box> boxes;
        for (auto& box : honorBoxes(status_.weekly_level())) {
            auto& state = vz::at(status_.weekly(), std::ssize(boxes)); // shut if the server's list is shorter
            boxes.push_back({.points = box.points, .drop = box.drop, .status = state.award_status()});
        }
        return boxes;
    }

    void claimGift(int number) { ask(&msg::HonorSigninDailyAwardReq::set_idx, number); }
    void claimBox(size_t number) { ask(&msg::HonorSigninWeeklyAwardReq::set_idx, static_cast<int64_t>(number)); }

private:
    /// What a product of the recharge screen costs in money. Products count from 1.
    static double priceOf(int64_t product)
    {
        auto products = rowsOfChannel<table::RechargeInfo>();
        auto place = static_cast<size_t>(product) - 1;
        return place < products.size() ? static_cast<double>(products[place]->price()) : 0;
    }
    void query() override { send(msg::HonorSigninQueryReq()); }
    void onRechargeNotify(const msg::RechargeNotify&) { query(); }
    void onHonorSigninQueryRes(const msg::HonorSigninQueryRes& reply)
    {
        status_ = reply.status();
        onChange();
    }
    void onHonorSigninDailyAwardRes(const msg::HonorSigninDailyAwardRes& reply,
                                    const msg::HonorSigninDailyAwardReq& asked)
    {
        RewardsPanel::show(app.role().getItemsByDropId(status_.daily(static_cast<int>(asked.idx())).drop_id()));
        *status_.mutable_daily() = reply.daily();
        *status_.mutable_weekly() = reply.weekly();
        status_.set_points(reply.points());
        onChange();
    }
    void onHonorSigninWeeklyAwardRes(const msg::HonorSigninWeeklyAwardRes& reply,
                                     const msg::HonorSigninWeeklyAwardReq& asked)
    {
        RewardsPanel::show(app.role().getItemsByDropId(boxes()[static_cast<size_t>(asked.idx())].drop));
        *status_.mutable_weekly() = reply.weekly();
        onChange();
    }

    msg::HonorSigninStatus status_;
};

class HonorSignPanel : public ActivityPanel
{
public:
    void build() override;

private:
    void refresh();
    void showBoxes();
    void addBox(size_t place, const HonorSignModel::Box& box, float x);
    vz::Ptr<Node> cellOf(const HonorSignModel::Gift& gift);

    HonorSignModel model_;
    Node* boxes_ = nullptr;
    vz::GridView<HonorSignModel::Gift>* gifts_ = nullptr;
};

const vz::RegisterScreen<HonorSignPanel> registration{vz::Screen<>{"HonorSignPanel"}};
const Door door{FUNCTION_HONOR_SIGNIN, ACTIVITY_VIEW, {.funId = FUNCTION_HONOR_SIGNIN}};

constexpr Size CELL{290, 310};

void HonorSignPanel::build()
{
    showTitle(text(TEXT_TITLE));
    boxes_ = add<Node>({.at = {0, SIZE.h - 128}, .anchor = {0, 0}}, Size{SIZE.w, 128});
    gifts_ = add<vz::GridView<HonorSignModel::Gift>>(
        {.at = {0, BOTTOM + 4}, .anchor = {0, 0}},
        vz::GridOptions{.view = {SIZE.w, CELL.h + 2}, .cell = CELL, .columns = 3, .gap = {12, 8}},
        [this](const HonorSignModel::Gift& gift, int) { return cellOf(gift); });
    auto bottom = showFooter();
    kit::label(*bottom, {.at = {24, BOTTOM / 2}, .anchor = {0, .5f}}, text(TEXT_HINT), style::LABEL.sized(19))
        ->shrinkTo(620);
    kit::button(
        *bottom, {.at = {SIZE.w - 110, BOTTOM / 2}}, text(TEXT_MALL), kit::ButtonKind::Small,
        [] { app.scene->pushView(VIP_STORE_VIEW, MALL_TREASURY); }, 180);
    model_.onChange = [this] { refresh(); };
}

void HonorSignPanel::refresh()
{
    showBoxes();
    gifts_->refill(model_.gifts());
}

/// How much of the bar is filled. Each box has an equal part of it, however many points it requires.
float filledPercent(const std::vector<HonorSignModel::Box>& boxes, float points)
{
    float filled = 0, last = 0; // `filled` counts boxes
    for (auto& box : boxes) {
        auto goal = static_cast<float>(box.points);
        filled += std::clamp((points - last) / (goal - last), 0.f, 1.f);
        last = goal;
    }
    return 100 * filled / static_cast<float>(boxes.size());
}

void HonorSignPanel::showBoxes()
{
    constexpr float LEFT = 280, LENGTH = 590;
    boxes_->removeChildren();
    auto boxes = model_.boxes();
    if (boxes.empty())
        return;
    float step = LENGTH / static_cast<float>(boxes.size());
    auto next = std::ranges::find_if(boxes, [&](auto& box) { return box.points > model_.points(); });
    int64_t nextGoal = next == boxes.end() ? boxes.back().points : next->points;
    kit::label(*boxes_, {.at = {24, 38}, .anchor = {0, .5f}},
               fmt::format("{} {}/{}", text(TEXT_POINTS), model_.points(), nextGoal), style::LABEL.sized(21));
    kit::bar(*boxes_, {.at = {LEFT + LENGTH / 2, 34}}, kit::Bar::Experience, {LENGTH, 22})
        ->setPercent(filledPercent(boxes, static_cast<float>(model_.points())));
    for (size_t i = 0; i < boxes.size(); i++)
        addBox(i, boxes[i], LEFT + step * static_cast<float>(i + 1) - 14);
}

/// Adds a box, which shakes when it can be opened. Before that, a tap shows what is in it.
void HonorSignPanel::addBox(size_t place, const HonorSignModel::Box& box, float x)
{
    size_t look = place / 3 + 1; // the same for three boxes each
    auto picture =
        fmt::format("image/common/btn/big_{}box_{}.png", box.status == HONOR_BOX_CLAIMED ? "open_" : "", look);
    auto button = boxes_->add<vz::Button>({.at = {x, 70}}, vz::Button::Options{.picture = picture, .size = {62, 62}});
    kit::label(*boxes_, {.at = {x, 10}}, std::to_string(box.points) + text(WORD_SCORE), style::LABEL.sized(15));
    if (box.status == HONOR_BOX_READY) {
        kit::dot(*button);
        button->run(vz::forever(seq(vz::repeat(3, seq(vz::rotateTo(12, .12f), vz::rotateTo(-12, .12f))),
                                    vz::rotateTo(0, .1f), vz::wait(.8f))));
    }
    button->onClick = [this, place, box] {
        if (box.status == HONOR_BOX_READY)
            model_.claimBox(place);
        else if (box.status == HONOR_BOX_CLAIMED)
            toast(TEXT_BOX_EMPTY);
        else
            vz::make<BoxRewardsDialog>(text(TEXT_BOX), box.drop)->open();
    };
}

/// How many points a gift brings, and until when they count. The two texts are made for a dark ground, the gifts are on
/// paper.
vz::Json bringsText(double points)
{
    auto words = vz::readJson(vz::format(text(TEXT_BRINGS), vz::numberText(points)));
    for (auto& element : vz::readJson(text(TEXT_UNTIL)))
        words.push_back(element);
    for (auto& element : words) {
        element["Color"] = "8a5a30";
        element["FontSize"] = 17;
    }
    return words;
}

/// Lets dragon coins glow: they pay in the mall's treasury, to which this page leads.
void highlightDragonCoins(const vz::Node& prizes)
{
    for (auto& prize : prizes.children())
        if (auto item = dynamic_cast<Item*>(prize.get()); item && item->data().entry == ITEM_DRAGON_COIN_ENTRY)
            kit::glow(*item, item->size)->run(vz::forever(vz::seq(vz::fadeTo(.3f, .8f), vz::fadeTo(1, .8f))));
}

vz::Ptr<vz::Node> HonorSignPanel::cellOf(const HonorSignModel::Gift& gift)
{
    auto cell = vz::make<Node>(CELL);
    int64_t claimed = gift.state.times(), paidFor = gift.state.award_times(); // times today
    bool canClaim = paidFor > claimed, isOver = claimed >= gift.most;
    if (canClaim)
        kit::glow(*cell, {CELL.w - 10, CELL.h - 10});
    kit::card(*cell, {.at = cell->center()}, {CELL.w - 6, CELL.h - 6});
    auto title = text(TEXT_TODAY);
    if (gift.most > 1)
        title += " " + text(TEXT_TIMES, {gift.most - claimed, gift.most});
    kit::label(*cell, {.at = {CELL.w / 2, CELL.h - 30}}, title, style::PAPER.sized(20));
    kit::label(*cell, {.at = {CELL.w / 2, CELL.h - 65}}, text(TEXT_PRICE, {gift.price}),
               style::TITLE.sized(32).colored(vz::Color(0xffe27a)));
    auto prizes = showPrizes(*cell, {.at = {CELL.w / 2, 154}, .anchor = {.5f, .5f}},
                             app.role().getItemsByDropId(gift.state.drop_id()), 80, 92);
    highlightDragonCoins(*prizes);
    auto brings = vz::make<vz::RichText>(CELL.w - 40, style::PAPER.sized(17).aligned(vz::Align::Center));
    brings->setElements(bringsText(gift.points));
    cell->add({.at = {CELL.w / 2, 210}, .anchor = {.5f, .5f}}, brings);
    kit::label(*cell, {.at = {CELL.w / 2, 96}}, text(TEXT_SCORE, {gift.points}), style::PAPER.sized(18));
    Vec2 at{CELL.w / 2, 52};
    if (isOver)
        cell->add<vz::Sprite>({.at = at}, "ui/row_check_done");
    else if (canClaim)
        kit::button(
            *cell, {.at = at}, text(WORD_RECEIVE), kit::ButtonKind::SmallYellow,
            [this, number = gift.number] { model_.claimGift(number); }, 170);
    else
        kit::button(
            *cell, {.at = at}, text(TEXT_RECHARGE), kit::ButtonKind::Small, [] { gotoRecharge(RECHARGE_PRODUCTS); },
            170);
    return cell;
}

}
