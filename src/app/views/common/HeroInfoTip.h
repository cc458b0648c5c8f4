#pragma once
#include "app/views/common/kit.h"

inline constexpr vz::Event<> HERO_INFO_TIP_CLOSE{"HERO_INFO_TIP_CLOSE"};
/// Closes all tips: those of heroes, items and so on.
void closeTips();

/// Describes a hero, with type and spells, beside the icon or figure that was touched. Only a touch outside closes it.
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

/// Shows a node as a notice for two seconds, such as news of a hero's bond. Several are stacked.
class HeroFetterOpen : public vz::Node
{
public:
    explicit HeroFetterOpen(vz::Ptr<vz::Node> shown) : shown_(std::move(shown)) {}
    void build() override;
    void left() override { shownNow_--; }

private:
    vz::Ptr<vz::Node> shown_;
    static int shownNow_;
};
