#pragma once
#include "message/common.pb.h"
#include "vz/Screens.h"
#include <memory>
#include <optional>

class HeroModel;
class SlayersModel;

/// The full card of a hero; with a welcome for one who has just come.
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
    /// Opens one piece at once: its place from 0 and the tab there.
    std::optional<std::pair<int, int>> equip = {};
    std::optional<std::pair<int, int>> artifact = {};
    int64_t hero_type = 888; // the vocation whose heroes can be leafed through; 888: all
};
inline constexpr vz::Screen<HeroViewParam> HERO_VIEW{"HeroView"};

/// Masteries of a hero's equipment, by the model of his screen.
inline constexpr vz::Screen<int64_t, std::shared_ptr<SlayersModel>> EQUIP_MASTER_DIALOG{"EquipMasterDialog"};

/// All steps of a piece's awakening.
inline constexpr vz::Screen<msg::HeroEquipRecord> AWAKEN_DETAILS_DIALOG{"AwakenDetailsDialog"};

/// All steps of one kind: 1 grades and 2 stars of a hero, 3 levels of a team spell with the one that is learned.
inline constexpr vz::Screen<int, int64_t, int64_t> CAPACITY_DIALOG{"CapacityDialog"};

/// Heroes to leaf through, anybody's, in the order in which they are shown. Nothing can be changed.
struct HeroesToSee
{
    std::vector<std::shared_ptr<const HeroModel>> heroes;
    int64_t hero_entry = 0; // the first one to see; 0, or one who isn't there: the first of all
};
/// Another player's.
inline constexpr vz::Screen<HeroesToSee> PLAYER_PANEL{"PlayerPanel"};
/// What there is to know of a hero, owned or not.
inline constexpr vz::Screen<HeroesToSee> HAND_BOOK_VIEW{"HandBookView"};
