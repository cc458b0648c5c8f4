#pragma once
#include "app/config/Rows.h"
#include "app/manager/constants/heroes.h"
#include "app/models/ModelBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/gains.h"
#include "message/artifact.pb.h"
#include "message/hero.pb.h"
#include "message/login.pb.h"
#include "message/practice.pb.h"
#include "table/contests.pb.h"

/// How heroes are developed: the requests of the hero screens, what a step of growth brought, and the masteries of the
/// shown hero's equipment. Each hero screen has one of its own.
class SlayersModel : public ModelBase
{
public:
    SlayersModel();

    // --- requests; what they change comes as changes of the player's state
    void heroUpSpellReq(int64_t hero, int64_t spellIndex, int64_t level = 0);
    void syncSpellPointReq() { send(msg::SyncSpellPointReq()); }
    void buySpellPointReq() { once(msg::BuySpellPointReq()); }
    void queryBuySpellPointReq() { send(msg::QueryBuySpellPointReq()); }
    void heroEquipAwakenReq(int64_t hero, int64_t position);
    void heroEquipDownStarReq(int64_t hero, int64_t position);
    /// Lays an item into a place of the star from 0, or with `onekey` all that there are.
    void itemComposeReq(int64_t hero, int64_t position, bool onekey = false);
    void talentUp(int64_t hero, int64_t kind, int64_t num);
    void talentUpConfirm(int64_t hero, bool saves);
    /// A try to break through.
    void heroAdvanceReq(int64_t hero);
    void artifactSetReq(int64_t id, int64_t hero, int position);
    void artifactUnsetReq(int64_t id);
    void artifactChangeReq(int64_t fromId, int64_t toId, int position);
    /// Dropped when the last one is less than a moment ago.
    void artifactUpgradeReq(int64_t id, const std::vector<int64_t>& eaten, int64_t level, int64_t exp);
    void xqFuwenRqst(int64_t artifact, int64_t gem, int place);
    void removeFuwenRqst(int64_t artifact, int place);
    void fushiHeChengRqst(int64_t gem, int64_t amount);
    void oneKeyHeChengRqst() { once(msg::ArtifactGemstoneComposeAllReq()); }

    // --- ways of earlier versions (practice.cpp)
    /// What the heroes have practised; after every change PRACTICE_CHANGED.
    void practiceQueryReq() { send(msg::PracticeQueryReq()); }
    const msg::HeroPractice& getPractice(int64_t hero) const;
    /// A free rune, or with id 0 one that is drawn on an item first.
    void runeSetReq(int64_t id, int64_t item, int64_t hero, int position);
    void runeUnsetReq(int64_t hero, int position);
    /// New attributes, but for those whose bits are set.
    void runeRefreshReq(int64_t id, int64_t locks, bool diamond);
    void runeRefreshConfirmReq(int64_t id, bool ok);
    void queryRuneAbility(int64_t hero) { ask(&msg::QueryRuneAbilityReq::set_hero_entry, hero); }
    int64_t getRuneAbility(int64_t hero) const;
    const msg::RuneRecord* getRune(int64_t hero, int position) const;
    /// New attributes that nobody has decided on yet.
    const msg::RuneRecord* getRedrawn(int64_t rune) const;
    void heroTrainReq(int64_t hero, int64_t catalog, int64_t number);
    void heroTrainConfirmReq(int64_t hero, bool ok);
    /// Who was trained last, while nobody has said whether it is kept; else 0.
    int64_t getUndecidedHero() const { return getPractice(trainedHero_).trying().empty() ? 0 : trainedHero_; }
    /// His power with it.
    int64_t getTriedAbility() const { return triedAbility_; }
    /// What the player has that a hero's spirit takes, what nothing else needs first.
    static std::vector<int64_t> getMagicFood();
    /// Without items diamonds pay for that level.
    void heroMagicLevelupReq(int64_t hero, int64_t place, int64_t level, const std::vector<int64_t>& items = {},
                             const std::vector<int64_t>& amounts = {});

    // --- what players say of a hero
    static constexpr vz::Event<std::vector<msg::TopicComment>> QUERY_HERO_DISCUSS_RES{"QUERY_HERO_DISCUSS_RES"};
    /// Those whose votes have changed.
    static constexpr vz::Event<std::vector<msg::TopicComment>> UPORDOWN_HERO_DISCUSS_RES{"UPORDOWN_HERO_DISCUSS_RES"};
    void requestDiscussPanel(int64_t hero = 0);
    void sendDiscussUpOrDown(int64_t comment, bool isUp);
    void sendDiscussContent(const std::string& words);

    // --- what a step brought
    /// The hero as he is before it.
    void setOldHeroData(const HeroModel* hero);
    const HeroModel* getOldHeroData() const { return before_ ? &*before_ : nullptr; }
    const std::optional<msg::ArtifactRecord>& getOldArtifact(int slot) const { return artifactsBefore_[slot]; }
    /// What rose since then.
    std::vector<AttrLine> getHeroChangedAttrList(const HeroModel& hero) const;
    /// What the last grade alone brought, and the last step of the stars.
    static std::vector<AttrLine> getEvolutionAttr(const HeroModel& hero);
    std::vector<AttrLine> getStarUpAttr(const HeroModel& hero) const;

    // --- masteries: a group is as good as its weakest piece
    struct Master
    {
        MasterTrack type;
        int64_t curLevel = 0, nextLevel = 0; // next 0: there is no more
    };
    /// The shown hero; his masteries are taken up in silence.
    void setHeroData(const HeroModel& hero);
    /// With `tells` a mastery that has risen raises HERO_EQUIP_MASTER_CHANGED.
    void equipInfoUpdate(bool tells);
    const std::vector<Master>& masters() const { return masters_; }
    static Rows<table::MasterInfo> getMasterInfo(int64_t track);
    static Master getCurAndNextLevel(MasterTrack track, int64_t value);
    /// What the group is measured by: levels, qualities or refinements.
    static int64_t groupValue(MasterTrack track, const HeroModel& hero);

private:
    void grow(const Message& request, int kind, int64_t position = 0);
    void hearReplies();
    void talentKept(const msg::TalentUpgradeConfirmRes& reply);
    void composedAll(const msg::ArtifactGemstoneComposeAllRes& reply);
    void queried(const msg::TopicQueryCommentRes& reply);
    void voted(const msg::TopicReviewCommentRes& reply);
    void posted(const msg::TopicSubmitCommentRes& reply);

    void hearPractice();
    void practised(const msg::PracticeQueryRes& reply);
    void runeSet(const msg::RuneSetRes& reply);
    void runeUnset(const msg::RuneUnsetRes& reply, const msg::RuneUnsetReq& asked);
    void runeConfirmed(const msg::RuneRefreshConfirmRes&, const msg::RuneRefreshConfirmReq& asked);
    void setRunePlace(int64_t hero, int64_t position, int64_t rune);
    void runeAbilityTold(const msg::QueryRuneAbilityRes& reply, const msg::QueryRuneAbilityReq& asked);
    void trained(const msg::HeroTrainRes& reply, const msg::HeroTrainReq& asked);
    void trainingConfirmed(const msg::HeroTrainConfirmRes&, const msg::HeroTrainConfirmReq& asked);
    void setRuneAbility(int64_t hero, int64_t ability);

    std::optional<HeroModel> before_;
    std::array<std::optional<msg::ArtifactRecord>, 2> artifactsBefore_; // that he wore then
    int64_t hero_ = 0;
    std::vector<Master> masters_;
    int position_ = 0;                  // of the artifact that was asked for last
    std::optional<int64_t> upgradedAt_; // milliseconds
    std::map<int64_t, msg::HeroPractice> practices_;
    std::map<int64_t, int64_t> runeAbilities_;
    std::map<int64_t, msg::RuneRecord> redrawn_;
    int64_t trainedHero_ = 0;
    int64_t triedAbility_ = 0;
    std::string topic_;
    std::vector<msg::TopicComment> comments_;
};
