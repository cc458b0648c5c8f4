#pragma once
#include "app/views/common/kit.h"

class HeroModel;

/// A player's avatar in its frame, with the level.
class PlayerHeadIcon : public vz::Node
{
public:
    struct Data
    {
        int64_t avatar = 0;
        int64_t frame = 0;
        int64_t level = 0; // 0: not shown
        int64_t quality = 4;
    };
    explicit PlayerHeadIcon(const Data& data, float width = 88);
    void build() override { show(data_); }
    void show(const Data& data);
    /// The player's own avatar, which follows changes.
    static vz::Ptr<PlayerHeadIcon> mine(float width = 88);

    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    Data data_;
};

/// A hero's portrait on the background of its quality; an empty slot without a hero.
class HeroIcon : public vz::Node
{
public:
    struct Data
    {
        int64_t entry = 0;
        int64_t quality = 0; // 0: the hero's own
        int64_t star = 0;
        int64_t level = 0;
        int64_t grade = 0;
    };
    explicit HeroIcon(const Data& data, float width = 88);
    explicit HeroIcon(const HeroModel& hero, float width = 88);
    void build() override;

    std::function<void()> onClick;
    /// A tap shows the hero's description.
    void showHeroInfoTip();
    bool touched(const vz::Touch& touch) override;

private:
    Data data_;
};

/// A hero's card: half-length portrait, name, stars, vocation, level.
class HeroCard : public vz::Node
{
public:
    explicit HeroCard(const HeroModel& hero, vz::Size size = {156, 186});
    void build() override;

    std::function<void()> onClick;
    bool touched(const vz::Touch& touch) override;

private:
    const HeroModel& hero_;
};
