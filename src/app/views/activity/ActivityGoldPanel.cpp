#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/activity.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/home/Door.h"
#include "app/models/store/DiamondSwitchModel.h"
#include "app/rules/prizeboxes.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/buttonColor.h"
#include "app/views/common/purchases.h"
#include "app/views/common/speech.h"
#include "message/login.pb.h"
#include "table/items.pb.h"
#include "vz/Figure.h"
#include "vz/bits.h"
#include <cmath>

namespace activity {

namespace {

enum Text : int64_t {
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

/// Buys gold for diamonds, some times a day. A number of purchases opens a box.
class ActivityGoldPanel : public vz::Node
{
public:
    ActivityGoldPanel() : Node(HUB_PAGE) {}
    void build() override;

private:
    static constexpr vz::Vec2 STONE{508, 242};

    void showWorkshop();
    void showBoxes();
    vz::Button* buyButton(float x, float width, int times);
    void showPrice(vz::Button& button, int64_t cost);
    void playPurchase();
    void updateStatus();
    void updateBoxes();
    void updateOffers();
    void openBox(int position);
    void buy(int times);
    void explainLimit(int64_t rest);
    void pointGoldSucess(const msg::BuyGoldRes& reply);

    static int64_t bought() { return app.role().getDailyStats().buy_gold_times(); }
    static int64_t limit() { return app.role().getVipTimes(GOLD_POINT_VIP_ENTRY); }
    static bool isClaimed(int position)
    {
        return vz::hasBit(app.role().getDailyStats().buy_gold_box_status(), position);
    }

    DiamondSwitchModel model_;
    int requestedTimes_ = 0; // 1 or 10
    std::vector<PrizeBox> boxes_ = prizeBoxesOf("BUY_GOLD_PROGRESS_BOX");
    std::vector<vz::Sprite*> pictures_;
    vz::ProgressBar* bar_ = nullptr;
    vz::Label* today_ = nullptr;
    vz::Node* gain_ = nullptr;
    vz::Button* once_ = nullptr;
    vz::Button* ten_ = nullptr;
    vz::Node* prices_ = nullptr;
    vz::Node* free_ = nullptr; // a dot
    vz::Sprite* rays_ = nullptr;
    vz::Sprite* stone_ = nullptr;
    vz::Figure* sage_ = nullptr;
};

static const vz::RegisterScreen<ActivityGoldPanel> registration{ACTIVITY_GOLD_PANEL};
const Door door{FUNCTION_GOLD_GIVE, ACTIVITY_VIEW, {.type = WELFARE_HUB, .funId = FUNCTION_GOLD_GIVE}};

void ActivityGoldPanel::build()
{
    showWorkshop();
    constexpr float HEAD = 88, FOOTER = 88;
    add<vz::ColorRect>({.at = {0, size.h}, .anchor = {0, 1}}, vz::Size{size.w, HEAD}, vz::Color(0x14123a, 184));
    today_ = kit::label(*this, {.at = {18, size.h - 45}, .anchor = {0, .5f}}, "",
                        style::LABEL.sized(21).colored(vz::Color(0xffe98a)));
    showBoxes();
    addFooter(*this, FOOTER);
    gain_ = add<vz::Node>({.at = {20, FOOTER / 2}, .anchor = {0, 0}, .z = 2});
    prices_ = add<vz::Node>({.anchor = {0, 0}, .z = 4}, size);
    ten_ = buyButton(502, 256, TEN);
    once_ = buyButton(762, 232, 1);
    free_ = kit::dot(*once_);
    listen(app.events, DAILY_STATS_CHANGED, &ActivityGoldPanel::updateStatus);
    listen(app.events, PLAYER_INFO_CHANGED, &ActivityGoldPanel::updateStatus); // a new VIP level may buy more
    listen(app.events, BUY_GOLD_RES, &ActivityGoldPanel::pointGoldSucess);
    updateStatus();
}

void ActivityGoldPanel::showWorkshop()
{
    constexpr int64_t TEXT_READY = 990615;
    auto room = showScene(*this);
    auto wall = room->add<vz::Sprite>({.at = {447, 295}}, "ui/bg_research");
    wall->scale = {.74f, .74f};
    room->add<vz::ColorRect>({.at = room->center()}, vz::Size{size.w + 20, size.h + 20}, vz::Color(0x1a1450, 71));
    auto light = room->add<vz::Sprite>({.at = {488, 239}}, "ui/login_glow");
    light->size = {760, 540};
    light->opacity = .6f;
    rays_ = room->add<vz::Sprite>({.at = {478, 279}}, "ui/fx_rays");
    rays_->size = {460, 460};
    rays_->opacity = .6f;
    rays_->run(vz::forever(vz::rotateBy(360, 20)));
    stone_ = room->add<vz::Sprite>({.at = STONE, .z = 1}, "ui/gold_stone_half");
    room->add<vz::Sprite>({.at = {232, 107}, .z = 2}, "ui/shadow")->size = {180, 34};
    sage_ = room->add<vz::Figure>({.at = {232, 107}, .z = 2, .scale = 2.1f}, "3041");
    sage_->play("hold");
    constexpr std::pair<vz::Vec2, float> SPARKS[] = {
        {{360, 383}, .5f}, {{378, 347}, .7f}, {{372, 309}, .5f}, {{406, 363}, .4f}, {{348, 273}, .4f}};
    for (auto& [at, scale] : SPARKS) {
        auto spark = room->add<vz::Sprite>({.at = at, .z = 3, .scale = scale}, "ui/fx_spark");
        spark->run(vz::forever(seq(vz::wait(3 + 3 * scale), vz::fadeTo(.2f, scale), vz::fadeTo(1, scale))));
    }
    constexpr float TIP = .8f; // along the bubble, from the left
    speech(*room, {.at = {138, 312}, .z = 3}, text(TEXT_READY), Bubble::Above, TIP);
}

/// Each box has an equal part of the bar, however many purchases it requires.
void ActivityGoldPanel::showBoxes()
{
    constexpr float WIDTH = 640, LEFT = 206, BOX = 66;
    vz::Vec2 begin{LEFT, size.h - 45};
    bar_ = kit::bar(*this, {.at = {LEFT + WIDTH / 2, begin.y}}, kit::Bar::Experience, {WIDTH, 22});
    for (size_t i = 0; i < boxes_.size(); i++) {
        float x = begin.x + WIDTH * static_cast<float>(i + 1) / static_cast<float>(boxes_.size());
        auto box = add<vz::Button>({.at = {x, begin.y + 10}, .z = 2}, vz::Button::Options{.size = {BOX, BOX}});
        auto picture = box->face()->add<vz::Sprite>({.at = box->size.center()}, "ui/star_box_shut");
        picture->size = {BOX, BOX};
        kit::label(*this, {.at = {x, begin.y - 32}, .z = 2}, std::to_string(boxes_[i].points) + text(TEXT_TIMES),
                   style::LABEL.sized(17));
        box->onClick = [this, position = static_cast<int>(i + 1)] { openBox(position); };
        pictures_.push_back(picture);
    }
}

vz::Button* ActivityGoldPanel::buyButton(float x, float width, int times)
{
    auto button =
        add<vz::Button>({.at = {x, 43}, .z = 3}, vz::Button::Options{.picture = "ui/btn_blue",
                                                                     .size = {width, 68},
                                                                     .title = text(times == 1 ? TEXT_ONCE : TEXT_TEN),
                                                                     .style = style::BLUE_BUTTON,
                                                                     .sound = UI_EFFECT_MUSIC::GOLD});
    button->onClick = [this, times] { buy(times); };
    return button;
}

// --- display

void ActivityGoldPanel::updateStatus()
{
    today_->setText(fmt::format("{}{}/{}", text(TEXT_TODAY), bought(), limit()));
    updateBoxes();
    gain_->removeChildren();
    auto caption = kit::label(*gain_, {.anchor = {0, .5f}}, text(TEXT_BRINGS), style::LABEL.sized(20));
    auto gold = vz::numberSwitch(std::round(DiamondSwitchModel::goldGain(bought(), 1))); // short, such as 123萬
    kit::price(*gain_, {.at = {caption->size.w + 6, 0}, .anchor = {0, .5f}}, "ui/res_gold", gold,
               style::LABEL.sized(30).colored(vz::Color(0xffe98a)));
    updateOffers();
}

/// Shows which boxes are open. Those that have been reached open by themselves.
void ActivityGoldPanel::updateBoxes()
{
    constexpr int SHAKING = 1;
    int64_t count = bought();
    for (size_t i = 0; i < pictures_.size(); i++) {
        auto& box = *pictures_[i];
        int position = static_cast<int>(i + 1);
        if (isClaimed(position)) {
            box.show("ui/star_box_open");
            box.stop(SHAKING);
            box.rotation = 0;
        } else if (count >= boxes_[i].points) {
            box.show("ui/star_box_ready");
            auto swing = [](float degrees) { return vz::rotateTo(degrees, .08f); };
            box.run(vz::forever(seq(swing(15), swing(-15), swing(15), swing(-15), swing(15), swing(-15),
                                    vz::rotateTo(0, .1f), vz::wait(3))),
                    SHAKING);
            model_.claimGoldBox(position); // does nothing while an earlier claim of this box is unanswered
        }
    }
    bar_->progressTo(static_cast<float>(progressPercent(count, boxes_)), .3f);
}

/// Highlights the free purchase, or else the best offer that is still possible today.
void ActivityGoldPanel::updateOffers()
{
    prices_->removeChildren();
    int64_t costOfOne = DiamondSwitchModel::goldCost(bought(), 1), rest = limit() - bought();
    bool isOneBest = !costOfOne || rest < TEN;
    once_->setTitle(text(costOfOne ? TEXT_ONCE : WORD_FREE));
    free_->visible = !costOfOne && rest > 0;
    setYellow(*once_, isOneBest);
    setYellow(*ten_, !isOneBest);
    showPrice(*once_, costOfOne);
    showPrice(*ten_, DiamondSwitchModel::goldCost(bought(), TEN));
    rays_->visible = rest > 0;
    stone_->show(rest > 0 ? "ui/gold_stone_half" : "ui/gold_stone_stone");
}

void ActivityGoldPanel::showPrice(vz::Button& button, int64_t cost)
{
    button.label()->position = button.face()->center();
    button.about = std::to_string(cost); // it rises with each purchase
    if (!cost)
        return;
    kit::Cost needed{ITEM_DIAMOND_ENTRY, cost}; // the price is red while the player has less
    auto price = kit::price(*prices_, {.anchor = {0, .5f}}, "ui/res_diamond", std::to_string(cost),
                            style::LABEL.sized(23), needed);
    constexpr float GAP = 10;
    float both = price->size.w + GAP + button.label()->size.w;
    price->position = button.position - vz::Vec2{both / 2, 0};
    button.label()->position.x += (price->size.w + GAP) / 2;
}

// --- actions

/// Shows what is in a box. A box that has been reached opens by itself: if that has failed, a tap tries again.
void ActivityGoldPanel::openBox(int position)
{
    auto& box = boxes_[static_cast<size_t>(position - 1)];
    if (!isClaimed(position) && bought() >= box.points)
        return model_.claimGoldBox(position);
    vz::make<BoxRewardsDialog>(text(WORD_BOX), box.drop)->open();
}

void ActivityGoldPanel::buy(int times)
{
    auto gold = app.configUtils->getItemInfoByEntry(ITEM_GOLD_ENTRY);
    if (gold && gold->stackable() > 0 && app.role().getGold() >= gold->stackable())
        return toast(text(TEXT_FULL, {text(gold->name())}));
    requestedTimes_ = times;
    if (int64_t rest = limit() - bought(); rest < times)
        return explainLimit(rest);
    if (diamondEnoughJudge(DiamondSwitchModel::goldCost(bought(), times)))
        model_.buyGold(times);
}

/// Says how many purchases are left today. If a higher VIP level allows more, a button leads to the recharge screen.
void ActivityGoldPanel::explainLimit(int64_t rest)
{
    bool isHighest = static_cast<double>(limit()) >= app.role().getVipMaxTimes(GOLD_POINT_VIP_ENTRY);
    ConfirmDialogData over{.alertTxt = text(isHighest ? TEXT_OVER : TEXT_OVER_FOR_VIP, {std::max<int64_t>(0, rest)})};
    if (!isHighest) {
        over.okTxt = text(WORD_RECHARGE);
        over.okFun = [] { gotoRecharge(RECHARGE_VIP); };
    }
    vz::make<AlertDialog>(over)->open();
}

/// The hub lets coins fly from the button to the player's gold.
void ActivityGoldPanel::pointGoldSucess(const msg::BuyGoldRes& reply)
{
    auto& button = requestedTimes_ == TEN ? *ten_ : *once_;
    auto at = button.onScreen(button.center());
    app.events.dispatch(POINT_GOLD_SUCESS, {at.x, at.y, requestedTimes_, reply});
    playPurchase();
}

void ActivityGoldPanel::playPurchase()
{
    constexpr float AWAY = 520;
    constexpr int ROLLING = 1;
    sage_->play("skill0", vz::ONCE, [this] { sage_->play("hold"); });
    auto next = stone_->path(); // `updateOffers` has already shown the next stone
    stone_->stop(ROLLING);
    stone_->position = STONE;
    stone_->rotation = 0;
    stone_->show("ui/gold_stone_half");
    stone_->run(seq(vz::wait(.4f), vz::call([this] { stone_->show("ui/gold_stone_gold"); }), vz::scaleTo(1.08f, .08f),
                    vz::scaleTo(1, .12f), vz::wait(.5f), vz::call([this, next] {
                        stone_->show(next);
                        stone_->position = STONE + vz::Vec2{AWAY, 0};
                        stone_->rotation = 360;
                    }),
                    vz::spawn(vz::moveTo(STONE, .5f, vz::Ease::SineOut), vz::rotateTo(0, .5f, vz::Ease::SineOut))),
                ROLLING);
}

}
