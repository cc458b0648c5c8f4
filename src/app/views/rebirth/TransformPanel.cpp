/*
 * Lets the player pick two heroes, asks for confirmation and has the model exchange their upgrades
 * for diamonds. The state is just the entries of both heroes, and show() draws everything from
 * them, so each step changes an entry and then calls refresh(). The order is pickFirst(),
 * pickPartner(), ask(), and once the model reports success, celebrate() shows the result and
 * returns the panel to its empty state.
 */
#include "app/views/rebirth/TransformPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/purchases.h"
#include "app/views/common/roundCorners.h"
#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/views/rebirth/confirmations.h"
#include "message/login.pb.h"
#include "table/equipment.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Figure.h"

namespace rebirth {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_ASK_TRANSFORM = 4450, TEXT_NO_HERO_TO_TRANSFORM = 4482, TEXT_TRANSFORMED = 990506 };

}

TransformPanel::TransformPanel(Model model) : RebirthPanel(std::move(model))
{
    buttonPlace = {SIZE.w / 2, 62};
    priceStyle = style::LABEL.sized(23);
    listen(this->model->events, RENASCENCE_HERO_TRANFORM_SUCCESS, &TransformPanel::celebrate);
}

/// The two heroes on both sides of a gate. The partner is chosen second, as the first hero decides who can be his
/// partner. So the right side stays dark until there is a first hero, and a tap on it chooses that one.
void TransformPanel::show()
{
    constexpr float SIDE = 260;
    // The heroes are looked up anew on each drawing instead of being kept as pointers. If a lookup
    // finds nothing, that side shows a silhouette, just as if no hero had been chosen.
    auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
    bool hasFirst = from != nullptr;
    showGate();
    showSide(SIZE.w / 2 - SIDE, from, /*isLit=*/true, [this] { pickFirst(); });
    showSide(SIZE.w / 2 + SIDE, to, hasFirst, [this, hasFirst] { hasFirst ? pickPartner() : pickFirst(); });
    // The button with the price appears only once both heroes are there.
    if (from && to)
        showAction(wordFor(Action::Transform), ITEM_DIAMOND_ENTRY, model->getTransformCost(), [this] { ask(); });
}

void TransformPanel::pickFirst()
{
    chooseHero([this] { return model->getTransformList(); }, TEXT_NO_HERO_TO_TRANSFORM,
               [this](HeroModel& chosen) {
                   from_ = chosen.entry();
                   // The partner was picked from a list made for the previous first hero and may
                   // not suit the new one, so he has to be chosen again.
                   to_ = 0;
                   refresh();
                   showRules(); // until the partner is chosen, too
               });
}

void TransformPanel::pickPartner()
{
    auto partners = [this] {
        auto first = app.roleModel->getHeroByHeroEntry(from_);
        // If the first hero can't be found any more, the list of partners is empty.
        return first ? model->getTransformListByHero(*first) : RenascenceModel::Heroes();
    };
    chooseHero(partners, TEXT_NO_HERO_TO_TRANSFORM, [this](HeroModel& chosen) {
        to_ = chosen.entry();
        refresh();
        hideRules(); // the choice is complete
    });
}

// Checks again what show() required for the button, and the diamonds as well, before it opens the
// dialog. Nothing is exchanged here; the request leaves from the dialog's act.
void TransformPanel::ask()
{
    auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
    if (!from || !to || !diamondEnoughJudge(model->getTransformCost()))
        return;
    // The question takes four arguments in a fixed order: colour and name of the first hero, then
    // colour and name of the partner.
    auto arguments = nameAndColor(nameOf(*from), from->quality());
    for (auto& argument : nameAndColor(nameOf(*to), to->quality()))
        arguments.push_back(argument);
    vz::make<HeroPairDialog>(
        HeroPairDialog::Options{.question = text(TEXT_ASK_TRANSFORM, arguments),
                                .left = std::make_shared<HeroModel>(*from),
                                .right = std::make_shared<HeroModel>(*to),
                                .cost = model->getTransformCost(),
                                .act = [model = model, from = from_, to = to_] { model->heroTransform(from, to); }})
        ->open();
}

void TransformPanel::showGate()
{
    constexpr float EDGE = 12;
    constexpr Vec2 GATE{SIZE.w / 2, 294};
    auto hall = paper->add<Node>({.at = {EDGE, EDGE}, .anchor = {0, 0}}, Size{SIZE.w - 2 * EDGE, SIZE.h - 2 * EDGE});
    hall->clips = true;
    // The hall starts 12 to the right of the paper's edge, so 12 is taken off to centre the
    // picture on the paper. It may be larger than the hall, which clips it.
    hall->add<vz::Sprite>({.at = {SIZE.w / 2 - EDGE, 254}, .scale = .74f}, "ui/bg_awaken");
    roundCorners(*hall, ON_PARCHMENT);
    auto arrows = paper->add<vz::Sprite>({.at = GATE, .z = 1}, "ui/rebirth_swap");
    arrows->size = {280, 280};
    // A full turn ends where it began, so the loop repeats without a jump. The four icons are
    // added to the paper and not to the arrows, and so they stay upright.
    arrows->run(vz::forever(seq(vz::wait(5), vz::rotateBy(360, 12, vz::Ease::SineInOut))));
    struct Exchanged
    {
        const char* picture;
        int64_t name;
        Vec2 off;
    };
    constexpr Exchanged ALL_EXCHANGED[] = {{"ui/res_exp", 48404, {-38, 42}},
                                           {"ui/item_advance_3", 990617, {38, 42}},
                                           {"ui/star_small_on", 4489, {-38, -30}},
                                           {"ui/item_sword2_2", 4231, {38, -30}}};
    for (auto& [picture, name, off] : ALL_EXCHANGED) {
        paper->add<vz::Sprite>({.at = GATE + off, .z = 2}, picture)->size = {42, 42};
        kit::label(*paper, {.at = GATE + off - Vec2{0, 29}, .z = 2}, text(name), style::LABEL.sized(16));
    }
}

static constexpr Size AREA{236, 400}; // of one side
static constexpr Vec2 FEET{AREA.w / 2, 116};

static void showChosen(vz::Node& side, vz::Node& plate, const HeroModel& hero, bool isRight)
{
    auto figure = side.add<vz::Figure>({.at = FEET, .z = 1, .scale = 1.84f}, std::to_string(hero.info().image_id()));
    // Multiplying by -1 mirrors the figure but keeps its scale of 1.84, so the two heroes face
    // opposite ways.
    figure->scale.x *= isRight ? -1 : 1;
    figure->play("idle");
    kit::label(plate, {.at = plate.center()},
               fmt::format("{}　{}{}", nameOf(hero), hero.level(), text(WORD_LEVEL_UNIT)),
               style::LABEL.sized(20).colored(style::quality(static_cast<int>(hero.quality()))))
        ->shrinkTo(184, 12);
    constexpr int NO_EMPTY_STARS = 0;
    kit::stars(side, {.at = {AREA.w / 2, 22}, .z = 2}, static_cast<int>(hero.star()), NO_EMPTY_STARS, 27);
}

/// A silhouette that invites the player to choose a hero.
static void showSilhouette(vz::Node& side, vz::Node& plate, bool isRight)
{
    auto shade = side.add<vz::Sprite>({.at = FEET, .anchor = {.5f, .03f}, .z = 1, .scale = .95f},
                                      isRight ? "ui/hero_shade_2" : "ui/hero_shade_1");
    shade->scale.x *= isRight ? -1 : 1;
    shade->opacity = .92f;
    side.add<vz::Sprite>({.at = {AREA.w / 2, 212}, .z = 2}, "ui/plus")->size = {72, 72};
    kit::label(plate, {.at = plate.center()}, text(WORD_TAP_TO_CHOOSE), style::LABEL.sized(20))->shrinkTo(156, 12);
}

/// One side of the gate: a hero, or a silhouette if none is chosen yet. The whole side can be tapped.
void TransformPanel::showSide(float x, const HeroModel* hero, bool isLit, std::function<void()> tapped)
{
    // The side follows from the position alone: show() passes the middle minus or plus 260.
    bool isRight = x > SIZE.w / 2;
    auto place = paper->add<vz::Button>({.at = {x, 220}, .z = 3}, vz::Button::Options{.picture = "", .size = AREA});
    place->onClick = std::move(tapped);
    auto& on = *place->face();
    float middle = AREA.w / 2;
    if (isLit) {
        auto light = on.add<vz::Sprite>({.at = {middle, 236}, .z = -1}, "ui/light_round_blue");
        light->size = {380, 420};
        light->opacity = .5f;
    }
    auto base = on.add<vz::Sprite>({.at = {middle, 146}, .anchor = {.5f, 1}}, "ui/ranking_pedestal");
    // Scales the pedestal to a width of 224 and keeps its proportions; one 448 wide is halved. The
    // lower bound of 1 prevents a division by zero if the picture has no width.
    base->size = base->size * (224 / std::max(1.f, base->size.w));
    auto plate = kit::row(on, {.at = {middle, 58}, .z = 2}, {hero ? 196.f : 168.f, 42}, kit::Row::Blue);
    if (hero)
        showChosen(on, *plate, *hero, isRight);
    else
        showSilhouette(on, *plate, isRight);
}

/// Shows both heroes, as they are after the exchange.
void TransformPanel::celebrate()
{
    // Both lookups must come before the entries are reset below. If either hero is missing, the
    // success panel is skipped, but the choice is cleared all the same.
    auto from = app.roleModel->getHeroByHeroEntry(from_), to = app.roleModel->getHeroByHeroEntry(to_);
    if (from && to)
        ChangeSuccesPanel::show({.title = text(TEXT_TRANSFORMED), .left = cardOf(*from), .right = cardOf(*to)});
    from_ = to_ = 0;
    refresh();
    showRules();
}

}
