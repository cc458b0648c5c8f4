#pragma once
#include "app/manager/constants/heroes.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/gains.h"
#include "message/login.pb.h"
#include "vz/Node.h"
#include <optional>

namespace vz {
class Effect;
class Figure;
}

/// A dragon crystal has got a star.
struct CrystalGrowth
{
    msg::DragonCrystalRecord crystal; // the new state
    std::vector<AttributeBonus> bonusesBefore, bonusesNow;
    int64_t abilityBefore = 0, abilityNow = 0; // power of the whole team
};

/// Shows the greatest upgrades on the whole screen: what is new, and the attributes that rose, until the player taps.
class AttrStyleType3 : public vz::Node
{
public:
    /// `before`: the hero before the upgrade; `step`: one of GROWTH.
    AttrStyleType3(const HeroModel& now, const HeroModel& before, int step = GROWTH::HERO_EVOLUTION);
    explicit AttrStyleType3(CrystalGrowth step);
    void build() override;

    /// Called once, when the player closes it.
    void setClickHandler(std::function<void()> call) { clicked_ = std::move(call); }
    void close();

private:
    struct Hero
    {
        HeroModel now, before;
        int step;
    };
    using Values = std::map<int, double>;

    void showFrame(float height, float top);
    void showHero();
    void showFigure();
    void showCrystal();
    /// Shows the crystal's stars at this height; the new one falls into its place.
    void showCrystalStars(int stars, float y);
    void showCrystalSkill(const table::SpellInfo& spell, bool isNew, float y, float after);

    void showGrade();
    void showStars();
    void showQuality();
    void showQualityChange(int64_t before, int64_t now);
    void showPotential(int64_t from, int64_t to);
    void showAwakening();
    struct SpellWords
    {
        std::string description;
        std::string className = {}; // before the spell's name
        vz::Color classColor = {};
        int64_t level = 0; // after the spell's name; 0: none is shown
    };
    /// Icon, name and description in the middle of the band, the icon at this height.
    void showSpell(const table::SpellInfo& spell, const SpellWords& words, float y);
    void showAttributes(const Values& before, const Values& now, int64_t powerBefore, int64_t powerNow, vz::Vec2 at);

    /// Plays the figure's actions one after the other, again and again, with so many seconds of rest between.
    void repeatActions(std::vector<std::string> actions, float rest);
    void presentSpell(const table::SpellInfo& spell, int64_t spellClass, std::string action);
    void showSpellEffect(int64_t spell);
    void playActions(std::vector<std::string> actions);

    std::optional<Hero> hero_;
    CrystalGrowth crystal_;
    std::function<void()> clicked_;

    Node* band_ = nullptr;
    vz::Figure* figure_ = nullptr;
    float middle_ = 0; // x of the middle of the band's content
    float figureX_ = 0;
};
