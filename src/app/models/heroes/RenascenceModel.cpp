#include "app/models/heroes/RenascenceModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/home.h"
#include "app/manager/gained.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/equipment.h"
#include "app/rules/spirit.h"
#include "message/login.pb.h"
#include "table/dragonsoul.pb.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/spirit.pb.h"
#include "vz/at.h"
#include "vz/ranges.h"

namespace {

std::set<int64_t> lineupHeroes()
{
    auto units = app.roleModel->getLineInfo();
    std::set<int64_t> heroes(units.begin(), units.end());
    heroes.erase(0);
    return heroes;
}

const table::HeroQualityInfo* qualityOf(const HeroModel& hero)
{
    return app.configUtils->getHeroQualityInfo(hero.entry(), hero.quality());
}

/// Each item once, in the order of the server's reply.
template<class Records>
Prizes refundForAll(const Records& owned, const std::set<int64_t>& chosen)
{
    Prizes all;
    for (int64_t id : chosen)
        if (auto record = owned.find(id); record != owned.end())
            std::ranges::copy(refundFor(record->second), std::back_inserter(all));
    all = RoleBase::merged(all);
    std::ranges::sort(all, {}, [](auto& prize) { return std::pair(prize.category(), prize.refer()); });
    return all;
}

}

RenascenceModel::RenascenceModel()
    : heroCost_(setting("HERO_REBORN_COST")), artifactCost_(setting("ARTIFACT_REBORN_COST")),
      lineupAtOpening_(lineupHeroes())
{
    // These methods need to know what was requested: `onReply` also passes the request.
    onReply(&RenascenceModel::onHeroRebornRes);
    onReply(&RenascenceModel::onArtifactRebornQueryRes);
    onReply(&RenascenceModel::onDragonCrystalDestroyQueryRes);
    // Only replies to requests of this model: the bag resolves stones, too.
    onReply(&RenascenceModel::onHeroStoneResolveRes);
    // Nobody else requests these.
    onMessage(&RenascenceModel::onHeroRebornListRes);
    onMessage(&RenascenceModel::onHeroRebornQueryRes);
    onMessage(&RenascenceModel::onHeroUpQualityRes);
    onMessage(&RenascenceModel::onHeroQueryUpqualityRes);
    onMessage(&RenascenceModel::onHeroTransformRes);
    onMessage(&RenascenceModel::onArtifactRebornRes);
    onMessage(&RenascenceModel::onArtifactTransferRes);
    onMessage(&RenascenceModel::onDragonCrystalDestroyRes);
    onMessage(&RenascenceModel::onElementSpriteDestroyRes);
    onMessage(&RenascenceModel::onElementJewelDestroyRes);
}

void RenascenceModel::reload()
{
    stones_.reset();
    sendGetList();
}

// --- costs

int64_t RenascenceModel::getCostByQuality(int64_t quality) const
{
    return artifactTransferCost(quality);
}

RenascenceModel::Need RenascenceModel::getQualityCost() const
{
    return {static_cast<int64_t>(std::floor(app.configUtils->getVariable("HERO_UPQUALITY_COST").number())),
            app.roleModel->getItemNum(ITEM_HERO_QUALITY_ENTRY)};
}

int64_t RenascenceModel::getTransformCost() const
{
    return priceOf(app.configUtils->getVariable("TRANSFER_COST").pairs(),
                   app.roleModel->getRoleStats().transfer_times() + 1);
}

// --- heroes that can be reborn

void RenascenceModel::sendGetList()
{
    send(msg::HeroRebornListReq());
}

void RenascenceModel::onHeroRebornListRes(const msg::HeroRebornListRes& reply)
{
    heroes_.clear();
    qualityOnlyHeroes_.clear();
    for (int i = 0; i < reply.hero_list_size(); i++) {
        auto hero = app.roleModel->getHeroByHeroEntry(reply.hero_list(i));
        if (!hero)
            continue;
        heroes_.push_back(hero->entry());
        if (vz::at(reply.only_upquality(), i))
            qualityOnlyHeroes_.insert(hero->entry());
    }
    events.dispatch(RENASCENCE_GETLIST_SUCCESS);
}

RenascenceModel::Heroes RenascenceModel::getHeroList() const
{
    Heroes heroes;
    for (int64_t entry : heroes_)
        if (auto hero = app.roleModel->getHeroByHeroEntry(entry))
            heroes.push_back(hero);
    std::ranges::sort(heroes, std::greater(), [line = lineupHeroes()](const HeroModel* hero) {
        return std::tuple(line.contains(hero->entry()), hero->ability(), hero->entry());
    });
    return heroes;
}

/// Asks what the player would get back for resetting the hero; with `withQuality` also for its higher quality.
void RenascenceModel::sendGetAwardInfo(int64_t hero, bool withQuality)
{
    ask<msg::HeroRebornQueryReq>([&](auto& request) {
        request.set_hero_entry(hero);
        request.set_upquality(withQuality);
    });
}

/// Puts refunds for quality last, so that they can be hidden when the player keeps the quality.
void RenascenceModel::onHeroRebornQueryRes(const msg::HeroRebornQueryRes& reply)
{
    if (awaits<msg::HeroRebornQueryReq>()) // the player has chosen another hero since, whose reply is still to come
        return;
    auto prizes = prizesOf(reply);
    std::ranges::stable_sort(prizes, std::greater(), &msg::ClientPrizeEntry::refer);
    auto forQuality =
        std::ranges::stable_partition(prizes, [](auto& prize) { return prize.refer() != ITEM_HERO_QUALITY_ENTRY; });
    qualityPrizes_.assign(forQuality.begin(), forQuality.end());
    events.dispatch(RENASCENCE_QUERY_SUCCESS, prizes);
}

void RenascenceModel::sendReborn(int64_t hero, bool withQuality)
{
    msg::HeroRebornReq request;
    request.set_hero_entry(hero);
    request.set_upquality(withQuality);
    send(request);
}

void RenascenceModel::onHeroRebornRes(const msg::HeroRebornRes& reply, const msg::HeroRebornReq& request)
{
    std::erase(heroes_, request.hero_entry());
    events.dispatch(RENASCENCE_REBORN_SUCCESS, {request.hero_entry(), prizesOf(reply)});
    sendGetList();
}

// --- quality

RenascenceModel::Heroes RenascenceModel::getCanQualityHero() const
{
    auto heroes = app.roleModel->getOrderHeroesData();
    std::erase_if(heroes,
                  [](auto hero) { return !app.configUtils->getHeroQualityInfo(hero->entry(), hero->quality() + 1); });
    return heroes;
}

/// The reply says what a higher quality would add to the hero's attributes.
void RenascenceModel::onHeroQueryUpqualityRes(const msg::HeroQueryUpqualityRes& reply)
{
    if (awaits<msg::HeroQueryUpqualityReq>()) // the player has chosen another hero since, whose reply is still to come
        return;
    auto roundedUp = [](double value) { return static_cast<int64_t>(std::ceil(value)); };
    gains_ = {roundedUp(reply.atk()), roundedUp(reply.def()), roundedUp(reply.hp())};
    events.dispatch(RENASCENCE_QUERY_QUALITY_SUCCESS);
}

/// Raises the hero's quality. The screen then compares him with `oldHero_`, to show what he has gained.
void RenascenceModel::heroQuality(int64_t hero)
{
    auto model = app.roleModel->getHeroByHeroEntry(hero);
    oldHero_ = model ? std::make_shared<HeroModel>(*model) : nullptr;
    ask(&msg::HeroUpQualityReq::set_hero_entry, hero);
}

void RenascenceModel::onHeroUpQualityRes(const msg::HeroUpQualityRes&)
{
    sendGetList();
    events.dispatch(RENASCENCE_QUALITY_SUCCESS);
}

// --- swapping the growth of two heroes

/// The heroes who can swap their growth with another one.
RenascenceModel::Heroes RenascenceModel::getTransformList() const
{
    auto heroes = app.roleModel->getOrderHeroesData();
    std::erase_if(heroes, [](auto hero) {
        auto row = qualityOf(*hero);
        return !row || row->can_transfer() != 1;
    });
    return heroes;
}

/// Those with whom this hero can swap: their potential is equal.
RenascenceModel::Heroes RenascenceModel::getTransformListByHero(const HeroModel& hero) const
{
    auto row = qualityOf(hero);
    auto heroes = getTransformList();
    std::erase_if(heroes, [&](auto other) {
        return !row || other->entry() == hero.entry() || qualityOf(*other)->protential() != row->protential();
    });
    return heroes;
}

void RenascenceModel::heroTransform(int64_t from, int64_t to)
{
    transfersBefore_ = app.roleModel->getRoleStats().transfer_times();
    ask<msg::HeroTransformReq>([&](auto& request) {
        request.set_from_entry(from);
        request.set_to_entry(to);
    });
}

void RenascenceModel::onHeroTransformRes(const msg::HeroTransformRes&)
{
    sendGetList();
    // The price of the next swap depends on their number. The server only sends that when the player signs in, which
    // may have happened since the request. Otherwise the swap is counted here.
    bool isCounted = app.roleModel->getRoleStats().transfer_times() != transfersBefore_;
    if (!isCounted)
        app.roleModel->setTransferTimes(); // adds one
    // The first event is for the figures in the town, the second one for the screen on which the heroes were swapped.
    app.events.dispatch(HERO_TRANSFORM_SUCCESS);
    events.dispatch(RENASCENCE_HERO_TRANFORM_SUCCESS);
}

// --- soul stones

const std::vector<RenascenceModel::SoulStone>& RenascenceModel::getSoulStoneList()
{
    if (stones_)
        return *stones_;
    stones_.emplace();
    for (auto item : app.roleModel->getItemsByClassAndTag(GHOST_ITEM, ITEM_TAG_SOUL_STONE)) { // both mean soul stones
        int64_t heroEntry = item->entry; // a soul stone has the number of its hero
        auto hero = app.configUtils->getHeroInfoByEntry(heroEntry);
        if (!hero || item->amount <= 0)
            continue;
        // Goes by the line-up at the screen's opening, so that no hero's stones move to another group.
        auto style = lineupAtOpening_.contains(heroEntry)           ? SoulStone::InLine
                     : app.roleModel->getHeroByHeroEntry(heroEntry) ? SoulStone::Owned
                     : item->amount >= hero->item_num()             ? SoulStone::CanCall
                                                                    : SoulStone::Lacking;
        stones_->push_back({item->entry, item->amount, hero->quality(), style});
    }
    // By style, quality and amount. The stones of the line-up's heroes go without the amount, so that their order is
    // the same however many the player has.
    std::ranges::sort(*stones_, std::less(), [](const SoulStone& stone) {
        int64_t amount = stone.style == SoulStone::InLine ? 0 : stone.amount;
        return std::tuple(stone.style, stone.quality, amount, stone.entry);
    });
    return *stones_;
}

void RenascenceModel::sendExhange(const std::vector<Stones>& stones)
{
    msg::HeroStoneResolveReq request;
    for (auto& stone : stones) {
        request.add_stone_entry(stone.entry);
        request.add_store_amount(stone.amount);
    }
    send(request);
}

void RenascenceModel::onHeroStoneResolveRes(const msg::HeroStoneResolveRes& reply)
{
    if (stones_) { // their order stays
        for (auto& stone : *stones_)
            stone.amount = app.roleModel->getItemNum(stone.entry);
        std::erase_if(*stones_, [](auto& stone) { return stone.amount == 0; });
    }
    events.dispatch(RENASCENCE_EXCHANGE_SUCCESS, reply.amount());
}

// --- artifacts

/// The most improved first.
static void sortTreasure(RenascenceModel::Artifacts& artifacts)
{
    std::ranges::sort(artifacts, std::greater(), [](const Artifact* artifact) {
        auto& record = artifact->record;
        return std::tuple(record.refine_level(), record.level(), record.refine_part(), artifact->info->quality(),
                          record.entry());
    });
}

RenascenceModel::Artifacts RenascenceModel::getCanReNewData() const
{
    Artifacts artifacts;
    for (auto& [id, artifact] : app.roleModel->getAllArtifacts()) {
        auto& record = artifact.record;
        if (!artifact.isMaterial() && (record.level() > 0 || record.refine_level() > 0 || record.refine_part() > 0))
            artifacts.push_back(&artifact);
    }
    sortTreasure(artifacts);
    return artifacts;
}

RenascenceModel::Artifacts RenascenceModel::getTransferSources() const
{
    Artifacts artifacts;
    for (auto& [id, artifact] : app.roleModel->getAllArtifacts())
        if (!artifact.isMaterial() && artifact.isUnequipped())
            artifacts.push_back(&artifact);
    sortTreasure(artifacts);
    return artifacts;
}

std::vector<const table::ArtifactInfo*> RenascenceModel::getTransferTargets(const Artifact& source)
{
    std::vector<const table::ArtifactInfo*> targets;
    for (auto& row : app.configUtils->getArtifactInfoByQuality(source.info->quality()))
        if (!isMaterial(row) && row.entry() != source.info->entry())
            targets.push_back(&row);
    std::ranges::sort(targets, std::greater(), &table::ArtifactInfo::entry);
    return targets;
}

void RenascenceModel::onArtifactRebornQueryRes(const msg::ArtifactRebornQueryRes& reply,
                                               const msg::ArtifactRebornQueryReq& request)
{
    events.dispatch(UPDATE_ARTIFACT_RENEW_BACK_AWARDS, {request.id(), prizesOf(reply)});
}

void RenascenceModel::onArtifactRebornRes(const msg::ArtifactRebornRes& reply)
{
    events.dispatch(ARTIFACT_RENEW_SUCCESS_EVENT, prizesOf(reply));
}

void RenascenceModel::requestChangeArtifact(int64_t artifact, int64_t newEntry)
{
    ask<msg::ArtifactTransferReq>([&](auto& request) {
        request.set_id(artifact);
        request.set_new_entry(newEntry);
    });
}

void RenascenceModel::onArtifactTransferRes(const msg::ArtifactTransferRes&)
{
    events.dispatch(SHOW_CHANGE_ARTIFACT_SUCCESS_EVENT);
}

// --- dragon crystals

void RenascenceModel::onDragonCrystalDestroyQueryRes(const msg::DragonCrystalDestroyQueryRes& reply,
                                                     const msg::DragonCrystalDestroyQueryReq& request)
{
    events.dispatch(UPDATE_DRAGON_CRYSTAL_BACK_AWARDS, {request.id(), prizesOf(reply)});
}

void RenascenceModel::onDragonCrystalDestroyRes(const msg::DragonCrystalDestroyRes& reply)
{
    events.dispatch(DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT, withoutEmpty(prizesOf(reply)));
}

// --- element spirits and jewels

/// Spirits that no hero has, the weakest first; with Sort::Kind those of a kind together.
std::vector<const msg::ElementSpriteRecord*> RenascenceModel::getSortElementSprites(Sort sort) const
{
    std::vector<const msg::ElementSpriteRecord*> spirits;
    for (auto& [id, spirit] : app.roleModel->getElementSprites())
        if (spirit.hero_entry() == 0)
            spirits.push_back(&spirit);
    std::ranges::sort(spirits, std::less(), [sort](const msg::ElementSpriteRecord* spirit) {
        auto row = app.configUtils->getSpiritInfoById(spirit->entry());
        int64_t kind = sort == Sort::Kind && row ? row->kind() : 0;
        return std::tuple(-kind, app.roleModel->getSpriteAbility(*spirit), -spirit->id());
    });
    return spirits;
}

/// Jewels that no spirit has, the weakest first; with Sort::Kind those of a kind together.
std::vector<const msg::ElementJewelRecord*> RenascenceModel::getSortElementJewels(Sort sort) const
{
    std::vector<const msg::ElementJewelRecord*> jewels;
    for (auto& [id, jewel] : app.roleModel->getElementJewels())
        if (jewel.sprite_id() == 0)
            jewels.push_back(&jewel);
    std::ranges::sort(jewels, std::less(), [sort](const msg::ElementJewelRecord* jewel) {
        auto row = app.configUtils->getSpiritJewelInfoByEntry(jewel->entry());
        int64_t kind = sort == Sort::Kind && row ? row->kind() : 0;
        return std::tuple(-kind, row ? row->suggest_ability() : 0, -jewel->id());
    });
    return jewels;
}

Prizes RenascenceModel::getDestorySpriteRewards(const std::set<int64_t>& chosen)
{
    return refundForAll(app.roleModel->getElementSprites(), chosen);
}

Prizes RenascenceModel::getDestoryJewelRewards(const std::set<int64_t>& chosen)
{
    return refundForAll(app.roleModel->getElementJewels(), chosen);
}

void RenascenceModel::elementSpriteDestroyReq(const std::vector<int64_t>& spirits)
{
    msg::ElementSpriteDestroyReq request;
    request.mutable_sprite_ids()->Assign(spirits.begin(), spirits.end());
    send(request);
}

void RenascenceModel::onElementSpriteDestroyRes(const msg::ElementSpriteDestroyRes& reply)
{
    events.dispatch(SPRITE_DESTORY_SUCCESS, withoutEmpty(prizesOf(reply)));
}

void RenascenceModel::elementJewelDestroyReq(const std::vector<int64_t>& jewels)
{
    msg::ElementJewelDestroyReq request;
    request.mutable_jewel_ids()->Assign(jewels.begin(), jewels.end());
    send(request);
}

void RenascenceModel::onElementJewelDestroyRes(const msg::ElementJewelDestroyRes& reply)
{
    events.dispatch(SPRITE_DESTORY_SUCCESS, withoutEmpty(prizesOf(reply)));
}
