#pragma once
#include "app/models/battle/Fights.h"
#include "app/rules/things.h"
#include "app/views/common/kit.h"
#include "vz/Json.h"

namespace result {

class NewBattleResultPanel;
struct GrowthStep;

/// What the panel tells of one kind of fight; it stands with the screens of its mode:
///
///     static void tell(result::NewBattleResultPanel& panel)
///     {
///         panel.valueRow({"ui/func_bounty", TEXT_POINTS, panel.shown("now_point"), result::inBrackets("+20")});
///         panel.rewards(panel.end().prizes);
///     }
///     static const result::Page page{FIGHT_TYPE_BOUNTY, tell};
///
/// A kind without a page tells what a win has brought, and after a defeat how to come back stronger.
class Page
{
public:
    using Show = void (*)(NewBattleResultPanel&);
    enum When { Won, WonOrLost };
    enum Room { Beside, Wide, Whole }; // the window stands beside the heroes, in the middle, or where the page wants it

    Page(int fightType, Show show, When when = Won, Room room = Beside);
    static const Page* of(int64_t fightType);

    const Show show;
    const When when;
    const Room room;
};

/// "（+20）"
std::string inBrackets(const std::string& text);

/// How a fight ended: the outcome, those who fought, what it brought in a window, and the way on. Its parts come in one
/// after the other.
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
    /// A number in the fight's `resultExtraData`; 0 when it isn't there.
    int64_t shown(const char* name) const { return static_cast<int64_t>(vz::numberIn(extra_, name)); }
    bool has(const char* name) const { return extra_.contains(name); }
    std::string shownText(const char* name) const { return vz::textIn(extra_, name); }

    /// Room for the next part of the window, from the top down. What is more than fits is drawn smaller.
    static constexpr float WIDTH = 374;
    vz::Node* room(float height);
    /// The 1136 x 640 points in the middle of the screen, for pages that take all of it.
    vz::Node& stage() const { return *stage_; }
    /// Where the window's middle stands on it.
    void placeWindow(vz::Vec2 middle) { windowAt_ = middle; }
    /// On the window's upper edge.
    void heading(int64_t textId);
    /// Every part goes through here: it fades in after those before it; then its own play begins.
    template<class Part>
    Part* staged(Part* part, std::function<void()> then = {})
    {
        fadeIn(*part, std::move(then));
        return part;
    }
    void caption(int64_t textId);
    struct Value
    {
        const char* icon;
        int64_t title, value;
        std::string gain = {}; // in green
        int64_t change = 0;    // it counts from the value before
    };
    vz::Node* valueRow(const Value& value);
    void rewards(const Prizes& prizes);
    using Need = std::function<int64_t(int64_t level)>;
    /// From the level before, through every new one, to where it is now: `old_level`, `old_exp` and `add_xp`.
    void growth(const Need& need);

    enum Outcome { Lost, Won, Over };
    /// A fight between others is neither won nor lost for who watches it.
    void decide(Outcome outcome) { outcome_ = outcome; }
    bool isLost() const { return outcome_ == Lost; }

protected:
    virtual void createContent();
    /// A boss isn't beaten but hurt: the points that it brought, and the damage.
    void createSpecialUI();
    void level(int64_t old, int64_t oldExp, int64_t gain, const Need& need);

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
    bool isBeside() const { return !isSpecial() && (!page_ || page_->room == Page::Beside); }

    void createTitle();
    void createFailUI();
    void showStep(const GrowthStep& step);
    void layWindow();
    void createButtons();
    bool canShare() const;
    void share();
    bool isStoryStage() const;

    void fadeIn(vz::Node& part, std::function<void()> then);

    FightEnd end_;
    vz::Json extra_; // what is shown of this mode
    const Page* page_;
    Outcome outcome_;
    vz::Node *stage_ = nullptr, *content_ = nullptr; // title and window; buttons
    vz::NinePatch* window_ = nullptr;
    vz::Node* column_ = nullptr; // its parts, from the top edge down
    float height_ = 0;           // of them all
    std::optional<vz::Vec2> windowAt_;
    int parts_ = 4; // the title comes first
};

}
