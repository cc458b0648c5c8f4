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

/// Shows for two seconds what a step of growth made of something: before, after, and the attributes that changed.
/// There is one at a time; a new one closes the last, also when its kind has nothing to show.
class AttrStyleType2 : public vz::Node
{
public:
    /// `kind` is one of AttrStyleTYPE for heroes, equipment and artifacts.
    static void show(int kind, const HeroGrowth& step);
    static void show(const TalentGrowth& step);
    static void show(const TeamSpellGrowth& step);
    static void show(const DragonSoulGrowth& step);
    static void show(const SpiritGrowth& step);

    struct Change
    {
        std::string title;
        vz::Ptr<Node> content;
        std::vector<AttrLine> attributes = {};
        std::vector<AttrTextLine> texts = {};
        std::function<void()> seen = {}; // when nothing has cut it short
    };
    explicit AttrStyleType2(Change change);
    void build() override;

private:
    static void present(Change change);
    void appear();
    void close();
    void addText(const AttrTextLine& line, float y);

    Change change_;
    bool isClosing_ = false;
};
