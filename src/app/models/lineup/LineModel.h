#pragma once
#include "app/manager/events/lineup.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleModel.h"
#include "app/models/lineup/TeamSpells.h"

namespace table {
class SpellTeamUpgrade;
}

/// One of the player's heroes as a line-up knows him: as he was when its editor opened.
struct LineHero
{
    int64_t entry = 0;
    int64_t quality = 0;
    int64_t star = 0;
    int64_t level = 0;
    int64_t ability = 0;
    std::optional<int64_t> hp = {}; // left from earlier fights, where that counts; without any he can't join
};

/// The line-up that is being edited: who stands where, in which order they use their ultimates, and the spell of the
/// team. Loads and saves itself. Places count from 1, the front row first; 0 is none.
/// A mode with several teams replaces `team` and what else works on another one.
class LineModel : public ModelBase
{
public:
    using Units = RoleModel::Units;
    static constexpr int PLACES = 6;
    static constexpr int64_t MAX_TEAM_SPELL_LEVEL = 20;

    explicit LineModel(LineViewParam param = {});
    /// Asks for the line-up. What a subclass adds to itself is there by now.
    virtual void build();

    // --- heroes to choose from
    /// In the order of the editor's list.
    const std::vector<LineHero>& getLeftHeroes() const { return leftHeroes_; }
    const LineHero* getLeftHeroInfoByEntry(int64_t hero) const;
    enum Refusal { None, Full, IsPlaced, HasFallen };
    /// Why he can't join. `leaving` is somebody who would make room for him.
    Refusal canUpHero(const LineHero& hero, int64_t leaving = 0) const;
    /// How many may fight.
    virtual RoleModel::LineUpLimit getCanLineUpNum() const { return app.roleModel->getCanLineUpNum(); }

    // --- who stands where
    virtual const Units& getRightHeroes() const { return team_.units; }
    const Units& getOldRightHeroes() const { return oldRightHeroes_; }
    int64_t heroAt(int place) const { return getRightHeroes()[static_cast<size_t>(place - 1)]; }
    virtual int getHeroRightPos(int64_t hero) const;
    /// The ribbon on the card of somebody who is placed; none for the others.
    virtual const char* getHeroIconLineStyle(int64_t hero) const;
    int getLineupNum() const;
    /// Where he would go by himself: defenders to the front, all others to the back, to the middle first.
    int getFirstEmptyPos(int64_t hero) const;
    /// Places him, or clears the place with 0. `keepsOrder`: the order of ultimates stays what it is.
    virtual void lineupHero(int place, int64_t hero, bool keepsOrder = false);
    virtual int64_t getTotalAbility() const;
    /// What the server last said of the power.
    int64_t curAbility() const { return curAbility_; }

    // --- ultimates
    virtual const Units& getRightSupers() const { return team_.supers; }
    virtual void setRightSupers(Units supers) { team_.supers = std::move(supers); }

    // --- the server
    int64_t getLineTypeId() const { return lineTypeId_; }
    void setLineTypeId(int64_t lineup) { lineTypeId_ = lineup; }
    virtual void getSeverLineInfo(int64_t lineup);
    void getServerAbility();
    /// Unless forced, not twice within a second.
    virtual void saveLineInfo(bool force);
    /// Tell of the power and of free places when the editor closes.
    void reAbilityValue() const;
    void canHeroLineUp() const;

    // --- the team's spell
    const std::vector<TeamSpell>& getTeamSpellList() const { return teamSpells_; }
    virtual int64_t getCurSpell() const { return team_.spell; }
    /// Goes to the server with the next save.
    virtual void saveTeamSpell(int64_t spell) { team_.spell = spell; }
    const TeamSpell* getTeamSpellInfo(int64_t spell) const;
    int64_t getTeamSpellLevel(int64_t spell) const;
    using Step = table::SpellTeamUpgrade;
    /// The row of the spell's present level, unless another is named.
    const Step* getTeamSpellUpgradeInfo(int64_t spell, std::optional<int64_t> level = {}) const;
    std::vector<const Step*> getAllActiveTeamSpell() const;
    struct Bonus
    {
        std::string name, value, newValue;
        int64_t attr_id;
    };
    /// The bonuses of all spells together; or of one spell, with what its next level brings.
    std::vector<Bonus> getAllActiveTeamSpellAttrs() const;
    std::vector<Bonus> getTeamSpellExtraAttr(int64_t spell) const;
    struct NextEffect
    {
        int64_t level = 0;
        std::string description;
        int64_t nextLevel = MAX_TEAM_SPELL_LEVEL;
        std::string nextDescription;
    };
    /// What it does now, and from which level on it does something else.
    NextEffect getNextTeamSpellInfo(int64_t spell) const;
    /// While the spell is locked, what it does at its best.
    std::string getTeamSpellDesc(int64_t spell) const;
    void RequestUpgradeTeamSpell(int64_t spell);

protected:
    struct Team
    {
        Units units = Units(PLACES);
        Units supers; // those who come first, first; may end in zeros
        int64_t spell = 0;
    };
    /// The team that is being edited.
    virtual Team& team() { return team_; }
    /// Something more about a hero, before he is listed.
    virtual void onInitHero(LineHero&) {}
    virtual bool comesBefore(const LineHero& one, const LineHero& other) const;
    virtual void lineupArrived(const msg::QueryLineupRes& reply);
    /// Places those who may join; who stands there already stays.
    virtual void checkLineUpInfo(const Units& units);
    virtual void updateAoyiList(int64_t before, int64_t now);

    void sortHeroes();
    /// Requests share one clock: each kind keeps its own distance from the last of any kind.
    bool mayAsk(int64_t milliseconds);

    LineViewParam param_;
    int64_t lineType_;
    int64_t lineTypeId_;
    std::vector<LineHero> leftHeroes_;
    Units oldRightHeroes_ = Units(PLACES);
    TeamSpellLevels teamSpellLevel_;

private:
    void abilityArrived(const msg::QueryLineupAbilityRes& reply);
    void spellRose(const msg::TeamSpellUpgradeRes& reply);

    Team team_;
    int64_t curAbility_ = 0;
    std::vector<TeamSpell> teamSpells_;
    std::optional<int64_t> lastRequest_; // in milliseconds
};
