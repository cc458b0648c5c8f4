#pragma once
#include "app/models/ModelBase.h"
#include "app/models/RoleModel.h"
#include "app/rules/dragonsoul.h"
#include "message/dragonsoul.pb.h"

/// The four dragon souls, and the dragon crystals: `app.dragonSoulModel`, while their screen is open.
class DragonSoulModel : public ModelBase
{
public:
    using Souls = ById<msg::DragonSoulRecord>;

    DragonSoulModel();

    vz::Events events;
    static constexpr vz::Event<> UPDATE_DRAGONVIEW{"UPDATE_DRAGONVIEW"};
    static constexpr vz::Event<> DRAGON_HOLE_SET_SUCCESS{"DRAGON_HOLE_SET_SUCCESS"};
    static constexpr vz::Event<> DRAGON_UPGRADE_SUCCESS{"DRAGON_UPGRADE_SUCCESS"};
    /// True when a crystal has just been upgraded.
    static constexpr vz::Event<bool> UPDATE_DRAGON_CRYSTAL{"UPDATE_DRAGON_CRYSTAL"};
    static constexpr vz::Event<> DRAGON_CRYSTAL_SET_SUCCESS{"DRAGON_CRYSTAL_SET_SUCCESS"};
    /// How many times star experience was added at once; 0 for a new star.
    static constexpr vz::Event<int64_t> DRAGON_CRYSTAL_STAR_UP{"DRAGON_CRYSTAL_STAR_UP"};
    // Switches to the other side of the screen.
    static constexpr vz::Event<> GO_TO_DRAGON_SOUL{"GO_TO_DRAGON_SOUL"};
    static constexpr vz::Event<> GO_TO_DRAGON_CRYSTAL{"GO_TO_DRAGON_CRYSTAL"};
    void goToDragonSoul() { events.dispatch(GO_TO_DRAGON_SOUL); }
    void goToDragonCrystal() { events.dispatch(GO_TO_DRAGON_CRYSTAL); }

    // --- souls
    void init() { send(msg::DragonSoulQueryReq()); }
    void upgradeCall(int64_t soul);
    void setHoleRequest(int64_t soul, int64_t hole); // from 0
    /// Whether this hole has just been filled and its animation is still to be shown.
    bool isSetting(int64_t soul, int64_t hole) const { return pendingHole_ == std::pair(soul, hole); }
    void clearIsSetting() { pendingHole_.reset(); }

    const Souls& getDragonSoulInfo() const { return souls_; }
    /// The souls before the last upgrade.
    const Souls& getOldDragonSoulInfo() const { return soulsBefore_; }
    /// The soul that the last upgrade was for; the player may have chosen another one since.
    int64_t getUpgradedSoul() const { return upgradedSoul_; }
    /// Whether the soul has a red dot: it can be upgraded.
    bool dealDragonSoulRedPot(int64_t soul) const;
    /// The attributes that one of these souls gives; 0: all of them together.
    static AttributeBonuses bonuses(const Souls& souls, int64_t soul);

    // --- crystals; holes count from 1
    void requestDragonCrystal() { send(msg::DragonCrystalQueryReq()); }
    void dragonCrystalSetCall(int64_t hole, int64_t crystal);
    void dragonCrystalReplaceCall(int64_t hole, int64_t crystal);
    void dischargeCall(int64_t hole) { ask(&msg::DragonCrystalRemoveReq::set_position, hole); }
    void levelUpCall(int64_t item, int64_t amount, int64_t hole, int64_t crystal);
    void dragonCrystalStarUpCall(int64_t hole, int64_t crystal);
    static void dragonCrystalDestroyChoose(int64_t crystal);

    /// The empty hole that was filled last; 0 once the screen has chosen it.
    int64_t getNewSet() const { return holeToChoose_; }
    void clearNewSet() { holeToChoose_ = 0; }

    const auto& getDragonCrystal() const { return app.roleModel->getDragonCrystals(); }
    /// The crystal in a hole; null for none.
    const msg::DragonCrystalRecord* getDragonCrystalInfo(int64_t hole) const;
    CrystalHoles getDragonCrystalHoles() const { return crystalHoles(crystalLevel_); }
    /// The red dots of a crystal: it can get a level, or a star.
    bool dealDragonCrystalLevelRedPot(int64_t crystal) const;
    bool dealDragonCrystalStarRedPot(int64_t crystal) const;

    /// The type of the last upgrade, an AttrStyleTYPE.
    int attrStyleType = 0;

    struct Shown
    {
        std::string name, value, unit;
    };
    static Shown getShowStr(int64_t bonusClass, double value);

private:
    template<class Reply>
    void setSouls(const Reply& reply);
    void onDragonSoulQueryRes(const msg::DragonSoulQueryRes& reply);
    void onDragonSoulSetRes(const msg::DragonSoulSetRes& reply);
    void onDragonSoulUpgradeRes(const msg::DragonSoulUpgradeRes& reply);
    void onDragonCrystalQueryRes(const msg::DragonCrystalQueryRes& reply);
    void onDragonCrystalSetRes(const msg::DragonCrystalSetRes& reply);
    void onDragonCrystalReplaceRes(const msg::DragonCrystalReplaceRes&, const msg::DragonCrystalReplaceReq& request);
    void onDragonCrystalRemoveRes(const msg::DragonCrystalRemoveRes&, const msg::DragonCrystalRemoveReq& request);
    void onDragonCrystalLevelUpRes(const msg::DragonCrystalLevelUpRes& reply);
    void onDragonCrystalStarUpRes(const msg::DragonCrystalStarUpRes& reply);
    void placeCrystal(int64_t hole, int64_t crystal);
    void redraw() { events.dispatch(UPDATE_DRAGON_CRYSTAL, false); }

    Souls souls_, soulsBefore_;
    int64_t upgradedSoul_ = 0;
    std::optional<std::pair<int64_t, int64_t>> pendingHole_;
    std::vector<int64_t> holes_;
    int64_t crystalLevel_ = 0;
    int64_t holeToChoose_ = 0;
};
