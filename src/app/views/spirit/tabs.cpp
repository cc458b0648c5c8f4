#include "app/views/spirit/tabs.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/gear.h"
#include "app/views/common/stripe.h"
#include "app/views/spirit/SpiritPanel.h"
#include "app/views/spirit/spiritCard.h"
#include "app/views/spirit/texts.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "table/spirit.pb.h"
#include <numbers>

namespace spirit {

using vz::Size;
using vz::Vec2;

namespace {

vz::TextStyle caption(float size = 18)
{
    return style::PAPER.sized(size).colored(style::INK_LABEL);
}

}

SpiritTab::SpiritTab(SpiritModel& model) : Node(SIZE), model(model) {}

void SpiritTab::updatePanelData()
{
    removeChildren();
    auto spirit = SpiritModel::getHeroElementSprite(model.hero_entry);
    auto row = spirit ? app.configUtils->getSpiritInfoById(spirit->entry()) : nullptr;
    row ? show(*spirit, *row) : showNothing();
}

/// Three pale spirits, while the hero has none.
void SpiritTab::showNothing()
{
    struct Pale
    {
        int64_t kind;
        Vec2 at;
        float zoom;
    };
    for (auto [kind, at, zoom] : {Pale{1, {96, 150}, .62f}, {4, {310, 150}, .62f}, {7, {203, 140}, .85f}})
        figure(*this, {.at = at, .scale = zoom}, kind)->opacity = .38f;
    kit::label(*this, {.at = {203, 100}}, text(TEXT_NONE), caption(22));
}

// --- attributes

void SpiritAttrPanel::show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row)
{
    int64_t level = spirit.level();
    kit::label(*this, {.at = {18, 346}, .anchor = {0, .5f}}, text(TEXT_LEVEL), caption());
    kit::label(*this, {.at = {64, 346}, .anchor = {0, .5f}}, fmt::format("{} / {}", level, SPRITE_MAX_LEVEL),
               style::PAPER.sized(20));
    kit::bar(*this, {.at = {275, 346}}, kit::Bar::Experience, {214, 22})
        ->setPercent(100 * static_cast<float>(level) / SPRITE_MAX_LEVEL);

    auto raised = spirit;
    raised.set_level(level + 1);
    auto now = bonusesOf(spirit), next = bonusesOf(raised);
    float y = 326;
    for (auto [kind, value] : now) {
        auto line = stripe(*this, {.at = {18, y}, .anchor = {0, 1}}, {370, 36});
        kit::label(*line, {.at = {14, 18}, .anchor = {0, .5f}}, SpiritModel::attributeName(kind), caption());
        kit::label(*line, {.at = {112, 18}, .anchor = {0, .5f}}, SpiritModel::valueText(kind, value),
                   style::PAPER.sized(20));
        if (auto after = next.find(kind); after != next.end() && after->second > value)
            kit::label(*line, {.at = {356, 18}, .anchor = {1, .5f}},
                       "+" + SpiritModel::valueText(kind, after->second - value), style::PAPER.colored(style::GAIN));
        y -= 42;
    }
    showSkill(row);

    auto levelRow = app.configUtils->getSpiritLevelInfo(row.kind(), row.quality(), level);
    showUpgrade({.x = 104,
                 .title = TEXT_LEVEL_UP,
                 .kind = kit::ButtonKind::Yellow,
                 .price = levelRow ? levelRow->up_level_need() : "",
                 .isHighest = level >= SPRITE_MAX_LEVEL,
                 .opens = SpiritModel::OPEN_SPRITE_UPGRADE_LEVEL_PANEL_EVENT});
    showUpgrade({.x = 300,
                 .title = TEXT_GRADE_UP,
                 .kind = kit::ButtonKind::Blue,
                 .price = row.up_grade_need(),
                 .isHighest = !row.next_grade_entry(),
                 .opens = SpiritModel::OPEN_SPRITE_UPGRADE_GRADE_PANEL_EVENT});
}

/// A button that opens the panel for an upgrade. Only the first item of the price is shown above it.
void SpiritAttrPanel::showUpgrade(const Upgrade& upgrade)
{
    auto button = kit::button(
        *this, {.at = {upgrade.x, 44}}, text(upgrade.isHighest ? TEXT_HIGHEST : upgrade.title), upgrade.kind,
        [this, opens = upgrade.opens] { model.events.dispatch(opens); }, 184);
    button->setEnabled(!upgrade.isHighest);
    auto items = itemsOf(upgrade.price);
    if (upgrade.isHighest || items.empty())
        return;
    auto& first = items.front();
    int64_t owned = app.role().getItemNum(first.refer());
    kit::price(*this, {.at = {upgrade.x, 90}}, displayInfo(first.refer()).picture,
               fmt::format("{}/{}", owned, first.amount()), style::PAPER.colored(style::GAIN), owned >= first.amount());
    if (canPay(upgrade.price))
        kit::dot(*button);
}

void SpiritAttrPanel::showSkill(const table::ElementSprite& row)
{
    auto spell = app.configUtils->getSpellInfoByEntry(row.base_skill_entry());
    if (!spell)
        return;
    add<SpellItem>({.at = {53, 151}, .anchor = {.5f, .5f}}, *spell, 66.f);
    kit::label(*this, {.at = {100, 166}, .anchor = {0, .5f}}, text(spell->name()),
               vz::TextStyle{.size = 21, .color = style::INK_RED, .face = vz::Face::Serif});
    kit::label(*this, {.at = {100, 138}, .anchor = {0, .5f}},
               spellText(*spell, spell->effect_des(), row.base_skill_level()), style::PAPER.sized(17))
        ->shrinkTo(290, 12);
}

// --- jewels

void SpiritJewelPanel::show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row)
{
    constexpr Vec2 CENTER{156, 188}, RING{112, 122};
    add<vz::Sprite>({.at = CENTER}, "ui/light_round_gold")->size = {210, 210};
    figure(*this, {.at = CENTER - Vec2{0, 46}, .scale = .62f}, row.kind());
    auto slots = SpiritModel::parseSpriteJewelsData(spirit);
    auto unequipped = SpiritModel::jewelsToAdd(spirit.id());
    // The list begins with the jewels that the spirit can wear. If it can't wear the first one, it can wear none.
    bool canAdd = !unequipped.empty() && SpiritModel::getCanAddJewel(*unequipped.front(), spirit.id());
    for (auto& slot : slots) {
        float angle = // clockwise from the top
            2 * std::numbers::pi_v<float> * static_cast<float>(slot.index - 1) / static_cast<float>(slots.size());
        showSlot(slot, CENTER + RING * Vec2{std::sin(angle), std::cos(angle)}, canAdd);
    }
    showSum(spirit.id());
}

void SpiritJewelPanel::showSlot(const SpiritModel::Slot& slot, Vec2 at, bool canBeFilled)
{
    bool isLocked = slot.openGrade != 0;
    if (isLocked)
        showLockedSlot(slot.openGrade, at);
    else if (slot.jewelData)
        showWornJewel(*slot.jewelData, at);
    else
        showFreeSlot(slot.index, at, canBeFilled);
}

vz::Button* SpiritJewelPanel::addHolder(Vec2 at, const char* picture)
{
    return add<vz::Button>({.at = at}, vz::Button::Options{.picture = picture, .size = {68, 68}});
}

void SpiritJewelPanel::addCaption(Vec2 slot, const std::string& words, float letters)
{
    kit::label(*this, {.at = slot - Vec2{0, 30}, .z = 1}, words, style::LABEL.sized(letters));
}

void SpiritJewelPanel::showLockedSlot(int64_t opensAtGrade, Vec2 at)
{
    constexpr int64_t TEXT_OPENS_AT = 990525;
    auto holder = addHolder(at, "ui/spirit_slot_lock");
    holder->onClick = [opensAtGrade] { toast(text(TEXT_OPENS_AT, {opensAtGrade})); };
    addCaption(at, fmt::format("+{}", opensAtGrade), 17);
}

void SpiritJewelPanel::showFreeSlot(int64_t slot, Vec2 at, bool canBeFilled)
{
    auto holder = addHolder(at, "ui/spirit_slot_free");
    holder->onClick = [this, slot] { model.events.dispatch(SpiritModel::OPEN_JEWEL_BAG_PANEL_EVENT, slot); };
    if (canBeFilled)
        kit::dot(*holder);
}

void SpiritJewelPanel::showWornJewel(const SpiritModel::Jewel& jewel, Vec2 at)
{
    auto holder = addHolder(at, "ui/spirit_slot_full");
    auto row = app.configUtils->getSpiritJewelInfoByEntry(jewel.entry());
    holder->face()
        ->add<vz::Sprite>({.at = holder->center()}, displayInfo(jewel.entry(), TYPE_ELEMENT_JEWEL).picture)
        ->size = {48, 48};
    addCaption(at, text(TEXT_GRADE, {chineseNumber(row ? row->grade() : 0)}), 15);
    holder->onClick = [this, id = jewel.id()] { model.events.dispatch(SpiritModel::OPEN_JEWEL_ATTR_PANEL_EVENT, id); };
}

void SpiritJewelPanel::showSum(int64_t spirit)
{
    constexpr float X = 346;
    kit::label(*this, {.at = {X, 340}}, text(TEXT_JEWELS), caption(20));
    float y = 318;
    for (auto [kind, value] : SpiritModel::getAllJewelsAttr(spirit)) {
        auto cell = stripe(*this, {.at = {X, y}, .anchor = {.5f, 1}}, {92, 62});
        kit::label(*cell, {.at = {46, 44}}, SpiritModel::attributeName(kind), caption(17));
        kit::label(*cell, {.at = {46, 19}}, "+" + SpiritModel::valueText(kind, value),
                   style::PAPER.sized(20).colored(style::GAIN))
            ->shrinkTo(86);
        y -= 68;
    }
    kit::label(*this, {.at = {X, 32}}, text(TEXT_GRADES, {SpiritModel::getAllJewelsGrade(spirit)}),
               style::PAPER.sized(20).colored(style::INK_RED));
}

// --- talents

/// What talents raise: their `attr_class`.
enum Attribute : int64_t {
    HEALTH = 1002,
    ATTACK = 2002,
    CRITICAL_HITS = 20001,
    BLOCKING = 23001,
    DAMAGE_DEALT = 26001,
    DAMAGE_REDUCTION = 27001,
};

/// The icon of a spell with a similar effect, in the colour of the spirit's element.
static std::string pictureOf(const table::ElementSpriteExtraAttr& talent, int64_t kind)
{
    constexpr std::pair<int64_t, const char*> SPELLS[] = {{HEALTH, "heal"},           {ATTACK, "punch"},
                                                          {CRITICAL_HITS, "crit"},    {BLOCKING, "shield"},
                                                          {DAMAGE_DEALT, "attackup"}, {DAMAGE_REDUCTION, "armorup"}};
    // By the spirit's kind. There are no icons for leaf, the fourth, and metal, the sixth: they take similar ones.
    constexpr const char* ELEMENTS[] = {"water", "fire", "earth", "wind", "wind", "light", "light"};
    auto spell = std::ranges::find(SPELLS, talent.attr_class(), &std::pair<int64_t, const char*>::first);
    return fmt::format("ui/spell_{}_{}", spell == std::end(SPELLS) ? "strike" : spell->second,
                       ELEMENTS[std::clamp<int64_t>(kind, 1, 7) - 1]);
}

/// A line with a talent. On its right a check mark if the talent is active, else what is missing: a sum of the jewels'
/// grades, or a hero of another class.
static void addTalent(vz::Node& list, float y, const SpiritTalent& talent, int64_t kind, bool suitsHero, bool isActive)
{
    constexpr Size LINE{378, 72};
    auto [row, neededGrades] = talent;
    auto line = kit::row(list, {.at = {2, y}, .anchor = {0, 1}}, LINE, isActive ? kit::Row::Gold : kit::Row::Plain);
    line->gray = !isActive;
    line->add<vz::Sprite>({.at = {40, LINE.h / 2}}, pictureOf(*row, kind))->size = {54, 54};
    kit::label(*line, {.at = {78, 46}, .anchor = {0, .5f}}, text(row->name()),
               vz::TextStyle{.size = 20, .color = style::INK, .face = vz::Face::Serif});
    kit::label(*line, {.at = {78, 21}, .anchor = {0, .5f}}, text(row->dec()), style::PAPER.sized(17));
    if (isActive)
        line->add<vz::Sprite>({.at = {343, 36}}, "ui/row_check_done")->size = {42, 42};
    else
        kit::label(*line, {.at = {360, 36}, .anchor = {1, .5f}},
                   suitsHero ? text(TEXT_GRADE, {neededGrades}) : text(TEXT_FOR_OTHERS), caption(suitsHero ? 20 : 16));
}

void SpiritTalentPanel::show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row)
{
    int64_t grades = SpiritModel::getAllJewelsGrade(spirit.id());
    auto hero = app.configUtils->getHeroInfoByEntry(model.hero_entry);
    kit::label(*this, {.at = {18, 347}, .anchor = {0, .5f}}, text(TEXT_JEWELS) + text(TEXT_GRADES, {grades}),
               style::PAPER.sized(20).colored(style::INK_RED));
    auto talents = talentsOf(row);
    constexpr float PITCH = 78;
    auto list = add<vz::ScrollView>({.at = {12, 10}, .anchor = {0, 0}}, Size{382, 318});
    list->setContentSize({382, std::max(318.f, PITCH * static_cast<float>(talents.size()))});
    float y = list->content()->size.h;
    for (auto& talent : talents) {
        int64_t forClass = talent.talent->vocation(); // 0: for all heroes
        bool suitsHero = !forClass || (hero && hero->vocation_id() == forClass);
        bool isActive = suitsHero && grades >= talent.needJewelGrade;
        addTalent(*list->content(), y, talent, row.kind(), suitsHero, isActive);
        y -= PITCH;
    }
}

}
