#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens/activity.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/store/DiamondSwitchModel.h"
#include "app/rules/chests.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/purchases.h"
#include "message/login.pb.h"
#include "table/items.pb.h"
#include "vz/bits.h"

namespace activity {

namespace {

enum Text {
    TEXT_BOX = 2319,
    TEXT_MORE_VIP = 2035,
    TEXT_FREE = 2516,
    TEXT_ONCE = 2517,
    TEXT_TEN = 2518,
    TEXT_TODAY = 2519,
    TEXT_BRINGS = 2522,
    TEXT_TIMES = 2523,
    TEXT_FULL = 2541,
    TEXT_OVER = 2543,
    TEXT_OVER_FOR_VIP = 2647,
};

constexpr int TEN = 10;

}

/// A few times a day diamonds become gold; every so many times there is a box.
class ActivityGoldPanel : public vz::Node
{
public:
    ActivityGoldPanel() : Node(HUB_PAGE) {}
    void build() override;

private:
    void showBoxes();
    vz::Button* buyButton(float x, int times);
    void updateStatus();
    void openBox(int position);
    void buy(int times);
    void pointGoldSucess(const msg::BuyGoldRes& reply);

    static int64_t bought() { return app.role().getDailyStats().buy_gold_times(); }
    static int64_t limit() { return app.role().getVipTimes(GOLD_POINT_VIP_ENTRY); }
    static bool isClaimed(int position)
    {
        return vz::hasBit(app.role().getDailyStats().buy_gold_box_status(), position);
    }

    DiamondSwitchModel model_;
    int pressed_ = 0; // 1 or 10
    std::vector<Chest> chests_ = chestsOf("BUY_GOLD_PROGRESS_BOX");
    std::vector<vz::Sprite*> boxes_; // their pictures
    vz::ProgressBar* bar_ = nullptr;
    vz::Label* today_ = nullptr;
    vz::Node* gain_ = nullptr;
    vz::Button* once_ = nullptr;
    vz::Button* ten_ = nullptr;
    vz::Node* prices_ = nullptr;
};

static const vz::Shows<ActivityGoldPanel> shows{ACTIVITY_GOLD_PANEL};
const Door door{FUNCTION_GOLD_GIVE, ACTIVITY_VIEW, {.type = 1, .funId = FUNCTION_GOLD_GIVE}};

void ActivityGoldPanel::build()
{
    float middle = size.w / 2;
    today_ = kit::label(*this, {.at = {middle, size.h - 22}}, "", style::LABEL.sized(21));
    showBoxes();
    auto rays = add<vz::Sprite>({.at = {middle, 250}}, "ui/fx_rays");
    rays->size = {260, 260};
    rays->opacity = .5f;
    rays->run(vz::forever(vz::rotateBy(360, 20)));
    auto hand = add<vz::Sprite>({.at = {middle, 252}, .z = 1}, "ui/func_goldhand");
    hand->size = {170, 170};
    gain_ = add<vz::Node>({.at = {middle, 144}, .z = 2});
    prices_ = add<vz::Node>({.z = 2}, size);
    once_ = buyButton(middle - 130, 1);
    ten_ = buyButton(middle + 130, TEN);
    listen(app.events, DAILY_STATS_CHANGED, &ActivityGoldPanel::updateStatus);
    listen(app.events, BUY_GOLD_RES, &ActivityGoldPanel::pointGoldSucess);
    updateStatus();
}

/// Each owns an equal share of the bar, whatever it asks for.
void ActivityGoldPanel::showBoxes()
{
    constexpr float WIDTH = 640, BOX = 78;
    vz::Vec2 begin{(size.w - WIDTH) / 2, size.h - 106};
    bar_ = kit::bar(*this, {.at = {size.w / 2, begin.y}}, kit::Bar::Experience, {WIDTH, 22});
    for (size_t i = 0; i < chests_.size(); i++) {
        float x = begin.x + WIDTH * static_cast<float>(i + 1) / static_cast<float>(chests_.size());
        auto box = add<vz::Button>({.at = {x, begin.y + 14}, .z = 2}, vz::Button::Options{.size = {BOX, BOX}});
        auto picture = box->face()->add<vz::Sprite>({.at = box->size.center()}, "ui/star_box_shut");
        picture->size = {BOX, BOX};
        kit::label(*this, {.at = {x, begin.y - 36}}, std::to_string(chests_[i].points) + text(TEXT_TIMES),
                   style::LABEL);
        box->onClick = [this, position = static_cast<int>(i + 1)] { openBox(position); };
        boxes_.push_back(picture);
    }
}

vz::Button* ActivityGoldPanel::buyButton(float x, int times)
{
    auto button = add<vz::Button>({.at = {x, 36}, .z = 2},
                                  vz::Button::Options{.picture = times == 1 ? "ui/btn_blue" : "ui/btn_yellow",
                                                      .size = {210, 68},
                                                      .title = text(times == 1 ? TEXT_ONCE : TEXT_TEN),
                                                      .style = times == 1 ? style::BLUE_BUTTON : style::YELLOW_BUTTON,
                                                      .sound = UI_EFFECT_MUSIC::GOLD,
                                                      .coolDown = 0});
    button->onClick = [this, times] { buy(times); };
    return button;
}

// --- what it shows

void ActivityGoldPanel::updateStatus()
{
    constexpr int SHAKING = 1;
    int64_t count = bought();
    today_->setText(fmt::format("{}{}/{}", text(TEXT_TODAY), count, limit()));
    for (size_t i = 0; i < boxes_.size(); i++) {
        auto& box = *boxes_[i];
        int position = static_cast<int>(i + 1);
        if (isClaimed(position)) {
            box.show("ui/star_box_open");
            box.stop(SHAKING);
            box.rotation = 0;
        } else if (count >= chests_[i].points) {
            box.show("ui/star_box_ready");
            auto swing = [](float degrees) { return vz::rotateTo(degrees, .08f); };
            box.run(vz::forever(seq(swing(15), swing(-15), swing(15), swing(-15), swing(15), swing(-15),
                                    vz::rotateTo(0, .1f), vz::wait(3))),
                    SHAKING);
            model_.claimGoldBox(position);
        }
    }
    bar_->progressTo(static_cast<float>(wayGone(count, chests_)), .3f);

    gain_->removeChildren();
    auto caption = kit::label(*gain_, {.anchor = {1, .5f}}, text(TEXT_BRINGS), style::LABEL.sized(21));
    caption->position.x = -20;
    kit::price(*gain_, {.at = {-16, 0}, .anchor = {0, .5f}}, "ui/res_gold",
               vz::numberSwitch(DiamondSwitchModel::goldGain(count, 1) + .5), style::LABEL.sized(24));

    prices_->removeChildren();
    int64_t one = DiamondSwitchModel::goldCost(count, 1);
    once_->setTitle(text(one ? TEXT_ONCE : TEXT_FREE));
    auto price = [&](const vz::Button& button, int64_t cost) {
        kit::price(*prices_, {.at = button.position + vz::Vec2{0, 54}}, "ui/res_diamond", std::to_string(cost),
                   style::LABEL.sized(21));
    };
    if (one)
        price(*once_, one);
    price(*ten_, DiamondSwitchModel::goldCost(count, TEN));
}

// --- what it does

void ActivityGoldPanel::openBox(int position)
{
    auto& chest = chests_[static_cast<size_t>(position - 1)];
    if (!isClaimed(position) && bought() >= chest.points)
        return model_.claimGoldBox(position);
    vz::make<BoxRewardsDialog>(text(TEXT_BOX), chest.drop)->open();
}

void ActivityGoldPanel::buy(int times)
{
    auto gold = app.configUtils->getItemInfoByEntry(ITEM_GOLD_ENTRY);
    if (gold && gold->stackable() > 0 && app.role().getGold() >= gold->stackable())
        return toast(text(TEXT_FULL, {text(gold->name())}));
    pressed_ = times;
    if (limit() - bought() < times) {
        bool isHighest = static_cast<double>(limit()) >= app.role().getVipMaxTimes(GOLD_POINT_VIP_ENTRY);
        ConfirmDialogData over{.alertTxt = text(isHighest ? TEXT_OVER : TEXT_OVER_FOR_VIP)};
        if (!isHighest) {
            over.okTxt = text(TEXT_MORE_VIP);
            over.okFun = [] { gotoRecharge(RECHARGE_VIP); };
        }
        vz::make<AlertDialog>(over)->open();
        return;
    }
    if (diamondEnoughJudge(DiamondSwitchModel::goldCost(bought(), times)))
        model_.buyGold(times);
}

void ActivityGoldPanel::pointGoldSucess(const msg::BuyGoldRes& reply)
{
    auto& button = pressed_ == TEN ? *ten_ : *once_;
    auto at = button.onScreen(button.center());
    app.events.dispatch(POINT_GOLD_SUCESS, {at.x, at.y, pressed_, reply});
}

}
