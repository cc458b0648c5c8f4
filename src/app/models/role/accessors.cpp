#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/rules/vip.h"

// Getters and setters of the state.

const RoleState& RoleModel::state() const
{
    return state_;
}

bool RoleModel::isInitSuccess() const
{
    return state_.isInitSuccess;
}

// --- player

int64_t RoleBase::getRoleId() const
{
    return state_.role.id();
}

const std::string& RoleBase::getRoleGuid() const
{
    return state_.role.guid();
}

int64_t RoleBase::getDistrict() const
{
    return state_.role.district();
}

const std::string& RoleBase::getServerName() const
{
    return state_.role.server_name();
}

const std::string& RoleBase::getNickName() const
{
    return state_.role.nickname();
}

void RoleModel::setNickName(const std::string& name)
{
    state_.role.set_nickname(name);
}

int64_t RoleBase::getAvatar() const
{
    return state_.role.avatar();
}

void RoleModel::setAvatar(int64_t avatar)
{
    state_.role.set_avatar(avatar);
}

int64_t RoleBase::getRoleFrame() const
{
    return state_.role.frame();
}

void RoleModel::setRoleFrame(int64_t frame)
{
    state_.role.set_frame(frame);
}

int64_t RoleBase::getPlayerModel() const
{
    return state_.role.model();
}

void RoleModel::setPlayerModel(int64_t model)
{
    state_.role.set_model(model);
}

int64_t RoleBase::getRoleLevel() const
{
    return state_.role.level();
}

int64_t RoleBase::getRoleExp() const
{
    return state_.role.xp();
}

int64_t RoleBase::getVip() const
{
    return state_.role.vip();
}

int64_t RoleBase::getVipExp() const
{
    return state_.role.vip_xp();
}

int64_t RoleBase::getTotalAbility() const
{
    return state_.role.ability();
}

int64_t RoleModel::getCreatedTime() const
{
    return state_.role.created();
}

int64_t RoleBase::getRoleCreatedDays() const
{
    return state_.role.has_create_day() ? state_.role.create_day() : 1;
}

int64_t RoleModel::getCommented() const
{
    return state_.role.commented();
}

void RoleModel::setCommented(int64_t bits)
{
    state_.role.set_commented(bits);
}

const std::string& RoleBase::getPhone() const
{
    return state_.role.phone();
}

void RoleModel::setPhone(const std::string& phone)
{
    state_.role.set_phone(phone);
}

int64_t RoleModel::get_server_open_time() const
{
    return state_.serverOpenTime;
}

int64_t RoleBase::getServerOpenDays() const
{
    return state_.serverOpenDays;
}

msg::RoleStats& RoleBase::getRoleStats()
{
    return state_.stats;
}

bool RoleBase::isInGuild() const
{
    return state_.stats.guild_id() != 0;
}

bool RoleModel::getLevelUpFlag() const
{
    return state_.levelUpFlag;
}

void RoleModel::setLevelUpFlag(bool flag)
{
    state_.levelUpFlag = flag;
}

int RoleModel::getHomeBgStat() const
{
    return state_.homeBgStat;
}

void RoleModel::setHomeBgStat(int stat)
{
    state_.homeBgStat = stat;
}

void RoleModel::setTransferTimes()
{
    state_.stats.set_transfer_times(state_.stats.transfer_times() + 1);
}

// --- inventory

const ById<OwnedItem>& RoleModel::getInventory() const
{
    return state_.inventory;
}

const std::set<int64_t>& RoleModel::getLastChangedItemList() const
{
    return state_.lastChangedItems;
}

bool RoleModel::getBagRedStatus() const
{
    return state_.bagDot;
}

// --- stages

const ById<msg::StageRecord>& RoleModel::getStages() const
{
    return state_.stages;
}

const ById<msg::ChapterRecord>& RoleModel::getChapters() const
{
    return state_.chapters;
}

ById<msg::DailyChapterRecord>& RoleModel::getDailyChapters()
{
    return state_.dailyChapters;
}

const std::map<int64_t, ById<msg::DailyStageRecord>>& RoleModel::getDailyStages() const
{
    return state_.dailyStages;
}

// --- heroes

const ById<std::shared_ptr<HeroModel>>& RoleModel::getHeroList() const
{
    return state_.heroes;
}

int64_t RoleBase::getHeroCount() const
{
    return static_cast<int64_t>(state_.heroes.size());
}

const std::vector<std::shared_ptr<HeroModel>>& RoleModel::getNotOwnedHeroes() const
{
    return state_.previews;
}

bool RoleModel::isHeroView() const
{
    return state_.heroViewIsOpen;
}

void RoleModel::setHeroView(bool open)
{
    state_.heroViewIsOpen = open;
}

// --- line-ups

int64_t RoleModel::getTeamSpellIndex() const
{
    return state_.role.has_team_spell() ? state_.role.team_spell() : 1;
}

void RoleModel::setTeamSpellIndex(int64_t spell)
{
    state_.role.set_team_spell(spell);
}

bool RoleModel::getLineUpReq() const
{
    return state_.lineUpRequested;
}

void RoleModel::setLineUpReq(bool requested)
{
    state_.lineUpRequested = requested;
}

// --- equipment and artifacts

const ById<Artifact>& RoleModel::getAllArtifacts() const
{
    return state_.artifacts;
}

const ById<msg::RuneRecord>& RoleModel::getRunes() const
{
    return state_.runes;
}

// --- spirits, crystals, dragon souls

const ById<msg::ElementSpriteRecord>& RoleModel::getElementSprites() const
{
    return state_.spirits;
}

const ById<msg::ElementSpriteRecord>& RoleModel::getOldElementSprites() const
{
    return state_.spiritsBefore;
}

const ById<msg::ElementJewelRecord>& RoleModel::getElementJewels() const
{
    return state_.jewels;
}

const ById<msg::DragonCrystalRecord>& RoleModel::getDragonCrystals() const
{
    return state_.crystals;
}

void RoleModel::reloadDragonSoulInfo(const ById<msg::DragonSoulRecord>& souls)
{
    state_.dragonSouls = souls;
}

// --- red dots

void RoleModel::setRedPointState(int64_t function, int64_t state)
{
    state_.redDots[std::to_string(function)] = state;
}

// --- tasks

const ById<msg::TaskRecord>& RoleModel::getTasks() const
{
    return state_.tasks;
}

const ById<msg::TaskRecord>& RoleModel::getSpecialTasks() const
{
    return state_.specialTasks;
}

const std::map<int64_t, int64_t>& RoleModel::getCarnivalShop() const
{
    return state_.carnivalShop;
}

const std::vector<msg::DipperTask>& RoleModel::getDipperTasks() const
{
    return state_.dipperTasks;
}

const std::vector<msg::DipperTask>& RoleModel::getPrevDipperTasks() const
{
    return state_.prevDipperTasks;
}

int64_t RoleModel::getLastTalentEntry() const
{
    return state_.stats.last_talent_entry();
}

void RoleModel::setLastTalentEntry(int64_t talent)
{
    state_.stats.set_last_talent_entry(talent);
}

// --- activities

const std::vector<SimpleActivity>& RoleModel::getSimpleData() const
{
    return state_.simpleData;
}

const msg::ClientActivitySwitch& RoleModel::getTarotTime() const
{
    return state_.tarotTime;
}

bool RoleModel::getHomeUIActivityRed(int64_t function) const
{
    return state_.homeActivityDots.contains(function);
}

void RoleModel::setLimitedGodFlag(bool open)
{
    state_.timedHeroIsOpen = open;
}

bool RoleModel::getRecoveryFlag() const
{
    return state_.canRecoverMissedPrizes;
}

void RoleModel::setRecoveryFlag(bool flag)
{
    state_.canRecoverMissedPrizes = flag;
}

const std::optional<msg::FundQueryRes>& RoleModel::getFund() const
{
    return state_.fund;
}

const std::vector<msg::LoginAccumulateData>& RoleModel::getLoginAccumulate() const
{
    return state_.loginAccumulate;
}

const std::optional<msg::QueryPayBackPlayerRes>& RoleModel::getPayBack() const
{
    return state_.payBack;
}

void RoleModel::setPayBack()
{
    state_.stats.set_pay_back_status(PAY_BACK_DONE);
}

int64_t RoleModel::getLuckWishRed() const
{
    return state_.luckWishDot;
}

void RoleModel::setLuckWishRed(int64_t dot)
{
    state_.luckWishDot = dot;
}

const std::vector<int64_t>& RoleModel::getMonsterList() const
{
    return state_.monstersInBook;
}
