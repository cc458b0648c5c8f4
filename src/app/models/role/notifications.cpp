#include "app/manager/VantorSdk.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/heroes.h"
#include "app/models/RoleModel.h"
#include "app/models/logic/constants.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/fields.h"
#include "app/models/role/rows.h"
#include "app/rules/equipment.h"
#include "app/rules/protocol.h"
#include "app/rules/rates.h"
#include "table/items.pb.h"

/// Collects what a notification has changed. Events are dispatched once all of it has been applied.
struct RoleModel::Changes
{
    std::set<int64_t> kinds;
    FieldValues playerBefore; // the old values of what has changed
    HeroChange hero;
    HeroEntries equips;
    HeroEntries artifacts;
    ItemChange items;
    bool canCallHero = false; // a hero can be called who couldn't be before
    FieldValues arena, bounty, gve, guild;
    std::map<int64_t, FieldValues> mines;
    std::vector<int64_t> frames;

    bool has(int kind) const { return kinds.contains(kind); }
    /// Whether a hero may be able to grow now who couldn't before, or the other way round. `level` is the player's.
    bool affectsUpgrades(int64_t level) const
    {
        auto levelBefore = playerBefore.find(proto::PLAYER_LEVEL);
        bool levelChanged = levelBefore != playerBefore.end() && levelBefore->second != level;
        bool heroHasLevelledUp = hero.refresh, upgradeItemsChanged = items.refresh;
        return levelChanged || heroHasLevelledUp || upgradeItemsChanged || has(proto::EQUIP_CHANGED) ||
               has(proto::ARTIFACT_CHANGE);
    }
};

namespace {

/// Collects the values of a change for its event. `lastField` is the highest field that such a change can have.
void addFields(FieldValues& to, const msg::NotificationDelta& delta, int lastField)
{
    forEachField(delta, lastField + 1, [&](int field, int64_t value) { to[field] = value; });
}

}

/// Applies one change to the player's state. Some kinds belong to a feature's own model: `changes` takes their values
/// to its event.
void RoleModel::apply(const Delta& delta, Changes& changes)
{
    switch (delta.ident()) {
    case proto::PLAYER_CHANGED:
        playerChanged(delta, changes);
        break;
    case proto::PLAYER_STATS_CHANGED:
        playerStatsChanged(delta);
        break;
    case proto::HERO_CHANGED:
        heroChanged(delta, changes);
        break;
    case proto::EQUIP_CHANGED:
        equipChanged(delta, changes);
        break;
    case proto::ITEM_CHANGED:
        itemChanged(delta, changes);
        break;
    case proto::STAGE_CHANGED:
        stageChanged(delta);
        break;
    case proto::CHAPTER_CHANGED:
        chapterChanged(delta);
        break;
    case proto::ARENA_PLAYER_CHANGED:
        addFields(changes.arena, delta, proto::ARENA_PLAYER_RANK_DOWN);
        break;
    case proto::RED_POINT_CHANGED:
    case proto::EXTRA_RED_POINT_CHANGED:
    case proto::CROSS_RED_POINT_CHANGED:
        redDotsChanged(delta);
        break;
    case proto::TASK_CHANGED:
        taskChanged(delta);
        break;
    case proto::CARNIVAL_CHANGED:
        carnivalChanged(delta);
        break;
    case proto::DAILY_STATS_CHANGE:
        dailyStatsChanged(delta);
        break;
    case proto::BOUNTY_CHANGE:
        addFields(changes.bounty, delta, proto::BOUNTY_SCORE_STATUS);
        break;
    case proto::GVE_CHANGE:
        addFields(changes.gve, delta, proto::GVE_MAX_STAGE);
        changes.gve.erase(proto::GVE_MAX_STAGE); // the screen takes the highest stage from the tables
        break;
    case proto::ARTIFACT_CHANGE:
        artifactChanged(delta, changes);
        break;
    case proto::GUILD_INFO_CHANGE:
        addFields(changes.guild, delta, proto::GUILD_DONATE_PROGRESS);
        break;
    case proto::ACTIVITY_CHANGE:
        activityChanged(delta);
        break;
    case proto::DAILY_STAGE_CHANGED:
        dailyStageChanged(delta);
        break;
    case proto::FETTER_CHANGED:
        fetterChanged(delta);
        break;
    case proto::ELEMENT_JEWEL_CHANGE:
        elementJewelChanged(delta);
        break;
    case proto::ELEMENT_SPRITE_CHANGE:
        elementSpriteChanged(delta);
        break;
    case proto::DRAGON_CRYSTAL_CHANGE:
        dragonCrystalChanged(delta);
        break;
    case proto::MINING_MINERAL_CHAGE:
        addFields(changes.mines[delta.refer()], delta, proto::MINING_SCORE);
        break;
    case proto::DIPPER_TASK_CHANGED:
        dipperTaskChanged(delta);
        break;
    case proto::AVATAR_FRAME: // only passed on; nobody listens to its event at present
        changes.frames.assign(delta.data().begin(), delta.data().end());
        break;
    case proto::AVATAR_FRAME_CHANGE: // the frame that the player wears now
        avatarFrameChange(delta);
        break;
    case proto::SPELL_CHANGED: // these have no values to store; some have an event
    case proto::TALENT_CHANGED:
    case proto::PAGODA_PLAYER_CHANGED:
    case proto::GUILD_INVENTORY_CHANGE:
    case proto::SUBSCRIBE:
        break;
    default:
        return vz::logError("A notification of the unknown kind {}", delta.ident());
    }
    changes.kinds.insert(delta.ident());
}

void RoleModel::dealNotification(const msg::ClientNotification& notification)
{
    bool snapshotWaits = state_.roleSnapshot && !state_.isInitSuccess; // until `initLoadingData` applies it
    if (snapshotWaits) {
        state_.earlyNotifications.push_back(notification); // newer than the snapshot, so it is applied after that
        return;
    }
    Changes changes;
    for (auto& delta : notification.notifications())
        apply(delta, changes);
    if (std::exchange(bagChanged_, false))
        bagRedPointDeal();
    if (std::exchange(tasksChanged_, false))
        taskRedPointDeal();

    if (!state_.isInitSuccess) // while the game loads, no screen needs the events
        return;
    if (changes.has(proto::ITEM_CHANGED))
        app.events.dispatch(ITEM_INFO_CHANGED, changes.items);
    if (state_.ignoresNotifications) { // a screen holds back all other events
        state_.lastNotification = notification;
        return;
    }
    dispatchChanges(changes);
}

/// Dispatches the events that carry no data.
static void dispatchPlainEvents(const std::set<int64_t>& kinds)
{
    constexpr std::pair<int, vz::Event<>> PLAIN[] = {
        {proto::PLAYER_STATS_CHANGED, PLAYER_STATS_CHANGED},
        {proto::SPELL_CHANGED, HERO_SPELLS_CHANGED},
        {proto::STAGE_CHANGED, STAGE_CHANGED},
        {proto::CHAPTER_CHANGED, CHAPTER_CHANGED},
        {proto::PAGODA_PLAYER_CHANGED, PAGODA_PLAYER_CHANGED},
        {proto::RED_POINT_CHANGED, RED_POINT_CHANGED},
        {proto::EXTRA_RED_POINT_CHANGED, RED_POINT_CHANGED},
        {proto::CROSS_RED_POINT_CHANGED, RED_POINT_CHANGED},
        {proto::ACTIVITY_CHANGE, RED_POINT_CHANGED},
        {proto::TASK_CHANGED, TASK_CHANGED},
        {proto::CARNIVAL_CHANGED, CARNIVAL_CHANGED},
        {proto::TALENT_CHANGED, TALENT_CHANGED},
        {proto::DAILY_STATS_CHANGE, DAILY_STATS_CHANGED},
        {proto::DAILY_STAGE_CHANGED, DAILY_STAGE_INFO_CHANGED},
        {proto::FETTER_CHANGED, FETTER_CHANGED},
        {proto::ELEMENT_JEWEL_CHANGE, ELEMENT_JEWEL_CHANGED},
        {proto::ELEMENT_SPRITE_CHANGE, ELEMENT_SPRITE_CHANGED},
        {proto::DRAGON_CRYSTAL_CHANGE, DRAGON_CRYSTAL_CHANGED},
        {proto::DIPPER_TASK_CHANGED, DIPPER_TASK_CHANGED},
        {proto::AVATAR_FRAME_CHANGE, ROLE_FRAME_CHANGE},
    };
    for (auto& [kind, event] : PLAIN)
        if (kinds.contains(kind))
            app.events.dispatch(event);
}

void RoleModel::dispatchChanges(const Changes& changes) const
{
    auto& events = app.events;
    if (changes.canCallHero)
        events.dispatch(HEROE_CARDS_ENOUGH);
    if (changes.has(proto::PLAYER_CHANGED))
        events.dispatch(PLAYER_INFO_CHANGED, changes.playerBefore);
    if (changes.has(proto::HERO_CHANGED))
        events.dispatch(HEROES_CHANGED, changes.hero);
    if (changes.has(proto::EQUIP_CHANGED))
        events.dispatch(HERO_EQUIP_CHANGED, changes.equips);
    if (changes.has(proto::ARENA_PLAYER_CHANGED))
        events.dispatch(ARENA_PLAYER_INFO_CHANGED, changes.arena);
    if (changes.has(proto::BOUNTY_CHANGE))
        events.dispatch(BOUNTY_CHANGED, changes.bounty);
    if (changes.has(proto::GVE_CHANGE))
        events.dispatch(GVE_NOTIFY, changes.gve);
    if (changes.has(proto::ARTIFACT_CHANGE))
        events.dispatch(ARTIFACT_CHANGED, changes.artifacts);
    if (changes.has(proto::GUILD_INFO_CHANGE))
        events.dispatch(GUILD_INFO_CHANGED, changes.guild);
    if (changes.has(proto::MINING_MINERAL_CHAGE))
        events.dispatch(MINE_INFO_CHANGED, changes.mines);
    if (changes.has(proto::AVATAR_FRAME))
        events.dispatch(AVATAR_FRAME_CHANGED, changes.frames);
    dispatchPlainEvents(changes.kinds);
    if (changes.affectsUpgrades(getRoleLevel()))
        events.dispatch(HERO_RED_POT_EVENT);
    events.dispatch(NOTIFY_DEAL_COMPLETED);
}

void RoleModel::setIgnore(bool ignores)
{
    state_.ignoresNotifications = ignores;
    if (ignores)
        return;
    if (auto last = std::exchange(state_.lastNotification, {}))
        dealNotification(*last); // applying it again changes nothing: it has new values, not differences
}

// --- the handlers that report to the packet

/// Tells the publisher's SDK.
static void reportLevelUp(int64_t level)
{
    constexpr int SDK_LEVEL = 5;
    app.vantorsdk->setGameData(SDK_LEVEL, std::to_string(level));
    app.vantorsdk->onGameEvent("levelUp");
}

/// Takes over the player's new values, such as his level, and returns the former ones.
static FieldValues setPlayerFields(msg::RoleInfo& role, const msg::NotificationDelta& delta)
{
    constexpr struct
    {
        int64_t (msg::RoleInfo::*get)() const;
        void (msg::RoleInfo::*set)(int64_t);
    } FIELDS[] = {{&msg::RoleInfo::level, &msg::RoleInfo::set_level},
                  {&msg::RoleInfo::xp, &msg::RoleInfo::set_xp},
                  {&msg::RoleInfo::vip, &msg::RoleInfo::set_vip},
                  {&msg::RoleInfo::vip_xp, &msg::RoleInfo::set_vip_xp},
                  {&msg::RoleInfo::ability, &msg::RoleInfo::set_ability}};
    FieldValues before;
    forEachField(delta, std::size(FIELDS), [&](int field, int64_t value) {
        before[field] = (role.*FIELDS[field].get)();
        (role.*FIELDS[field].set)(value);
    });
    role.set_level(clampedLevel(role.level())); // a faulty message may have an impossible one
    return before;
}

void RoleModel::playerChanged(const Delta& delta, Changes& changes)
{
    auto& role = state_.role;
    auto before = setPlayerFields(role, delta);
    tasksChanged_ = true; // what a task needs depends on the level

    auto level = before.find(proto::PLAYER_LEVEL);
    if (level != before.end() && level->second < role.level()) {
        state_.levelBefore = level->second;
        reportLevelUp(role.level());
    }
    for (auto& [field, value] : before) {
        // A notification can have several level-ups. Its event tells the level before the first of them.
        bool isFurtherLevelUp = field == proto::PLAYER_LEVEL && changes.playerBefore.contains(field);
        if (!isFurtherLevelUp)
            changes.playerBefore[field] = value;
    }
    if (changes.playerBefore.contains(proto::PLAYER_LEVEL))
        setOldEnergyAndPower(); // for the panel that shows how much energy the level-up has given

    auto abilityBefore = before.find(proto::PLAYER_ABILITY);
    bool hasRisen = abilityBefore != before.end() && abilityBefore->second < role.ability();
    if (hasRisen && !state_.heroViewIsOpen) // on the heroes' screen the player only sees what the hero gains
        app.events.dispatch(SHOW_ABILITY_TIPS,
                            {.playerFlag = true, .old_ability = abilityBefore->second, .ability = role.ability()});
}

namespace {

using Hero = msg::HeroRecord;

struct HeroField
{
    int64_t (Hero::*get)() const;
    void (Hero::*set)(int64_t);
};

/// How to get and set a plain value of a hero's record; null for fields that are handled elsewhere.
const HeroField* heroField(int field)
{
    static const std::map<int, HeroField> FIELDS = {
        {proto::HERO_GRADE, {&Hero::grade, &Hero::set_grade}},
        {proto::HERO_STAR, {&Hero::star, &Hero::set_star}},
        {proto::HERO_STAR_LEVEL, {&Hero::star_level, &Hero::set_star_level}},
        {proto::HERO_XP, {&Hero::xp, &Hero::set_xp}},
        {proto::HERO_LEVEL, {&Hero::level, &Hero::set_level}},
        {proto::HERO_ABILITY, {&Hero::ability, &Hero::set_ability}},
        {proto::HERO_FRIENDSHIP, {&Hero::friendship, &Hero::set_friendship}},
        {proto::NORMAL_ATTACK_SPELL, {&Hero::normal_attack_spell, &Hero::set_normal_attack_spell}},
        {proto::AUREOLE, {&Hero::aureole, &Hero::set_aureole}},
        {proto::ADVANCE_EXP, {&Hero::advance_exp, &Hero::set_advance_exp}},
        {proto::ADVANCE_LEVEL, {&Hero::advance_level, &Hero::set_advance_level}},
        {proto::HERO_QUALITY, {&Hero::quality, &Hero::set_quality}},
    };
    auto found = FIELDS.find(field);
    return found == FIELDS.end() ? nullptr : &found->second;
}

struct HeroAttribute
{
    int id;
    double scale; // what the server sends for 1
};

/// The attribute that a field has; null for other fields.
const HeroAttribute* heroAttribute(int field)
{
    constexpr double AS_IT_IS = 1;
    static const std::map<int, HeroAttribute> ATTRIBUTES = {
        {proto::HERO_MAX_HP, {logic::UNIT_ATTR_MAX_HP, AS_IT_IS}},
        {proto::HERO_ATTACK, {logic::UNIT_ATTR_ATTACK, AS_IT_IS}},
        {proto::HERO_DEFENCE, {logic::UNIT_ATTR_DEFENCE, AS_IT_IS}},
        {proto::HERO_AGILITY, {logic::UNIT_ATTR_AGILITY, AS_IT_IS}},
        {proto::HERO_CRIT_PROB, {logic::UNIT_ATTR_CRIT_PROB, RATE_UNIT}},
        {proto::HERO_ANTI_CRIT_PROB, {logic::UNIT_ATTR_ANTI_CRIT_PROB, RATE_UNIT}},
        {proto::HERO_BLOCK_PROB, {logic::UNIT_ATTR_BLOCK_PROB, RATE_UNIT}},
        {proto::HERO_ANTI_BLOCK_PROB, {logic::UNIT_ATTR_ANTI_BLOCK_PROB, RATE_UNIT}},
        {proto::HERO_GIVE_DMG_MUL, {logic::UNIT_ATTR_GIVE_DMG_MUL, RATE_UNIT}},
        {proto::HERO_GET_DMG_MUL, {logic::UNIT_ATTR_GET_DMG_MUL, RATE_UNIT}},
        {proto::HERO_IGNORE_DEFENCE_MU, {logic::UNIT_ATTR_IGNORE_DEFENCE_MUL, RATE_UNIT}},
    };
    auto found = ATTRIBUTES.find(field);
    return found == ATTRIBUTES.end() ? nullptr : &found->second;
}

/// Sets a hero's talents back to those of a hero who begins his training: three attributes, which are at 0.
void resetTalents(Hero& record)
{
    constexpr int ATTACK = 2001, DEFENCE = 3001, LIFE = 1001; // classes of bonuses
    record.clear_talent_info();
    for (int type : {ATTACK, DEFENCE, LIFE}) {
        auto attr = record.mutable_talent_info()->mutable_attr()->add_attrs();
        attr->set_type(type);
        attr->set_value(0);
    }
}

}

/// The hero whom a change is about. Null if the player doesn't have him, which is only right while the game loads: the
/// heroes come after the first notifications, with these changes in them.
static HeroModel* changedHero(const RoleModel& role, const msg::NotificationDelta& delta)
{
    auto hero = role.getHeroByHeroEntry(delta.refer());
    if (!hero && role.isInitSuccess())
        vz::logError("A change of hero {}, whom the player hasn't got", delta.refer());
    return hero;
}

/// Takes over a hero's new values, and returns the former ones of the plain fields.
static FieldValues setHeroFields(HeroModel& hero, const msg::NotificationDelta& delta)
{
    FieldValues before;
    forEachField(delta, proto::HERO_TALENT_CLERAR + 1, [&](int field, int64_t value) {
        if (auto plain = heroField(field)) {
            before[field] = (hero.record.*plain->get)();
            (hero.record.*plain->set)(value);
        } else if (auto attribute = heroAttribute(field)) {
            hero.setAttr(attribute->id, static_cast<double>(value) / attribute->scale);
        } else if (field >= proto::SPELL0 && field <= proto::SPELL2) {
            hero.setSpell(field - proto::SPELL0 + 1, value);
        } else if (field >= proto::STAR_ITEM0 && field <= proto::STAR_ITEM3) {
            hero.setStarItem(field - proto::STAR_ITEM0 + 1, value);
        } else if (field == proto::HERO_TALENT_CLERAR) {
            resetTalents(hero.record);
        }
    });
    return before;
}

void RoleModel::heroChanged(const Delta& delta, Changes& changes)
{
    auto hero = changedHero(*this, delta);
    if (!hero)
        return;
    auto before = setHeroFields(*hero, delta);
    auto& record = hero->record;
    auto rose = [&](int field, int64_t now) { return before.contains(field) && before[field] < now; };
    // The event has room for one hero. If several have changed, their former values mix; nobody reads them at present.
    changes.hero.hero_entry = hero->entry();
    changes.hero.refresh |=
        rose(proto::HERO_LEVEL, record.level()) || rose(proto::ADVANCE_LEVEL, record.advance_level());
    for (auto& [field, value] : before)
        changes.hero.before[field] = value;
    if (rose(proto::HERO_ABILITY, record.ability()))
        app.events.dispatch(
            SHOW_ABILITY_TIPS,
            {.playerFlag = false, .old_ability = before[proto::HERO_ABILITY], .ability = record.ability()});
}

/// Takes over new values of a hero's piece of equipment. The first value says which piece it is.
void RoleModel::equipChanged(const Delta& delta, Changes& changes)
{
    auto hero = changedHero(*this, delta);
    if (!hero)
        return;
    // Only his weapon is checked: until it is awakened, the awakening of any other piece counts as his first, too.
    bool hasAwakenedNone = hero->canAwakenEquipNotify(WEAPON_SLOT);
    int64_t position = 0;
    using Equip = msg::HeroEquipRecord;
    constexpr void (Equip::*SETTERS[])(int64_t) = {nullptr, // the position
                                                   &Equip::set_quality,
                                                   &Equip::set_exp,
                                                   &Equip::set_level,
                                                   &Equip::set_awaken_level,
                                                   &Equip::set_refine_level,
                                                   &Equip::set_refine_exp};
    forEachField(delta, std::size(SETTERS), [&](int field, int64_t value) {
        if (field == proto::EQUIP_POSITION)
            position = value;
        else if (position >= 0 && position < hero->record.equips_size())
            (hero->record.mutable_equips(static_cast<int>(position))->*SETTERS[field])(value);
        if (field == proto::EQUIP_AWAKEN_LEVEL && hasAwakenedNone)
            hero->setEquipAwakenFlag(true); // notes the first awakening on the device
    });
    changes.equips.insert(hero->entry());
}

/// Whether the new amount of soul stones is the first that suffices to call their hero, who has the same entry.
static bool makesHeroCallable(const RoleModel& role, int64_t item, int64_t amount)
{
    int64_t needed = app.configUtils->getActiveHeroGhostStoneCount(item); // 0: not a soul stone
    return needed > 0 && role.getItemNum(item) < needed && amount >= needed && !role.getHeroByHeroEntry(item);
}

/// The player's record of an item. An item that he never had gets one, with its new amount. Null if the tables don't
/// have the item.
static OwnedItem* recordOf(ById<OwnedItem>& inventory, int64_t entry, int64_t newAmount)
{
    if (auto held = inventory.find(entry); held != inventory.end())
        return &held->second;
    auto info = app.configUtils->getItemInfoByEntry(entry);
    if (!info) {
        vz::logError("An item {} that the tables don't know", entry);
        return nullptr;
    }
    return &inventory.emplace(entry, OwnedItem{entry, newAmount, info}).first->second;
}

/// Takes over new amounts of items. The change has pairs: an item's entry and its new amount.
void RoleModel::itemChanged(const Delta& delta, Changes& changes)
{
    state_.lastChangedItems.clear();
    int64_t energyBefore = getEnergy(), vitalityBefore = getVitality();
    for (int i = 0; i + 1 < delta.data_size(); i += 2) {
        int64_t entry = delta.data(i), amount = delta.data(i + 1);
        state_.lastChangedItems.insert(entry);
        if (makesHeroCallable(*this, entry, amount))
            changes.canCallHero = true;
        auto held = recordOf(state_.inventory, entry, amount);
        if (!held)
            continue;
        changes.items.amounts[entry] = held->amount; // the amount before; of an item that is new to him, the new one
        held->amount = amount;
        if (held->info && isHeroUpgradeItem(held->info->class_()))
            changes.items.refresh = true;
    }
    bool hasGainedSome = getEnergy() > energyBefore || getVitality() > vitalityBefore;
    if (hasGainedSome) // perhaps by a level-up: its panel shows how much the player had before that
        setOldEnergyAndPower();
    bagChanged_ = true;
}

static void setFields(msg::ArtifactRecord& record, const FieldValues& fields)
{
    using Record = msg::ArtifactRecord;
    constexpr void (Record::*SETTERS[])(int64_t) = {
        nullptr, // ARTIFACT_OP says what happened to the artifact, and isn't part of its record
        &Record::set_entry,
        &Record::set_hero_entry,
        &Record::set_position,
        &Record::set_exp,
        &Record::set_level,
        &Record::set_refine_part,
        &Record::set_refine_level};
    for (auto& [field, value] : fields) {
        if (field >= proto::ARTIFACT_REFIN_GEMSTONE0) {
            while (record.gemstone_size() < GEM_SOCKETS)
                record.add_gemstone(0);
            record.set_gemstone(field - proto::ARTIFACT_REFIN_GEMSTONE0, value);
        } else if (SETTERS[field]) {
            (record.*SETTERS[field])(value);
        }
    }
}

/// Adds, removes, upgrades, equips or unequips an artifact. The events here go out once for each artifact, so they
/// don't wait for the rest of the notification.
void RoleModel::artifactChanged(const Delta& delta, Changes& changes)
{
    auto fields = readFields(delta, proto::ARTIFACT_REFIN_GEMSTONE0 + GEM_SOCKETS);
    int64_t id = delta.refer();
    auto found = state_.artifacts.find(id);
    int64_t heroBefore = found == state_.artifacts.end() ? 0 : found->second.record.hero_entry();
    auto operation = fields.find(proto::ARTIFACT_OP);
    if (operation != fields.end() && operation->second == OPTION::REMOVE) {
        std::erase(state_.wornArtifacts[heroBefore], id);
        state_.artifacts.erase(id);
        app.events.dispatch(ARTIFACT_CHANGE_MASTER);
        return;
    }
    if (found == state_.artifacts.end()) {
        if (!fields.contains(proto::ARTIFACT_ENTRY))
            return vz::logError("A change of artifact {}, which the player hasn't got", id);
        found = state_.artifacts.try_emplace(id).first;
        found->second.record.set_id(id);
    }
    auto& [record, info] = found->second;
    setFields(record, fields);
    info = infoOfArtifact(record.entry());

    int64_t hero = record.hero_entry();
    bool hasMoved = hero != heroBefore && !found->second.isMaterial(); // no hero can wear a material
    if (hasMoved) {
        std::erase(state_.wornArtifacts[heroBefore], id);
        if (hero)
            state_.wornArtifacts[hero].push_back(id);
        // The event names one hero for each artifact: who wears it now or, if nobody does, who took it off.
        changes.artifacts.insert(hero ? hero : heroBefore);
        if (hero)
            app.events.dispatch(ARTIFACT_SET_NOTIFY);
    }
    app.events.dispatch(ARTIFACT_CHANGE_MASTER);
}
