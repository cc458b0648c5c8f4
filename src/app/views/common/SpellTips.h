#pragma once
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/ConfirmDialog.h"

namespace vz {
class RichText;
}

/// What a spell does, in a scrolling window without buttons.
class SpellDialog : public BaseConfirmDialog
{
protected:
    explicit SpellDialog(const std::string& title);
    void build() override;

    void addText(const std::string& words, const vz::TextStyle& style = style::PAPER);
    void addDescription(const table::SpellInfo& spell);
    void addNode(const vz::Ptr<vz::Node>& node, float gap = 12);
    void addLine();
    /// Shows all that was added, one below the other.
    void finish();

    float width() const;

private:
    std::vector<std::pair<vz::Ptr<vz::Node>, float>> content_; // with the gap above each
};

/// A hero's spell, with the improvements by grades or by the weapon's awakening.
class SpellTips : public SpellDialog
{
public:
    enum Slot { Ultimate = 1, Skill, Passive, Awakened };
    struct Options
    {
        HeroModel hero;
        int64_t spell;
        int slot;
        int64_t level = 0;        // the weapon's awakening level
        int64_t awaken_entry = 0; // the weapon
    };
    explicit SpellTips(Options options);
    void build() override;

private:
    void showHead(const table::SpellInfo& spell);
    std::string progress() const;
    void showGrades(const table::SpellInfo& spell);
    struct Awakening
    {
        const table::WeaponAwakenInfo* row;
        std::string effect; // what the spell does from this step on
        std::string gain;   // what the step adds
        bool isReached;
    };
    void showAwakenings();
    void addAwakening(const Awakening& step);

    Options options_;
};

/// A monster's spell, which has nothing to unlock.
class NPCSpellTips : public SpellDialog
{
public:
    /// `slot` counts from 1; 5 stands for the fifth and all after it.
    NPCSpellTips(int64_t spell, int slot);
    void build() override;

private:
    int64_t spell_;
    int slot_;
};
