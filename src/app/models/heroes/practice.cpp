#include "app/rules/practice.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/heroes.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/SlayersModel.h"
#include "table/items.pb.h"
#include "vz/at.h"

void SlayersModel::listenToPractice()
{
    onMessage(&SlayersModel::onPracticeQueryRes);
    onMessage(&SlayersModel::onRuneSetRes);
    onReply(&SlayersModel::onRuneUnsetRes);
    onReply(&SlayersModel::onRuneRefreshConfirmRes);
    onReply(&SlayersModel::onQueryRuneAbilityRes);
    onReply(&SlayersModel::onHeroTrainRes);
    onReply(&SlayersModel::onHeroTrainConfirmRes);
    // These replies have no content, so the state is loaded again.
    onMessage<msg::HeroUpSpellRes>([this](auto&) { practiceQueryReq(); });
    onMessage<msg::HeroMagicLevelupRes>([this](auto&) { practiceQueryReq(); });
    onMessage<msg::RuneRefreshRes>([this](auto&) { practiceQueryReq(); });
    // The runes belong to the player's state, which announces their changes. The panels only listen to
    // PRACTICE_CHANGED.
    listen(app.events, RUNE_REAL_CHANGED, [] { app.events.dispatch(PRACTICE_CHANGED); });
}

void SlayersModel::onPracticeQueryRes(const msg::PracticeQueryRes& reply)
{
    practices_.clear();
    for (auto& practice : reply.heroes())
        practices_[practice.hero_entry()] = practice;
    redrawnRunes_.clear();
    for (auto& rune : reply.redrawn())
        redrawnRunes_[rune.id()] = rune;
    app.events.dispatch(PRACTICE_CHANGED);
}

const msg::HeroPractice& SlayersModel::getPractice(int64_t hero) const
{
    auto known = practices_.find(hero);
    return known == practices_.end() ? msg::HeroPractice::default_instance() : known->second;
}

// --- runes

const msg::RuneRecord* SlayersModel::getRune(int64_t hero, int position) const
{
    auto& places = getPractice(hero).runes();
    auto& runes = app.roleModel->getRunes();
    auto rune = runes.find(vz::at(places, position));
    bool isStillWorn = rune != runes.end() && rune->second.hero_entry() == hero; // another hero may wear it by now
    return isStillWorn ? &rune->second : nullptr;
}

const msg::RuneRecord* SlayersModel::getRedrawnRune(int64_t rune) const
{
    auto known = redrawnRunes_.find(rune);
    return known == redrawnRunes_.end() ? nullptr : &known->second;
}

/// Changes the player's record of a rune, if there is one, and notifies the screens.
static void changeRune(const msg::RuneRecord* known, const std::function<void(msg::RuneRecord&)>& change)
{
    if (!known)
        return;
    auto rune = *known;
    change(rune);
    app.roleModel->setOneRuneData(rune.id(), &rune);
}

void SlayersModel::runeSetReq(int64_t id, int64_t item, int64_t hero, int position)
{
    ask<msg::RuneSetReq>([&](auto& request) {
        request.set_id(id);
        request.set_item_entry(item);
        request.set_hero_entry(hero);
        request.set_position(position);
    });
}

/// Takes off the rune that was there before.
void SlayersModel::setRunePlace(int64_t hero, int64_t position, int64_t rune)
{
    auto place = static_cast<int>(position);
    changeRune(getRune(hero, place), [](auto& before) { before.set_hero_entry(0); });
    auto& places = *practices_[hero].mutable_runes();
    places.Resize(std::max(places.size(), place + 1), 0);
    places[place] = rune;
}

void SlayersModel::onRuneSetRes(const msg::RuneSetRes& reply)
{
    auto info = runeInfo(reply.rune().item_entry());
    if (!info)
        return;
    int64_t hero = reply.rune().hero_entry();
    setRunePlace(hero, info->position(), reply.rune().id());
    app.roleModel->setOneRuneData(reply.rune().id(), &reply.rune());
    setRuneAbility(hero, reply.rune_ability());
}

void SlayersModel::runeUnsetReq(int64_t hero, int position)
{
    ask<msg::RuneUnsetReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_position(position);
    });
}

void SlayersModel::onRuneUnsetRes(const msg::RuneUnsetRes& reply, const msg::RuneUnsetReq& request)
{
    setRunePlace(request.hero_entry(), request.position(), 0);
    setRuneAbility(request.hero_entry(), reply.rune_ability());
}

void SlayersModel::runeRefreshReq(int64_t id, int64_t lockedBits, bool paysDiamonds)
{
    ask<msg::RuneRefreshReq>([&](auto& request) {
        request.set_id(id);
        request.set_locks(lockedBits);
        request.set_diamond(paysDiamonds);
    });
}

void SlayersModel::runeRefreshConfirmReq(int64_t id, bool ok)
{
    ask<msg::RuneRefreshConfirmReq>([&](auto& request) {
        request.set_id(id);
        request.set_ok(ok);
    });
}

/// The rune gets the redrawn attributes, or keeps its own.
void SlayersModel::onRuneRefreshConfirmRes(const msg::RuneRefreshConfirmRes&, const msg::RuneRefreshConfirmReq& request)
{
    auto redrawn = redrawnRunes_.extract(request.id());
    auto& runes = app.roleModel->getRunes();
    auto rune = runes.find(request.id());
    bool getsRedrawn = request.ok() && !redrawn.empty() && rune != runes.end();
    if (!getsRedrawn) { // no rune changes, so nothing else announces that the redrawn attributes are gone
        app.events.dispatch(PRACTICE_CHANGED);
        return;
    }
    changeRune(&rune->second, [&](auto& kept) {
        *kept.mutable_attr_class() = redrawn.mapped().attr_class();
        *kept.mutable_attr_value() = redrawn.mapped().attr_value();
        *kept.mutable_star() = redrawn.mapped().star();
    });
    if (int64_t hero = rune->second.hero_entry())
        queryRuneAbility(hero);
}

void SlayersModel::onQueryRuneAbilityRes(const msg::QueryRuneAbilityRes& reply, const msg::QueryRuneAbilityReq& request)
{
    setRuneAbility(request.hero_entry(), reply.rune_ability());
}

void SlayersModel::setRuneAbility(int64_t hero, int64_t ability)
{
    runeAbilities_[hero] = ability;
    app.events.dispatch(PRACTICE_CHANGED);
}

int64_t SlayersModel::getRuneAbility(int64_t hero) const
{
    auto known = runeAbilities_.find(hero);
    return known == runeAbilities_.end() ? 0 : known->second;
}

// --- training

void SlayersModel::heroTrainReq(int64_t hero, int64_t way, int64_t times)
{
    ask<msg::HeroTrainReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_catalog(way);
        request.set_number(times);
    });
}

void SlayersModel::onHeroTrainRes(const msg::HeroTrainRes& reply, const msg::HeroTrainReq& request)
{
    trainedHero_ = request.hero_entry();
    pendingAbility_ = reply.ability();
    practices_[trainedHero_].set_hero_entry(trainedHero_);
    *practices_[trainedHero_].mutable_trying() = reply.attr_values();
    app.events.dispatch(PRACTICE_CHANGED);
}

void SlayersModel::heroTrainConfirmReq(int64_t hero, bool ok)
{
    ask<msg::HeroTrainConfirmReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_ok(ok);
    });
}

void SlayersModel::onHeroTrainConfirmRes(const msg::HeroTrainConfirmRes&, const msg::HeroTrainConfirmReq& request)
{
    auto& practice = practices_[request.hero_entry()];
    if (request.ok())
        *practice.mutable_trained() = practice.trying();
    practice.clear_trying();
    app.events.dispatch(PRACTICE_CHANGED);
}

// --- magic

std::vector<int64_t> SlayersModel::getMagicMaterials()
{
    // By the game's rules, the list begins with these kinds and ends with soul stones. In between, the kinds with the
    // highest numbers come first.
    constexpr int FIRST[] = {SPIRIT_ITEM, EVOLUTION_ITEM, UNIVERSAL, EXP_ITEM, MEDAL_ITEM, MANUAL_ITEM};
    std::vector<const OwnedItem*> food;
    for (auto& [entry, item] : app.roleModel->getInventory())
        if (item.amount > 0 && item.info && magicExpOfItem(entry) > 0)
            food.push_back(&item);
    std::ranges::sort(food, {}, [&](auto item) {
        auto kind = item->info->class_();
        auto place = std::ranges::find(FIRST, kind) - std::begin(FIRST); // the same for all kinds that aren't in it
        bool isSoulStone = kind == GHOST_ITEM;
        return std::tuple(isSoulStone, place, -kind, item->info->quality(), item->amount);
    });
    std::vector<int64_t> entries;
    for (auto item : food)
        entries.push_back(item->info->entry());
    return entries;
}

void SlayersModel::heroMagicLevelupReq(int64_t hero, int64_t place, int64_t wantedLevel,
                                       const std::vector<int64_t>& items, const std::vector<int64_t>& amounts)
{
    ask<msg::HeroMagicLevelupReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_magic_index(place);
        request.set_level(wantedLevel);
        request.mutable_items()->Add(items.begin(), items.end());
        request.mutable_amounts()->Add(amounts.begin(), amounts.end());
    });
}
