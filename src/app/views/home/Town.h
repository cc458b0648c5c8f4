#pragma once
#include "app/views/common/Role.h"
#include "vz/Effect.h"

namespace home {

/// The town behind the icons. Its look follows the time of day, and the heroes of the main line-up walk about in it.
class Town : public vz::Node
{
public:
    void build() override;

    enum Hour { Dawn = 1, Day, Dusk, Night };
    static Hour getBgType();
    void showDecorates(Hour hour);

    /// Updates the figures after a change of the line-up: former heroes walk off, new ones come in. The strongest stand
    /// in front.
    void createHeroList();
    Role* getRoleByHeroEntry(int64_t hero) const;
    /// Shows the heroes' present names and grades, but leaves the red dots as they are.
    void updateNames();
    /// Updates the red dots one by one, since finding out what can be upgraded takes a while.
    void updateHeroRedPot();
    /// Updates names and red dots at once, after two heroes have swapped their growth.
    void heroTransform();

    // --- for stories
    Role* getRoleByStoryId(const std::string& id) const;
    static int getZOrderByY(float y) { return static_cast<int>(10000 - y); }
    static float getZScaleByY(float y);

private:
    void sendFormerHeroesAway();
    void rankHeroes();
    vz::Vec2 standOf(int rank) const;
    void createOneHero();
    Role* addRole(const HeroModel& hero, vz::Vec2 fromMiddle);
    void goIdle(Role& role);
    void showSky(Hour hour);
    void showBirds();
    void showStars();
    void showMeteor();
    void setRoleName(Role& role, std::optional<bool> dot = {});

    vz::Sprite* background_ = nullptr;
    vz::Effect* flag_ = nullptr;
    vz::Node* smoke_ = nullptr;
    vz::Node* sky_ = nullptr;    // birds, or stars
    std::map<int, Role*> roles_; // by place in the line-up, from 1
    std::vector<int64_t> line_;
    std::map<int64_t, int> ranks_; // by hero
    std::map<int64_t, Role*> staying_;
    size_t next_ = 0;
    vz::Timer arrivalTimer_;
    vz::Timer dots_;
};

}
