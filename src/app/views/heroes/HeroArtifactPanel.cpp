/*
 * Shows one artifact slot of a hero, where the player can wear an artifact, strengthen it, refine
 * it or set gems in it. Each refresh by the base class calls `show`, which looks up the artifact
 * again and builds the page of the current tab. A page works out prices and results from the role
 * model and the tables and hands them to a button, whose handler sends the request. The materials
 * chosen for strengthening are kept as ids between refreshes and are checked against the player's
 * artifacts before they are counted. Choices are made in dialogs whose rows come from a function,
 * so that it can look up the present state when it is called.
 */
#include "app/views/heroes/HeroArtifactPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/manager/screens/relic.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/relic/RobHolyEquipModel.h"
#include "app/rules/composing.h"
#include "app/rules/equipment.h"
#include "app/views/common/gear.h"
#include "app/views/heroes/ArtifactAlertDialog.h"
#include "app/views/heroes/ArtifactMaterials.h"
#include "app/views/heroes/ChoiceDialog.h"
#include "app/views/heroes/artifacts.h"
#include "table/equipment.pb.h"
#include "table/functions.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "vz/at.h"
#include "vz/zip.h"

namespace heroes {

namespace {

enum Text : int64_t {
    TEXT_ARTIFACT = 4007,
    TEXT_GEM = 48576,
    TEXT_COMPOSE = 48533,
    TEXT_OTHER_GEM = 48611,
    TEXT_GO = 990531,
    TEXT_CHOOSE = 990121,
    TEXT_NONE_LOOSE = 990122,
    TEXT_FREE = 990148,
    TEXT_PUT_ON = 990123,
    TEXT_FILL = 990124,
    TEXT_BREAK = 990127,
    TEXT_MAKE_ALL = 990130,
    TEXT_NO_GEMS = 990131,
    TEXT_GEM_FROM = 990132,
    TEXT_LOSS = 993004,
    TEXT_LOSS_OF_TRAINED = 993009,
};
// Places 0 to 3 are covered by the picture, the name and the line below it. This leaves 6 of the
// 10 fields for attributes.
constexpr int FIRST_BONUS_PLACE = 4; // below the artifact
constexpr int64_t FIRST_GEM = 40101; // all others are composed from it

// Gives an empty text for a gem without an attribute row. `between` separates the attributes, so
// that narrow places can put each on its own line.
std::string gemWords(int64_t gem, std::string_view between = "  ")
{
    auto row = app.configUtils->getItemAttrInfo(gem);
    return row ? bonusText(row->attr_class(), row->attr_value(), between) : "";
}

/// Whether the hero can wear it in that slot. The two artifacts must be of different kinds.
bool fits(const table::ArtifactInfo& artifact, int64_t hero, int slot)
{
    auto model = app.roleModel->getHeroByHeroEntry(hero);
    // The slots are 0 and 1, so `1 - slot` is the other one. An unknown hero or an empty other
    // slot rules out nothing.
    auto other = model ? model->getArtifact(1 - slot) : nullptr;
    return artifact.can_equip() == 1 && !(other && other->info->catalog() == artifact.catalog());
}

/// The artifacts that the player can put into that slot of the hero.
RoleModel::Artifacts fittingArtifacts(int64_t hero, int slot)
{
    auto unworn = app.roleModel->getArtifacts(hero); // those that suit this hero best come first
    // Removing in place keeps the order, so the best suited artifacts remain at the top of the
    // list.
    std::erase_if(unworn, [=](auto artifact) { return !fits(*artifact->info, hero, slot); });
    return unworn;
}

/// The first fitting artifact that the player can get in the artifact palace now; 0 if none.
int64_t artifactToWin(int64_t hero, int slot)
{
    auto all = RobHolyEquipModel::getCanRobInfo();
    auto found = std::ranges::find_if(all, [=](auto artifact) { return fits(*artifact, hero, slot); });
    return found == all.end() ? 0 : (*found)->entry();
}

// Callers take 0 as an empty socket.
int64_t gemIn(const Artifact& artifact, int socket)
{
    return vz::at(artifact.record.gemstone(), socket);
}

}

std::string attributeBonusesOf(const table::ArtifactInfo& info, int64_t level)
{
    // A value is stored for each pair, even a zero, because `bonusText` matches values and classes
    // by their position and skips the zeros itself. A base of 100 with a growth of 12 gives 160 at
    // level 5.
    std::vector<double> values;
    for (auto [base, growth] : vz::zip(info.attr_base(), info.attr_grow()))
        values.push_back(base + growth * static_cast<double>(level));
    return bonusText(info.attr_class(), values);
}

// The row has no action yet. `chooseArtifact` adds one, while `openArtifactList` leaves it as it
// is, only to be looked at.
static ChoiceDialog::Row rowOf(const Artifact& artifact)
{
    return {vz::make<ArtifactItem>(&artifact, 72.f), text(artifact.info->name()),
            static_cast<int>(artifact.info->quality()), attributeBonusesOf(*artifact.info, artifact.record.level())};
}

void HeroArtifactPanel::show()
{
    auto artifact = hero().getArtifact(slot_);
    // An empty slot looks the same on each tab, since there is nothing to strengthen, refine or
    // fill with gems.
    if (!artifact)
        return showEmpty();
    switch (tab_) {
    case Wear:
        return showWornArtifact(*artifact);
    case Strengthen:
        return showStrengthening(*artifact);
    case Refine:
        return showRefining(*artifact);
    case Gems:
        return showGems(*artifact);
    }
}

/// Shows a large picture with a glow, where there are no costs to show.
static void shine(vz::Node& card, const std::string& picture, float opacity = 1)
{
    // The negative height puts the picture below the card, in the space that costs take up on
    // other pages.
    const vz::Vec2 middle{card.size.w / 2, -64};
    // The glow and the rays lie behind the picture through z = -1. `opacity` dims all three
    // together: at .45 the glow gets .8 * .45 = .36.
    auto light = card.add<vz::Sprite>({.at = middle, .z = -1}, "ui/login_glow");
    light->size = {330, 190};
    light->opacity = .8f * opacity;
    auto rays = card.add<vz::Sprite>({.at = middle, .z = -1}, "ui/fx_rays");
    rays->size = {170, 170};
    rays->opacity = .5f * opacity;
    rays->run(vz::forever(vz::rotateBy(360, 40)));
    auto sprite = card.add<vz::Sprite>({.at = middle}, picture);
    sprite->size = {104, 104};
    sprite->opacity = opacity;
    // The two moves cancel each other out, so the picture floats without drifting away over time.
    sprite->run(
        vz::forever(vz::seq(vz::moveBy({0, 5}, 1, vz::Ease::SineInOut), vz::moveBy({0, -5}, 1, vz::Ease::SineInOut))));
}

void HeroArtifactPanel::showEmpty()
{
    // Uses the same list as the dialog, so the button to choose appears only when there is
    // something to choose from.
    bool canChoose = !fittingArtifacts(hero().entry(), slot_).empty();
    kit::label(*card, {.at = card->center()}, text(canChoose ? TEXT_FREE : TEXT_NONE_LOOSE),
               style::PAPER.sized(20).aligned(vz::Align::Center).wrapped(CARD.w - 80));
    shine(*card, "ui/func_artifact", .45f);
    if (!canChoose) {
        // The button isn't grey while the palace is still locked; the condition is tested at the
        // tap. The artifact to preselect is also looked up then, and is 0 when none fits.
        showAction(text(TEXT_GO, {functionName(FUNCTION_ROB_HOLY_PALACE)}), ALWAYS, [this] {
            if (app.roleModel->conditionsTest(FUNCTION_ROB_HOLY_PALACE))
                app.scene->pushView(ROB_HOLY_EQUIP_VIEW, {.selectEntry = artifactToWin(hero().entry(), slot_)});
        });
        return;
    }
    auto button = showAction(text(TEXT_CHOOSE), ALWAYS, [this] { chooseArtifact(); });
    if (hero().getHeroEquipRedPot(HERO_ARTIFACT_ATTR_RED_POT, slot_ + 1)) // dots count slots from 1
        kit::dot(*button);
}

// The head of the card for all four tabs. `words` is the line under the name, which each tab fills
// with what matters there.
void HeroArtifactPanel::showArtifact(const Artifact& artifact, const std::string& words)
{
    card->add<ArtifactItem>({.at = {64, CARD.h - 60}}, &artifact, 84.f);
    kit::label(
        *card, {.at = {122, CARD.h - 42}, .anchor = {0, .5f}}, text(artifact.info->name()),
        {.size = 24, .color = style::qualityInk(static_cast<int>(artifact.info->quality())), .face = vz::Face::Serif})
        ->shrinkTo(250, 14);
    kit::label(*card, {.at = {122, CARD.h - 78}, .anchor = {0, .5f}}, words, style::PAPER.sized(19));
}

// --- wearing

void HeroArtifactPanel::showWornArtifact(const Artifact& artifact)
{
    auto& [record, info] = artifact;
    showArtifact(artifact, fmt::format("{} {}   {}", text(WORD_LEVEL), record.level(),
                                       text(WORD_REFINED_STEP, {record.refine_level()})));
    shine(*card, displayInfo(info->entry(), TYPE_ARTIFACT).picture);
    // With the present level as `next` the difference is zero, so the values appear without a
    // gain.
    showLevelBonuses(artifact, record.level());
    // The handler keeps the id instead of the artifact, because it runs long after this method has
    // returned. The two buttons stand at .26 and .74 of the width, equally far from the middle.
    showAction(
        text(WORD_TAKE_OFF), ALWAYS, [this, id = record.id()] { model.artifactUnsetReq(id); }, SIZE.w * .26f,
        kit::ButtonKind::Blue);
    showAction(
        text(WORD_REPLACE), ALWAYS, [this] { chooseArtifact(); }, SIZE.w * .74f);
}

/// The attributes that the artifact grants at its level, and how much more it grants at the level `next`.
void HeroArtifactPanel::showLevelBonuses(const Artifact& artifact, int64_t next)
{
    auto& [record, info] = artifact;
    // Counted up only for attributes that are shown, so a class of 0 in the table leaves no empty
    // field. With a growth of 5, going from level 10 to 12 shows a gain of 10.
    int place = FIRST_BONUS_PLACE;
    for (auto [kind, base, growth] : vz::zip(info->attr_class(), info->attr_base(), info->attr_grow()))
        if (kind)
            showAttributeBonus(place++, kind, base + growth * static_cast<double>(record.level()),
                               base + growth * static_cast<double>(next));
}

void HeroArtifactPanel::chooseArtifact()
{
    // The list holds the hero's entry and looks up the hero on each call, since another object may
    // have taken the hero's place in the meantime.
    auto list = [this, slot = slot_, entry = hero().entry(), model = &model] {
        std::vector<ChoiceDialog::Row> rows;
        auto hero = app.roleModel->getHeroByHeroEntry(entry);
        auto worn = hero ? hero->getArtifact(slot) : nullptr;
        for (auto artifact : fittingArtifacts(entry, slot)) {
            auto& row = rows.emplace_back(rowOf(*artifact));
            row.action = text(TEXT_PUT_ON);
            row.act = [=, id = artifact->record.id()] {
                // The slot decides the request: an artifact that is already worn is exchanged by
                // the ids of both, while an empty slot needs the hero's entry to be filled.
                worn ? model->artifactChangeReq(worn->record.id(), id, slot) : model->artifactSetReq(id, entry, slot);
            };
        }
        return rows;
    };
    vz::make<ChoiceDialog>(text(TEXT_ARTIFACT), list, text(TEXT_NONE_LOOSE))->open();
}

// --- strengthening

/// A bar with the experience towards the next level, including that of the chosen materials.
static void showExperience(vz::Node& card, const Artifact& artifact, int64_t fromMaterials)
{
    auto& [record, info] = artifact;
    // The cost of the level after the present one, at least 1 because it is used as a divisor.
    auto needed =
        static_cast<float>(std::max<int64_t>(1, RoleModel::artifactLevelCost(record.level() + 1, info->quality())));
    auto bar = kit::bar(card, {.at = {HeroArtifactPanel::CARD.w / 2, 24}}, kit::Bar::Experience, {460, 20});
    // The bar ends at 100, but the label keeps the real sum: 300 with 900 from materials fills a
    // bar of 1000 and reads "300 + 900 / 1000".
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(record.exp() + fromMaterials) / needed));
    kit::label(*bar, {.at = bar->center(), .z = 3},
               fmt::format("{} + {} / {:.0f}", record.exp(), fromMaterials, needed), style::LABEL.sized(15));
}

/// The experience that the chosen materials will give to the artifact. Forgets materials that have been used up.
int64_t HeroArtifactPanel::chosenExperience()
{
    auto& role = *app.roleModel;
    // Has to come before the sum, which dereferences each lookup without a check.
    std::erase_if(chosenMaterials_, [&](int64_t id) { return !role.getArtifactById(id); });
    int64_t exp = 0;
    for (int64_t id : chosenMaterials_)
        exp += RoleModel::artifactMaterialExp(*role.getArtifactById(id));
    return exp;
}

/// Shows the level that the chosen materials lead to. Without enough materials it shows what the next level grants.
void HeroArtifactPanel::showStrengthening(const Artifact& artifact)
{
    auto& role = *app.roleModel;
    // Comes first because it also cleans up `chosenMaterials_`, which the icons and buttons
    // further down read.
    int64_t exp = chosenExperience();
    int64_t now = artifact.record.level(), reached = role.getMaxLevel(artifact, exp).level;
    // The limit comes from the player's level, so an artifact that has reached it can go on once
    // that level allows more.
    int64_t highest = app.configUtils->getArtifactLimitedLevel(role.getRoleLevel());
    // Reads "12  →  15" when the materials suffice for at least one level, otherwise "12 / 40",
    // with the limit behind the slash.
    showArtifact(artifact, reached > now ? fmt::format("{} {}  →  {}", text(WORD_LEVEL), now, reached)
                                         : fmt::format("{} {} / {}", text(WORD_LEVEL), now, highest));
    // At the limit no materials, price or buttons are shown, only the present attributes without a
    // gain.
    if (now >= highest) {
        showLevelBonuses(artifact, now);
        return showHighestReached();
    }
    // At level 12 without enough materials `reached` is still 12, so the gain is that of level 13.
    // If they lead to 15, it is the gain of all three levels.
    showLevelBonuses(artifact, std::max(reached, now + 1));
    showExperience(*card, artifact, exp);
    showChosenMaterials();
    showStrengthenButtons(artifact, exp);
}

/// The price in gold, a button that chooses enough materials for the next level, and one that strengthens.
void HeroArtifactPanel::showStrengthenButtons(const Artifact& artifact, int64_t exp)
{
    auto& [record, info] = artifact;
    auto& role = *app.roleModel;
    // Needed in full here: the request carries both the level that is reached and the experience
    // that is left over.
    auto reached = role.getMaxLevel(artifact, exp);
    double ratio = app.configUtils->getVariable("ARTIFACT_EXP_GOLD_RATIO").number();
    // The price follows the experience, not the number of artifacts, and is rounded to whole gold:
    // at a ratio of .5, 1250 experience costs 625.
    auto gold = std::llround(static_cast<double>(exp) * ratio);
    kit::price(*card, {.at = {CARD.w * .74f, -108}}, displayInfo(ITEM_GOLD_ENTRY).picture, std::to_string(gold),
               style::LABEL.sized(20), gold <= role.getGold());
    // Only the rest of the present level is missing: with a cost of 1000 and 300 already gained,
    // materials for 700 are looked for.
    showAction(
        text(TEXT_FILL), ALWAYS,
        [this, missing = RoleModel::artifactLevelCost(record.level() + 1, info->quality()) - record.exp()] {
            // The new choice replaces the old one instead of adding to it, because `missing`
            // counts from the artifact's own experience and leaves out what was chosen before.
            chosenMaterials_.clear();
            for (auto material : app.roleModel->chooseMaterials(missing))
                chosenMaterials_.insert(material->record.id());
            if (chosenMaterials_.empty())
                toast(text(WORD_NO_MATERIALS));
            // The choice exists only in this panel, so no event announces it and the page has to
            // be rebuilt here.
            refresh();
        },
        SIZE.w * .26f, kit::ButtonKind::Blue);
    // This page records neither a limit nor a lacking item. So when the button is grey,
    // `showAction` finds nothing to explain and still calls `strengthen`, which gives the reason
    // itself. Level, rest and price belong to the choice on display; another choice rebuilds the
    // page and with it this handler.
    showAction(
        text(WORD_STRENGTHEN), !chosenMaterials_.empty() && gold <= role.getGold(),
        [this, id = record.id(), reached, gold] { strengthen(id, reached.level, reached.rest, gold); }, SIZE.w * .74f);
}

void HeroArtifactPanel::chooseMaterials()
{
    // The dialog starts from the present choice, and its result replaces the whole set. The
    // refresh then works out the level, the bar and the price again.
    vz::make<ArtifactMaterials>(chosenMaterials_, [this](std::set<int64_t> chosen) {
        chosenMaterials_ = std::move(chosen);
        refresh();
    })->open();
}

void HeroArtifactPanel::showChosenMaterials()
{
    constexpr float STEP = 82;
    constexpr size_t SHOWN = 5;
    // Two steps left of the middle centres the five places: they stand at 93, 175, 257, 339 and
    // 421.
    float x = CARD.w / 2 - STEP * 2;
    auto material = chosenMaterials_.begin();
    for (size_t i = 0; i < SHOWN; i++, x += STEP) {
        // The set is sorted by id, so the materials with the lowest ids are shown. Once it is used
        // up, the remaining places get null and stay empty.
        auto artifact = material == chosenMaterials_.end() ? nullptr : app.roleModel->getArtifactById(*material++);
        auto icon = card->add<ArtifactItem>({.at = {x, -52}}, artifact, 70.f);
        // Each place opens the same dialog, including the empty ones.
        icon->onClick = [this] { chooseMaterials(); };
        bool isLastPlace = i == SHOWN - 1;
        if (isLastPlace && chosenMaterials_.size() > SHOWN) { // a number says how many artifacts this place stands for
            // Includes the artifact pictured in this place: of 8 chosen ones, four have their own
            // place and the fifth reads "+4".
            auto standsFor = chosenMaterials_.size() - i;
            kit::label(*icon, {.at = icon->center(), .z = 6}, fmt::format("+{}", standsFor), style::LABEL.sized(24));
        }
    }
}

void HeroArtifactPanel::strengthen(int64_t id, int64_t level, int64_t rest, int64_t gold)
{
    // The button is grey when materials or gold are missing, but a tap still comes here, to say so.
    if (chosenMaterials_.empty())
        return toast(text(app.roleModel->getAllArtifactsBySort().empty() ? WORD_NO_MATERIALS : TEXT_CHOOSE_MATERIAL));
    // Passes on the whole price, not just the part that is missing, as `showCosts` does with its
    // amounts.
    if (gold > app.roleModel->getGold())
        return app.scene->openPanel(GAIN_RESOURCE_PANEL, ITEM_GOLD_ENTRY, gold);
    // Put into a function because it may have to wait for the player's answer. It reads the chosen
    // materials only when it runs.
    auto request = [this, id, level, rest] {
        model.artifactUpgradeReq(id, {chosenMaterials_.begin(), chosenMaterials_.end()}, level, rest);
    };
    // Artifacts that count as mere material are used up without a question. One other among them
    // is enough to ask; an id that is no longer found doesn't count.
    bool isLoss = std::ranges::any_of(chosenMaterials_, [](int64_t id) {
        auto artifact = app.roleModel->getArtifactById(id);
        return artifact && !artifact->isMaterial();
    });
    isLoss ? confirmMaterialLoss(TEXT_LOSS, request) : request();
}

void HeroArtifactPanel::confirmMaterialLoss(int64_t words, std::function<void()> goOn)
{
    // If the player has silenced the question for today, the action runs at once.
    if (ArtifactAlertDialog::isSilencedToday())
        return goOn();
    // The dialog can outlast the panel, and `goOn` may use the panel's members. If the panel is
    // gone by the time the player agrees, nothing is sent.
    vz::make<ArtifactAlertDialog>(ConfirmDialogData{.alertTxt = text(words),
                                                    .cancelTxt = text(WORD_CANCEL),
                                                    .okFun =
                                                        [goOn = std::move(goOn), owner = ownerRef()] {
                                                            if (!owner.expired())
                                                                goOn();
                                                        }})
        ->open();
}

// --- refining

/// The player's other artifacts of this kind, those with the least training first.
static RoleModel::Artifacts copiesOf(int64_t entry)
{
    // These are unworn. The entry is that of the artifact, in spite of the name.
    auto copies = app.roleModel->getAllArtifactByHeroEntry(entry);
    // Pairs are compared by experience first and by refined parts only when that is equal: (100,
    // 2) comes before (120, 0). `showCopies` takes from the front, so the least trained copies are
    // used up first. Equal ones keep their order, which makes the choice the same on each refresh
    // as long as the list is unchanged.
    std::ranges::stable_sort(copies, {}, [](auto copy) {
        return std::pair(RoleModel::artifactMaterialExp(*copy), copy->record.refine_part());
    });
    return copies;
}

/// The attributes that the refinement grants, and what the next step adds. That step is a further part of this level
/// or, with `isBreak`, the break through to the next level, whose row says what it grants.
void HeroArtifactPanel::showRefinementBonuses(const table::ArtifactRefine& now, const table::ArtifactRefine* next,
                                              int64_t part, bool isBreak)
{
    int place = FIRST_BONUS_PLACE;
    // The three lists of the row are read side by side, so the shortest one sets the end.
    for (int i = 0; i < std::min({now.attr_class_size(), now.attr_base_size(), now.attr_micro_grow_size()}); i++) {
        // Within a level each part adds the same amount: a base of 50 with 4 per part gives 62 at
        // part 3, and 66 after the next.
        double value = now.attr_base(i) + now.attr_micro_grow(i) * static_cast<double>(part);
        double after = value + now.attr_micro_grow(i);
        if (!next)
            after = value; // nothing follows the highest level
        else if (isBreak && i < next->attr_base_size())
            after = next->attr_base(i);
        // Attributes of class 0 are skipped and don't use up a field.
        if (now.attr_class(i))
            showAttributeBonus(place++, now.attr_class(i), value, after);
    }
}

/// Shows how many copies of the artifact the player has and needs. Returns those that will be used up.
RoleModel::Artifacts HeroArtifactPanel::showCopies(const Artifact& artifact, size_t needed)
{
    auto copies = copiesOf(artifact.record.entry());
    auto icon = card->add<ArtifactItem>({.at = {CARD.w - 60, -52}}, &artifact, 70.f);
    // Shows all copies the player has, before the list is cut below: with five copies and two
    // needed it reads "5/2", and two are returned.
    kit::label(*icon, {.at = {35, -10}, .z = 6}, fmt::format("{}/{}", copies.size(), needed), style::LABEL.sized(17));
    // Taking the smaller number only ever shortens the list. Growing it would add null pointers,
    // which `showRefineButton` dereferences. A result shorter than `needed` tells the caller that
    // copies are missing.
    copies.resize(std::min(copies.size(), needed));
    return copies;
}

/// Shows the next step of the refinement and its costs. Each level of it has several parts. After the last part the
/// artifact breaks through to the next level, which also uses up copies of this artifact.
void HeroArtifactPanel::showRefining(const Artifact& artifact)
{
    auto& record = artifact.record;
    // Either row can be null: `now` for an artifact without refinement, `next` at the highest
    // level. Each is tested before it is dereferenced below.
    auto now = app.configUtils->getArtifactRefineByLevel(record.entry(), record.refine_level());
    auto next = app.configUtils->getArtifactRefineByLevel(record.entry(), record.refine_level() + 1);
    auto partsPerLevel = app.roleModel->getArtifactRefineLimitMaxLevelByPosition().steps;
    showArtifact(artifact, fmt::format("{}   {} / {}", text(WORD_REFINED_STEP, {record.refine_level()}),
                                       record.refine_part(), partsPerLevel));
    kit::button(
        *card, {.at = {CARD.w - 60, CARD.h - 40}}, text(WORD_AT_A_GLANCE), kit::ButtonKind::Small,
        [this, entry = record.entry()] { openRefinementList(entry); }, 84);
    if (!now) // this artifact can't be refined
        return;
    // With 10 parts per level, an artifact at part 9 still gets its tenth part; only at part 10 is
    // the break through due.
    bool isBreak = record.refine_part() >= partsPerLevel;
    showRefinementBonuses(*now, next, record.refine_part(), isBreak);
    // Comes after the bonuses, which can do without a next level, and before the costs and the
    // required player's level, which need one.
    if (!next)
        return showHighestReached();
    // Both kinds of step use the same item but take their amounts from different columns. Gold is
    // added only for a break through.
    Costs costs{{REFINE_ITEM_ENTRY, isBreak ? now->break_amount() : now->micro_amount()}};
    if (isBreak)
        costs.emplace_back(ITEM_GOLD_ENTRY, now->gold());
    // Also notes the first item that is missing, so that a tap on the grey button can show where
    // to get it.
    bool isEnough = showCosts(costs);
    RoleModel::Artifacts copies; // will be used up
    if (auto needed = static_cast<size_t>(now->artifact_amount()); isBreak && needed > 0) {
        copies = showCopies(artifact, needed);
        // Too few copies turn the button grey but aren't noted as a lacking item. If nothing else
        // explains the refusal, the tap goes on to the request.
        isEnough &= copies.size() >= needed;
    }
    // The parts on the way to the next level already need the player's level that is required for it.
    bool hasPlayerLevel = app.roleModel->getRoleLevel() >= next->required_player_level();
    // This reason takes precedence over missing items when the grey button is tapped.
    if (!hasPlayerLevel)
        showLimit(text(WORD_NEEDS_PLAYER_LEVEL, {next->required_player_level()}));
    showRefineButton(record.id(), copies, text(isBreak ? TEXT_BREAK : WORD_REFINE), isEnough && hasPlayerLevel);
}

/// The player has to confirm it if one of the copies that will be used up has been strengthened or refined.
void HeroArtifactPanel::showRefineButton(int64_t id, const RoleModel::Artifacts& copies, const std::string& title,
                                         bool isPossible)
{
    // Ids are collected because the handler runs later and shouldn't depend on the copies still
    // being there.
    std::vector<int64_t> copyIds;
    bool isTrained = false;
    for (auto copy : copies) {
        copyIds.push_back(copy->record.id());
        // A single copy with a level or a refined part is enough for the question. Without copies,
        // as in an ordinary step, it is never asked.
        isTrained |= copy->record.level() > 0 || copy->record.refine_part() > 0;
    }
    auto button = showAction(title, isPossible, [this, id, copyIds, isTrained] {
        auto refine = [id, copyIds] { app.roleModel->ArtifactRefineReq(id, copyIds); };
        isTrained ? confirmMaterialLoss(TEXT_LOSS_OF_TRAINED, refine) : refine();
    });
    if (isPossible)
        kit::dot(*button);
}

void openRefinementList(int64_t entry)
{
    vz::make<ChoiceDialog>(
        text(WORD_REFINEMENTS),
        [entry] {
            std::vector<ChoiceDialog::Row> rows;
            // Goes up from level 1 until a row is missing, so the levels in the table have to
            // follow one another without a gap. An artifact without refinement gives an empty
            // list.
            for (int64_t level = 1;; level++) {
                auto row = app.configUtils->getArtifactRefineByLevel(entry, level);
                if (!row)
                    return rows;
                auto info = displayInfo(entry, TYPE_ARTIFACT);
                auto icon = vz::make<Item>(Item::Data{entry, {}, TYPE_ARTIFACT}, 72.f);
                // The artifact is already the subject of this list, so its icons don't open their
                // own information.
                icon->enableInfoDialog(false);
                // Lists only what a level grants at its start, without the growth of its single
                // parts.
                rows.push_back({icon, text(WORD_REFINED_STEP, {level}), static_cast<int>(info.quality),
                                bonusText(row->attr_class(), row->attr_base())});
            }
        },
        "")
        ->open();
}

void openArtifactList()
{
    auto list = [] {
        std::vector<ChoiceDialog::Row> rows;
        // No hero is named here, so the list isn't arranged or filtered for a certain wearer or
        // slot.
        for (auto artifact : app.roleModel->getArtifacts())
            rows.push_back(rowOf(*artifact));
        return rows;
    };
    vz::make<ChoiceDialog>(text(TEXT_ARTIFACT), list, text(TEXT_NONE_LOOSE))->open();
}

// --- gems

void HeroArtifactPanel::showGems(const Artifact& artifact)
{
    showArtifact(artifact, text(TEXT_GEM));
    shine(*card, displayInfo(artifact.info->entry(), TYPE_ARTIFACT).picture);
    constexpr float STEP = 92;
    // Starting two steps left of the middle centres a row of five; the first place is at 257 - 184
    // = 73.
    float x = CARD.w / 2 - STEP * 2;
    for (int socket = 0; socket < GEM_SOCKETS; socket++, x += STEP) {
        int64_t gem = gemIn(artifact, socket);
        bool isOpen = hasSocket(*artifact.info, socket);
        // A gem is tested for before the socket, so one that is set is shown and can be tapped
        // whatever `isOpen` says.
        if (gem) {
            auto icon = card->add<Item>({.at = {x, 98}}, Item::Data{gem}, 76.f);
            icon->onClick = [this, socket](Item&) { chooseGem(socket); };
            // One attribute per line, because the sockets are only 92 apart.
            kit::label(*card, {.at = {x, 56}, .anchor = {.5f, 1}}, gemWords(gem, "\n"),
                       style::PAPER.sized(16).colored(style::GAIN).aligned(vz::Align::Center));
            continue;
        }
        auto empty = card->add<ArtifactItem>({.at = {x, 98}}, nullptr, 76.f);
        // A closed socket is grey, carries a lock and gets no handler; an open one without a gem
        // leads to the same dialog as a filled one.
        empty->gray = !isOpen;
        if (isOpen)
            empty->onClick = [this, socket] { chooseGem(socket); };
        else
            empty->add<vz::Sprite>({.at = empty->center(), .z = 3}, "ui/func_lock")->size = {44, 44};
    }
    auto make = showAction(
        text(TEXT_COMPOSE), ALWAYS, [this] { composeGems(); }, SIZE.w / 2, kit::ButtonKind::Blue);
    // The title's length depends on the language text, so it is fitted to the button with 12 free
    // on each side.
    make->label()->shrinkTo(make->size.w - 24);
}

/// The gem that is set in that socket, to take it out, and those that could replace it.
static std::vector<ChoiceDialog::Row> gemChoices(int64_t hero, int slot, int socket, SlayersModel* model)
{
    std::vector<ChoiceDialog::Row> rows;
    auto wearer = app.roleModel->getHeroByHeroEntry(hero);
    auto artifact = wearer ? wearer->getArtifact(slot) : nullptr;
    // The artifact may have been taken off since the dialog was opened; then there is nothing to
    // choose.
    if (!artifact)
        return rows;
    int64_t id = artifact->record.id();
    // Both actions hold the id and the socket by value, since they outlive this function and the
    // lookup above.
    auto takeOut = [=] { model->removeFuwenRqst(id, socket); };
    auto setIn = [=](int64_t gem) { model->xqFuwenRqst(id, gem, socket); };
    auto row = [](int64_t gem, std::optional<int64_t> amount, int64_t action, std::function<void()> act) {
        auto info = displayInfo(gem);
        return ChoiceDialog::Row{vz::make<Item>(Item::Data{gem, amount}, 72.f),
                                 info.name,
                                 static_cast<int>(info.quality),
                                 gemWords(gem),
                                 text(action),
                                 std::move(act)};
    };
    // A gem in a socket is a single one and not part of the bag, so no amount is shown for it.
    constexpr std::optional<int64_t> NO_AMOUNT;
    if (int64_t present = gemIn(*artifact, socket))
        rows.push_back(row(present, NO_AMOUNT, WORD_TAKE_OFF, takeOut));
    // An artifact takes one gem of each kind.
    std::set<int64_t> kinds;
    // The socket itself is left out, so its gem can be replaced by another of the same kind. The
    // kinds in the other sockets are barred.
    for (int other = 0; other < GEM_SOCKETS; other++)
        if (other != socket)
            kinds.insert(kindOfGem(gemIn(*artifact, other)));
    for (auto gem : app.roleModel->getAllFuwen()) // the gems in the bag
        if (!kinds.contains(kindOfGem(gem->entry)))
            rows.push_back(row(gem->entry, gem->amount, WORD_SET_IN, [=, entry = gem->entry] { setIn(entry); }));
    return rows;
}

void HeroArtifactPanel::chooseGem(int socket)
{
    static constexpr int64_t ANY_AMOUNT = 0;
    // Holds the hero's entry and the slot, from which `gemChoices` finds the artifact again on
    // each call.
    auto list = [hero = hero().entry(), slot = slot_, socket, model = &model] {
        return gemChoices(hero, slot, socket, model);
    };
    // The way to get gems leads to the basic one whatever the socket holds, since the others are
    // made from it.
    ChoiceDialog::FooterButton ways{text(WORD_WAYS_TO_GET),
                                    [] { app.scene->openPanel(GAIN_RESOURCE_PANEL, FIRST_GEM, ANY_AMOUNT); }};
    vz::make<ChoiceDialog>(text(TEXT_OTHER_GEM), list, text(TEXT_NO_GEMS), ways)->open();
}

/// Lists the gems for which the player has some of the material.
void HeroArtifactPanel::composeGems()
{
    // Holds the model, not the panel, so a row can send its request without using the panel. A tap
    // makes one gem.
    auto compose = [model = &model](int64_t gem) {
        constexpr int64_t ONE = 1;
        model->fushiHeChengRqst(gem, ONE);
    };
    auto composeAll = [model = &model] { model->oneKeyHeChengRqst(); };
    auto list = [compose] {
        std::vector<ChoiceDialog::Row> rows;
        for (auto& recipe : app.configUtils->getTable<table::ItemCompose>()) {
            auto made = app.configUtils->getItemInfoByEntry(recipe.item_id());
            // The recipe table also holds other things; only those whose product is a gem belong
            // here.
            bool isGem = made && made->class_() == ITEM_CLASS_RUNES;
            auto material = materialOf(recipe);
            int64_t owned = app.roleModel->getItemNum(material.item);
            // Recipes without any material at hand are left out, while those with too little stay
            // in the list in grey: with 2 of 3 the player sees how much is missing.
            if (!isGem || owned == 0)
                continue;
            auto info = displayInfo(recipe.item_id());
            // The dialog stays open after a tap, so that several gems can be made one after
            // another.
            rows.push_back({.icon = vz::make<Item>(Item::Data{recipe.item_id()}, 72.f),
                            .name = info.name,
                            .quality = static_cast<int>(info.quality),
                            .words = text(TEXT_GEM_FROM, {displayInfo(material.item).name, owned, material.amount}),
                            .action = text(WORD_MAKE),
                            .act = [compose, gem = recipe.item_id()] { compose(gem); },
                            .isGray = owned < material.amount, // not enough yet
                            .staysOpen = true});
        }
        return rows;
    };
    // The button at the foot sends a single request for everything that can be composed, without
    // naming a gem.
    vz::make<ChoiceDialog>(text(TEXT_COMPOSE), list, text(TEXT_NO_GEMS),
                           ChoiceDialog::FooterButton{text(TEXT_MAKE_ALL), composeAll})
        ->open();
}

}
