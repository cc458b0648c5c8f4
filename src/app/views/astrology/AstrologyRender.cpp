#include "app/views/astrology/AstrologyRender.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/rules/astrology.h"
#include "app/views/common/Item.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"
#include "vz/Clock.h"
#include "vz/Figure.h"
#include "vz/Painter.h"
#include "vz/Text.h"

using vz::Size;
using vz::Vec2;

namespace astrology {

namespace {

constexpr int64_t TEXT_LOOK = 9600010;

constexpr vz::Color DARK2{0x838cc6};
constexpr vz::Color COUNTS{0xcdd6ff};
constexpr Vec2 FEET{76, 166}; // of the master

/// The light that falls from a constellation on its master. It begins unseen, is soon at its brightest, and fades
/// towards the ground.
class Light : public vz::Node
{
public:
    void draw(vz::Painter& painter) override
    {
        constexpr Section TOP{.height = 208, .halfWidth = 40, .color = vz::Color(0xfff6c0, 0)};
        constexpr Section GROUND{.height = 0, .halfWidth = 64, .color = vz::Color(0xffe08a, 26)};
        constexpr float HEIGHT = 162; // where it is brightest
        // The light's edges are straight, so its width there follows from the height.
        constexpr float HALF_WIDTH =
            TOP.halfWidth + (GROUND.halfWidth - TOP.halfWidth) * (TOP.height - HEIGHT) / TOP.height;
        constexpr Section BRIGHTEST{.height = HEIGHT, .halfWidth = HALF_WIDTH, .color = vz::Color(0xfff6c0, 170)};
        drawBetween(painter, TOP, BRIGHTEST);
        drawBetween(painter, BRIGHTEST, GROUND);
    }

private:
    struct Section
    {
        float height, halfWidth;
        vz::Color color;
    };
    static void drawBetween(vz::Painter& painter, const Section& upper, const Section& lower)
    {
        auto corner = [](const Section& section, float side) {
            return vz::Painter::Vertex{{side * section.halfWidth, section.height}, {}, section.color};
        };
        constexpr float LEFT = -1, RIGHT = 1;
        auto a = corner(upper, LEFT), b = corner(upper, RIGHT), c = corner(lower, RIGHT), d = corner(lower, LEFT);
        painter.triangles(nullptr, std::array{a, b, c, a, c, d});
    }
};

/// A discount has a time when it is valid, and a time when it is shown. It only counts while both last.
bool isDiscountOn(const msg::DiscountActivity& discount)
{
    auto now = static_cast<int64_t>(vz::Clock::get().serverTime());
    auto& time = discount.sw();
    bool isValid = now >= time.start_time() && now <= time.end_time();
    bool isShown = now >= time.start_time_show() && now <= time.end_time_show();
    return isValid && isShown;
}

}

AstrologyRender::AstrologyRender(int64_t index, AstrologyModel& model, std::function<void()> click)
    : Node(Size{152, 512}), index_(index), model_(model), click_(std::move(click))
{
    anchor = {.5f, 0};
}

void AstrologyRender::build()
{
    int quality = static_cast<int>(index_) + 1; // masters are numbered from 1, and the first has quality 2, green
    light_ = add<Light>({.at = {FEET.x, 170}});
    auto button = add<vz::Button>({.at = {76, 248}}, vz::Button::Options{.picture = "", .size = {146, 354}});
    button->onClick = click_;
    bg_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    sign_ = add<vz::Sprite>({.at = SIGN, .z = 1}, fmt::format("ui/astrology_sign_{}_off", index_));
    sign_->size = {128, 111};
    showMaster(quality);
    kit::field(*bg_, {.at = {76, 79}}, {146, 122}, .6f); // under the price and the prizes
    // The constellation's name isn't part of `bg_`, so that it can be read while the master is inactive and dark.
    kit::label(*this, {.at = {76, 123}, .z = 2}, text(WORD_CONSTELLATIONS + index_ - 1),
               style::TITLE.sized(21).colored(style::quality(quality)));
    showPrice();
    showPrizes();
    updateDistaceShow(); // a discount
    if (index_ == MASTER_FOR_SALE)
        createDiamondCost();
    // The master is inactive, and not the current one, until the server has told his state.
    setRenderColor(false);
    getEffectVisible(false);
}

void AstrologyRender::showMaster(int quality)
{
    bg_->add<vz::Sprite>({.at = {FEET.x, 162}}, fmt::format("ui/astrology_seat_{}", quality));
    auto ring = bg_->add<vz::Sprite>({.at = {FEET.x, 168}}, "ui/fx_ring_stand_gold");
    ring->size = {176, 66};
    ring->run(vz::forever(vz::seq(vz::scaleTo(1.06f, .7f), vz::scaleTo(.98f, .7f))));
    currentRing_ = ring;
    if (auto hero = app.configUtils->getHeroInfoByEntry(model_.heroOfMaster(index_)))
        bg_->add<vz::Figure>({.at = FEET}, std::to_string(hero->image_id()))->play("idle");
}

void AstrologyRender::showPrice()
{
    auto cost = model_.cost(index_);
    auto shortAmount = vz::numberSwitch(static_cast<double>(cost.amount)); // such as 123萬
    auto price =
        kit::price(*bg_, {.at = {76, 89}, .z = 1}, displayInfo(cost.item).picture, shortAmount, style::LABEL.sized(20));
    costNumLabel_ = static_cast<vz::Label*>(price->children().back().get()); // it comes after the icon
}

void AstrologyRender::showPrizes()
{
    constexpr float SIDE = 44, STEP = 46;
    auto shown = model_.previewItems(index_);
    float x = 76 - STEP * static_cast<float>(shown.size() - 1) / 2;
    for (int64_t item : shown) {
        bg_->add<Item>({.at = {x, 46}, .anchor = {.5f, .5f}, .z = 1}, Item::Data{.entry = item}, SIDE);
        x += STEP;
    }
}

/// Shows the discount of an activity, if there is one now, and the lower price in full. In the names, "distance" means
/// discount.
void AstrologyRender::updateDistaceShow()
{
    auto discount = app.roleModel->getDistanceInfoByFuncId(FUNCTION_ASTROLOGY);
    if (!discount || !isDiscountOn(*discount))
        return;
    double tenths = discount->discount_scale() * 10; // a Chinese discount says how many of the price remain
    kit::tag(*bg_, {.at = {30, 300}, .z = 2}, text(WORD_DISCOUNT, {tenths}));
    costNumLabel_->setText(
        vz::numberText(static_cast<double>(model_.cost(index_).amount) * discount->discount_scale()));
}

/// The button that activates this master for diamonds.
void AstrologyRender::createDiamondCost()
{
    buyTimesLabel_ = kit::label(*this, {.at = {76, 496}, .z = 2}, "", style::LABEL.sized(17).colored(COUNTS));
    auto button = kit::button(
        *this, {.at = {76, 459}, .z = 2}, "", kit::ButtonKind::Small, [this] { onBuy(); }, 134);
    auto price = app.configUtils->getVariable("ASTROLOGY_DIAMOND_PRICE").text();
    auto middle = button->center();
    kit::price(*button->face(), {.at = middle + Vec2{-26, 1}}, "ui/res_diamond", std::string(price),
               style::LABEL.sized(18));
    kit::label(*button->face(), {.at = middle + Vec2{34, 1}}, text(TEXT_LOOK), style::LABEL.sized(18));
}

void AstrologyRender::setBuyTimes(const std::string& times)
{
    if (buyTimesLabel_)
        buyTimesLabel_->setText(times);
}

void AstrologyRender::setRenderColor(bool isAwake)
{
    light_->visible = isAwake;
    bg_->tint = isAwake ? vz::WHITE : DARK2;
    sign_->show(fmt::format("ui/astrology_sign_{}_{}", index_, isAwake ? "on" : "off"));
    sign_->size = {128, 111};
}

}
