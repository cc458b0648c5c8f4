#pragma once
#include "message/common.pb.h"
#include "table/heroes.pb.h"
#include <array>
#include <map>
#include <optional>
#include <set>

struct Artifact;

namespace table {
class FriendshipInfo;
class HeroQualityInfo;
class SpellInfo;
}

/// A hero: the server's record and the rows of the data tables. Power and attributes come from the server.
class HeroModel
{
public:
    /// Only the player's own heroes show red dots.
    enum Whose { Owned, Preview, OtherPlayers };

    explicit HeroModel(const msg::HeroRecord& record, Whose whose = Owned);

    /// The server's record, with defaults filled in. `RoleModel` keeps it up to date.
    msg::HeroRecord record;

    int64_t entry() const { return record.entry(); } // its soul stones have the same entry
    int64_t quality() const { return record.quality(); }
    int64_t grade() const { return record.grade(); }
    int64_t star() const { return record.star(); }
    int64_t starLevel() const { return record.star_level(); }
    int64_t level() const { return record.level(); }
    int64_t ability() const { return record.ability(); }
    const table::HeroInfo& info() const { return *info_; }
    /// The row for the hero's quality; an empty one when it is missing.
    const table::HeroQualityInfo& qualityInfo() const;

    bool isHeroOwned() const { return whose_ == Owned; }
    Whose whose() const { return whose_; }

    // Attributes
    /// Attributes that every hero has; rates are fractions.
    static constexpr std::array<int, 29> ATTR_IDS{1,  2,  3,  4,  10, 11, 12, 13, 14, 15, 16, 17, 20, 21, 22,
                                                  23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 41, 42, 43, 51};
    using Attributes = std::map<int, double>;
    const Attributes& getAttrValues() const { return attributes_; }
    double getAttrValueByAttrId(int id) const;
    void setAttr(int id, double value) { attributes_[id] = value; }
    void updateFightAttr(const msg::HeroFightAttr& attributes);

    // Equipment and artifacts; positions from 0
    const msg::HeroEquipRecord* getEquip(int64_t position) const;
    const Artifact* getArtifact(int position) const;
    bool isArtifactEquiped(int position) const { return getArtifact(position); }
    /// The item in one of the four places, from 1; 0 = empty.
    int64_t getStarItem(int place) const;
    void setStarItem(int place, int64_t item);

    // Spells
    int64_t getSpell(int slot) const; // from 1
    void setSpell(int slot, int64_t spell);
    /// The hero's aura; null without one.
    const table::SpellInfo* getAureoleInfo() const;

    /// Whether the friendship with this number is active.
    bool getFriendShipOpen(int64_t order) const { return record.friendship() >> order & 1; }

    // Whether the piece can be awakened and hasn't been yet. The flag notes the weapon's first awakening on the device.
    bool canAwakenEquipNotify(int64_t position) const;
    void setEquipAwakenFlag(bool awakened) const;
    bool getEquipAwakenFlag() const;

    // Growth; the new values come as changes of the player's state.
    void evolution() const;
    void upStar() const;
    void levelUp(int64_t itemEntry, int64_t amount) const;

    // Red dots: upgrades that the player can afford. Each test also sets the red dot of its upgrade; heroes that aren't
    // owned have none. `calRedPot` runs all tests, `calHeroUpdate` stops at the first that is true.
    void calRedPot();
    bool calHeroUpdate();
    bool getHeroRedPot(int kind) const { return dots_.contains({kind, 0}); }
    bool getHeroEquipRedPot(int kind, int slot) const { return dots_.contains({kind, slot}); } // slots from 1
    bool canHeroUpdate() const;
    bool canEquipArtifactUpdate() const;
    bool canAttrUpdate() const { return canHeroUpdate() || canEquipArtifactUpdate(); }
    bool getEquipStrongRedPot() const;

    // The hero's own steps
    bool canLevelUp();
    bool calLevelUp() const;
    bool canHeroEvolution();
    bool canStarUp();
    bool canAdvance();
    bool canFetter();
    bool isCanActiveFetter();
    bool canTalentUpgrade();
    /// Whether the player can make `count` of an item, in addition to those that he has. An item without a recipe he
    /// must have.
    static bool calItemCompose(int64_t item, int64_t count);
    /// Announces friendships whose goals have been reached since the last call.
    void fetterOpenShowJudge();

    // Equipment, and the artifacts in its two slots
    bool canEquipStrong(const msg::HeroEquipRecord& equip);
    bool canEquipQuality(const msg::HeroEquipRecord& equip);
    bool canEquipAwaken(const msg::HeroEquipRecord& equip);
    /// Whether the gold suffices to bring all pieces to the next mastery, which comes at every tenth level. Marks the
    /// pieces that are below.
    bool calEquipStrongRedStatus();
    bool canArtifactReplace(int slot);
    bool canArtifactIntensify(int slot);
    bool canArtifactRefine(int slot);
    bool canArtifactFushi(int slot);

    // Progress of each kind of upgrade, and the limit that is open now
    struct Progress
    {
        int64_t now = 0, full = 0;
        bool operator==(const Progress&) const = default;
    };
    Progress getLevelProgressValue() const;
    Progress getUpgradeProgressValue() const;
    Progress getStarProgressValue() const;
    Progress getAdvanceProgressValue() const;
    Progress getTalentProgressValue() const;
    Progress getEquipIntensifyProgressValue() const;
    Progress getEquipUpgradeProgressValue() const;
    Progress getArtifactStrongProgressValue() const;
    Progress getArtifactRefineProgressValue() const;
    Progress getEquipFushiProgressValue() const;

    // Items for the next upgrades, to mark them in stores
    using NeedItemMap = std::map<int64_t, int64_t>; // amounts by item
    NeedItemMap getEquipUpQualityNeed() const;
    NeedItemMap getHeroUpStarNeed() const;
    /// Whether the player lacks an item for the next star. Empty if the next star doesn't need it.
    std::optional<bool> isNeededItem(int64_t item) const;
    bool hasSeen(const table::FriendshipInfo& friendship) const;

private:
    std::string getStoreKey() const;
    bool mark(int kind, int slot, bool on);
    bool mark(int kind, bool on) { return mark(kind, 0, on); }
    const Artifact* artifactIn(int slot) const { return getArtifact(slot - 1); } // slots from 1
    bool updateEquipDots();
    bool updateArtifactDots();
    void announce(const table::FriendshipInfo& friendship) const;

    const table::HeroInfo* info_;
    Whose whose_;
    Attributes attributes_;
    std::set<std::pair<int, int>> dots_;         // kind and slot
    std::map<int64_t, bool> reachedFriendships_; // by number, as of the last check
};

/// A hero before and after a change.
struct HeroPair
{
    HeroModel before;
    HeroModel now;
};
