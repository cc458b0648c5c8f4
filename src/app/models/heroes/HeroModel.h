#pragma once
#include "message/common.pb.h"
#include "table/heroes.pb.h"
#include <array>
#include <map>

struct Artifact;

namespace table {
class HeroQualityInfo;
}

/// One hero: what the server says of it, beside its rows of the data tables. Power and attributes come from the server.
class HeroModel
{
public:
    /// Only the player's own heroes show red dots.
    enum Whose { Owned, Preview, OtherPlayers };

    explicit HeroModel(const msg::HeroRecord& record, Whose whose = Owned);

    /// The record with its defaults filled in. The player's state changes it as the server tells.
    msg::HeroRecord record;

    int64_t entry() const { return record.entry(); } // also that of its soul stones
    int64_t quality() const { return record.quality(); }
    int64_t grade() const { return record.grade(); }
    int64_t star() const { return record.star(); }
    int64_t starLevel() const { return record.star_level(); }
    int64_t level() const { return record.level(); }
    int64_t ability() const { return record.ability(); }
    const table::HeroInfo& info() const { return *info_; }
    /// The row of its quality, or an empty one.
    const table::HeroQualityInfo& qualityInfo() const;

    bool isHeroOwned() const { return whose_ == Owned; }
    Whose whose() const { return whose_; }

    // Attributes
    /// Those that every hero has; rates are fractions.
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
    int64_t tranSpell() const { return tranSpell_; } // it fights as another from then on; 0 = none

    /// Whether the friendship of this order is active.
    bool getFriendShipOpen(int64_t order) const { return record.friendship() >> order & 1; }

    // The weapon's first awakening is shown once.
    bool canAwakenEquipNotify(int64_t position) const;
    void setEquipAwakenFlag(bool awakened) const;
    bool getEquipAwakenFlag() const;

    // Growth; the new values come as changes of the player's state.
    void evolution() const;
    void upStar() const;
    void levelUp(int64_t itemEntry, int64_t amount) const;

private:
    std::string getStoreKey() const;

    const table::HeroInfo* info_;
    Whose whose_;
    int64_t tranSpell_ = 0;
    Attributes attributes_;
};
