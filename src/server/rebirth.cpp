#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/logic/constants.h"
#include "app/rules/amounts.h"
#include "app/rules/equipment.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/relic.h"
#include "app/rules/spirit.h"
#include "message/artifact.pb.h"
#include "message/dragonsoul.pb.h"
#include "message/hero.pb.h"
#include "message/spirit.pb.h"
#include "save/artifacts.pb.h"
#include "save/heroes.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/growth.h"
#include "server/heroes.h"
#include "server/mail.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/spirit.pb.h"
#include "vz/at.h"
#include "vz/zip.h"
#include <set>

namespace server {

namespace {

// Players get back all that the growth of a hero or a thing has cost: nobody loses by changing their mind.

msg::QueryMyselfHeroRes& ownHeroes(Player& player)
{
    return player.state.change<msg::QueryMyselfHeroRes>();
}

/// What a player gets back, summed up for each thing.
class Refund
{
public:
    void add(int64_t category, int64_t entry, int64_t amount)
    {
        if (entry && amount > 0) // tables have 0 where a step costs nothing
            sums_[{category, entry}] += amount;
    }
    void add(int64_t item, int64_t amount) { add(TYPE_ITEM, item, amount); }
    template<class Items, class Amounts>
    void addEach(const Items& items, const Amounts& amounts)
    {
        for (auto [item, amount] : vz::zip(items, amounts))
            add(item, amount);
    }
    void add(const std::vector<msg::ClientPrizeEntry>& things)
    {
        for (auto& thing : things)
            add(thing.category(), thing.refer(), thing.amount());
    }

    Prizes prizes() const
    {
        Prizes prizes;
        for (auto& [thing, amount] : sums_) {
            auto [category, entry] = thing;
            *prizes.Add() = makePrize(entry, amount, category);
        }
        return prizes;
    }

private:
    std::map<std::pair<int64_t, int64_t>, int64_t> sums_;
};

/// Returns experience as items that give it, the greatest first. What is left over is too little for any.
template<class Things>
void refundExperience(Refund& refund, int64_t category, int64_t experience, const Things& things)
{
    std::vector<std::pair<int64_t, int64_t>> items;
    for (auto& thing : things)
        if (thing.exp() > 0)
            items.emplace_back(thing.exp(), thing.entry());
    std::ranges::sort(items, std::greater());
    for (auto [worth, entry] : items) {
        refund.add(category, entry, experience / worth);
        experience %= worth;
    }
}

// --- heroes

int64_t firstQuality(const msg::HeroRecord& hero)
{
    auto row = tables().getHeroInfoByEntry(hero.entry());
    return row ? row->quality() : hero.quality();
}

int64_t qualityCost()
{
    return setting("HERO_UPQUALITY_COST");
}

int64_t weaponAwakenings(const msg::HeroRecord& hero)
{
    return hero.equips().empty() ? 0 : hero.equips(WEAPON_SLOT).awaken_level();
}

/// Notes for each step of a hero's growth whose items have paid for it. Steps without a note were paid with the hero's
/// own ones.
void completePayers(google::protobuf::RepeatedField<int64_t>& payers, int64_t steps, const msg::HeroRecord& hero)
{
    while (payers.size() < steps)
        payers.Add(hero.entry());
}

/// Growth costs items that belong to a hero: wicks for grades and stars, memories for the weapon. Call this before the
/// growth goes to another hero, so that the player can still get back the items that were paid.
void rememberCosts(Player& player, const msg::HeroRecord& hero)
{
    auto& growth = (*player.state.change<save::SwappedHeroes>().mutable_heroes())[hero.entry()];
    auto present = tables().getHeroStarInfo(hero.star(), hero.star_level());
    int64_t starSteps = present ? present->entry() - 1 : 0; // all before the present one; they are numbered from 1
    completePayers(*growth.mutable_grades(), hero.grade(), hero);
    completePayers(*growth.mutable_stars(), starSteps, hero);
    completePayers(*growth.mutable_weapons(), weaponAwakenings(hero), hero);
}

/// Older worlds don't know whose memories the weapons have cost. It was probably the hero whose wicks the last grade
/// has cost.
void completeOldSwaps(Player& player)
{
    auto& known = player.state.get<save::SwappedHeroes>();
    if (known.heroes().empty() || known.knows_weapons())
        return;
    auto& swapped = player.state.change<save::SwappedHeroes>();
    swapped.set_knows_weapons(true);
    for (auto& [entry, growth] : *swapped.mutable_heroes())
        if (auto hero = player.hero(entry); hero && !growth.grades().empty())
            growth.mutable_weapons()->Resize(static_cast<int>(weaponAwakenings(*hero)), *growth.grades().rbegin());
}

/// Whose wicks a step of the hero's growth has cost: before a swap it may have been another hero's. Wicks are items
/// with the number of their hero.
int64_t wicksFor(const msg::HeroRecord& hero, const google::protobuf::RepeatedField<int64_t>& payers, int64_t step)
{
    int64_t payer = vz::at(payers, step);
    return payer ? payer : hero.entry();
}

void addLevels(Refund& refund, const msg::HeroRecord& hero)
{
    int64_t experience = hero.xp();
    for (int64_t level = 1; level < hero.level(); level++)
        if (auto row = tables().getHeroLevelUpByLevel(level))
            experience += row->exp();
    refundExperience(refund, TYPE_ITEM, experience, tables().getItemInfoByClass(EXP_ITEM));
}

void addGrades(Refund& refund, const msg::HeroRecord& hero, const save::SwappedHeroes::Growth& payers)
{
    auto quality = tables().getHeroQualityInfo(hero.entry(), hero.quality());
    for (int64_t grade = 0; quality && grade < hero.grade(); grade++)
        if (auto row = tables().getHeroUpgradeInfo(quality->sub_entry(), grade)) {
            refund.add(ITEM_GOLD_ENTRY, row->gold());
            for (auto [item, amount] : vz::zip(row->item(), row->amount()))
                refund.add(item == hero.entry() ? wicksFor(hero, payers.grades(), grade) : item, amount);
        }
}

void addStars(Refund& refund, const msg::HeroRecord& hero, const save::SwappedHeroes::Growth& payers)
{
    for (auto& step : tables().getTable<table::HeroStarInfo>()) {
        if (std::pair(step.star(), step.level()) >= std::pair(hero.star(), hero.star_level()))
            continue;
        refund.add(ITEM_GOLD_ENTRY, step.gold());
        refund.add(ITEM_STAR_STONE_ENTRY, step.star_stone());
        refund.add(wicksFor(hero, payers.stars(), step.entry() - 1), step.soul_stone());
        for (int64_t item : step.star_item())
            refund.add(item, 1);
    }
    for (int64_t item : hero.star_items()) // for the next step
        refund.add(item, 1);
}

Refund refundOf(Player& player, const msg::HeroRecord& hero, bool takesQuality)
{
    Refund refund;
    auto& swapped = player.state.get<save::SwappedHeroes>().heroes();
    auto known = swapped.find(hero.entry());
    auto payers = known == swapped.end() ? save::SwappedHeroes::Growth() : known->second;
    addLevels(refund, hero);
    addGrades(refund, hero, payers);
    addStars(refund, hero, payers);
    if (takesQuality)
        refund.add(ITEM_HERO_QUALITY_ENTRY, qualityCost() * (hero.quality() - firstQuality(hero)));
    return refund;
}

/// Whether the player would get something back, apart from the hero's quality.
bool hasGrown(Player& player, const msg::HeroRecord& hero)
{
    return !refundOf(player, hero, /*takesQuality=*/false).prizes().empty();
}

int listHeroes(Player& player, const msg::HeroRebornListReq&, msg::HeroRebornListRes& reply)
{
    for (auto& hero : ownHeroes(player).heroes()) {
        bool grown = hasGrown(player, hero);
        if (!grown && hero.quality() <= firstQuality(hero))
            continue;
        reply.add_hero_list(hero.entry());
        reply.add_only_upquality(!grown);
    }
    return 0;
}

int previewHero(Player& player, const msg::HeroRebornQueryReq& request, msg::HeroRebornQueryRes& reply)
{
    auto hero = player.hero(request.hero_entry());
    if (!hero)
        return proto::NOT_FOUND;
    *reply.mutable_prizes() = refundOf(player, *hero, request.upquality()).prizes();
    return 0;
}

int resetHero(Player& player, const msg::HeroRebornReq& request, msg::HeroRebornRes& reply)
{
    auto hero = player.changeHero(request.hero_entry());
    if (!hero)
        return proto::NOT_FOUND;
    auto prizes = refundOf(player, *hero, request.upquality()).prizes();
    if (prizes.empty())
        return proto::ALREADY_DONE;
    auto cost = setting("HERO_REBORN_COST");
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    hero->set_level(1);
    hero->set_xp(0);
    hero->set_grade(0);
    hero->set_star(0);
    hero->set_star_level(0);
    clearStarItems(*hero);
    if (request.upquality())
        hero->set_quality(firstQuality(*hero));
    // The growth is gone, and with it the record of whose wicks it has cost.
    auto& swapped = *player.state.change<save::SwappedHeroes>().mutable_heroes();
    if (auto known = swapped.find(hero->entry()); known != swapped.end()) {
        known->second.clear_grades();
        known->second.clear_stars();
    }
    giveOrMail(player, FUNCTION_REBIRTH, prizes);
    *reply.mutable_prizes() = std::move(prizes);
    return 0;
}

/// What the hero would gain by the next better quality.
int previewQuality(Player& player, const msg::HeroQueryUpqualityReq& request, msg::HeroQueryUpqualityRes& reply)
{
    auto hero = player.hero(request.hero_entry());
    if (!hero || !tables().getHeroQualityInfo(hero->entry(), hero->quality() + 1))
        return proto::NOT_FOUND;
    auto better = *hero;
    better.set_quality(hero->quality() + 1);
    updateStrength(player, better);
    auto gain = [&](int id) { return attribute(better, id) - attribute(*hero, id); };
    reply.set_atk(gain(logic::UNIT_ATTR_ATTACK));
    reply.set_def(gain(logic::UNIT_ATTR_DEFENCE));
    reply.set_hp(gain(logic::UNIT_ATTR_MAX_HP));
    return 0;
}

/// Swaps what the pieces of both heroes have grown to. The pieces themselves stay with their heroes.
void swapEquipment(msg::HeroRecord& one, msg::HeroRecord& other)
{
    for (int i = 0; i < std::min(one.equips_size(), other.equips_size()); i++) {
        auto &left = *one.mutable_equips(i), &right = *other.mutable_equips(i);
        std::swap(left, right);
        auto entry = left.entry(), hero = left.hero_entry(); // these go back
        left.set_entry(right.entry());
        left.set_hero_entry(right.hero_entry());
        right.set_entry(entry);
        right.set_hero_entry(hero);
    }
}

void swapGrowth(msg::HeroRecord& one, msg::HeroRecord& other)
{
    auto exchange = [&](auto get, auto set) {
        auto kept = std::invoke(get, one);
        std::invoke(set, one, std::invoke(get, other));
        std::invoke(set, other, kept);
    };
    exchange(&msg::HeroRecord::level, &msg::HeroRecord::set_level);
    exchange(&msg::HeroRecord::xp, &msg::HeroRecord::set_xp);
    exchange(&msg::HeroRecord::grade, &msg::HeroRecord::set_grade);
    exchange(&msg::HeroRecord::star, &msg::HeroRecord::set_star);
    exchange(&msg::HeroRecord::star_level, &msg::HeroRecord::set_star_level);
    one.mutable_star_items()->Swap(other.mutable_star_items());
    swapEquipment(one, other);
}

/// Two heroes can swap their growth if both may do so at their present quality, and have the same potential there.
bool areSwappable(const msg::HeroRecord& one, const msg::HeroRecord& other)
{
    auto row = tables().getHeroQualityInfo(one.entry(), one.quality());
    auto otherRow = tables().getHeroQualityInfo(other.entry(), other.quality());
    if (!row || !otherRow || row->can_transfer() != 1 || otherRow->can_transfer() != 1)
        return false;
    return one.entry() != other.entry() && row->protential() == otherRow->protential();
}

/// Swaps all that two heroes have grown to. They keep their quality and their bonds.
int swapHeroes(Player& player, const msg::HeroTransformReq& request, msg::HeroTransformRes&)
{
    auto from = player.changeHero(request.from_entry()), to = player.changeHero(request.to_entry());
    if (!from || !to || !areSwappable(*from, *to))
        return proto::NOT_FOUND;
    auto tiers = tables().getVariable("TRANSFER_COST").pairs();
    auto cost = priceOf(tiers, player.stats().transfer_times() + 1);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;

    rememberCosts(player, *from);
    rememberCosts(player, *to);
    auto& swapped = player.state.change<save::SwappedHeroes>();
    auto& costs = *swapped.mutable_heroes();
    costs[from->entry()].Swap(&costs[to->entry()]);
    swapped.set_knows_weapons(true); // so `completeOldSwaps` doesn't overwrite them with a guess
    swapGrowth(*from, *to);
    player.changeStats().set_transfer_times(player.stats().transfer_times() + 1);
    return 0;
}

// --- awakenings

/// The weapon whose memories have paid for the last awakening of this one. If its hero has got that growth by a swap,
/// it is the other hero's.
int64_t weaponThatPaid(Player& player, const msg::HeroEquipRecord& weapon)
{
    auto& swapped = player.state.get<save::SwappedHeroes>().heroes();
    auto growth = swapped.find(weapon.hero_entry());
    if (growth == swapped.end())
        return weapon.entry();
    int64_t payer = vz::at(growth->second.weapons(), weapon.awaken_level() - 1); // 0 if none is noted
    auto hero = tables().getHeroInfoByEntry(payer);
    return hero ? vz::at(hero->equip(), WEAPON_SLOT) : weapon.entry();
}

/// What the last awakening of a piece has cost.
Refund refundOf(Player& player, const msg::HeroEquipRecord& equip)
{
    Refund refund;
    auto addCosts = [&refund](auto row) {
        if (!row)
            return;
        refund.addEach(row->item(), row->amount());
        refund.add(ITEM_GOLD_ENTRY, row->gold());
    };
    int64_t level = equip.awaken_level();
    if (equip.position() == WEAPON_SLOT)
        addCosts(tables().getWeaponAwakenConfigByEntry(weaponThatPaid(player, equip), level));
    else
        addCosts(tables().getEquipAwakenConfigByPosition(equip.position(), level));
    return refund;
}

int previewUndoing(Player& player, const msg::HeroEquipDownStarQueryReq& request, msg::HeroEquipDownStarQueryRes& reply)
{
    auto equip = equipOf(player, request.hero_entry(), request.position());
    if (!equip)
        return proto::NOT_FOUND;
    reply.set_hero_entry(request.hero_entry());
    reply.set_position(request.position());
    *reply.mutable_prizes() = refundOf(player, *equip).prizes();
    return 0;
}

/// Heroes who have swapped their growth have a record of whose items each awakening of the weapon has cost. Drops all
/// of it but the first `left` awakenings.
void forgetUndoneAwakening(Player& player, int64_t hero, int64_t left)
{
    auto& swapped = *player.state.change<save::SwappedHeroes>().mutable_heroes();
    auto growth = swapped.find(hero);
    if (growth == swapped.end())
        return;
    auto& payers = *growth->second.mutable_weapons();
    payers.Truncate(std::min(payers.size(), static_cast<int>(left)));
}

/// Takes back the last awakening, and returns all that it has cost.
int undoAwakening(Player& player, const msg::HeroEquipDownStarReq& request, msg::HeroEquipDownStarRes&)
{
    auto equip = equipOf(player, request.hero_entry(), request.position());
    if (!equip || equip->awaken_level() < 1)
        return proto::NOT_FOUND;
    auto prizes = refundOf(player, *equip).prizes();
    if (prizes.empty())
        return proto::NOT_FOUND;
    int64_t level = equip->awaken_level() - 1;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, getDownStarCost(level)}}))
        return proto::NOT_ENOUGH;
    equip->set_awaken_level(level);
    if (equip->position() == WEAPON_SLOT)
        forgetUndoneAwakening(player, request.hero_entry(), level);
    giveOrMail(player, FUNCTION_EQUIP_AWAKEN, prizes);
    return 0;
}

// --- artifacts

msg::ArtifactRecord* artifactOf(Player& player, int64_t id)
{
    auto& all = *ownHeroes(player).mutable_artifacts();
    auto found = std::ranges::find(all, id, &msg::ArtifactRecord::id);
    return found == all.end() ? nullptr : &*found;
}

/// The kind of the copies that were used up at a level of refinement. The artifact may have been of another kind then.
int64_t usedKind(Player& player, const msg::ArtifactRecord& artifact, int64_t level)
{
    auto& all = player.state.get<save::TransferredArtifacts>().copies();
    auto known = all.find(artifact.id());
    int64_t before = known == all.end() ? 0 : vz::at(known->second.entries(), level);
    return before ? before : artifact.entry();
}

/// Notes the kind of the copies used up so far, before the artifact becomes another kind. Records of artifacts that are
/// gone are deleted.
void rememberUsedKinds(Player& player, const msg::ArtifactRecord& artifact)
{
    auto& all = *player.state.change<save::TransferredArtifacts>().mutable_copies();
    for (auto each = all.begin(); each != all.end();)
        each = artifactOf(player, each->first) ? std::next(each) : all.erase(each);
    auto& entries = *all[artifact.id()].mutable_entries();
    while (entries.size() < artifact.refine_level())
        entries.Add(artifact.entry());
}

/// The things, gold and copies of the artifact that its refinements have cost.
void addRefinements(Refund& refund, Player& player, const msg::ArtifactRecord& artifact)
{
    auto parts = setting("ARTIFACT_REFINE_MICRO_NUM"); // of each level
    for (int64_t level = 0; level <= artifact.refine_level(); level++) {
        auto step = tables().getArtifactRefineByLevel(artifact.entry(), level);
        if (!step)
            continue;
        bool isDone = level < artifact.refine_level(); // else some parts of it at most
        refund.add(REFINE_ITEM_ENTRY, step->micro_amount() * (isDone ? parts : artifact.refine_part()));
        if (!isDone)
            continue;
        refund.add(REFINE_ITEM_ENTRY, step->break_amount());
        refund.add(ITEM_GOLD_ENTRY, step->gold());
        refund.add(TYPE_ARTIFACT, usedKind(player, artifact, level), step->artifact_amount());
    }
}

/// Experience comes back as artifacts that are material for it.
Refund refundOf(Player& player, const msg::ArtifactRecord& artifact, const table::ArtifactInfo& row)
{
    Refund refund;
    int64_t experience = investedExperience(artifact, row);
    std::vector<table::ArtifactInfo> materials;
    for (auto& other : tables().getTable<table::ArtifactInfo>())
        if (isMaterial(other))
            materials.push_back(other);
    refundExperience(refund, TYPE_ARTIFACT, experience, materials);
    refund.add(ITEM_GOLD_ENTRY, std::llround(static_cast<double>(experience) *
                                             tables().getVariable("ARTIFACT_EXP_GOLD_RATIO").number()));
    addRefinements(refund, player, artifact);
    return refund;
}

int previewArtifact(Player& player, const msg::ArtifactRebornQueryReq& request, msg::ArtifactRebornQueryRes& reply)
{
    auto artifact = artifactOf(player, request.id());
    auto row = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    *reply.mutable_prizes() = refundOf(player, *artifact, *row).prizes();
    return 0;
}

int resetArtifact(Player& player, const msg::ArtifactRebornReq& request, msg::ArtifactRebornRes& reply)
{
    auto artifact = artifactOf(player, request.id());
    auto row = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    if (!row || isMaterial(*row))
        return proto::NOT_FOUND;
    auto prizes = refundOf(player, *artifact, *row).prizes();
    if (prizes.empty())
        return proto::ALREADY_DONE;
    auto cost = setting("ARTIFACT_REBORN_COST");
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    artifact->set_level(0);
    artifact->set_exp(0);
    artifact->set_refine_level(0);
    artifact->set_refine_part(0);
    // If a hero wears it, it goes back into the bag: the client said so when it asked the player to confirm.
    artifact->set_hero_entry(0);
    artifact->set_position(0);
    // The refinement is gone, and with it the record of what kinds of copies it has cost.
    player.state.change<save::TransferredArtifacts>().mutable_copies()->erase(artifact->id());
    giveOrMail(player, FUNCTION_TREASURE_RENEW, prizes); // last: `artifact` isn't valid any more if this adds artifacts
    *reply.mutable_prizes() = std::move(prizes);
    return 0;
}

bool areExchangeable(const table::ArtifactInfo& one, const table::ArtifactInfo& other)
{
    return &one != &other && one.quality() == other.quality() && !isMaterial(one) && !isMaterial(other);
}

/// Turns an artifact into another of the same quality. It keeps what it has grown to.
int transferArtifact(Player& player, const msg::ArtifactTransferReq& request, msg::ArtifactTransferRes&)
{
    auto artifact = artifactOf(player, request.id());
    auto from = artifact ? tables().getArtifactInfo(artifact->entry()) : nullptr;
    auto to = tables().getArtifactInfo(request.new_entry());
    if (!from || !to || !areExchangeable(*from, *to))
        return proto::NOT_FOUND;
    if (artifact->hero_entry()) // this hero may wear one of the new kind already, and nobody can wear two of a kind
        return proto::NOT_FOUND;
    int64_t cost = artifactTransferCost(from->quality());
    if (cost <= 0) // artifacts of this quality can't be transferred
        return proto::NOT_FOUND;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    if (artifact->refine_level() > 0)
        rememberUsedKinds(player, *artifact);
    artifact->set_entry(to->entry());
    return 0;
}

// --- dragon crystals, element spirits and jewels: taken apart

/// Null for a crystal that is set into a hole.
msg::DragonCrystalRecord* looseCrystal(Player& player, int64_t id)
{
    for (auto& crystal : *ownHeroes(player).mutable_dragon_crystal())
        if (crystal.id() == id && crystal.position() == 0)
            return &crystal;
    return nullptr;
}

/// What the crystal's stars have cost: feedings for each, and at the end of each some items.
void addCrystalStars(Refund& refund, const msg::DragonCrystalRecord& crystal)
{
    for (auto& step : tables().getDragonCrystalStarUpInfo(crystal.entry())) {
        if (step.star_level() > crystal.star_level())
            continue;
        bool isDone = step.star_level() < crystal.star_level();
        int64_t filled = isDone ? step.exp() : crystal.star_exp();
        if (step.add_exp() > 0) { // the last feeding may have been more than was missing
            int64_t feedings = (filled + step.add_exp() - 1) / step.add_exp();
            refund.add(step.level_up_item_id(), feedings * step.level_up_item_num());
        }
        if (isDone)
            refund.addEach(step.star_up_item_id(), step.star_up_item_num());
    }
}

Refund refundOf(const msg::DragonCrystalRecord& crystal, const table::DragonCrystalInfo& row)
{
    Refund refund;
    refund.add(row.compose_item_id(), row.compose_item_num());
    int64_t experience = crystal.level_exp();
    for (int64_t level = 1; level < crystal.level(); level++)
        if (auto step = tables().getDragonCrystalLevelUpInfoByEntry(crystal.entry(), level))
            experience += step->need_exp();
    refundExperience(refund, TYPE_ITEM, experience, tables().getItemInfoByClass(DRAGON_EXP_ITEM));
    addCrystalStars(refund, crystal);
    return refund;
}

int previewCrystal(Player& player, const msg::DragonCrystalDestroyQueryReq& request,
                   msg::DragonCrystalDestroyQueryRes& reply)
{
    auto crystal = looseCrystal(player, request.id());
    auto row = crystal ? tables().getDragonCrystalInfoByEntry(crystal->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    *reply.mutable_prizes() = refundOf(*crystal, *row).prizes();
    return 0;
}

int destroyCrystal(Player& player, const msg::DragonCrystalDestroyReq& request, msg::DragonCrystalDestroyRes& reply)
{
    auto crystal = looseCrystal(player, request.id());
    auto row = crystal ? tables().getDragonCrystalInfoByEntry(crystal->entry()) : nullptr;
    if (!row)
        return proto::NOT_FOUND;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, row->destory_cost_num()}}))
        return proto::NOT_ENOUGH;
    *reply.mutable_prizes() = refundOf(*crystal, *row).prizes();
    auto& all = *ownHeroes(player).mutable_dragon_crystal();
    all.erase(std::ranges::find(all, request.id(), &msg::DragonCrystalRecord::id));
    player.give(reply.prizes());
    return 0;
}

/// Takes things apart, if all of them may go. `addRefund` adds what one leaves behind, or returns false if it must
/// stay.
template<class Record, class AddRefund>
int destroyEach(Player& player, google::protobuf::RepeatedPtrField<Record>& all,
                const google::protobuf::RepeatedField<int64_t>& ids, AddRefund addRefund, Prizes& prizes)
{
    std::set<int64_t> wanted(ids.begin(), ids.end());
    if (ids.empty() || ids.size() > SPIRITS_AT_ONCE || static_cast<int>(wanted.size()) != ids.size())
        return proto::NOT_FOUND;
    Refund refund;
    size_t found = 0;
    for (auto& record : all)
        if (wanted.contains(record.id()))
            found += addRefund(record, refund);
    if (found != wanted.size())
        return proto::NOT_FOUND;
    all.erase(std::remove_if(all.begin(), all.end(), [&](auto& record) { return wanted.contains(record.id()); }),
              all.end());
    prizes = refund.prizes();
    player.give(prizes);
    return 0;
}

int destroySprites(Player& player, const msg::ElementSpriteDestroyReq& request, msg::ElementSpriteDestroyRes& reply)
{
    auto addRefund = [](const msg::ElementSpriteRecord& spirit, Refund& refund) {
        if (!tables().getSpiritInfoById(spirit.entry()) || spirit.hero_entry())
            return false;
        refund.add(refundFor(spirit));
        return true;
    };
    int status = destroyEach(player, *ownHeroes(player).mutable_element_sprite(), request.sprite_ids(), addRefund,
                             *reply.mutable_prizes());
    if (status)
        return status;
    // Their jewels are free again.
    std::set<int64_t> gone(request.sprite_ids().begin(), request.sprite_ids().end());
    for (auto& jewel : *ownHeroes(player).mutable_element_jewel())
        if (gone.contains(jewel.sprite_id())) {
            jewel.set_sprite_id(0);
            jewel.set_position(0);
        }
    return 0;
}

int destroyJewels(Player& player, const msg::ElementJewelDestroyReq& request, msg::ElementJewelDestroyRes& reply)
{
    auto addRefund = [](const msg::ElementJewelRecord& jewel, Refund& refund) {
        if (!tables().getSpiritJewelInfoByEntry(jewel.entry()) || jewel.sprite_id())
            return false;
        refund.add(refundFor(jewel));
        return true;
    };
    return destroyEach(player, *ownHeroes(player).mutable_element_jewel(), request.jewel_ids(), addRefund,
                       *reply.mutable_prizes());
}

/// The client shows the exchange of two heroes only during an event. Here it never ends.
void openTransform(Player& player)
{
    auto& window = *player.state.change<msg::QueryMyselfActivityRes>().mutable_hero_transform_sw();
    window.set_start_time_show(1);
    window.set_end_time_show(std::numeric_limits<int32_t>::max());
}

Feature feature(FUNCTION_REBIRTH, [] {
    on<msg::HeroRebornListReq>(listHeroes);
    on<msg::HeroRebornQueryReq>(previewHero);
    on<msg::HeroRebornReq>(resetHero);
    on<msg::HeroQueryUpqualityReq>(previewQuality);
    on<msg::ArtifactRebornQueryReq>(previewArtifact);
    on<msg::DragonCrystalDestroyQueryReq>(previewCrystal);
    on<msg::DragonCrystalDestroyReq>(destroyCrystal);
    on<msg::ElementSpriteDestroyReq>(destroySprites);
    on<msg::ElementJewelDestroyReq>(destroyJewels);
    at(Moment::SignedIn, openTransform);
    at(Moment::SignedIn, completeOldSwaps);
});
Feature awakening(FUNCTION_EQUIP_AWAKEN, [] {
    on<msg::HeroEquipDownStarQueryReq>(previewUndoing);
    on<msg::HeroEquipDownStarReq>(undoAwakening);
});
Feature transforming(FUNCTION_TRANSFORM, [] { on<msg::HeroTransformReq>(swapHeroes); });
Feature artifactRenewal(FUNCTION_TREASURE_RENEW, [] {
    on<msg::ArtifactRebornReq>(resetArtifact);
    on<msg::ArtifactTransferReq>(transferArtifact);
});

}

}
