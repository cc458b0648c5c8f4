#pragma once
#include "app/rules/dragons.h"
#include "app/views/common/kit.h"
#include <array>

namespace dragonsoul {

/// The old lamp dragon, asleep. Each part is of stone until its soul has been awakened for the first time.
class Dragon : public vz::Node
{
public:
    using Levels = std::array<int64_t, SOULS>;

    Dragon();
    void build() override;

    /// Golden light stands behind the chosen part; 0 for none.
    void show(const Levels& levels, int64_t chosen);
    /// The stone bursts off, and he sleeps on.
    void celebrate();

    std::function<void(int64_t soul)> onChoose;
    bool touched(const vz::Touch& touch) override;

private:
    struct Part
    {
        const char* name;
        int64_t soul;
        vz::Sprite* light;
        vz::Sprite* body;
    };
    void breathe(vz::Sprite& part);
    void snore();

    std::vector<Part> parts_; // from the back to the front
};

}
