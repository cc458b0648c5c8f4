#include "app/views/dragonsoul/SoulSide.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/heroes/gains.h"
#include "app/rules/dragonsoul.h"
#include "app/views/common/GainResourcePanel.h"
#include "app/views/common/stage.h"
#include "app/views/dragonsoul/SoulAttrDialog.h"
#include "app/views/growth/AttrStyleType2.h"
#include "table/dragonsoul.pb.h"
#include "table/spirit.pb.h"
#include "vz/Effect.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include <numbers>

namespace dragonsoul {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_NEEDS_LEVEL = 996004,
    TEXT_AWAKE = 996008,
    TEXT_AWAKEN = 996011,
    TEXT_NAME = 996063,  // of the first soul; three more follow
    TEXT_BONUS = 996077, // the same
    TEXT_HOW_TO_WAKE_DRAGON = 996089,
};

constexpr int64_t LAST_WITH_HOLES = 14; // the highest level is shown with the slots of this one
constexpr vz::Color COUNT{0xffe98a}, GAIN{0x8be07a}, STONE{0xb9bfe0};

/// The places of a soul's slots in the window, along the outline of its part of the dragon.
struct Shape
{
    const char* part;
    Vec2 at;
    float zoom;
    Vec2 holes[SOUL_HOLES];
};
constexpr Shape SHAPES[] = {
    {"head",
     {-301, 5},
     .78f,
     {{42, 244}, {128, 224}, {212, 202}, {292, 164}, {314, 78}, {228, 60}, {148, 110}, {56, 138}}},
    {"claw",
     {-622, 95},
     1.22f,
     {{42, 206}, {120, 246}, {208, 244}, {292, 214}, {316, 126}, {236, 158}, {208, 68}, {128, 124}}},
    {"wing",
     {-44, -171},
     .82f,
     {{314, 68}, {296, 158}, {218, 214}, {128, 244}, {42, 206}, {46, 110}, {132, 146}, {218, 104}}},
    {"tail",
     {8, -7},
     .98f,
     {{312, 248}, {222, 244}, {136, 214}, {58, 150}, {152, 92}, {234, 60}, {318, 84}, {270, 160}}},
};

const table::DragonSoul* holesOf(int64_t soul, int64_t level)
{
    return app.configUtils->getDragonSoulInfoByLevel(soul, level);
}

std::string gainText(const table::DragonSoul& row, int hole)
{
    if (hole >= std::min(row.attr_class_size(), row.attr_effect_val_size()))
        return "";
    auto [name, value, unit] = DragonSoulModel::getShowStr(row.attr_class(hole), row.attr_effect_val(hole));
    return fmt::format("{}+{}{}", name, value, unit);
}

}

SoulSide::SoulSide(DragonSoulModel& model) : Node(DESIGN_SIZE), model_(model) {}

void SoulSide::build()
{
    createBar();
    createPanel();
}

void SoulSide::createBar()
{
    bar_ = add<Node>({.anchor = {0, 0}}, size);
    bar_->add<vz::NinePatch>({.at = {568, 0}, .anchor = {.5f, 0}}, "ui/bottom",
                             Size{std::max(DESIGN_SIZE.w, vz::Stage::get().size.w), 80});
    auto hint = bar_->add<Node>({.at = {354, 101}, .anchor = {.5f, .5f}}, Size{316, 30});
    hint->add<vz::ColorRect>({.at = hint->center(), .anchor = {.5f, .5f}}, hint->size, vz::Color(0x2a1350, 168));
    kit::label(*hint, {.at = hint->center()}, text(TEXT_HOW_TO_WAKE_DRAGON))->shrinkTo(300);
    for (int i = 0; i < SOULS; i++) {
        auto button = bar_->add<vz::Button>({.at = {93 + 174 * static_cast<float>(i), 41}},
                                            vz::Button::Options{.picture = "ui/row_list_blue", .size = {166, 60}});
        button->onClick = [this, i] {
            index_ = i + 1;
            updateDragonSoul();
        };
        auto& face = *button->face();
        Soul soul{.button = button, .light = kit::glow(*button, button->size)};
        soul.medal = face.add<vz::Sprite>({.at = {38, 38}}, fmt::format("image/dragonSoul/small/{}.png", i + 1));
        soul.medal->size = {84, 84};
        soul.level = kit::label(face, {.at = {92, 30}}, "", style::TITLE.sized(26));
        soul.name = kit::label(face, {.at = {130, 30}}, text(WORD_DRAGON_PARTS + i), style::LABEL.sized(20));
        auto marker = button->add<vz::Sprite>({.at = {68, 66}, .z = 2}, "ui/arrow_up");
        marker->size = {36, 36};
        marker->run(vz::forever(vz::seq(vz::moveBy({0, 5}, 1), vz::moveBy({0, -5}, 1))));
        marker->visible = false;
        soul.marker = marker;
        souls_.push_back(soul);
    }
}

void SoulSide::createPanel()
{
    constexpr Size WINDOW{414, 510}, FIELD{366, 290}, VIEW{358, 282};
    auto panel = kit::panel(*this, {.at = {923, 265}}, WINDOW);
    panel_ = panel;
    name_ = kit::label(*panel, {.at = {190, 466}}, "", style::TITLE.sized(30));
    level_ = kit::label(*panel, {.at = {244, 466}}, "", style::TITLE.sized(28).colored(vz::Color(0xffd45a)));
    auto field = kit::field(*panel, {.at = {207, 295}}, FIELD);
    auto view = field->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, VIEW);
    view->clips = true;
    view->add<vz::ColorRect>({.anchor = {0, 0}}, VIEW, vz::Color(0x1c2f7a, 190));
    shape_ = view->add<Node>({.anchor = {0, 0}}, VIEW);
    lines_ = field->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, VIEW);
    holes_ = field->add<Node>({.at = {4, 4}, .anchor = {0, 0}}, VIEW);
    kit::button(
        *panel, {.at = {86, 176}, .z = 1}, text(WORD_OVERVIEW), kit::ButtonKind::Small, [this] { showAttribute(); },
        108);
    cost_ = panel->add<Node>({.anchor = {0, 0}}, Size{WINDOW.w, 150});
    button_ = kit::button(
        *panel, {.at = {306, 76}}, text(WORD_ACTIVATE), kit::ButtonKind::Yellow, [this] { click(); }, 160);
    button_->setCoolDown(.5); // a hasty second tap doesn't fill the next slot as well
    button_->visible = false;
    auto fire = button_->add<vz::Effect>({.at = button_->center(), .z = 1}, "effects/recharge/skeleton");
    fire->play("effect1", vz::LOOPS);
    fire_ = fire;
    fire_->visible = false;
}

void SoulSide::slideIn(std::function<void()> done)
{
    constexpr float SECONDS = .3f;
    auto slide = [](Node& part, float from) {
        auto to = part.position;
        part.position.x += from;
        return vz::moveTo(to, SECONDS, vz::Ease::QuadOut);
    };
    panel_->run(slide(*panel_, 460));
    bar_->run(vz::seq(slide(*bar_, -720), vz::call(std::move(done))));
}

void SoulSide::choose(int64_t soul)
{
    if (std::exchange(index_, soul) != soul)
        updateDragonSoul();
}

void SoulSide::updateDragonSoul()
{
    showBar();
    if (onRefresh)
        onRefresh();
    auto found = model_.getDragonSoulInfo().find(index_);
    if (found == model_.getDragonSoulInfo().end())
        return;
    isKnown_ = true;
    auto& soul = found->second;
    int64_t level = soul.dragon_soul_level();
    bool isAtMaximum = level >= app.configUtils->getDragonSoulMaxLevel(index_);
    name_->setText(text(TEXT_NAME + index_ - 1));
    level_->setText(std::to_string(level));
    nextHole_ = nextHole(soul);
    showHoles(soul, isAtMaximum);
    showNextStep(level, isAtMaximum);
}

/// Shows the price of the next slot or, when all slots are filled, that of the soul's next level. A soul with the
/// highest level has no next step: a button leads to the other side of the screen, the dragon crystals.
void SoulSide::showNextStep(int64_t level, bool isAtMaximum)
{
    cost_->removeChildren();
    button_->visible = !isAtMaximum;
    button_->setEnabled(true);
    button_->setTitle(text(nextHole_ ? WORD_ACTIVATE : TEXT_AWAKEN));
    fire_->visible = false;
    if (isAtMaximum) {
        kit::label(*cost_, {.at = {207, 112}}, text(TEXT_AWAKE), style::TITLE.sized(28).colored(COUNT));
        kit::button(*cost_, {.at = {207, 58}}, text(WORD_DRAGON_CRYSTALS), kit::ButtonKind::Blue,
                    [this] { model_.goToDragonCrystal(); });
    } else if (nextHole_)
        showFilling(*holesOf(index_, level), *nextHole_);
    else if (auto row = app.configUtils->getDragonSoulUpgradeInfoByLevel(index_, level))
        showAwakening(*row);
}

/// The four souls, with a marker on those that can be upgraded.
void SoulSide::showBar()
{
    soulRedPot_ = false;
    for (int i = 0; i < SOULS; i++) {
        auto& soul = souls_[static_cast<size_t>(i)];
        bool isChosen = i + 1 == index_;
        auto known = model_.getDragonSoulInfo().find(i + 1);
        int64_t level = known == model_.getDragonSoulInfo().end() ? 0 : known->second.dragon_soul_level();
        soul.button->setPicture(isChosen ? "ui/row_list_mine" : "ui/row_list_blue");
        soul.light->visible = isChosen;
        soul.medal->show(fmt::format("image/dragonSoul/{}/{}.png", isChosen ? "small" : "small_dark", i + 1));
        soul.medal->size = {84, 84};
        soul.medal->gray = !level;
        soul.level->setText(std::to_string(level));
        soul.level->setColor(isChosen ? style::CREAM : level ? COUNT : STONE);
        soul.name->setColor(isChosen || level ? style::CREAM : STONE);
        bool canBeUpgraded = model_.dealDragonSoulRedPot(i + 1);
        soul.marker->visible = canBeUpgraded;
        soulRedPot_ |= canBeUpgraded; // for the dot on this side's tab
    }
}

// --- slots

/// Shows the soul's part of the dragon, and on it the slots that this level of the soul has.
void SoulSide::showHoles(const msg::DragonSoulRecord& soul, bool isAtMaximum)
{
    auto& shape = SHAPES[index_ - 1];
    shape_->removeChildren();
    auto part = shape_->add<vz::Sprite>(
        {.at = shape.at, .anchor = {0, 0}},
        fmt::format("ui/dragonsoul_dragon_{}_{}", shape.part, soul.dragon_soul_level() ? "on" : "off"));
    part->size = Size{850, 550} * shape.zoom;
    part->opacity = .3f;

    holes_->removeChildren();
    auto row = holesOf(index_, isAtMaximum ? LAST_WITH_HOLES : soul.dragon_soul_level());
    int filled = isAtMaximum ? SOUL_HOLES : nextHole_.value_or(SOUL_HOLES); // slots are filled in order
    drawSoulLine(std::min(filled, SOUL_HOLES - 1));
    for (int i = 0; row && i < std::min(SOUL_HOLES, soul.hole_info_size()); i++)
        showHole(i, stateOf(*row, i, filled), i <= filled ? gainText(*row, i) : "");
}

/// `filled`: how many slots are filled already. A slot without a price can't be filled at this level.
SoulSide::State SoulSide::stateOf(const table::DragonSoul& row, int hole, int filled)
{
    bool hasPrice = hole < row.cost_item_id_size() && row.cost_item_id(hole);
    if (!hasPrice)
        return State::Locked;
    if (hole < filled)
        return State::Filled;
    return hole == filled ? State::Next : State::Empty;
}

void SoulSide::showHole(int place, State state, const std::string& gain)
{
    constexpr const char* PICTURES[] = {"on", "next", "off", "lock"};
    constexpr Size SIZE{58, 58};
    auto at = SHAPES[index_ - 1].holes[place];
    auto hole = holes_->add<vz::Button>(
        {.at = at},
        vz::Button::Options{.picture = fmt::format("ui/dragonsoul_hole_{}", PICTURES[static_cast<int>(state)]),
                            .size = SIZE,
                            .coolDown = 2}); // a filled slot doesn't play its animation at every tap
    if (!gain.empty())
        kit::label(*holes_, {.at = at - Vec2{0, 37}, .z = 1}, gain,
                   style::LABEL.sized(15).colored(state == State::Next ? COUNT : style::CREAM))
            ->shrinkTo(92, 11);
    switch (state) {
    case State::Filled: {
        hole->add<vz::Effect>({.at = hole->center(), .z = -1}, "effects/dragon_plist/skeleton")
            ->play("effect", vz::LOOPS);
        hole->onClick = [hole] {
            hole->add<vz::Effect>({.at = hole->center()}, "effects/dragon_set1/skeleton")->playAndRemove("effect1");
        };
        if (model_.isSetting(index_, place)) { // has just been filled
            model_.clearIsSetting();
            hole->click();
        }
        break;
    }
    case State::Next: {
        auto frame = kit::glow(*hole, SIZE);
        frame->run(vz::forever(vz::seq(vz::fadeIn(1), vz::fadeOut(1))));
        hole->onClick = [this] { click(); };
        break;
    }
    case State::Locked:
        hole->setCoolDown(0); // every tap is answered
        hole->onClick = [] { toast(WORD_DRAGON_LOCKED); };
        break;
    case State::Empty:
        hole->setEnabled(false, /*gray=*/false); // it has a picture of its own
    }
}

void SoulSide::drawSoulLine(int last)
{
    lines_->removeChildren();
    auto& holes = SHAPES[index_ - 1].holes;
    for (int i = 1; i <= last; i++) {
        auto way = holes[i] - holes[i - 1];
        float turn = -std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>;
        auto drawStroke = [&](float width, vz::Color color) {
            lines_->add<vz::ColorRect>({.at = holes[i - 1], .anchor = {0, .5f}, .turn = turn},
                                       Size{way.length(), width}, color);
        };
        drawStroke(11, vz::Color(0xff9a2e, 102));
        drawStroke(4, vz::Color(0xffe9a0));
    }
}

// --- the next step and its price

Item* SoulSide::showCost(int64_t item, int64_t needed, Vec2 at, float width)
{
    auto icon = cost_->add<Item>({.at = at, .anchor = {.5f, .5f}}, Item::Data{.entry = item, .num = 0}, width);
    icon->showNeed(needed);
    icon->onClick = [item, needed](Item&) { vz::make<GainResourcePanel>(item, needed)->open(); };
    return icon;
}

void SoulSide::showFilling(const table::DragonSoul& row, int hole)
{
    int64_t needed = hole < row.cost_item_num_size() ? row.cost_item_num(hole) : 0;
    auto item = showCost(row.cost_item_id(hole), needed, {76, 78}, 88);
    auto oil = displayInfo(row.cost_item_id(hole));
    kit::label(*cost_, {.at = {130, 92}, .anchor = {0, .5f}}, oil.name,
               style::LABEL.sized(20).colored(style::quality(static_cast<int>(oil.quality))))
        ->shrinkTo(94);
    kit::label(*cost_, {.at = {130, 62}, .anchor = {0, .5f}}, gainText(row, hole), style::LABEL.colored(GAIN))
        ->shrinkTo(94, 11);
    button_->setEnabled(item->isEnough());
}

/// What the soul's next level costs. The table holds costs in the same form as prizes.
static Prizes costsOf(const table::DragonSoulUpgrade& row)
{
    return prizesOf(Setting(row.cost_item()));
}

/// The price of the soul's next level, and what it brings.
void SoulSide::showAwakening(const table::DragonSoulUpgrade& row)
{
    bool canPay = true;
    int64_t gold = 0;
    float x = 64;
    for (auto& cost : costsOf(row)) {
        canPay &= app.role().getItemNum(cost.refer()) >= cost.amount();
        if (cost.refer() == ITEM_GOLD_ENTRY) { // shown at the end
            gold = cost.amount();
            continue;
        }
        showCost(cost.refer(), cost.amount(), {x, 66}, 76);
        x += 84;
    }
    kit::label(*cost_, {.at = {28, 126}, .anchor = {0, .5f}},
               fmt::format("{}{:.0f}%", text(TEXT_BONUS + index_ - 1), row.upgrade_percent() * 100),
               style::LABEL.sized(17).colored(GAIN))
        ->shrinkTo(186);
    if (row.require_level() > app.role().getRoleLevel()) {
        canPay = false;
        kit::label(*cost_, {.at = {306, 126}}, std::to_string(row.require_level()) + text(TEXT_NEEDS_LEVEL),
                   style::LABEL.colored(style::NOT_ENOUGH_DARK));
    } else if (gold) {
        bool isEnough = app.role().getItemNum(ITEM_GOLD_ENTRY) >= gold;
        kit::price(*cost_, {.at = {306, 126}}, displayInfo(ITEM_GOLD_ENTRY).picture,
                   vz::numberSwitch(static_cast<double>(gold)),
                   isEnough ? style::LABEL : style::LABEL.colored(style::NOT_ENOUGH_DARK));
    }
    button_->setEnabled(canPay);
    fire_->visible = canPay;
}

/// Fills the next slot, or awakens the soul further.
void SoulSide::click()
{
    if (!isKnown_ || !button_->isEnabled())
        return;
    if (nextHole_)
        model_.setHoleRequest(index_, *nextHole_);
    else
        model_.upgradeCall(index_);
}

// --- results

void SoulSide::showAttribute()
{
    vz::make<SoulAttrDialog>(model_, index_, isSingle_)->open();
}

static int64_t levelOf(const DragonSoulModel::Souls& souls, int64_t soul)
{
    auto found = souls.find(soul);
    return found == souls.end() ? 0 : found->second.dragon_soul_level();
}

void SoulSide::celebrate()
{
    constexpr int64_t ANY_SOUL = 1, ANY_LEVEL = 0, ALL = 0;
    auto row = app.configUtils->getDragonSoulUpgradeInfoByLevel(ANY_SOUL, ANY_LEVEL); // each row lists all attributes
    if (!row)
        return;
    int64_t upgraded = model_.getUpgradedSoul();
    // If the player looks at the attributes of a single soul, only these count.
    auto bonusesIn = [&](const DragonSoulModel::Souls& souls) {
        auto sums = DragonSoulModel::bonuses(souls, isSingle_ ? upgraded : ALL);
        std::vector<AttributeBonus> bonuses;
        for (int64_t kind : row->attr_class())
            bonuses.push_back({kind, sums[kind]});
        return bonuses;
    };
    auto &soulsBefore = model_.getOldDragonSoulInfo(), &soulsNow = model_.getDragonSoulInfo();
    auto before = bonusesIn(soulsBefore), now = bonusesIn(soulsNow);
    bool hasNewLevel = model_.attrStyleType == AttrStyleTYPE::DRAGON_SOUL_UPGRADE; // else a slot was filled
    if (hasNewLevel) {
        DragonSoulGrowth growth{static_cast<int>(upgraded), levelOf(soulsBefore, upgraded), levelOf(soulsNow, upgraded),
                                before, now};
        return AttrStyleType2::show(growth); // the panel
    }
    app.attrStyleType1->showUpgrade(AttrStyleTYPE::DRAGON_SOUL_ACTIVATE, {.list = getTeamAttrList(before, now)});
}

}
