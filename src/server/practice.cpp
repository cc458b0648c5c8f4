#include "server/practice.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/amounts.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/developer.h"
#include "server/growth.h"
#include "server/replyFromState.h"

// Ways of training heroes from earlier versions. Players keep what they have got by them.

namespace server {

namespace {

msg::PracticeQueryRes& ownState(Player& player)
{
    return player.state.change<msg::PracticeQueryRes>();
}

msg::HeroPractice* findPractice(Player& player, int64_t hero)
{
    auto& heroes = *ownState(player).mutable_heroes();
    auto found = std::ranges::find(heroes, hero, &msg::HeroPractice::hero_entry);
    return found == heroes.end() ? nullptr : &*found;
}

/// Created on first use.
msg::HeroPractice& practiceOf(Player& player, int64_t hero)
{
    if (auto known = findPractice(player, hero))
        return *known;
    auto& practice = *ownState(player).add_heroes();
    practice.set_hero_entry(hero);
    return practice;
}

/// The bag shows free runes as soon as it is opened.
void notifyRunes(Player& player)
{
    if (ownState(player).runes_size() > 0)
        player.send(ownState(player));
}

// --- runes

msg::RuneRecord* runeOf(Player& player, int64_t id)
{
    auto& runes = *ownState(player).mutable_runes();
    auto found = std::ranges::find(runes, id, &msg::RuneRecord::id);
    return found == runes.end() ? nullptr : &*found;
}

void removeRune(google::protobuf::RepeatedPtrField<msg::RuneRecord>& runes, int64_t id)
{
    if (auto rune = std::ranges::find(runes, id, &msg::RuneRecord::id); rune != runes.end())
        runes.erase(rune);
}

constexpr int64_t NO_RUNE = 0;

/// Puts a rune into a place, or none, and frees the one that was there. False when nothing has changed.
bool changePlace(Player& player, int64_t hero, int64_t position, int64_t id)
{
    auto& places = *practiceOf(player, hero).mutable_runes();
    places.Resize(RUNE_PLACES, 0);
    auto before = std::exchange(places[static_cast<int>(position)], id);
    if (auto rune = before ? runeOf(player, before) : nullptr)
        rune->set_hero_entry(0);
    return before != id;
}

int64_t runePower(Player& player, int64_t hero)
{
    int64_t power = 0;
    for (auto& rune : ownState(player).runes())
        if (rune.hero_entry() == hero)
            power += strengthOf(bonusesOf(rune));
    return power;
}

int queryPower(Player& player, const msg::QueryRuneAbilityReq& request, msg::QueryRuneAbilityRes& reply)
{
    reply.set_rune_ability(runePower(player, request.hero_entry()));
    return 0;
}

/// Draws new attributes and stars, except for those that are locked: `locks` has a bit for each attribute.
msg::RuneRecord redraw(Server& server, const table::RuneInfo& info, const msg::RuneRecord& before, int64_t locks)
{
    constexpr int64_t STARS = 6;
    msg::RuneRecord after;
    for (int i = 0; i < RUNE_ATTRIBUTES; i++) {
        bool isKept = locks >> i & 1 && i < before.attr_class_size();
        int kind = static_cast<int>(server.random.between(0, info.attr_class_size() - 1));
        int64_t stars = server.random.between(1, STARS);
        after.add_attr_class(isKept ? before.attr_class(i) : info.attr_class(kind));
        after.add_attr_value(isKept ? before.attr_value(i) : std::llround(info.attr_value(kind) * double(stars)));
        after.add_star(isKept ? before.star(i) : stars);
    }
    return after;
}

void copyAttributes(msg::RuneRecord& rune, const msg::RuneRecord& from)
{
    *rune.mutable_attr_class() = from.attr_class();
    *rune.mutable_attr_value() = from.attr_value();
    *rune.mutable_star() = from.star();
}

/// Makes a rune from an item that the player has paid.
msg::RuneRecord& makeRune(Player& player, const table::RuneInfo& info)
{
    constexpr int64_t NO_LOCKS = 0;
    auto& runes = *ownState(player).mutable_runes();
    int64_t last = runes.empty() ? 0 : std::ranges::max(runes, {}, &msg::RuneRecord::id).id();
    auto& rune = *runes.Add();
    rune.set_id(last + 1);
    rune.set_entry(info.item()); // a kind of rune has the number of its item
    rune.set_item_entry(info.item());
    copyAttributes(rune, redraw(player.server, info, rune, NO_LOCKS));
    return rune;
}

/// Gives a hero a rune that nobody wears. Without a rune's id in the request, one is first made from an item.
int setRune(Player& player, const msg::RuneSetReq& request, msg::RuneSetRes& reply)
{
    bool isNew = request.id() == 0;
    auto rune = isNew ? nullptr : runeOf(player, request.id());
    if (!isNew && !rune)
        return proto::NOT_FOUND;
    auto info = runeInfo(isNew ? request.item_entry() : rune->item_entry());
    if (!info || info->position() != request.position() || !player.hero(request.hero_entry()))
        return proto::NOT_FOUND;
    if (isNew) {
        if (!player.pay({{info->item(), 1}}))
            return proto::NOT_ENOUGH;
        rune = &makeRune(player, *info);
    } else if (rune->hero_entry()) {
        return proto::ALREADY_DONE;
    }
    changePlace(player, request.hero_entry(), request.position(), rune->id());
    rune->set_hero_entry(request.hero_entry());
    *reply.mutable_rune() = *rune;
    reply.set_rune_ability(runePower(player, request.hero_entry()));
    return 0;
}

int unsetRune(Player& player, const msg::RuneUnsetReq& request, msg::RuneUnsetRes& reply)
{
    if (!player.hero(request.hero_entry()) || request.position() < 0 || request.position() >= RUNE_PLACES ||
        !changePlace(player, request.hero_entry(), request.position(), NO_RUNE))
        return proto::NOT_FOUND;
    reply.set_rune_ability(runePower(player, request.hero_entry()));
    return 0;
}

/// Draws new attributes for a rune. The player decides afterwards whether to take them.
int refreshRune(Player& player, const msg::RuneRefreshReq& request, msg::RuneRefreshRes& reply)
{
    constexpr int64_t ALL_LOCKED = (1 << RUNE_ATTRIBUTES) - 1;
    auto rune = runeOf(player, request.id());
    auto info = rune ? runeInfo(rune->item_entry()) : nullptr;
    if (!info || request.locks() < 0 || request.locks() >= ALL_LOCKED)
        return proto::NOT_FOUND;
    auto [item, amount] = redrawingPrice(request.locks(), request.diamond());
    bool hasPrice = item != 0; // without the setting nobody can refresh runes: it would be free
    if (!hasPrice || !player.pay({{item, amount}}))
        return proto::NOT_ENOUGH;
    auto redrawn = redraw(player.server, *info, *rune, request.locks());
    redrawn.set_id(rune->id());
    removeRune(*ownState(player).mutable_redrawn(), rune->id());
    *ownState(player).add_redrawn() = redrawn;
    int64_t hero = rune->hero_entry();
    int64_t powerOfOthers = hero ? runePower(player, hero) - strengthOf(bonusesOf(*rune)) : 0;
    reply.set_ability(powerOfOthers + strengthOf(bonusesOf(redrawn)));
    return 0;
}

int confirmRune(Player& player, const msg::RuneRefreshConfirmReq& request, msg::RuneRefreshConfirmRes&)
{
    auto rune = runeOf(player, request.id());
    auto& waiting = *ownState(player).mutable_redrawn();
    auto redrawn = std::ranges::find(waiting, request.id(), &msg::RuneRecord::id);
    if (!rune || redrawn == waiting.end())
        return proto::NOT_FOUND;
    if (request.ok())
        copyAttributes(*rune, *redrawn);
    waiting.erase(redrawn);
    return 0;
}

/// The star stones for a rune that nobody wears, or for an item of which no rune has been made yet.
int64_t starStonesFor(Player& player, int64_t id, int64_t item)
{
    auto rune = id ? runeOf(player, id) : nullptr;
    if (id && (!rune || rune->hero_entry()))
        return 0;
    auto info = runeInfo(rune ? rune->item_entry() : item);
    return info ? info->star_stone() : 0;
}

/// The reply has no content. It only tells that the rune can be taken apart.
int queryYield(Player& player, const msg::QueryRuneDecomposeReq& request, msg::QueryRuneDecomposeRes&)
{
    constexpr int64_t NO_ITEM = 0;
    return starStonesFor(player, request.id(), NO_ITEM) ? 0 : proto::NOT_FOUND;
}

/// Takes a rune apart, or some items from which no runes have been made yet. Either brings star stones.
int decompose(Player& player, const msg::RuneDecomposeReq& request, msg::RuneDecomposeRes& reply)
{
    bool isRune = request.id() != 0; // otherwise the request names an item
    int64_t stonesForEach = starStonesFor(player, request.id(), request.entry());
    int64_t amount = isRune ? 1 : request.amount();
    if (!stonesForEach || amount < 1 || amount > MAX_AT_ONCE)
        return proto::NOT_FOUND;
    if (isRune) {
        removeRune(*ownState(player).mutable_runes(), request.id());
        removeRune(*ownState(player).mutable_redrawn(), request.id()); // attributes that were drawn but not taken yet
    } else if (!player.pay({{request.entry(), amount}})) {
        return proto::NOT_ENOUGH;
    }
    player.add(ITEM_STAR_STONE_ENTRY, stonesForEach * amount);
    reply.set_rune_id(request.id());
    reply.set_rune_spar_total(stonesForEach * amount);
    return 0;
}

// --- training

/// The hero's power if the player takes the attributes on trial.
int64_t powerOnTrial(Player& player, msg::HeroRecord hero, msg::HeroPractice& practice)
{
    auto before = practice.trained();
    *practice.mutable_trained() = practice.trying(); // only while the power is computed
    updateStrength(player, hero);
    *practice.mutable_trained() = before;
    return hero.ability();
}

/// What an attribute's value becomes by some trainings. Each changes it by chance, up or down.
int64_t trainedValue(Server& server, const TrainedAttribute& attribute, const TrainingWay& way, int64_t value,
                     int64_t trainings)
{
    for (int64_t i = 0; i < trainings; i++)
        value += attribute.step * server.random.between(way.least, way.most);
    return std::clamp<int64_t>(value, 0, attribute.most);
}

/// Trains a hero up to ten times at once. The player sees the new attributes, and decides afterwards whether to take
/// them.
int train(Player& player, const msg::HeroTrainReq& request, msg::HeroTrainRes& reply)
{
    constexpr int64_t MAXIMUM = 10;
    auto hero = player.hero(request.hero_entry());
    auto ways = trainingWays();
    if (!hero || request.number() < 1 || request.number() > MAXIMUM || request.catalog() < 1 ||
        request.catalog() > static_cast<int64_t>(ways.size()))
        return proto::NOT_FOUND;
    auto& way = ways[static_cast<size_t>(request.catalog()) - 1];
    if (!player.pay({{way.item, way.amount * request.number()}}))
        return proto::NOT_ENOUGH;
    auto& practice = practiceOf(player, hero->entry());
    practice.mutable_trained()->Resize(TRAINED_ATTRIBUTES, 0);
    practice.clear_trying();
    for (auto& attribute : trainedAttributes(hero->level())) {
        int64_t before = practice.trained(practice.trying_size()); // both lists have the attributes in the same order
        practice.add_trying(trainedValue(player.server, attribute, way, before, request.number()));
    }
    *reply.mutable_attr_values() = practice.trying();
    reply.set_ability(powerOnTrial(player, *hero, practice));
    return 0;
}

int confirmTraining(Player& player, const msg::HeroTrainConfirmReq& request, msg::HeroTrainConfirmRes&)
{
    auto practice = findPractice(player, request.hero_entry());
    if (!practice || practice->trying().empty())
        return proto::NOT_FOUND;
    if (request.ok())
        *practice->mutable_trained() = practice->trying();
    practice->clear_trying();
    return 0;
}

// --- spells

int raiseSpell(Player& player, const msg::HeroUpSpellReq& request, msg::HeroUpSpellRes&)
{
    auto hero = player.hero(request.hero_entry());
    auto place = request.hero_spell_index();
    if (!hero || place < 0 || place >= hero->spells_size() || !hero->spells(static_cast<int>(place)))
        return proto::NOT_FOUND;
    int64_t level = learnedLevels(player, hero->entry(), static_cast<int>(place));
    if (level >= highestSpellLevel())
        return proto::ALREADY_DONE;
    if (!player.pay({{ITEM_SPELL_POINT_ENTRY, 1}, {ITEM_GOLD_ENTRY, spellLevelCost(level)}}))
        return proto::NOT_ENOUGH;
    auto& levels = *practiceOf(player, hero->entry()).mutable_spell_levels();
    levels.Resize(std::max(levels.size(), hero->spells_size()), 0);
    levels[static_cast<int>(place)]++;
    return 0;
}

int buySpellPoints(Player& player, const msg::BuySpellPointReq&, msg::BuySpellPointRes&)
{
    enum Column { DIAMONDS, POINTS, COLUMNS };
    auto offer = tables().getVariable("SPELL_POINT_BUY").numbers();
    if (offer.size() < COLUMNS || !player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(offer[DIAMONDS])}}))
        return proto::NOT_ENOUGH;
    player.add(ITEM_SPELL_POINT_ENTRY, static_cast<int64_t>(offer[POINTS]));
    return 0;
}

// --- magic

struct MagicOffer
{
    std::vector<Price> prices;
    int64_t experience = 0;
};

/// An offer to turn the items in the request into experience. It costs them and some gold. Nothing when one of them
/// gives no experience.
std::optional<MagicOffer> magicForItems(const msg::HeroMagicLevelupReq& request)
{
    MagicOffer offer;
    for (int i = 0; i < request.items_size(); i++) {
        int64_t each = magicExpOfItem(request.items(i));
        if (!each || request.amounts(i) < 1 || request.amounts(i) > MAX_AT_ONCE)
            return {};
        offer.prices.push_back({request.items(i), request.amounts(i)});
        offer.experience += each * request.amounts(i);
    }
    offer.prices.push_back({ITEM_GOLD_ENTRY, magicGoldCost(offer.experience)});
    return offer;
}

/// The experience up to a level, for diamonds. Nothing for a level that can't be reached.
std::optional<MagicOffer> magicForDiamonds(int place, const msg::HeroMagic& magic, int64_t level)
{
    if (level <= magicLevel(magic) || level > highestMagic())
        return {};
    int64_t experience = magicExpToLevel(place, magic, level);
    return MagicOffer{{{ITEM_DIAMOND_ENTRY, magicDiamondCost(experience)}}, experience};
}

/// Raises a level by items, which also cost gold. Without items, diamonds pay for the level in the request.
int raiseMagic(Player& player, const msg::HeroMagicLevelupReq& request, msg::HeroMagicLevelupRes&)
{
    auto hero = player.hero(request.hero_entry());
    auto rows = tables().getTable<table::MagicInfo>();
    if (!hero || request.magic_index() < 0 || request.magic_index() >= static_cast<int64_t>(rows.size()) ||
        request.items_size() != request.amounts_size())
        return proto::NOT_FOUND;
    int place = static_cast<int>(request.magic_index());
    if (!isMagicOpen(rows[static_cast<size_t>(place)], *hero))
        return proto::NOT_YET;
    auto known = findPractice(player, hero->entry());
    auto magic = known && place < known->magics_size() ? known->magics(place) : msg::HeroMagic();
    if (magicLevel(magic) >= highestMagic())
        return proto::ALREADY_DONE;
    auto offer = request.items().empty() ? magicForDiamonds(place, magic, request.level()) : magicForItems(request);
    if (!offer)
        return proto::NOT_FOUND;
    if (!player.pay(offer->prices))
        return proto::NOT_ENOUGH;
    auto& magics = *practiceOf(player, hero->entry()).mutable_magics();
    while (magics.size() <= place)
        magics.Add();
    addMagicExp(place, magics[place], offer->experience);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on(replyFromState<msg::PracticeQueryReq, msg::PracticeQueryRes>);
    at(Moment::SignedIn, notifyRunes);
    on<msg::QueryRuneAbilityReq>(queryPower);
    on<msg::RuneUnsetReq>(unsetRune);
    on<msg::RuneRefreshConfirmReq>(confirmRune);
    on<msg::QueryRuneDecomposeReq>(queryYield);
    on<msg::RuneDecomposeReq>(decompose);
    on<msg::HeroTrainConfirmReq>(confirmTraining);
    // Only for the developers' tools: nobody shall get stronger by what other players can't find.
    forDevelopment(setRune);
    forDevelopment(refreshRune);
    forDevelopment(train);
    forDevelopment(raiseSpell);
    forDevelopment(buySpellPoints);
    forDevelopment(raiseMagic);
});

}

AttributeBonuses practiceBonuses(Player& player, int64_t hero)
{
    auto& practices = player.state.get<msg::PracticeQueryRes>();
    auto practice = std::ranges::find(practices.heroes(), hero, &msg::HeroPractice::hero_entry);
    AttributeBonuses bonuses = practice == practices.heroes().end() ? AttributeBonuses() : bonusesOf(*practice);
    std::vector<const msg::RuneRecord*> worn;
    for (auto& rune : practices.runes())
        if (rune.hero_entry() == hero)
            worn.push_back(&rune);
    if (worn.empty())
        return bonuses;
    auto add = [&](const AttributeBonuses& more) {
        for (auto [kind, value] : more)
            bonuses[kind] += value;
    };
    for (auto rune : worn)
        add(bonusesOf(*rune));
    for (auto& step : runeMasteries(worn))
        if (step.isReached())
            add(step.bonuses);
    return bonuses;
}

int64_t learnedLevels(Player& player, int64_t hero, int place)
{
    auto& heroes = player.state.get<msg::PracticeQueryRes>().heroes();
    auto practice = std::ranges::find(heroes, hero, &msg::HeroPractice::hero_entry);
    return practice == heroes.end() ? 0 : spellLevelOf(*practice, place);
}

}
