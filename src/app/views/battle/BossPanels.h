#pragma once
#include "app/views/common/kit.h"

namespace battle {

/// Warns of a boss, and closes by itself.
class DangerPanel : public vz::Node
{
public:
    explicit DangerPanel(std::function<void()> done) : done_(std::move(done)) {}
    void build() override;

private:
    std::function<void()> done_;
};

/// Introduces the boss. Stays until the player taps.
class BossInfoPanel : public vz::Node
{
public:
    BossInfoPanel(int64_t hero, std::function<void()> closed);
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    int64_t hero_;
    std::function<void()> closed_;
};

}
