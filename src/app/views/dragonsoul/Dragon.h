#pragma once
#include "app/rules/dragonsoul.h"
#include "app/views/common/kit.h"
#include <array>

namespace dragonsoul {

/// The sleeping dragon. Each part is of stone until its soul has been awakened.
class Dragon : public vz::Node
{
public:
    using Levels = std::array<int64_t, SOULS>;

    Dragon();
    void build() override;

    /// Parts whose soul has a level look alive, the others are of stone. The chosen one glows; 0: none.
    void show(const Levels& levels, int64_t chosen);
    /// Plays the animation of a part that turns from stone to life.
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
    void addPart(const char* name, int64_t soul);
    void breathe(vz::Sprite& part);
    void addSnoringLetters();
    void snore();

    std::vector<Part> parts_; // from the back to the front
};

}
