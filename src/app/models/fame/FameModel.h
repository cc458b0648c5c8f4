#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/fame.h"
#include "message/fame.pb.h"
#include "message/hero.pb.h"
#include <array>

class HeroModel;

/// The heroes' fame. Lives as long as its screen; the lists stay as they were when it opened.
class FameModel : public ModelBase
{
public:
    FameModel();

    vz::Events events;
    /// The heroes' fame has been loaded.
    static constexpr vz::Event<> FAME_QUERY_RES{"FAME_QUERY_RES"};
    struct LevelUp
    {
        int64_t hero = 0;
        int64_t totalPriority = 0;
    };
    static constexpr vz::Event<LevelUp> FAME_LEVEL_UP_RES{"FAME_LEVEL_UP_RES"};

    void fameLevelUpReq(int64_t hero, int64_t letter, int64_t amount);

    Fame getFame(int64_t hero) const;

    /// Three groups: attack, defence and support. In each the owned heroes come first, then those who can be called.
    static constexpr int VOCATIONS = 3;
    using Heroes = std::vector<std::shared_ptr<HeroModel>>;
    const Heroes& getHeroVocation(int vocation) const { return all_[static_cast<size_t>(vocation)]; }
    Heroes getOwnHeroVocation(int vocation) const;

    /// The letter that raises a hero's fame; 0 for none. Each kind of letter is for heroes of one vocation and gender.
    static int64_t getFameItem(int64_t hero);
    bool canRaiseFame(const HeroModel& hero) const;

    int64_t getTotalPriority() const;

private:
    void onFameQueryRes(const msg::FameQueryRes& reply);
    void onFameLevelUpRes(const msg::FameLevelUpRes& reply);
    vz::Pass onRefused();

    std::array<Heroes, VOCATIONS> all_;
    std::map<int64_t, Fame> fames_; // by hero
};
