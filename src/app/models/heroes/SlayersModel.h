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
#include <optional>

/// Upgrading heroes: the requests of the hero screens, the gains of an upgrade, and the masteries of the shown hero's
/// equipment. Each hero screen has its own instance.
class SlayersModel : public ModelBase
{
public:
    SlayersModel();

    // --- requests; what they change comes as changes of the player's state
    void heroUpSpellReq(int64_t hero, int64_t spellIndex);
    void syncSpellPointReq() { send(msg::SyncSpellPointReq()); }
    void buySpellPointReq() { send(msg::BuySpellPointReq()); }
    void queryBuySpellPointReq() { send(msg::QueryBuySpellPointReq()); }
    void heroEquipAwakenReq(int64_t hero, int64_t position);
    /// Asks what would come back with the last awakening. The answer is the event AWAKENING_REFUND.
    void queryAwakeningRefund(int64_t hero, int64_t position);
    void heroEquipDownStarReq(int64_t hero, int64_t position);
    /// For the next star level, a hero needs an item in each of his star slots. Puts one into a slot, from 0; with
    /// `onekey` into all for which the player has items.
    void itemComposeReq(int64_t hero, int64_t position, bool onekey = false);
    void talentUp(int64_t hero, int64_t wayToPay, int64_t times);
    /// Keeps the result of `talentUp`, or drops it.
    void talentUpConfirm(int64_t hero, bool saves = true);
    /// Tries a breakthrough, which can fail.
    void heroAdvanceReq(int64_t hero);
    void artifactSetReq(int64_t id, int64_t hero, int position);
    void artifactUnsetReq(int64_t id);
    void artifactChangeReq(int64_t fromId, int64_t toId, int position);
    /// Ignored when the last one was sent only a moment ago.
    void artifactUpgradeReq(int64_t id, const std::vector<int64_t>& materials, int64_t levelAfter, int64_t expAfter);
    // Gems: sets one into an artifact's socket, takes it out, merges gems into better ones.
    void xqFuwenRqst(int64_t artifact, int64_t gem, int socket);
    void removeFuwenRqst(int64_t artifact, int socket);
    void fushiHeChengRqst(int64_t gem, int64_t amount);
    void oneKeyHeChengRqst() { send(msg::ArtifactGemstoneComposeAllReq()); }

    // --- upgrades of earlier versions: runes, training, magic (practice.cpp)
    /// Loads the heroes' training and runes. PRACTICE_CHANGED follows every change.
    void practiceQueryReq() { send(msg::PracticeQueryReq()); }
    const msg::HeroPractice& getPractice(int64_t hero) const;
    /// Puts a rune on a hero: the one with this `id`, or with id 0 a new one that the server makes from the `item`.
    void runeSetReq(int64_t id, int64_t item, int64_t hero, int position);
    void runeUnsetReq(int64_t hero, int position);
    /// Redraws the rune's attributes, except for those whose bits are set in `lockedBits`.
    void runeRefreshReq(int64_t id, int64_t lockedBits, bool paysDiamonds);
    void runeRefreshConfirmReq(int64_t id, bool ok);
    void queryRuneAbility(int64_t hero) { ask(&msg::QueryRuneAbilityReq::set_hero_entry, hero); }
    int64_t getRuneAbility(int64_t hero) const;
    const msg::RuneRecord* getRune(int64_t hero, int position) const;
    /// Redrawn attributes that the player hasn't accepted or rejected yet; null without any.
    const msg::RuneRecord* getRedrawnRune(int64_t rune) const;
    /// `way` is one of the `trainingWays`, counted from 1.
    void heroTrainReq(int64_t hero, int64_t way, int64_t times);
    void heroTrainConfirmReq(int64_t hero, bool ok);
    /// The hero whose last training hasn't been accepted or rejected yet; 0: none.
    int64_t getPendingHero() const { return getPractice(trainedHero_).trying().empty() ? 0 : trainedHero_; }
    /// That hero's power with the training.
    int64_t getPendingAbility() const { return pendingAbility_; }
    /// The player's items that can be used up for a hero's magic, in the order of the screen's list.
    static std::vector<int64_t> getMagicMaterials();
    /// Uses up items for a hero's magic. Without items, diamonds pay for all levels up to `wantedLevel`.
    void heroMagicLevelupReq(int64_t hero, int64_t place, int64_t wantedLevel, const std::vector<int64_t>& items = {},
                             const std::vector<int64_t>& amounts = {});

    // --- comments on a hero

    static constexpr int64_t OWN_COMMENT = 2; // the `kind` of the player's own
    static constexpr vz::Event<std::vector<msg::TopicComment>> QUERY_HERO_DISCUSS_RES{"QUERY_HERO_DISCUSS_RES"};
    /// Comments whose votes have changed.
    static constexpr vz::Event<std::vector<msg::TopicComment>> UPORDOWN_HERO_DISCUSS_RES{"UPORDOWN_HERO_DISCUSS_RES"};
    void requestDiscussPanel(int64_t hero = 0);
    void sendDiscussUpOrDown(int64_t comment, bool isUp);
    void sendDiscussContent(const std::string& words);

    // --- gains of the last upgrade
    /// Stores the hero's state before an upgrade.
    void setOldHeroData(const HeroModel* hero);
    const HeroModel* getOldHeroData() const { return before_ ? &*before_ : nullptr; }
    const std::optional<msg::ArtifactRecord>& getOldArtifact(int slot) const { return artifactsBefore_[slot]; }
    /// Attributes that have risen since then.
    std::vector<AttrLine> getHeroChangedAttrList(const HeroModel& hero) const;
    /// Attributes that the last grade alone gave, or the last star.
    static std::vector<AttrLine> getEvolutionAttr(const HeroModel& hero);
    std::vector<AttrLine> getStarUpAttr(const HeroModel& hero) const;

    // --- masteries: a group is as good as its weakest piece
    struct MasteryLevel
    {
        MasterTrack type;
        int64_t curLevel = 0, nextLevel = 0; // `nextLevel` 0: there is no higher one
    };
    /// Sets the shown hero, without announcing its masteries.
    void setHeroData(const HeroModel& hero);
    /// Updates the masteries. With `announces` a higher one is announced by HERO_EQUIP_MASTER_CHANGED.
    void equipInfoUpdate(bool announces);
    const std::vector<MasteryLevel>& masteryLevels() const { return masteryLevels_; }
    static Rows<table::MasterInfo> getMasterInfo(int64_t track);
    static MasteryLevel getCurAndNextLevel(MasterTrack track, int64_t value);
    /// The group's lowest value of what this track measures: level, quality or refinement.
    static int64_t weakestValue(MasterTrack track, const HeroModel& hero);

private:
    void sendUpgrade(const Message& request, AttrStyleTYPE::Kind kind, int64_t position = 0);
    void listenToReplies();
    void onArtifactGemstoneComposeAllRes(const msg::ArtifactGemstoneComposeAllRes& reply);
    void onTopicQueryCommentRes(const msg::TopicQueryCommentRes& reply);
    void onTopicReviewCommentRes(const msg::TopicReviewCommentRes& reply);
    void onTopicSubmitCommentRes(const msg::TopicSubmitCommentRes& reply);

    void listenToPractice();
    void onPracticeQueryRes(const msg::PracticeQueryRes& reply);
    void onRuneSetRes(const msg::RuneSetRes& reply);
    void onRuneUnsetRes(const msg::RuneUnsetRes& reply, const msg::RuneUnsetReq& request);
    void onRuneRefreshConfirmRes(const msg::RuneRefreshConfirmRes&, const msg::RuneRefreshConfirmReq& request);
    void setRunePlace(int64_t hero, int64_t position, int64_t rune);
    void onQueryRuneAbilityRes(const msg::QueryRuneAbilityRes& reply, const msg::QueryRuneAbilityReq& request);
    void onHeroTrainRes(const msg::HeroTrainRes& reply, const msg::HeroTrainReq& request);
    void onHeroTrainConfirmRes(const msg::HeroTrainConfirmRes&, const msg::HeroTrainConfirmReq& request);
    void setRuneAbility(int64_t hero, int64_t ability);

    std::optional<HeroModel> before_;
    std::array<std::optional<msg::ArtifactRecord>, 2> artifactsBefore_; // the hero's artifacts at that time
    int64_t hero_ = 0;
    std::vector<MasteryLevel> masteryLevels_;
    int position_ = 0;                  // the slot in the last request to put on an artifact
    std::optional<int64_t> upgradedAt_; // milliseconds
    std::map<int64_t, msg::HeroPractice> practices_;
    std::map<int64_t, int64_t> runeAbilities_;
    std::map<int64_t, msg::RuneRecord> redrawnRunes_;
    int64_t trainedHero_ = 0;
    int64_t pendingAbility_ = 0;
    std::string topic_;
    std::vector<msg::TopicComment> comments_;
};
