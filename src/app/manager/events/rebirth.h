#pragma once
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include "vz/Events.h"
#include <vector>

// Results of resetting heroes and items. RenascenceModel sends them through its own `events`.

inline constexpr vz::Event<> RENASCENCE_GETLIST_SUCCESS{"RENASCENCE_GETLIST_SUCCESS"};
/// What the player would get back for a hero.
inline constexpr vz::Event<Prizes> RENASCENCE_QUERY_SUCCESS{"RENASCENCE_QUERY_SUCCESS"};
struct HeroReborn
{
    int64_t heroEntry;
    Prizes prizes;
};
inline constexpr vz::Event<HeroReborn> RENASCENCE_REBORN_SUCCESS{"RENASCENCE_REBORN_SUCCESS"};
/// The number of stones received.
inline constexpr vz::Event<int64_t> RENASCENCE_EXCHANGE_SUCCESS{"RENASCENCE_EXCHANGE_SUCCESS"};
inline constexpr vz::Event<> RENASCENCE_QUALITY_SUCCESS{"RENASCENCE_QUALITY_SUCCESS"};
inline constexpr vz::Event<> RENASCENCE_QUERY_QUALITY_SUCCESS{"RENASCENCE_QUERY_QUALITY_SUCCESS"};
inline constexpr vz::Event<> RENASCENCE_HERO_TRANFORM_SUCCESS{"RENASCENCE_HERO_TRANFORM_SUCCESS"};
/// What the player would get back for an artifact or a dragon crystal.
struct Refund
{
    int64_t id;
    Prizes prizes;
};
inline constexpr vz::Event<Refund> UPDATE_ARTIFACT_RENEW_BACK_AWARDS{"UPDATE_ARTIFACT_RENEW_BACK_AWARDS"};
inline constexpr vz::Event<Prizes> ARTIFACT_RENEW_SUCCESS_EVENT{"ARTIFACT_RENEW_SUCCESS_EVENT"};
inline constexpr vz::Event<> SHOW_CHANGE_ARTIFACT_SUCCESS_EVENT{"SHOW_CHANGE_ARTIFACT_SUCCESS_EVENT"};
inline constexpr vz::Event<Refund> UPDATE_DRAGON_CRYSTAL_BACK_AWARDS{"UPDATE_DRAGON_CRYSTAL_BACK_AWARDS"};
inline constexpr vz::Event<Prizes> DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT{"DRAGON_CRYSTAL_DESTROY_SUCCESS_EVENT"};
/// Element spirits or jewels were taken apart. Carries what the player got for them.
inline constexpr vz::Event<Prizes> SPRITE_DESTORY_SUCCESS{"SPRITE_DESTORY_SUCCESS"};

/// Explains a function with pictures. That of the upgrade has lights of its own.
struct HelpPicture
{
    std::string pic;
    bool isUpgrade = false;
};
inline constexpr vz::Event<HelpPicture> OPEN_HERO_REBORN_HELP{"OPEN_HERO_REBORN_HELP"};
inline constexpr vz::Event<HelpPicture> OPEN_HERO_EXCHANGE_HELP{"OPEN_HERO_EXCHANGE_HELP"};
