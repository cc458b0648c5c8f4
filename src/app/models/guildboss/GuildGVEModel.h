#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "message/guildboss.pb.h"

/// The guild's boss for the older screen of the guild's activity: prizes are collected until they are claimed, and
/// members can buy a buff for everybody. Lives with its screen.
class GuildGVEModel : public PayingModel
{
public:
    GuildGVEModel();

    vz::Events events;
    /// The boss, the fights left, the buffs or the prizes have changed.
    static constexpr vz::Event<> GUILD_GVE_INFO_CHANGE{"GUILD_GVE_INFO_CHANGE"};
    static constexpr vz::Event<msg::GveEnterFightRes> GVE_ENTER_FIGHT_RES{"GVE_ENTER_FIGHT_RES"};
    static constexpr vz::Event<Prizes> GVE_GET_DAILY_AWARD_RES{"GVE_GET_DAILY_AWARD_RES"};
    static constexpr vz::Event<Prizes> GVE_GET_ATTACK_AWARD_RES{"GVE_GET_ATTACK_AWARD_RES"};

    const msg::GuildBossInfo& getGuildGVEInfo() const { return data_.info(); }
    int64_t getBuffEffect() const { return data_.buff_effect(); }
    int64_t getBuyBuffTimes() const { return data_.buy_buff_times(); }
    /// 0 until the server has answered.
    int64_t getRestFightTimes() const { return data_.rest_fight_times(); }
    int64_t getBuyFightTimes() const { return data_.buy_fight_times(); }
    int64_t getFightTimes() const { return data_.own_fight_times(); }
    bool getDailyReward() const { return data_.daily_award(); }
    Prizes getDailyAwardDrop() const;
    /// The prizes of all fights; each item once.
    Prizes getAttackAwards() const;

    static constexpr int64_t FIGHTS_FOR_DAILY = 3;
    bool canClaimDaily() const { return !getDailyReward() && getFightTimes() >= FIGHTS_FOR_DAILY; }
    bool canClaimAttacks() const { return !data_.attack_awards().empty(); }

    void GveEnterReq() { send(msg::GveEnterReq()); }
    void GveEnterFightReq() { send(msg::GveEnterFightReq()); }
    void GveBuyBuffReq() { send(msg::GveBuyBuffReq()); }
    void GveBuyFightTimesReq() { send(msg::GveBuyFightTimesReq()); }
    void GveGetDailyAwardReq() { send(msg::GveGetDailyAwardReq()); }
    void GveGetAttackAwardReq() { send(msg::GveGetAttackAwardReq()); }

private:
    void query() override { GveEnterReq(); }
    void onGveEnterRes(const msg::GveEnterRes& reply);
    void onGveEnterFightRes(const msg::GveEnterFightRes& reply);
    void onGveBuyFightTimesRes(const msg::GveBuyFightTimesRes& reply);
    void onGveBuyBuffRes(const msg::GveBuyBuffRes& reply);
    void onGveGetDailyAwardRes(const msg::GveGetDailyAwardRes& reply);
    void onGveGetAttackAwardRes(const msg::GveGetAttackAwardRes& reply);

    msg::GveEnterRes data_;
};
