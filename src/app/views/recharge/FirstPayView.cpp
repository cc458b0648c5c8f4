/*
 * Presents the gift of the first purchase and lets the player claim it. build() lays out the
 * background, the hero, the prizes and three buttons, of which showButtons() leaves either the
 * claim button or the other two visible. A claim only sends a request; the server's answer arrives
 * through the socket events, closes the screen and passes the prizes on to RewardsPanel. All three
 * buttons must exist before showButtons() runs, and it runs again whenever the red dots change.
 */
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
#include "app/views/common/purchases.h"
#include "app/views/common/stage.h"
#include "message/store.pb.h"
#include "table/heroes.pb.h"
#include "vz/Figure.h"

namespace recharge {

namespace {

enum Text { TEXT_TRY = 48498, TEXT_CLAIM = 48499, TEXT_RECHARGE = 48500, TEXT_GIFT = 99000016 };

constexpr int64_t TRY_STAGE = 202; // for trying the hero of the gift

}

/// The gift for the first purchase: its hero, a fight to try her, and a button to the products.
class FirstPayView : public BaseView
{
public:
    void build() override;

private:
    void showVault();
    vz::Button* addButton(vz::Vec2 at, float width, int64_t title, std::function<void()> click,
                          kit::ButtonKind kind = kit::ButtonKind::Yellow);
    void showGift();
    void showHero(const msg::ClientPrizeEntry& hero);
    void showPrizes(const Prizes& prizes);
    void showButtons();
    void close(const Prizes& prizes = {});

    static constexpr float WORDS = 552, RIGHT = 1072; // edges of the text and the prizes

    // Holds what is placed at fixed design coordinates. The background and the close button are
    // children of the screen itself, because they follow its real size.
    vz::Node* frame_ = nullptr;
    vz::Button* try_ = nullptr;
    vz::Button* claim_ = nullptr;
    vz::Button* recharge_ = nullptr;
};

// Nothing refers to these two objects by name: their constructors make the screen known under its
// id and tie the function to it.
static const vz::RegisterScreen<FirstPayView> registration{FIRST_PAY_VIEW};
static const Door door{FUNCTION_FIRST_PAY, FIRST_PAY_VIEW};

void FirstPayView::build()
{
    showVault();
    frame_ = addDesignNode(*this);
    auto cross = add<vz::Button>({.at = {size.w - 44, size.h - 44}, .z = 4},
                                 vz::Button::Options{.picture = "ui/close", .size = {56, 56}, .sound = "CLOSE"});
    cross->onClick = [this] { close(); };
    onBackKey(*cross, [this] { close(); });
    constexpr vz::TextStyle JOY{.size = 58,
                                .color = vz::Color(0xffe98a),
                                .face = vz::Face::Serif,
                                .outline = 8,
                                .outlineColor = vz::Color(0x7a1734)};
    kit::label(*frame_, {.at = {812, 560}, .z = 3}, text(TEXT_GIFT), JOY);
    showGift();
    try_ = addButton(
        {650, 124}, 196, TEXT_TRY, [] { openTryOut(TRY_STAGE, FIRST_PAY_VIEW); }, kit::ButtonKind::Blue);
    recharge_ = addButton({924, 124}, 236, TEXT_RECHARGE, [] { gotoRecharge(RECHARGE_PRODUCTS); });
    // Stands at (552 + 1072) / 2 = 812, the middle of the text column, and so overlaps the places
    // of the other two buttons. That works because they are never visible together with it.
    claim_ = addButton({812, 124}, 340, TEXT_CLAIM,
                       [this] { app.sockets->send(SOCKET_GAME, msg::FirstPayAwardReq(), ownerRef()); });
    kit::dot(*claim_);
    // Reads all three button pointers, so it has to come after the last addButton().
    showButtons();
    listen(app.events, RED_POINT_CHANGED, &FirstPayView::showButtons);
    // The event brings other replies as well; for those the cast gives null and nothing happens.
    // The screen stays open after a click until the right answer is here.
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        if (auto claimed = dynamic_cast<const msg::FirstPayAwardRes*>(&reply.body))
            close(prizesOf(*claimed));
    });
}

/// Darkens the screen from x on, so that texts can be read there.
static void darkenFrom(float x, vz::Node& screen)
{
    // One step above the vault picture at -50, and still behind everything else.
    auto dark = screen.add<vz::Sprite>({.at = {x, 0}, .anchor = {0, 0}, .z = -49}, "ui/fade_side");
    dark->size = {screen.size.w - x, screen.size.h};
    dark->tint = vz::Color(0x1d1760);
    dark->opacity = .86f;
}

void FirstPayView::showVault()
{
    constexpr vz::Vec2 DOOR{593, 417}; // the door's middle in the picture
    constexpr float LEFT_OF_MIDDLE = 268, BELOW_TOP = 262, DARK = 130, LEAST_ZOOM = 1.22f;
    // The hero's place on the real screen; the vault's door is put behind it.
    vz::Vec2 hero{size.w / 2 - LEFT_OF_MIDDLE * designScale(size.w), size.h - BELOW_TOP};
    auto vault = add<vz::Sprite>({.at = hero, .z = -50}, "ui/bg_vault");
    // With the anchor on the door, enlarging the picture below leaves the door where the hero
    // stands.
    vault->anchor = {DOOR.x / vault->size.w, DOOR.y / vault->size.h};
    // The picture is enlarged until it reaches both edges of the screen.
    float toLeftEdge = hero.x / DOOR.x, toRightEdge = (size.w - hero.x) / (vault->size.w - DOOR.x);
    // The door is 593 from the picture's left edge. With the hero at x = 800 the left side needs
    // 800 / 593 = 1.35, which beats the least zoom; at x = 400 it needs only 0.67, so 1.22 is used
    // unless the right side needs more.
    float zoom = std::max({LEAST_ZOOM, toLeftEdge, toRightEdge});
    vault->scale = {zoom, zoom};
    darkenFrom(hero.x + DARK, *this);
}

/// The yellow ones are larger and shine.
vz::Button* FirstPayView::addButton(vz::Vec2 at, float width, int64_t title, std::function<void()> click,
                                    kit::ButtonKind kind)
{
    // Both numbers apply before scaling: a yellow button of width 236 appears 295 wide, and its
    // glow, being a child, grows with it.
    constexpr float LARGER = 1.25f, BEYOND = 66; // width of the glow, on both sides together
    bool isBest = kind == kit::ButtonKind::Yellow;
    auto button = kit::button(*frame_, {.at = at, .z = 3}, text(title), kind, std::move(click), width);
    if (!isBest)
        return button;
    button->scale = {LARGER, LARGER};
    button
        ->add<vz::NinePatch>({.at = button->center(), .z = -1}, "ui/glow_soft_gold",
                             vz::Size{button->size.w + BEYOND, button->size.h + BEYOND})
        ->run(vz::forever(seq(vz::fadeTo(.3f, .7f), vz::fadeTo(1, .7f))));
    return button;
}

void FirstPayView::showGift()
{
    auto prizes = app.roleModel->getItemsByDropId(setting("FIRST_PAY_AWARD"));
    // Only the first hero among the prizes is shown large. Without one, the left side stays empty,
    // but the prizes still appear.
    auto hero = std::ranges::find(prizes, TYPE_HERO, &msg::ClientPrizeEntry::category);
    if (hero != prizes.end())
        showHero(*hero);
    showPrizes(prizes);
}

void FirstPayView::showHero(const msg::ClientPrizeEntry& hero)
{
    constexpr float HERO = 300;
    constexpr double REST = 6;
    frame_->add<vz::Sprite>({.at = {HERO, 378}}, "ui/login_glow")->size = {640, 640};
    auto rays = frame_->add<vz::Sprite>({.at = {HERO, 378}}, "ui/fx_rays");
    rays->size = {720, 720};
    rays->opacity = .7f;
    rays->run(vz::forever(vz::rotateBy(360, 24)));
    frame_->add<vz::Sprite>({.at = {HERO, 34}}, "ui/shadow")->size = {470, 60};
    auto base = frame_->add<vz::Sprite>({.at = {HERO, 142}, .anchor = {.5f, 1}}, "ui/ranking_pedestal");
    // Brings the pedestal to a width of 340 and keeps its proportions; the lower limit of 1
    // prevents a division by zero if the picture has no width.
    base->size = base->size * (340 / std::max(1.f, base->size.w));
    if (auto row = app.configUtils->getHeroInfoByEntry(hero.refer())) {
        auto figure =
            frame_->add<vz::Figure>({.at = {HERO, 98}, .z = 1, .scale = 3.12f}, std::to_string(row->image_id()));
        figure->play("idle");
        // Every six seconds the skill plays once, and its end callback returns to the idle
        // animation; without that the loop would not resume.
        figure->every(REST, [figure] { figure->play("skill0", vz::ONCE, [figure] { figure->play("idle"); }); });
    }
    auto info = displayInfo(hero);
    auto name = kit::label(*frame_, {.at = {WORDS, 474}, .anchor = {0, .5f}}, info.name, style::TITLE.sized(44));
    // The description starts after the name's measured width and wraps in what remains. A name 160
    // wide gives 552 + 160 + 18 = 730, which leaves 342 up to RIGHT.
    float beside = WORDS + name->size.w + 18;
    kit::label(*frame_, {.at = {beside, 474}, .anchor = {0, .5f}}, info.description,
               style::LABEL.sized(20).wrapped(RIGHT - beside).aligned(vz::Align::Left));
}

void FirstPayView::showPrizes(const Prizes& prizes)
{
    constexpr float FIRST_WIDTH = 146, OTHER_WIDTH = 118;
    auto row = kit::row(*frame_, {.at = {(WORDS + RIGHT) / 2, 315}}, {RIGHT - WORDS, 206}, kit::Row::Blue);
    auto count = static_cast<float>(prizes.size());
    float gaps = count + 1; // also before the first and after the last
    // Spreads the free width evenly. Four prizes leave 520 - 146 - 3 * 118 = 20 for five gaps, so
    // 4 each; that is the largest number that fits without overlapping.
    float gap = (row->size.w - FIRST_WIDTH - (count - 1) * OTHER_WIDTH) / gaps;
    float x = gap;
    for (auto& prize : prizes) {
        // Compares addresses, so the loop must go on taking the prizes by reference.
        bool isFirst = &prize == &prizes.front();
        float width = isFirst ? FIRST_WIDTH : OTHER_WIDTH;
        auto icon = row->add({.at = {x + width / 2, 103}, .z = 2}, itemOf(prize, width));
        icon->setSelected(isFirst);
        x += width + gap;
    }
}

void FirstPayView::showButtons()
{
    bool canClaim = app.roleModel->getRedPointState(FUNCTION_FIRST_PAY) == 1; // the red dot is on for nothing else
    claim_->visible = canClaim;
    try_->visible = recharge_->visible = !canClaim;
}

void FirstPayView::close(const Prizes& prizes)
{
    // The screen goes first, so that the rewards appear above what lies beneath it. The prizes
    // belong to the caller and can still be read after pop(); members of the view are not used
    // from here on.
    pop();
    if (!prizes.empty())
        RewardsPanel::show(prizes);
}

}
