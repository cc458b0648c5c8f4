#pragma once
#include "app/views/growth/AttrStyleType1.h"

namespace msg {
class ElementSpriteRecord;
}

/// A step that a hero made, or a thing that he wears.
struct HeroGrowth
{
    const HeroModel& before;
    const HeroModel& now;
    std::vector<AttrTextLine> content = {};
    int64_t artifactBefore = 0; // what stood in the slot that changed; 0 = nothing
    int64_t artifactNow = 0;
};
struct TalentGrowth
{
    int64_t spell;
    int64_t quality;
    int64_t level; // the new one
    std::vector<AttrLine> attributes;
};
struct TeamSpellGrowth
{
    struct Spell
    {
        int64_t entry, level;
    };
    std::vector<Spell> before, now;
};
struct DragonSoulGrowth
{
    int part; // 1 to 4: head, claw, wing, tail
    int64_t before, now;
    std::vector<Grant> grantsBefore, grantsNow;
};
struct SpiritGrowth
{
    const msg::ElementSpriteRecord& before;
    const msg::ElementSpriteRecord& now;
};

/// Shows for two seconds what a step of growth made of something: who is glad of it, what it was, what it is, and what
/// that brings. There is one at a time; a new one closes the last, also when its kind has nothing to show.
class AttrStyleType2 : public vz::Node
{
public:
    /// `kind` is one of AttrStyleTYPE for heroes, equipment and artifacts.
    static void show(int kind, const HeroGrowth& step);
    static void show(const TalentGrowth& step);
    static void show(const TeamSpellGrowth& step);
    static void show(const DragonSoulGrowth& step);
    static void show(const SpiritGrowth& step);

    /// Draws one side as wide as told, round the node's lower left corner, and says how far down it reaches.
    using Side = std::function<float(Node& on, float width)>;
    struct Change
    {
        std::string title;
        std::vector<std::string> figures; // the first one stands in front; or a picture
        Side before = {}, now = {};
        std::string words = {}; // what it does now
        std::vector<AttrLine> attributes = {};
        std::vector<AttrTextLine> texts = {};
        std::function<void()> seen = {}; // when no other has taken its place
    };
    explicit AttrStyleType2(Change change);
    void build() override;
    /// A tap sends it away, and reaches nothing behind it.
    bool touched(const vz::Touch& touch) override;

private:
    static void present(Change change);
    void showFigures();
    float showSides();
    void showWords(float& y);
    void showAttributes(float& y);
    void showTexts(float y);
    void appear();
    void leave();
    void close();

    Change change_;
    Node* stage_ = nullptr; // 1136 wide, in the middle of the screen
    bool isRead_ = false;   // or at least begun: a double tap doesn't send it away
    bool isClosing_ = false;
};
