#pragma once
#include "message/common.pb.h"
#include "vz/Screens.h"
#include <memory>
#include <optional>

class HeroModel;
class SlayersModel;

/// The full card of a hero. For a new hero it has a welcome.
struct HeroCardParam
{
    std::shared_ptr<const HeroModel> hero;
    bool isNew = false;
    std::function<void()> closed = {};
};
inline constexpr vz::Screen<HeroCardParam> CARD_PANEL{"CardPanel"};
inline constexpr vz::Screen<> NEW_HERO_LIST_VIEW{"NewHeroListView"};

struct HeroViewParam
{
    int64_t hero_entry = 0; // 0: the first of the main line-up
    int tab = 0;            // from 1: level, grade, talent, stars, breakthrough, bonds, friendships
    /// Opens a piece of equipment or an artifact, too: its slot from 0, and the tab there.
    std::optional<std::pair<int, int>> equip = {};
    std::optional<std::pair<int, int>> artifact = {};
    int64_t hero_type = 888; // the vocation whose heroes the player can browse; 888: all
};
inline constexpr vz::Screen<HeroViewParam> HERO_VIEW{"HeroView"};

/// The masteries of a hero's equipment. Takes the hero screen's model.
inline constexpr vz::Screen<int64_t, std::shared_ptr<SlayersModel>> EQUIP_MASTER_DIALOG{"EquipMasterDialog"};

/// All steps of a piece's awakening.
inline constexpr vz::Screen<msg::HeroEquipRecord> AWAKEN_DETAILS_DIALOG{"AwakenDetailsDialog"};

/// All steps of growth: with 1 the grades of a hero, with 2 the stars, with 3 the levels of a team spell, of which the
/// third argument is the learned one.
inline constexpr vz::Screen<int, int64_t, int64_t> CAPACITY_DIALOG{"CapacityDialog"};

/// Heroes of any player to browse, in the order in which they are shown. Nothing can be changed.
struct HeroesToSee
{
    std::vector<std::shared_ptr<const HeroModel>> heroes;
    int64_t hero_entry = 0; // the one to show first; if it isn't there, the first of all
};
/// The heroes of another player.
inline constexpr vz::Screen<HeroesToSee> PLAYER_PANEL{"PlayerPanel"};
/// The hero handbook, for owned heroes and others.
inline constexpr vz::Screen<HeroesToSee> HAND_BOOK_VIEW{"HandBookView"};
