#pragma once
#include "app/models/battle/Fights.h"
#include "app/rules/things.h"
#include "app/views/common/kit.h"
#include "vz/Json.h"

namespace result {

class NewBattleResultPanel;

/// What the panel tells of one kind of fight; it stands with the screens of its mode:
///
///     static void tell(result::NewBattleResultPanel& panel)
///     {
///         panel.caption(TEXT_POINTS, 440);
///         panel.valueRow(394, panel.shown("now_point"), fmt::format("+{}", panel.shown("add_point")));
///     }
///     static const result::Page page{FIGHT_TYPE_BOUNTY, tell};
///
/// A kind without a page tells what a win has brought, and after a defeat how to come back stronger.
class Page
{
public:
    using Show = void (*)(NewBattleResultPanel&);
    enum When { Won, WonOrLost };
    enum Room { Beside, Wide }; // the field stays in sight beside it, or it takes the whole screen

    Page(int fightType, Show show, When when = Won, Room room = Beside);
    static const Page* of(int64_t fightType);

    const Show show;
    const When when;
    const Room room;
};

/// How a fight ended: the outcome, what it brought, and the way on. Its parts come in one after the other.
class NewBattleResultPanel : public vz::Node
{
public:
    explicit NewBattleResultPanel(FightEnd end);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

    /// Once, when everything stands there.
    std::function<void()> onShown;

    // --- for pages
    const FightEnd& end() const { return end_; }
    /// Of the fight's `resultExtraData`; 0 when it isn't there.
    int64_t shown(const char* name) const { return static_cast<int64_t>(vz::numberIn(extra_, name)); }
    bool has(const char* name) const { return extra_.contains(name); }
    std::string shownText(const char* name) const { return vz::textIn(extra_, name); }

    /// 600 x 640, the outcome at the top and the buttons at the foot.
    vz::Node& content() const { return *content_; }
    /// Every part is put on the content and goes through here: it fades in after those before it; then its own play
    /// begins.
    template<class Part>
    Part* staged(Part* part, std::function<void()> then = {})
    {
        fadeIn(*part, std::move(then));
        return part;
    }
    void caption(int64_t textId, float y);
    /// "1200（+20）", the gain in green. With a change it counts from the value before.
    void valueRow(float y, int64_t value, const std::string& gain, int64_t change = 0);
    void rewards(const Prizes& prizes, bool isHigher = false);
    using Need = std::function<int64_t(int64_t level)>;
    /// From the level before, through every new one, to where it is now: `old_level`, `old_exp` and `add_xp`.
    void growth(const Need& need);

protected:
    virtual void createContent();
    /// A boss isn't beaten but hurt: the points that it brought, and the damage.
    void createSpecialUI();
    void level(int64_t old, int64_t oldExp, int64_t gain, const Need& need, float y);

    struct Option
    {
        int64_t title;
        std::function<void()> click;
    };
    /// Beside the way on.
    virtual std::vector<Option> options();
    void replay();
    bool isSpecial() const { return traits().isEndless; }

private:
    const FightTraits& traits() const;
    bool isWide() const { return page_ && page_->room == Page::Wide; }

    void createTitle();
    void createFailUI();
    void createButtons();
    bool canShare() const;
    void share();
    bool isStoryStage() const;

    void fadeIn(vz::Node& part, std::function<void()> then);

    FightEnd end_;
    vz::Json extra_; // what is shown of this mode
    const Page* page_;
    vz::Node* content_ = nullptr;
    int parts_ = 0;
};

}
