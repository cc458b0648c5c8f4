#pragma once
#include "vz/Node.h"

namespace lineup {

/// A picture of the team for each team spell: marching and singing, around the fire, piled up, at the rope, or with
/// lanterns in the sky.
class TeamScene : public vz::Node
{
public:
    /// `spell` counts from 0, in the order in which they unlock; `heroes` are those of the line-up.
    TeamScene(vz::Size size, int spell, std::vector<int64_t> heroes);
    void build() override;

private:
    struct Stand
    {
        vz::Vec2 at; // from the middle of the picture's lower edge
        float scale;
        bool looksBack = false;
    };
    void showGround(const char* name);
    void showLight(vz::Vec2 at, float size, float opacity = .85f);
    void showTeam(std::span<const Stand> places, const char* action, const std::vector<int64_t>& heroes,
                  const char* leading = nullptr);

    void march();
    void sitRoundTheFire();
    void pileUp();
    void pullTheRope();
    void lightLanterns();

    int spell_;
    std::vector<int64_t> heroes_;
    Node* team_ = nullptr;
};

}
