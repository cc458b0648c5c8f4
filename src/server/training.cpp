#include "app/rules/training.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/prices.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/talents.pb.h"
#include "vz/zip.h"

// Training of heroes: their talents, and breakthroughs.

namespace server {

namespace {

constexpr std::array<int64_t, 3> TALENTS{2001, 3001, 1001}; // attack, defence, life

int64_t vocationOf(const msg::HeroRecord& hero)
{
    auto row = tables().getHeroInfoByEntry(hero.entry());
    return row ? row->vocation_id() : 0;
}

/// The hero's talents, for changing. Whoever hasn't trained yet gets the three attributes, at 0.
msg::HeroTalentInfo& talentOf(msg::HeroRecord& hero)
{
    auto& attributes = *hero.mutable_talent_info()->mutable_attr();
    for (auto i = static_cast<size_t>(attributes.attrs_size()); i < TALENTS.size(); i++) {
        auto& attribute = *attributes.add_attrs();
        attribute.set_type(TALENTS[i]);
        attribute.set_value(0);
    }
    return *hero.mutable_talent_info();
}

/// What one training adds to an attribute, by chance.
int64_t drawGain(Server& server, int64_t vocation, int64_t kind)
{
    auto rows = tables().getTable<table::TalentAttrRand>();
    auto row = server.random.draw(
        rows, [=](auto& row) { return row.vocation_id() == vocation && row.attr_class() == kind ? row.weight() : 0; });
    return row == rows.end() ? 0 : std::llround(row->attr_value());
}

/// The power that unlocks skills: attack and defence count four each, life counts two fifths.
int64_t abilityOf(const msg::HeroTalentInfo& talent)
{
    auto& attrs = talent.attr().attrs();
    return 4 * (attrs[0].value() + attrs[1].value()) + 2 * attrs[2].value() / 5;
}

/// Each row that the ability unlocks is one level more.
int64_t skillLevel(const msg::HeroRecord& hero, int64_t ability)
{
    return std::ranges::count_if(tables().getTable<table::TalentSkill>(), [&](auto& row) {
        return row.vocation_id() == vocationOf(hero) && row.quality() == hero.quality() &&
               row.unlock_ability() <= ability;
    });
}

const table::TalentAttrMax* ceilingOf(const msg::HeroRecord& hero)
{
    return trainingCeiling(vocationOf(hero), hero.level());
}

/// The talent with what was learned, up to what the hero's level allows.
msg::HeroTalentInfo withGains(msg::HeroRecord& hero, const save::Training::Gains& gains)
{
    auto talent = talentOf(hero);
    auto ceiling = ceilingOf(hero);
    for (int i = 0; ceiling && i < std::min(gains.values_size(), ceiling->attr_value_size()); i++) {
        auto& attribute = *talent.mutable_attr()->mutable_attrs(i);
        int64_t raised = std::min(attribute.value() + gains.values(i), ceiling->attr_value(i));
        // A hero who was reset to level 1 keeps what he has learned, though it is above his new ceiling.
        attribute.set_value(std::max(attribute.value(), raised));
    }
    talent.set_ability(abilityOf(talent));
    talent.set_talent_skill_level(skillLevel(hero, talent.ability()));
    return talent;
}

bool isComplete(const msg::HeroTalentInfo& talent, const table::TalentAttrMax& ceiling)
{
    for (auto [attribute, most] : vz::zip(talent.attr().attrs(), ceiling.attr_value()))
        if (attribute.value() < most)
            return false;
    return true;
}

/// Draws what the hero gains in `most` trainings, or until nothing more can be learned. Returns how many there were.
int64_t drawGains(Server& server, msg::HeroRecord& hero, int64_t most, save::Training::Gains& undecided,
                  msg::TalentUpgradeRes& reply)
{
    int64_t times = 0;
    for (; times < most && !isComplete(withGains(hero, undecided), *ceilingOf(hero)); times++)
        for (int i = 0; i < undecided.values_size(); i++) {
            int64_t gain = drawGain(server, vocationOf(hero), TALENTS[static_cast<size_t>(i)]);
            undecided.set_values(i, undecided.values(i) + gain); // may begin with the gains of earlier trainings
            reply.set_gains(i, reply.gains(i) + gain);           // only tells the new ones
        }
    return times;
}

/// Trains a hero several times, or until nothing more can be learned. The hero doesn't change yet: the player sees the
/// gains first, and decides with `confirmTraining` whether to keep them.
int train(Player& player, const msg::TalentUpgradeReq& request, msg::TalentUpgradeRes& reply)
{
    constexpr int64_t MAXIMUM = 10;
    auto hero = player.changeHero(request.hero_entry());
    auto ceiling = hero ? ceilingOf(*hero) : nullptr;
    if (!ceiling || request.num() < 1 || request.num() > MAXIMUM)
        return proto::NOT_FOUND;
    auto costs = tables().getTalentUpgradeCostByVocationId(vocationOf(*hero));
    auto cost = std::ranges::find(costs, request.kind(), &table::TalentUpgradeCost::index);
    if (cost == costs.end())
        return proto::NOT_FOUND;
    auto& talent = talentOf(*hero);
    if (isComplete(talent, *ceiling))
        return proto::ALREADY_DONE;

    // If the player hasn't decided on an earlier training, its gains are still here, and the new ones are added to
    // them.
    auto& undecided = (*player.state.change<save::Training>().mutable_heroes())[hero->entry()];
    undecided.mutable_values()->Resize(static_cast<int>(TALENTS.size()), 0);
    reply.mutable_gains()->Resize(static_cast<int>(TALENTS.size()), 0);
    int64_t times = drawGains(player.server, *hero, request.num(), undecided, reply);
    auto prices = pricesIn(cost->cost());
    for (auto& price : prices)
        price.amount *= times; // the player only pays for trainings that took place
    if (!player.pay(prices))
        return proto::NOT_ENOUGH;
    reply.set_skill_up(withGains(*hero, undecided).talent_skill_level() > talent.talent_skill_level());
    return 0;
}

int confirmTraining(Player& player, const msg::TalentUpgradeConfirmReq& request, msg::TalentUpgradeConfirmRes& reply)
{
    auto hero = player.changeHero(request.hero_entry());
    auto& waiting = *player.state.change<save::Training>().mutable_heroes();
    auto gains = waiting.find(request.hero_entry());
    if (!hero)
        return proto::NOT_FOUND;
    if (gains != waiting.end()) { // otherwise this has been decided before, and the reply was lost
        if (request.upgrade_save())
            *hero->mutable_talent_info() = withGains(*hero, gains->second);
        waiting.erase(gains);
    }
    reply.set_hero_entry(hero->entry());
    *reply.mutable_talent_info() = talentOf(*hero);
    return 0;
}

// --- breakthroughs

/// The chance of a breakthrough. The row has pairs of a progress and the chance up to it; full progress is certain.
double breakthroughChance(const table::HeroAdvanceInfo& step, int64_t progress)
{
    enum Column { UP_TO_PROGRESS, CHANCE, COLUMNS };
    if (progress >= step.max_value())
        return 1;
    for (auto& tier : Setting(step.success_rate()).pairs())
        if (tier.size() == COLUMNS && static_cast<double>(progress) <= tier[UP_TO_PROGRESS])
            return tier[CHANCE];
    return 0;
}

/// One try at a breakthrough. Each makes the next one likelier, and the last one is certain.
int breakThrough(Player& player, const msg::HeroAdvanceReq& request, msg::HeroAdvanceRes& reply)
{
    auto hero = player.changeHero(request.hero_entry());
    auto step = hero ? tables().getAdvanceByLevel(hero->advance_level()) : nullptr;
    if (!step)
        return proto::NOT_FOUND;
    if (!tables().getAdvanceByLevel(hero->advance_level() + 1))
        return proto::ALREADY_DONE;
    if (player.level() < step->required_player_level())
        return proto::LEVEL_TOO_LOW;
    if (!player.pay({{ITEM_ADVANCE_ENTRY, step->cost_num()}}))
        return proto::NOT_ENOUGH;
    int64_t gain = player.server.random.between(step->min_add_value(), step->max_add_value());
    int64_t progress = hero->advance_exp() + gain;
    constexpr int64_t WHOLE = 1'000'000;
    bool isThrough =
        static_cast<double>(player.server.random.between(1, WHOLE)) <= breakthroughChance(*step, progress) * WHOLE;
    hero->set_advance_exp(isThrough ? 0 : progress);
    hero->set_advance_level(hero->advance_level() + isThrough);
    reply.set_gain(gain);
    reply.set_level_up(isThrough);
    return 0;
}

Feature feature(FUNCTION_NEW_TAlENT, [] {
    on<msg::TalentUpgradeReq>(train);
    on<msg::TalentUpgradeConfirmReq>(confirmTraining);
});
Feature breakThroughs(FUNCTION_HERO_BREAK, [] { on<msg::HeroAdvanceReq>(breakThrough); });

}

}
