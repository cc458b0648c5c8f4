#pragma once
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/SpellTips.h"

namespace heroes {

/// A scrolling list of all facts about a hero: attributes, spells, friendships, story.
class HeroFacts : public vz::Node
{
public:
    HeroFacts(const HeroModel& hero, vz::Size size) : Node(size), hero_(hero) {}
    void build() override;

private:
    void addAttributes();
    void addSpells();
    void addWeaponSpell();
    void addSpell(const table::SpellInfo& spell, const SpellTips::Options& tips);
    void addFriendships();
    void addStory();
    void addTitle(const std::string& words);
    void addRow(const vz::Ptr<Node>& node, float gap = 8);

    const HeroModel hero_;
    float width_ = 0;
    std::vector<std::pair<vz::Ptr<Node>, float>> rows_; // with the gap above each
};

}
