#pragma once
#include "app/manager/events/rebirth.h"
#include "app/models/RoleModel.h"
#include "app/rules/displayInfo.h"
#include "message/artifact.pb.h"
#include "message/dragonsoul.pb.h"
#include "message/hero.pb.h"
#include "message/spirit.pb.h"
#include "vz/Events.h"

/// Resets upgrades for a refund, or transfers them: soul stones, heroes, artifacts, element spirits and jewels, dragon
/// crystals. Lives with its screen, which gets the results through `events`.
class RenascenceModel : public ModelBase
{
public:
    RenascenceModel();

    vz::Events events;

    /// Takes over what the player owns by now.
    void reload();

    // --- requests
    void sendGetList();
    void sendGetAwardInfo(int64_t hero, bool withQuality);
    void sendReborn(int64_t hero, bool withQuality);
    struct Stones
    {
        int64_t entry, amount;
    };
    void sendExhange(const std::vector<Stones>& stones);
    void heroQueryQuality(int64_t hero) { ask(&msg::HeroQueryUpqualityReq::set_hero_entry, hero); }
    void heroQuality(int64_t hero);
    void heroTransform(int64_t from, int64_t to);
    void requestCheckRebornInfo(int64_t artifact) { sendOnce(&msg::ArtifactRebornQueryReq::set_id, artifact); }
    void requestArtifactReborn(int64_t artifact) { ask(&msg::ArtifactRebornReq::set_id, artifact); }
    void requestChangeArtifact(int64_t artifact, int64_t newEntry);
    void requestCheckDragonCrystalDestroyInfo(int64_t crystal)
    {
        sendOnce(&msg::DragonCrystalDestroyQueryReq::set_id, crystal);
    }
    void requestDragonCrystalReborn(int64_t crystal) { ask(&msg::DragonCrystalDestroyReq::set_id, crystal); }
    void elementSpriteDestroyReq(const std::vector<int64_t>& spirits);
    void elementJewelDestroyReq(const std::vector<int64_t>& jewels);

    // --- costs
    int64_t getCost() const { return heroCost_; }
    int64_t getTreasureReNewCost() const { return artifactCost_; }
    int64_t getCostByQuality(int64_t quality) const; // of an artifact's transfer
    struct Need
    {
        int64_t needed, owned;
    };
    Need getQualityCost() const;
    int64_t getTransformCost() const;

    // --- heroes
    using Heroes = RoleModel::Heroes;
    Heroes getHeroList() const;
    bool canOnlyResetQuality(int64_t hero) const { return qualityOnlyHeroes_.contains(hero); }
    Heroes getCanQualityHero() const;
    Heroes getTransformList() const;
    Heroes getTransformListByHero(const HeroModel& hero) const;
    /// The part of the last preview that is refunded for quality; it is at the end of that list.
    const Prizes& getSpecialPrize() const { return qualityPrizes_; }
    struct Gains
    {
        int64_t atk, def, hp;
    };
    const Gains& getAttrValues() const { return gains_; }
    /// The hero before the last increase of quality.
    const HeroModel* getOldHeroData() const { return oldHero_.get(); }

    // --- soul stones
    struct SoulStone
    {
        enum Style { Owned, Lacking, CanCall, InLine }; // in the order of the list
        int64_t entry, amount, quality;
        Style style;
    };
    /// Soul stones of owned heroes first, those of the line-up's heroes last.
    const std::vector<SoulStone>& getSoulStoneList();

    // --- artifacts
    using Artifacts = RoleModel::Artifacts;
    /// Artifacts that were upgraded or refined, the most improved first: only they give something back.
    Artifacts getCanReNewData() const;
    /// Unworn artifacts that can be changed into others.
    Artifacts getTransferSources() const;
    static std::vector<const table::ArtifactInfo*> getTransferTargets(const Artifact& source);

    // --- element spirits and jewels
    enum class Sort { Ability, Kind };
    std::vector<const msg::ElementSpriteRecord*> getSortElementSprites(Sort sort) const;
    std::vector<const msg::ElementJewelRecord*> getSortElementJewels(Sort sort) const;
    /// What destroying them gives; each item once.
    static Prizes getDestorySpriteRewards(const std::set<int64_t>& spirits);
    static Prizes getDestoryJewelRewards(const std::set<int64_t>& jewels);

private:
    void onHeroRebornListRes(const msg::HeroRebornListRes& reply);
    void onHeroRebornQueryRes(const msg::HeroRebornQueryRes& reply);
    void onHeroRebornRes(const msg::HeroRebornRes& reply, const msg::HeroRebornReq& request);
    void onHeroStoneResolveRes(const msg::HeroStoneResolveRes& reply);
    void onHeroUpQualityRes(const msg::HeroUpQualityRes& reply);
    void onHeroQueryUpqualityRes(const msg::HeroQueryUpqualityRes& reply);
    void onHeroTransformRes(const msg::HeroTransformRes& reply);
    void onArtifactRebornQueryRes(const msg::ArtifactRebornQueryRes& reply, const msg::ArtifactRebornQueryReq& request);
    void onArtifactRebornRes(const msg::ArtifactRebornRes& reply);
    void onArtifactTransferRes(const msg::ArtifactTransferRes& reply);
    void onDragonCrystalDestroyQueryRes(const msg::DragonCrystalDestroyQueryRes& reply,
                                        const msg::DragonCrystalDestroyQueryReq& request);
    void onDragonCrystalDestroyRes(const msg::DragonCrystalDestroyRes& reply);
    void onElementSpriteDestroyRes(const msg::ElementSpriteDestroyRes& reply);
    void onElementJewelDestroyRes(const msg::ElementJewelDestroyRes& reply);

    int64_t heroCost_, artifactCost_;
    int64_t transfersBefore_ = 0; // number of transfers when the last one was requested
    std::vector<int64_t> heroes_; // heroes that can be reset
    std::set<int64_t> qualityOnlyHeroes_;
    Prizes qualityPrizes_;
    Gains gains_{};
    std::shared_ptr<HeroModel> oldHero_;
    std::optional<std::vector<SoulStone>> stones_;
    std::set<int64_t> lineupAtOpening_; // of the screen: the heroes in the main line-up
};
