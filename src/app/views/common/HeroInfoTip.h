#pragma once
#include "app/views/common/kit.h"

inline constexpr vz::Event<> HERO_INFO_TIP_CLOSE{"HERO_INFO_TIP_CLOSE"};
/// Closes the tips of heroes, items and whatever else the player has touched.
void closeTips();

/// Who a hero is: his kind and his spells, beside the icon or figure that was touched. Only a touch outside closes it.
class HeroInfoTip : public vz::Node
{
public:
    HeroInfoTip(int64_t hero, const vz::Node& anchor);
    void build() override;
    void open();
    void close() { remove(); }

private:
    void showHead(vz::Node& panel);

    int64_t hero_;
    vz::Vec2 beside_; // on the screen
};

/// Shows something for two seconds in a frame of its own; several stand above one another.
class HeroFetterOpen : public vz::Node
{
public:
    explicit HeroFetterOpen(vz::Ptr<vz::Node> shown) : shown_(std::move(shown)) {}
    void build() override;
    void left() override { open_--; }

private:
    vz::Ptr<vz::Node> shown_;
    static int open_;
};
