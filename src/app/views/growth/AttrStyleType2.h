#pragma once
#include "app/views/growth/AttrStyleType1.h"

namespace msg {
class ElementSpriteRecord;
}

/// An upgrade of a hero, of equipment or of an artifact.
struct HeroGrowth
{
    const HeroModel& before;
    const HeroModel& now;
    std::vector<AttrTextLine> content = {};
    int64_t artifactBefore = 0; // what was in the changed slot; 0: nothing
    int64_t artifactNow = 0;
};
struct TalentGrowth
{
    const HeroModel& hero;
    int64_t spell;
    int64_t level; // the new level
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
    std::vector<AttributeBonus> bonusesBefore, bonusesNow;
};
struct SpiritGrowth
{
    const msg::ElementSpriteRecord& before;
    const msg::ElementSpriteRecord& now;
};

/// Shows the result of an upgrade for two seconds: figures, the old state, the new one, and what that brings. There is
/// only one panel at a time: a new one closes the last, even if its kind has nothing to show.
class AttrStyleType2 : public vz::Node
{
public:
    /// `kind` is one of AttrStyleTYPE for heroes, equipment and artifacts.
    static void show(int kind, const HeroGrowth& step);
    static void show(const TalentGrowth& step);
    static void show(const TeamSpellGrowth& step);
    static void show(const DragonSoulGrowth& step);
    static void show(const SpiritGrowth& step);

    /// Draws the old or new state with this width, around the node's lower left corner. Returns how far down it
    /// reaches.
    using Side = std::function<float(Node& on, float width)>;
    struct Change
    {
        std::string title;
        std::vector<std::string> figures; // the first one stands in front; may be a picture's path instead
        Side before = {}, now = {};
        std::string words = {}; // describes the new effect
        std::vector<AttrLine> attributes = {};
        std::vector<AttrTextLine> texts = {};
        std::function<void()> seen = {}; // called when the panel closes, unless another one has replaced it
    };
    explicit AttrStyleType2(Change change);
    void build() override;
    /// A tap closes the panel, and reaches nothing behind it.
    bool touched(const vz::Touch& touch) override;

private:
    static void open(Change change);
    void showBackground();
    void showFigures();
    void showPedestal(float width);
    void showSpark(const std::string& picture);
    void showFigure(const std::string& name, vz::Vec2 off, float scale, int z);
    float showSides();
    float showNewState(float middle);
    // These begin at height `y`. The first two return the height below what they have added.
    float showWords(float y);
    float showAttributes(float y);
    void showTexts(float y);
    void appear();
    void leaveEarly();
    void leave();
    void close();

    Change change_;
    Node* stage_ = nullptr; // 1136 wide, in the middle of the screen
    bool isRead_ = false;   // has been visible long enough for a tap to close it
    bool isClosing_ = false;
};
