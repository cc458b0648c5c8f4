#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/logic/constants.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/attributes.h"
#include "message/hero.pb.h"
#include "table/growth.pb.h"
#include "vz/Json.h"
#include "vz/Storage.h"

namespace {

constexpr int TEXT_HERO_MISSING = 500000966;

/// The strongest first; of equals the one with more potential, then the higher entry.
bool isBefore(const HeroModel* a, const HeroModel* b)
{
    auto rank = [](const HeroModel* hero) {
        return std::tuple(hero->ability(), hero->qualityInfo().protential(), hero->entry());
    };
    return rank(a) > rank(b);
}

msg::HeroRecord untrained(const table::HeroInfo& info)
{
    constexpr int64_t FIRST_QUALITY = 10; // of equipment
    msg::HeroRecord record;
    record.set_entry(info.entry());
    record.set_quality(info.quality());
    for (int position = 0; position < info.equip_size(); position++) {
        auto equip = record.add_equips();
        equip->set_entry(info.equip(position));
        equip->set_position(position);
        equip->set_hero_entry(info.entry());
        equip->set_quality(FIRST_QUALITY);
    }
    return record;
}

/// The values of an untrained hero's attributes: his own on level 1, and those of his equipment.
std::map<int64_t, double> valuesOf(const HeroModel& hero, const msg::HeroRecord& record)
{
    constexpr int64_t FIRST_GRADE = 0;
    AttributeBonuses bonuses;
    int64_t heroAtHisQuality = hero.qualityInfo().sub_entry(); // the tables have an entry for each quality of a hero
    if (auto grade = app.configUtils->getHeroUpgradeInfo(heroAtHisQuality, FIRST_GRADE)) {
        auto classes = app.configUtils->getHeroGrowthClass(); // tell which attribute each value of the row raises
        addBonuses(bonuses, classes, grade->attr_base());
        addBonuses(bonuses, classes, grade->attr_grow()); // what a level brings
    }
    for (auto& equip : record.equips())
        if (auto row = app.configUtils->getEquipQualityConfig(equip.position(), equip.quality()))
            addBonuses(bonuses, row->attr_class(), row->attr_base());
    std::map<int64_t, double> values;
    for (auto& [bonusClass, bonus] : bonuses)
        values[attributeOfClass(bonusClass)] += bonus;
    return values;
}

/// A preview has these attributes. All others stay 0.
constexpr int PREVIEW_ATTRIBUTES[] = {
    logic::UNIT_ATTR_MAX_HP,          logic::UNIT_ATTR_ATTACK,         logic::UNIT_ATTR_DEFENCE,
    logic::UNIT_ATTR_CRIT_PROB,       logic::UNIT_ATTR_ANTI_CRIT_PROB, logic::UNIT_ATTR_BLOCK_PROB,
    logic::UNIT_ATTR_ANTI_BLOCK_PROB, logic::UNIT_ATTR_GIVE_DMG_MUL,   logic::UNIT_ATTR_GET_DMG_MUL};

/// A hero whom the player doesn't have, as he would get it: untrained.
std::shared_ptr<HeroModel> preview(const table::HeroInfo& info)
{
    auto record = untrained(info);
    auto hero = std::make_shared<HeroModel>(record, HeroModel::Preview);
    auto values = valuesOf(*hero, record);
    for (int id : PREVIEW_ATTRIBUTES)
        hero->setAttr(id, values[id]);
    return hero;
}
}

/// Updates or adds a hero. An existing object is kept, because screens hold pointers to it.
template<class Heroes>
static std::shared_ptr<HeroModel> put(Heroes& heroes, const msg::HeroRecord& record)
{
    auto& hero = heroes[record.entry()];
    if (hero)
        *hero = HeroModel(record);
    else
        hero = std::make_shared<HeroModel>(record);
    return hero;
}

static void applyArtifacts(RoleState& state, const msg::QueryMyselfHeroRes& snapshot)
{
    state.artifacts.clear();
    state.wornArtifacts.clear();
    for (auto& record : snapshot.artifacts()) {
        auto& artifact = state.artifacts[record.id()] = {record, infoOfArtifact(record.entry())};
        bool isWorn = !artifact.isUnequipped() && !artifact.isMaterial(); // no hero can wear a material
        if (isWorn)
            state.wornArtifacts[record.hero_entry()].push_back(record.id());
    }
}

static void applySpirits(RoleState& state, const msg::QueryMyselfHeroRes& snapshot)
{
    state.spirits.clear();
    state.lastChangedSpirit.reset(); // none has changed since this snapshot
    state.heroSpirits.clear();
    for (auto& spirit : snapshot.element_sprite()) {
        state.spirits[spirit.id()] = spirit;
        if (spirit.hero_entry())
            state.heroSpirits[spirit.hero_entry()].push_back(spirit.id());
    }
}

void RoleModel::applyHeroes(const msg::QueryMyselfHeroRes& snapshot)
{
    applyArtifacts(state_, snapshot);
    for (auto& record : snapshot.heroes())
        put(state_.heroes, record);
    applySpirits(state_, snapshot);
    state_.jewels.clear();
    for (auto& jewel : snapshot.element_jewel())
        state_.jewels[jewel.id()] = jewel;
    state_.crystals.clear();
    for (auto& crystal : snapshot.dragon_crystal())
        state_.crystals[crystal.id()] = crystal;
    createNotOwnedHeroModel();
}

/// Adds a new hero, and marks it as new for the collection book.
void RoleModel::onHeroGetNotify(const msg::HeroGetNotify& notice)
{
    auto& record = notice.hero();
    if (getHeroByHeroEntry(record.entry()))
        return; // repeated after a lost connection: by now the player may have trained the hero
    auto hero = put(state_.heroes, record);
    hero->calRedPot();
    createNotOwnedHeroModel(); // removes his preview, now that the player has him

    auto& storage = vz::Storage::get();
    auto key = getRoleIDAndDistrict();
    auto newHeroes = vz::readJsonQuietly(storage.getItem(key + "new_list"));
    if (!newHeroes.is_object())
        newHeroes = vz::Json::object();
    newHeroes[std::to_string(record.entry())] = 1;
    storage.setItem(key + "new_list", newHeroes.dump());
    storage.setItem(key + "new", "1"); // the book's own red dot
    app.events.dispatch(NEW_HERO, record);
}

/// Keeps a preview of each hero whom the player doesn't have: adds those that are missing, and removes those of heroes
/// whom he has got since.
void RoleModel::createNotOwnedHeroModel()
{
    auto stones = getGhostStone(); // tells of each such hero how many soul stones the player has
    // Lists of heroes have the previews in the order in which they were made. More stones don't change it later.
    std::ranges::stable_sort(stones, std::greater{},
                             [](auto& stone) { return std::pair(stone.info->quality(), stone.amount); });
    for (auto& stone : stones)
        if (!getNotOwnedHeroByEntry(stone.info->entry()))
            state_.previews.push_back(preview(*stone.info));
    std::erase_if(state_.previews, [&](auto& hero) { return getHeroByHeroEntry(hero->entry()); });
}

HeroModel* RoleBase::getHeroByHeroEntry(int64_t hero) const
{
    auto found = state_.heroes.find(hero);
    return found == state_.heroes.end() ? nullptr : found->second.get();
}

HeroModel* RoleBase::getNotOwnedHeroByEntry(int64_t hero) const
{
    auto found = std::ranges::find(state_.previews, hero, [](auto& each) { return each->entry(); });
    return found == state_.previews.end() ? nullptr : found->get();
}

HeroModel* RoleBase::getHeroModeByEntry(int64_t hero) const
{
    auto owned = getHeroByHeroEntry(hero);
    return owned ? owned : getNotOwnedHeroByEntry(hero);
}

RoleModel::Heroes RoleModel::getOrderHeroList() const
{
    Heroes heroes;
    for (auto& [entry, hero] : state_.heroes)
        heroes.push_back(hero.get());
    std::ranges::sort(heroes, isBefore);
    return heroes;
}

RoleModel::Heroes RoleModel::getOrderHeroesData(Order order) const
{
    auto heroes = getOrderHeroList();
    auto rest = std::ranges::stable_partition(heroes, [&](auto hero) { return isLineHero(hero->entry()); });
    if (order == Order::BondsFirst) {
        auto partners = getLineHeroFetterInfo();
        std::ranges::stable_partition(rest, [&](auto hero) { return partners.contains(hero->entry()); });
    } else if (order == Order::SpritesFirst) {
        // A hero with a single sprite stays among those without any. Only more sprites bring him forward.
        std::ranges::stable_sort(rest, std::greater{}, [&](auto hero) {
            size_t sprites = getHeroElementSprites(hero->entry()).size();
            return sprites > 1 ? sprites : 0;
        });
    }
    return heroes;
}

RoleModel::Heroes RoleModel::getAllHeroes() const
{
    auto heroes = getOrderHeroesData();
    for (auto& hero : state_.previews)
        heroes.push_back(hero.get());
    return heroes;
}

std::vector<RoleModel::GhostStone> RoleModel::getGhostStone() const
{
    std::vector<GhostStone> stones;
    auto partners = getLineHeroFetterInfo();
    for (auto& info : app.configUtils->getCanActiveHero()) {
        if (getHeroByHeroEntry(info.entry()))
            continue;
        int64_t amount = getItemNum(info.entry()); // a hero's soul stones are the item with his own entry
        stones.push_back({.info = &info,
                          .amount = amount,
                          .canActive = info.convert_num() <= amount,
                          .isFetter = partners.contains(info.entry())}); // shares a bond with the line-up
    }
    return stones;
}

bool RoleBase::heroOwnedFlagJudge(int64_t hero, bool saysIfNot) const
{
    bool owned = getHeroByHeroEntry(hero);
    if (!owned && saysIfNot)
        toast(TEXT_HERO_MISSING);
    return owned;
}

void RoleModel::setOldHeroList()
{
    state_.heroesBefore.clear();
    for (auto& [entry, hero] : state_.heroes)
        state_.heroesBefore.emplace(entry, *hero);
}

std::optional<RoleModel::HeroPair> RoleModel::getOneChangedHero(int64_t hero) const
{
    auto before = state_.heroesBefore.find(hero);
    auto now = getHeroByHeroEntry(hero);
    if (before == state_.heroesBefore.end() || !now)
        return {};
    return HeroPair{before->second, *now};
}

/// The heroes whose power has changed since `setOldHeroList`.
std::vector<RoleModel::HeroPair> RoleModel::getChangedHeroes() const
{
    std::vector<HeroPair> changed;
    for (auto& [entry, before] : state_.heroesBefore)
        if (auto now = getHeroByHeroEntry(entry); now && now->ability() != before.ability())
            changed.push_back({before, *now});
    return changed;
}

void RoleModel::heroActiveReq(int64_t hero)
{
    ask(&msg::HeroCallReq::set_hero_entry, hero);
}

void RoleModel::heroUpSpellReq(int64_t hero, int64_t spellIndex)
{
    msg::HeroUpSpellReq request;
    request.set_hero_entry(hero);
    request.set_hero_spell_index(spellIndex);
    request.set_level(0); // always; the server raises the spell by one
    send(request);
}

/// Exchanges universal soul stones (`godItem`) for those of one hero (`soulItem`).
void RoleModel::soulStoneConvertReq(int64_t godItem, int64_t soulItem, int64_t amount)
{
    conversion_ = {soulItem, amount}; // what the player gets: the reply doesn't say it
    msg::SoulStoneConvertReq request;
    request.set_god_item(godItem);
    request.set_soul_item(soulItem);
    request.set_amount(amount);
    send(request);
}

void RoleModel::sendUpgrade(const Message& request, int kind, int64_t position)
{
    send(request);
    // The screen shows the hero's new attributes as soon as they arrive, which is before the reply. So it has to know
    // now what they come from.
    app.events.dispatch(GROWTH_REQUESTED, {kind, position});
}

bool RoleModel::canHeroUpdate() const
{
    auto canGrow = [this](int64_t entry) {
        auto hero = entry ? getHeroByHeroEntry(entry) : nullptr;
        return hero && hero->canAttrUpdate();
    };
    return std::ranges::any_of(getLineInfo(), canGrow) || std::ranges::any_of(getGhostStone(), &GhostStone::canActive);
}

void RoleModel::lineHeroFetterJudge(int64_t wanted) const
{
    constexpr int64_t ALL_HEROES = 0;
    for (int64_t entry : getLineInfo()) {
        auto hero = getHeroByHeroEntry(entry);
        if (hero && (wanted == ALL_HEROES || wanted == entry))
            hero->fetterOpenShowJudge();
    }
}
