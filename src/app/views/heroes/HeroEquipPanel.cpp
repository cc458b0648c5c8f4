/*
 * Draws one piece of a hero's equipment on the card and sends the requests that strengthen,
 * upgrade, awaken or refine it. `show` looks up the piece at `position_`, draws its icon and name,
 * and hands it to the function of the chosen tab. These functions read the table rows for the
 * present and the next state, list the bonuses, show the costs and add a button that is told
 * whether the checks passed. Undoing an awakening takes two steps: a button asks the model for the
 * refund, and the event that brings the answer opens the confirmation.
 */
#include "app/views/heroes/HeroEquipPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/heroes.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleModel.h"
#include "app/rules/amounts.h"
#include "app/rules/equipment.h"
#include "app/views/common/gear.h"
#include "app/views/common/purchases.h"
#include "app/views/rebirth/confirmations.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/spells.pb.h"
#include "vz/Text.h"
#include "vz/zip.h"

namespace heroes {

namespace {

enum Text : int64_t {
    TEXT_AWAKEN = 990117,
    TEXT_ALL = 990001,
    TEXT_QUALITY = 990002,
    TEXT_STEP = 990116,
    TEXT_AS_PLAYER = 990152,
    TEXT_FORGET = 993001,
    TEXT_ASK_TO_FORGET = 993002,
};
// A quality code has the quality in its tens and the step within it in its ones, so 42 is the
// second step of quality 4.
constexpr int64_t CODES_PER_QUALITY = 10;
constexpr int FIRST_BONUS_PLACE = 4; // below the piece

}

std::string qualityText(int64_t code)
{
    constexpr int64_t WHITE = 4083; // the other qualities follow
    // Code 31 gives 31 / 10 = 3 and so the text 4083 + 3 - 1 = 4085. The clamp gives codes below
    // 10 the first name and codes from 60 the fifth, so that the lookup stays within the five
    // names.
    auto name = text(WHITE + std::clamp<int64_t>(code / CODES_PER_QUALITY, 1, 5) - 1);
    // A remainder of 0 is the plain quality: 30 shows just the name, 31 the name with "+1".
    return code % CODES_PER_QUALITY ? fmt::format("{}+{}", name, code % CODES_PER_QUALITY) : name;
}

void HeroEquipPanel::build()
{
    GrowthPanel::build();
    // `queryAwakeningRefund` gives no result to its caller. The refund comes with this event, so
    // undoing works only while the panel listens.
    listen(app.events, AWAKENING_REFUND, &HeroEquipPanel::confirmUndoAwakening);
}

void HeroEquipPanel::show()
{
    auto equip = hero().getEquip(position_);
    // With nothing in this slot the card gets no content, and the functions below can rely on a
    // piece.
    if (!equip)
        return;
    showPiece(*equip);
    if (tab_ == Quality)
        showQuality(*equip);
    else if (tab_ == Awaken)
        showAwakening(*equip);
    else if (tab_ == Refine)
        showRefining(*equip);
    else
        showStrengthening(*equip);
}

void HeroEquipPanel::showPiece(const msg::HeroEquipRecord& equip)
{
    // The row only supplies the name. A piece that the table lacks still gets its icon, beside an
    // empty label.
    auto row = app.configUtils->getEquipInfoByEntry(equip.entry());
    card->add<EquipItem>({.at = {64, CARD.h - 60}}, equip, 84.f);
    kit::label(*card, {.at = {122, CARD.h - 42}, .anchor = {0, .5f}}, row ? text(row->name()) : "",
               {.size = 24,
                .color = style::qualityInk(static_cast<int>(EquipItem::qualityOf(equip))),
                .face = vz::Face::Serif})
        ->shrinkTo(260, 14);
}

bool HeroEquipPanel::checkPlayerLevel(int64_t level)
{
    if (app.roleModel->getRoleLevel() >= level)
        return true;
    showLimit(text(WORD_NEEDS_PLAYER_LEVEL, {level}));
    return false;
}

// --- level

/// The attributes that the piece grants at its level and, if it can rise now, what the next level adds.
void HeroEquipPanel::showLevelBonuses(const msg::HeroEquipRecord& equip, bool canRise)
{
    // The attributes of strengthening depend on the piece's quality, so the same level is worth
    // more or less after an upgrade.
    auto row = app.configUtils->getEquipQualityConfig(equip.position(), equip.quality());
    if (!row)
        return;
    int place = FIRST_BONUS_PLACE;
    for (auto [kind, base, growth] : vz::zip(row->attr_class(), row->attr_base(), row->attr_grow())) {
        // A class of 0 marks an unused entry. It is skipped before `place` goes up, so that it
        // leaves no gap on the card.
        if (!kind)
            continue;
        // With a base of 100 and a growth of 12, level 5 gives 160 and the next level 172. If the
        // piece can't rise, both arguments are 160 and no gain is promised.
        double now = base + growth * static_cast<double>(equip.level());
        showAttributeBonus(place++, kind, now, canRise ? now + growth : now);
    }
}

/// Shows the piece's level and attributes, and what the next level costs. The player's level limits that of the piece.
void HeroEquipPanel::showStrengthening(const msg::HeroEquipRecord& equip)
{
    int64_t highest = app.roleModel->getEquipUpLimitMaxLevelByPosition(position_);
    bool canRise = equip.level() < highest;
    kit::label(*card, {.at = {122, CARD.h - 78}, .anchor = {0, .5f}},
               fmt::format("{} {} / {}", text(WORD_LEVEL), equip.level(), highest), style::PAPER.sized(19));
    showLevelBonuses(equip, canRise);
    // Costs are stored under the level to be reached. There is no row past the last level, which
    // ends the strengthening below.
    auto cost = app.configUtils->getEquipLevelUpCost(equip.position(), equip.level() + 1);
    bool isLimitFinal = isAtMaxPlayerLevel(); // until then, the limit rises with the player's level
    // Reaching the limit isn't the end while the player can still gain levels. In that case the
    // cost stays visible, together with a hint about the limit.
    bool isFinished = !cost || (!canRise && isLimitFinal);
    if (isFinished)
        return showHighestReached();
    bool isEnough = showCosts({{ITEM_GOLD_ENTRY, cost->cost_value()}});
    if (!canRise)
        showLimit(text(TEXT_AS_PLAYER));
    showStrengthenButtons(isEnough && canRise);
}

/// What it costs without luck to strengthen all pieces as far as the gold lasts, the lowest first.
static int64_t priceOfAll(const HeroModel& hero)
{
    // Plays the purchases through without sending anything. The result is only for display, and
    // the request for all pieces doesn't contain it.
    int64_t highest = app.roleModel->getCommonEquipCurMaxLevel(), gold = 0;
    // `pieces` is a copy, so raising levels here leaves the hero's record alone. The copy never
    // shrinks: the loop ends by its `break`, or doesn't start for a hero without equipment, which
    // costs 0.
    for (auto pieces = hero.record.equips(); !pieces.empty();) {
        auto& lowest = *std::ranges::min_element(pieces, {}, &msg::HeroEquipRecord::level);
        // The level goes up before the lookup because a cost row belongs to the level it leads to.
        lowest.set_level(lowest.level() + 1);
        auto cost = app.configUtils->getEquipLevelUpCost(lowest.position(), lowest.level());
        // The lowest piece passing the limit means that all pieces have reached it. With 100 gold
        // and levels at 40 each, two fit and the third would make 120, so the result is 80.
        if (!cost || lowest.level() > highest || gold + cost->cost_value() > app.roleModel->getGold())
            break;
        gold += cost->cost_value();
    }
    return gold;
}

/// One button strengthens this piece once, the other one all pieces as far as the gold lasts.
void HeroEquipPanel::showStrengthenButtons(bool isPossible)
{
    constexpr int64_t THIS_PIECE = 1;
    // Both buttons send the same request for the same slot. Only the last argument tells whether
    // it is for this piece or for all.
    auto strengthen = [this](int64_t which) { app.roleModel->heroEquipUpLevelReq(hero().entry(), position_, which); };
    showAction(
        text(WORD_STRENGTHEN), isPossible, [strengthen] { strengthen(THIS_PIECE); }, SIZE.w * .26f,
        kit::ButtonKind::Blue)
        ->setCoolDown(0); // for many taps in a row
    auto hasDot = [this](auto& piece) {
        int slot = static_cast<int>(piece.position()) + 1; // dots count slots from 1
        return hero().getHeroEquipRedPot(HERO_EQUIP_STRONG_LV_UP, slot);
    };
    bool hasAnyDot = std::ranges::any_of(hero().record.equips(), hasDot); // perhaps only another piece
    // This button stays open when the present piece can't rise but another one has a dot, since
    // the request covers that one too.
    auto all = showAction(
        text(TEXT_ALL), isPossible || hasAnyDot, [strengthen] { strengthen(ALL_PIECES); }, SIZE.w * .74f);
    if (hasAnyDot)
        kit::dot(*all);
    // A sum of 0 means that not even one level can be bought, and then no price appears.
    if (int64_t gold = priceOfAll(hero()))
        kit::price(*card, {.at = {CARD.w * .74f, -108}}, displayInfo(ITEM_GOLD_ENTRY).picture,
                   vz::formatThousands(gold), style::LABEL.sized(20));
}

// --- quality

void HeroEquipPanel::showQuality(const msg::HeroEquipRecord& equip)
{
    auto row = app.configUtils->getEquipQualityConfig(equip.position(), equip.quality());
    // At the highest quality `next_quality` leads to no row, so `next` is null and only the
    // present values are shown.
    auto next = row ? app.configUtils->getEquipQualityConfig(equip.position(), row->next_quality()) : nullptr;
    kit::label(*card, {.at = {122, CARD.h - 78}, .anchor = {0, .5f}},
               next ? fmt::format("{}  →  {}", qualityText(equip.quality()), qualityText(next->quality()))
                    : qualityText(equip.quality()),
               style::PAPER.sized(19));
    if (!row)
        return;
    // The lists of a row can differ in length, and a missing number counts as 0. A base of 200 and
    // a growth of 15 give 350 at level 10.
    auto valueOf = [&](const table::EquipUpqualityInfo& of, int i) {
        return (i < of.attr_base_size() ? of.attr_base(i) : 0) +
               (i < of.attr_grow_size() ? of.attr_grow(i) * static_cast<double>(equip.level()) : 0);
    };
    int place = FIRST_BONUS_PLACE;
    // The classes come from the next quality, so that an attribute that it adds shows up, too.
    // Values are matched by index, which needs both rows to keep the same attribute at the same
    // place.
    auto& shown = next ? *next : *row;
    for (int i = 0; i < shown.attr_class_size(); i++) {
        double now = valueOf(*row, i);
        if (shown.attr_class(i))
            showAttributeBonus(place++, shown.attr_class(i), now, next ? valueOf(*next, i) : now);
    }
    if (!next)
        return showHighestReached();
    // The price of an upgrade is in the row of the present quality. Awakening differs: there it is
    // in the row of the next level.
    bool isEnough = showCosts(costsOf(*row));
    // `&=` makes the call even when the costs are too high. With `&&` the player would then not
    // learn of the level limit.
    isEnough &= checkPlayerLevel(row->required_player_level());
    auto button = showAction(text(TEXT_QUALITY), isEnough, [this] {
        // Locks before sending, so that a second tap can't repeat the request while the answer is
        // under way.
        lockTouchesUntilResult();
        app.roleModel->HeroEquipUpqualityReq(hero().entry(), position_);
    });
    if (isEnough)
        kit::dot(*button);
}

// --- awakening

/// Weapons have awakenings of their own, which also improve a spell.
void HeroEquipPanel::showAwakening(const msg::HeroEquipRecord& equip)
{
    int64_t level = equip.awaken_level();
    // A weapon's rows are found by the weapon's own entry, those of the other pieces just by their
    // position.
    if (position_ == WEAPON_SLOT) {
        auto now = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level);
        auto next = app.configUtils->getWeaponAwakenConfigByEntry(equip.entry(), level + 1);
        auto spellRow = now && now->spell() ? now : next; // without a spell yet, that of the next awakening
        auto spell = spellRow ? app.configUtils->getSpellInfoByEntry(spellRow->spell()) : nullptr;
        if (spell) {
            card->add<SpellItem>({.at = {CARD.w - 48, CARD.h - 46}}, *spell, 52.f);
            kit::label(*card, {.at = {CARD.w - 48, CARD.h - 84}}, text(spell->name()), style::PAPER.sized(15))
                ->shrinkTo(90, 11);
        }
        return showAwakening(equip, now, next);
    }
    showAwakening(equip, app.configUtils->getEquipAwakenConfigByPosition(position_, level),
                  app.configUtils->getEquipAwakenConfigByPosition(position_, level + 1));
}

// Serves both kinds of awakening rows, as long as they have costs and a required player level.
// `now` is null if the present level has no row, `next` if no further awakening exists.
template<class Row>
void HeroEquipPanel::showAwakening(const msg::HeroEquipRecord& equip, const Row* now, const Row* next)
{
    kit::label(*card, {.at = {122, CARD.h - 78}, .anchor = {0, .5f}}, text(WORD_AWAKENED_STEP, {equip.awaken_level()}),
               style::PAPER.sized(19));
    // The callback holds a copy of the record, because the reference need not last until the tap.
    kit::button(
        *card, {.at = {260, CARD.h - 78}}, text(WORD_AT_A_GLANCE), kit::ButtonKind::Small,
        [equip] { app.scene->openPanel(AWAKEN_DETAILS_DIALOG, equip); }, 84);
    if (!now && !next)
        return;
    showAttributeBonuses(now, next, FIRST_BONUS_PLACE);
    bool isAwake = now && equip.awaken_level() > 0;
    // This comes before the return for the highest level, so that the last awakening can be undone
    // as well. With this button on the left, the one for awakening moves from the middle to the
    // right.
    if (isAwake)
        showAction(
            text(TEXT_FORGET), ALWAYS, [this] { model.queryAwakeningRefund(hero().entry(), position_); }, SIZE.w * .26f,
            kit::ButtonKind::Blue);
    if (!next)
        return showHighestReached();
    bool isEnough = showCosts(costsOf(*next));
    isEnough &= checkPlayerLevel(next->required_player_level());
    auto button = showAction(
        text(TEXT_AWAKEN), isEnough,
        [this] {
            lockTouchesUntilResult();
            model.heroEquipAwakenReq(hero().entry(), position_);
        },
        SIZE.w * (isAwake ? .74f : .5f));
    if (isEnough)
        kit::dot(*button);
}

void HeroEquipPanel::confirmUndoAwakening(const msg::HeroEquipDownStarQueryRes& refund)
{
    bool isForThisPiece = refund.hero_entry() == hero().entry() && refund.position() == position_;
    if (!isForThisPiece) // the player has gone on to another one
        return;
    // Fetched again because the piece may have changed while the answer was under way. At level 0
    // there is no awakening to undo.
    auto piece = hero().getEquip(position_);
    if (!piece || piece->awaken_level() < 1)
        return;
    auto& equip = *piece;
    auto row = app.configUtils->getEquipInfoByEntry(equip.entry());
    // The price depends on the level that remains: going back from 3 to 2 costs
    // `getDownStarCost(2)`.
    int64_t levelAfter = equip.awaken_level() - 1;
    int64_t cost = getDownStarCost(levelAfter);
    vz::make<rebirth::RebornDialog>(
        rebirth::RebornDialog::Options{
            .question = text(TEXT_ASK_TO_FORGET,
                             rebirth::nameAndColor(row ? text(row->name()) : "", EquipItem::qualityOf(equip))),
            .cost = cost,
            .title = text(WORD_COMES_BACK),
            .prizes = prizesOf(refund),
            .act =
                [model = &model, owner = ownerRef(), cost, hero = hero().entry(), position = position_] {
                    // The dialog may outlast this panel, so the callback has copies of the entry
                    // and the position instead of `this`. It checks the owner first, and uses the
                    // model pointer only while that still exists.
                    if (!owner.expired() && diamondEnoughJudge(cost))
                        model->heroEquipDownStarReq(hero, position);
                }})
        ->open();
}

// --- refining

void HeroEquipPanel::showRefining(const msg::HeroEquipRecord& equip)
{
    auto now = app.configUtils->getEquipNormalRefineConfig(position_, equip.refine_level());
    auto next = app.configUtils->getEquipNormalRefineConfig(position_, equip.refine_level() + 1);
    kit::label(*card, {.at = {122, CARD.h - 78}, .anchor = {0, .5f}}, text(WORD_REFINED_STEP, {equip.refine_level()}),
               style::PAPER.sized(19));
    if (!now && !next)
        return;
    showAttributeBonuses(now, next, FIRST_BONUS_PLACE);
    if (!next)
        return showHighestReached();
    auto bar = kit::bar(*card, {.at = {CARD.w / 2, 30}}, kit::Bar::Experience, {460, 22});
    // The bar measures the experience against what the next step asks for: 30 of 120 fills 25
    // percent.
    bar->setPercent(100 * static_cast<float>(equip.refine_exp()) / static_cast<float>(next->exp()));
    kit::label(*bar, {.at = bar->center(), .z = 3}, fmt::format("{} / {}", equip.refine_exp(), next->exp()),
               style::LABEL.sized(15));
    showRefiningMaterials(equip);
}

/// The materials that give experience, and a button that uses the cheapest one that the player has.
void HeroEquipPanel::showRefiningMaterials(const msg::HeroEquipRecord& equip)
{
    constexpr float STEP = 96;
    auto materials = getRefineConsume(); // the cheapest first
    // Centers the row of icons: three of them start 96 left of the middle. `std::ssize` is signed,
    // so an empty list gives -1 here instead of wrapping around to a huge number.
    float x = CARD.w / 2 - STEP * static_cast<float>(std::ssize(materials) - 1) / 2;
    int64_t firstOwned = 0;
    for (auto material : materials) {
        int64_t entry = material->entry(), owned = app.roleModel->getItemNum(entry);
        auto icon = card->add<Item>({.at = {x, -52}, .anchor = {.5f, .5f}}, Item::Data{entry, owned}, 78.f);
        icon->gray = owned == 0;
        icon->onClick = [this, equip, entry](Item&) { refineEquip(equip, entry); };
        // The list begins with the cheapest material, so the first one owned is the one to use. 0
        // stands for none found yet.
        if (owned > 0 && !firstOwned)
            firstOwned = entry;
        x += STEP;
    }
    bool ownsAny = firstOwned != 0;
    int64_t used = firstOwned;
    if (!ownsAny && !materials.empty())
        used = materials[0]->entry(); // a tap then shows where to get this material
    showAction(text(WORD_REFINE), ownsAny, [this, equip, used] { refineEquip(equip, used); });
}

void HeroEquipPanel::refineEquip(const msg::HeroEquipRecord& equip, int64_t material)
{
    auto item = app.configUtils->getItemInfoByEntry(material);
    if (!item || !checkHeroOwned())
        return;
    int64_t owned = app.roleModel->getItemNum(material);
    // If 250 experience is missing and one item gives 100, this is (250 + 99) / 100 = 3. Rounding
    // down would stop short of the next step.
    int64_t needed = (refiningExpNeeded(equip) + item->exp() - 1) / item->exp(); // rounded up
    if (owned == 0)
        return app.scene->openPanel(GAIN_RESOURCE_PANEL, material, needed);
    // With fewer than needed, all of them are used and the piece only gets closer to the next
    // step: 2 owned of 3 needed sends 2.
    app.roleModel->HeroEquipRefineReq(hero().entry(), position_, material, std::min(owned, needed));
}

}
