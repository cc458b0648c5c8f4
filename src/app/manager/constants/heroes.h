#pragma once

/// Heroes who appear in the tutorial.
enum HeroEntry : int {
    HERO_ENTRY_TALVO = 1031,
    HERO_ENTRY_OSGRAVE = 2021,
    HERO_ENTRY_MIRETTE = 2091,
    HERO_ENTRY_BRENO = 3011,
};

enum VocationId : int {
    ATTACK_HERO = 1,
    DEFEND_HERO = 2,
    SPELL_HERO = 3,
    CONTROL_HERO = 4,
    ASSISTANT_HERO = 5,
    ALL_HERO = 888, // no filter
};
/// Text ids of the vocations' names, from vocation 1 on.
inline constexpr int HERO_TYPE_LIST[] = {2602, 2603, 2604, 2605, 2606};

/// Heroes whose voice actor is shown as a picture.
inline constexpr int USE_CV_NAME_IMG[] = {HERO_ENTRY_BRENO};

/// The `class` of spells that the hero screens distinguish.
enum SpellKind : int { UNIQUE_SPELL = 1, LITTLE_SPELL = 2, SUPER_SPELL = 5 };
/// A type of spell whose first value grows with its level.
inline constexpr int HERO_UPGRADE_SPELL_TYPE = 101;

/// An attribute class that ends in this digit is a percentage.
inline constexpr int SPECIAL_ATTR_CLASS = 2;

/// The growth steps that have a result panel. Some events have the same names.
namespace GROWTH {
enum Hero : int { HERO_EVOLUTION = 1, HERO_UPSTAR, HERO_QUALITY, HERO_EQUIP_AWAKEN };
enum Equip : int { EQUIP_EVOLUTION = 1, EQUIP_UPSTAR };
}

enum EquipOperation : int { EQUIP_STRONG = 1, EQUIP_QUALITY, EQUIP_AWAKEN };
enum EquipButton : int { STRONG_BTN_CLICK = 1, STRONG_QUALITY_BTN_CLICK, STRONG_SPECIAL_CLICK };
/// Equipment from this position on is special.
inline constexpr int SPECIAL_EQUIP_POSITION = 4;

enum MasterTrack : int {
    EQUIP_NORMAL_MASTER = 0,
    EQUIP_NORMAL_QUAILITY_MASTER,
    EQUIP_SPECIAL_MASTER,
    EQUIP_SPECIAL_AWAKEN_MASTER,
    RUNE_MASTER,
};

/// Text ids of the masteries' names, by MasterTrack. Runes have none.
inline constexpr int64_t MASTERY_NAMES[] = {4183, 4185, 4184, 4235};

enum HeroRedDot : int {
    HERO_LV_UP_RED_POT = 1,
    HERO_EVO_RED_POT,
    HERO_ADVANCE_RED_POT,
    HERO_STAR_UP_RED_POT,
    HERO_FRIEND_SHIP_RED_POT,
    HERO_FETTER_RED_POT,
    HERO_TALENT_RED_POT,
    // of each equipment slot
    HERO_EQUIP_STRONG_LV_UP,
    HERO_EQUIP_STRONG_RED_POT,
    HERO_EQUIP_QUALITY_RED_POT,
    HERO_EQUIP_AWAKEN_RED_POT,
    // of each artifact slot
    HERO_ARTIFACT_ATTR_RED_POT,
    HERO_ARTIFACT_STRONG_RED_POT,
    HERO_ARTIFACT_REFINE_RED_POT,
    HERO_ARTIFACT_FUSHI_RED_POT,
};

/// The `catalog` of an artifact. Those with 0 are only material for others.
namespace ARTIFACT_CATALOG {
enum Kind : int {
    CRIT = 1,
    INCREASED_INJURY = 2,
    ANGER = 3,
    BLOCK = 101,
    REDUCTION = 102,
    UPANISHADS = 103,
};
}
/// What the artifact panel was opened for: a hero, a robbed relic, or transforming one.
enum ArtifactPanel : int { ARTIFACT_HERO = 1, ARTIFACT_OTHER, ARTIFACT_CHANGE };

/// The `status` of a bond between a hero and up to three partners. Only the client knows whether it was seen.
enum BondStatus : int { BOND_WAITS, BOND_READY, BOND_READY_AND_SEEN = 3 };

/// What a bond between heroes requires.
namespace FRIENDS_SHIP {
enum Kind : int { ARTIFACT = 3 };
}

/// The pop-up that shows changed attributes. Up to 10 it is a hero's, up to 100 that of equipment or an artifact.
namespace AttrStyleTYPE {
enum Kind : int {
    HERO_LV_UP = 1,
    HERO_Ad_LV_UP,
    HERO_ADVANCE_UP,
    HERO_STAR_UP,
    HERO_STAR_PY, // an item placed for the next star
    HERO_TALENT_UP,
    HERO_TALENT_PY, // a training that brings no higher skill
    HERO_FETTER_UP,
    EQUIP_LV_UP = 10,
    EQUIP_QU_UP,
    EQUIP_JX, // awakening
    ARTIFACT_CHANGE,
    ARTIFACT_CHANGED,
    ARTIFACT_LV_UP,
    ARTIFACT_REFINE,
    ARTIFACT_FUSHI,
    ARTIFACT_SET,
    DRAGON_SOUL_ACTIVATE = 101,
    DRAGON_SOUL_UPGRADE,
    DRAGON_CRYSTAL_LV_UP,
    DRAGON_CRYSTAL_STAR_UP,
    DRAGON_CRYSTAL_UPGRADE,
    SPIRIT_LV_UP,
    SPIRIT_UPGRADE,
    SPIRIT_JEWEL_EQUIP,
    SPIRIT_JEWEL_LV_UP,
    SPIRIT_JEWEL_UPGRADE,
    TEAM_SPELL_UPGRADE,
};
}

namespace TRANSFORM_TYPE {
enum Kind : int { hero_transform = 1, hero_reborn, hero_quality, artifact_transform, artifact_reborn, team_up };
}

/// The state of a hero's slot for a star item.
enum StarItemStatus : int {
    STAR_ITEM_STATUS_GAIN = 1,
    STAR_ITEM_STATUS_COMPOSE,
    STAR_ITEM_STATUS_EQUIP,
    STAR_ITEM_STATUS_EQUIPED,
};
/// Which conditions a panel lists.
enum ConditionList : int { CONDITION_STAR_UP = 2, CONDITION_TEAMSPELL = 3 };

/// The topic of a hero's comments: this and the hero's entry.
inline constexpr const char* TOPIC_PREFIX_HERO = "HERO_COMMENT_SERIOUS_";
/// Storage key, followed by the hero's entry, "_" and the bond's order: 1 once the player has seen the bond.
inline constexpr const char* FETTER_KEY = "FETTER_";

/// The hero screen was opened from the bag's equipment or artifacts.
inline constexpr int SKIP_FROM_BAG = 10000;
inline constexpr int SKIP_FROM_BAG_2 = 10001;
