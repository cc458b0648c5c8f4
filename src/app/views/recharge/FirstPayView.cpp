#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Sockets.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/battle/scripted.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/Item.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/Role.h"
#include "app/views/common/purchases.h"
#include "message/store.pb.h"
#include "table/heroes.pb.h"

namespace recharge {

namespace {

enum Text { TEXT_TRY = 48498, TEXT_CLAIM = 48499, TEXT_RECHARGE = 48500, TEXT_GIFT = 99000016 };

constexpr int64_t TRY_STAGE = 202; // with the hero that the gift brings

}

/// The gift for the first payment: whom it brings, a fight to try him out, and the way to it.
class FirstPayView : public BaseView
{
public:
    void build() override;

private:
    vz::Button* shining(float x, int64_t title, std::function<void()> click,
                        kit::ButtonKind kind = kit::ButtonKind::Yellow);
    void showGift();
    void showButtons();
    void close(const Prizes& prizes = {});

    vz::Node* frame_ = nullptr;
    vz::Button* try_ = nullptr;
    vz::Button* claim_ = nullptr;
    vz::Button* recharge_ = nullptr;
};

static const vz::Shows<FirstPayView> shows{FIRST_PAY_VIEW};
static const Door door{FUNCTION_FIRST_PAY, FIRST_PAY_VIEW};

void FirstPayView::build()
{
    constexpr vz::Size WINDOW{820, 500};
    showBg("ui/bg_vault");
    add({.anchor = {0, 0}, .z = -1}, createMaskPanel(.6f));
    frame_ = kit::panel(*this, {.at = center() + vz::Vec2{0, 6}}, WINDOW);
    kit::title(*frame_, {.at = {WINDOW.w / 2, WINDOW.h - 8}, .z = 3}, text(TEXT_GIFT));
    auto cross = frame_->add<vz::Button>({.at = {WINDOW.w - 8, WINDOW.h - 14}, .z = 4},
                                         vz::Button::Options{.picture = "ui/close", .sound = "CLOSE"});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
    showGift();
    float middle = WINDOW.w / 2;
    try_ = shining(
        middle - 130, TEXT_TRY, [] { tryOut(TRY_STAGE, FIRST_PAY_VIEW); }, kit::ButtonKind::Blue);
    recharge_ = shining(middle + 130, TEXT_RECHARGE, [] { gotoRecharge(RECHARGE_PRODUCTS); });
    claim_ = shining(middle, TEXT_CLAIM, [this] {
        if (!app.sockets->isAwaited(life(), [](auto&) { return true; }))
            app.sockets->send(SOCKET_GAME, msg::FirstPayAwardReq(), life());
    });
    showButtons();
    listen(app.events, RED_POINT_CHANGED, &FirstPayView::showButtons);
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        if (auto claimed = dynamic_cast<const msg::FirstPayAwardRes*>(&reply.body))
            close(prizesOf(*claimed));
    });
}

vz::Button* FirstPayView::shining(float x, int64_t title, std::function<void()> click, kit::ButtonKind kind)
{
    auto button = kit::button(*frame_, {.at = {x, 62}}, text(title), kind, std::move(click), 220);
    constexpr float BEYOND = 66; // half of it on every side
    button
        ->add<vz::NinePatch>({.at = button->center(), .z = -1},
                             kind == kit::ButtonKind::Yellow ? "ui/glow_soft_gold" : "ui/glow_soft_blue",
                             vz::Size{button->size.w + BEYOND, button->size.h + BEYOND})
        ->run(vz::forever(seq(vz::fadeTo(.3f, .7f), vz::fadeTo(1, .7f))));
    return button;
}

/// The hero stands in front of it, everything lies below.
void FirstPayView::showGift()
{
    constexpr float PITCH = 116, HERO = 270, WORDS = 420;
    auto prizes = app.roleModel->getItemsByDropId(setting("FIRST_PAY_AWARD"));
    float middle = frame_->size.w / 2;
    auto hero = std::ranges::find(prizes, TYPE_HERO, &msg::ClientPrizeEntry::category);
    if (hero != prizes.end()) {
        auto rays = frame_->add<vz::Sprite>({.at = {HERO, 340}}, "ui/fx_rays");
        rays->size = {420, 420};
        rays->opacity = .5f;
        rays->run(vz::forever(vz::rotateBy(360, 24)));
        if (auto row = app.configUtils->getHeroInfoByEntry(hero->refer()))
            frame_->add<Role>({.at = {HERO, 252}, .scale = 1.2f}, row->image_id());
        auto thing = thingOf(*hero);
        kit::label(*frame_, {.at = {WORDS, 390}, .anchor = {0, .5f}}, thing.name, style::TITLE.sized(40));
        kit::label(*frame_, {.at = {WORDS, 330}, .anchor = {0, .5f}}, thing.description,
                   style::LABEL.sized(19).wrapped(330).aligned(vz::Align::Left));
    }
    float x = middle - PITCH * static_cast<float>(prizes.size() - 1) / 2;
    for (auto& prize : prizes) {
        auto icon = frame_->add({.at = {std::exchange(x, x + PITCH), 172}, .z = 2}, itemOf(prize, 98));
        icon->setSelected(&prize == &prizes.front());
    }
}

void FirstPayView::showButtons()
{
    bool isEarned = app.roleModel->getRedPointState(FUNCTION_FIRST_PAY) == 1;
    claim_->visible = isEarned;
    try_->visible = recharge_->visible = !isEarned;
}

void FirstPayView::close(const Prizes& prizes)
{
    app.scene->popView();
    if (!prizes.empty())
        RewardsPanel::show(prizes);
}

}
