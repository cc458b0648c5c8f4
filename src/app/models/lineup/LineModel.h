#pragma once
#include "app/manager/events/lineup.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleModel.h"
#include "app/models/lineup/TeamSpells.h"

namespace table {
class SpellTeamUpgrade;
}

/// One of the player's heroes, in the state when the editor opened.
struct LineHero
{
    int64_t entry = 0;
    int64_t quality = 0;
    int64_t star = 0;
    int64_t level = 0;
    int64_t ability = 0;
    std::optional<int64_t> hp = {}; // left from earlier fights, where it counts; at 0 the hero can't join
};

/// The line-up that is being edited: the heroes' places, the order of their ultimates, and the team's spell. It loads
/// and saves itself. Places count from 1, the front row first; 0 means none. Modes with several teams override `team`
/// and the functions that work on another one.
class LineModel : public ModelBase
{
public:
    using Units = RoleModel::Units;
    static constexpr int PLACES = 6;
    static constexpr int64_t MAX_TEAM_SPELL_LEVEL = 20;

    explicit LineModel(LineViewParam param = {});
    /// Loads the line-up. Called after construction, so that subclasses are complete.
    virtual void build();

    // --- heroes to choose from, called "left"
    /// Sorted as in the editor's list.
    const std::vector<LineHero>& getLeftHeroes() const { return leftHeroes_; }
    const LineHero* getLeftHeroInfoByEntry(int64_t hero) const;
    enum Refusal { None, Full, IsPlaced, HasFallen };
    /// Why a hero can't join the line-up, or `None`. `leaving` is a hero who would be replaced.
    Refusal canUpHero(const LineHero& hero, int64_t leaving = 0) const;
    /// How many heroes may fight.
    virtual RoleModel::LineUpLimit getCanLineUpNum() const { return app.roleModel->getCanLineUpNum(); }

    // --- formation: the heroes in the line-up, called "right"
    virtual const Units& getRightHeroes() const { return team_.units; }
    const Units& getOldRightHeroes() const { return oldRightHeroes_; }
    int64_t heroAt(int place) const { return getRightHeroes()[static_cast<size_t>(place - 1)]; }
    virtual int getHeroRightPos(int64_t hero) const;
    /// The ribbon on the card of a placed hero; null for the others.
    virtual const char* getHeroIconLineStyle(int64_t hero) const;
    int getLineupNum() const;
    /// The hero's place or, if he has none, the best free one: defenders go to the front row, all others to the back. 0
    /// when none is free.
    int getFirstEmptyPos(int64_t hero) const;
    /// Puts a hero on a place; 0 clears it. A new hero's ultimate comes last, unless `keepsOrder` is set.
    virtual void lineupHero(int place, int64_t hero, bool keepsOrder = false);
    virtual int64_t getTotalAbility() const;
    /// The line-up's power, as the server last computed it.
    int64_t curAbility() const { return curAbility_; }

    // --- ultimates
    virtual const Units& getRightSupers() const { return team_.supers; }
    virtual void setRightSupers(Units supers) { team_.supers = std::move(supers); }

    // --- loading and saving
    /// Whether the saved line-up has come. Until then the player can't change it, and nothing may be saved.
    bool isLoaded() const { return isLoaded_; }
    int64_t getLineTypeId() const { return lineTypeId_; }
    void setLineTypeId(int64_t lineup) { lineTypeId_ = lineup; }
    virtual void getSeverLineInfo(int64_t lineup);
    /// Asks the server for the power of the edited line-up, at most five times a second; SHOW_ABILITY_TEMP follows.
    /// Until then the editor shows the sum of the heroes' powers.
    void getServerAbility();
    virtual void saveLineInfo();
    /// Tell other screens the line-up's power, and whether it has room for more heroes.
    void reAbilityValue() const;
    void canHeroLineUp() const;

    // --- the team's spell
    const std::vector<TeamSpell>& getTeamSpellList() const { return teamSpells_; }
    virtual int64_t getCurSpell() const { return team_.spell; }
    /// Is sent with the next `saveLineInfo`.
    virtual void saveTeamSpell(int64_t spell) { team_.spell = spell; }
    const TeamSpell* getTeamSpellInfo(int64_t spell) const;
    int64_t getTeamSpellLevel(int64_t spell) const;
    using Step = table::SpellTeamUpgrade;
    /// The row for a level of the spell, by default the current one.
    const Step* getTeamSpellUpgradeInfo(int64_t spell, std::optional<int64_t> level = {}) const;
    std::vector<const Step*> getAllActiveTeamSpell() const;
    struct Bonus
    {
        std::string name, value, newValue;
        int64_t attr_id;
    };
    /// The bonuses of all spells together, or those of one spell now and at its next level.
    std::vector<Bonus> getAllActiveTeamSpellAttrs() const;
    std::vector<Bonus> getTeamSpellExtraAttr(int64_t spell) const;
    struct NextEffect
    {
        int64_t level = 0;
        std::string description;
        int64_t nextLevel = 0;
        std::string nextDescription;
    };
    /// The spell's current effect, and the next level at which it changes, or else the highest.
    NextEffect getNextTeamSpellInfo(int64_t spell) const;
    /// The spell's effect; for a locked spell that of its highest level.
    std::string getTeamSpellDesc(int64_t spell) const;
    void RequestUpgradeTeamSpell(int64_t spell);

protected:
    struct Team
    {
        Units units = Units(PLACES);
        Units supers; // in the order of their ultimates; may end in zeros
        int64_t spell = 0;
    };
    /// The team that is being edited.
    virtual Team& team() { return team_; }
    /// Lets a subclass complete a hero's data before the hero is listed.
    virtual void onInitHero(LineHero&) {}
    virtual bool comesBefore(const LineHero& one, const LineHero& other) const;
    virtual void onQueryLineupRes(const msg::QueryLineupRes& reply);
    void onQueryLineupRefused(const Reply& reply);
    void placeSaved(const Units& saved);
    /// Places the heroes that may join. Those who are already placed stay.
    void checkLineUpInfo(const Units& lineInfo);
    /// Updates the order of ultimates ("aoyi"): `now` comes last, unless he is in it already. If `now` is 0, `before`
    /// leaves it. To replace a hero, first clear his place.
    virtual void updateAoyiList(int64_t before, int64_t now);

    void sortHeroes();
    LineViewParam param_;
    int64_t lineType_;   // a type of fight or line-up
    int64_t lineTypeId_; // the number under which the server keeps this line-up
    std::vector<LineHero> leftHeroes_;
    Units oldRightHeroes_ = Units(PLACES);
    bool isLoaded_ = false;
    TeamSpellLevels teamSpellLevel_;

private:
    void onQueryLineupAbilityRes(const msg::QueryLineupAbilityRes& reply, const msg::QueryLineupAbilityReq& request);
    void onTeamSpellUpgradeRes(const msg::TeamSpellUpgradeRes& reply);
    static Units filledUpWithZeros(Units supers);

    Team team_;
    int64_t curAbility_ = 0;
    std::vector<TeamSpell> teamSpells_;
    std::optional<int64_t> powerRequestedAt_; // in milliseconds
};
