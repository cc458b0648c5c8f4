#pragma once
#include "app/models/battle/Fights.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"
#include "vz/Json.h"

namespace result {

class NewBattleResultPanel;
struct UpgradeAdvice;

/// What the result panel shows for one kind of fight. It is defined beside the screens of its mode:
///
///     static void tell(result::NewBattleResultPanel& panel)
///     {
///         panel.valueRow({"ui/func_bounty", TEXT_POINTS, panel.resultNumber("now_point"), result::inBrackets("+20")});
///         panel.listPrizes(panel.end().prizes);
///     }
///     static const result::Page page{FIGHT_TYPE_BOUNTY, tell};
///
/// Without a page, the panel shows the prizes after a win, and advice after a defeat.
class Page
{
public:
    using Show = void (*)(NewBattleResultPanel&);
    enum When { Won, WonOrLost };
    enum Layout { WindowBesideHeroes, WindowInMiddle, OwnLayout }; // with its own, the page places everything itself

    Page(int fightType, Show show, When when = Won, Layout layout = WindowBesideHeroes);
    static const Page* of(int64_t fightType);

    const Show show;
    const When when;
    const Layout layout;
};

/// "（+20）"
std::string inBrackets(const std::string& text);

/// The screen after a fight: the outcome, the heroes, a window with the prizes, and buttons. Its parts appear one
/// after the other.
class NewBattleResultPanel : public vz::Node
{
public:
    explicit NewBattleResultPanel(FightEnd end);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

    /// Called once, when everything has appeared.
    std::function<void()> onShown;

    // --- for pages
    const FightEnd& end() const { return end_; }
    /// A number in the fight's `resultExtraData`; 0 when it isn't there.
    int64_t resultNumber(const char* name) const { return static_cast<int64_t>(vz::numberIn(extra_, name)); }
    bool has(const char* name) const { return extra_.contains(name); }
    std::string resultText(const char* name) const { return vz::textIn(extra_, name); }

    /// Adds a part to the window, below the last one. When the parts need too much room, the window is scaled down.
    static constexpr float WIDTH = 374;
    vz::Node* addPart(float height);
    /// The area of 1136 x 640 points in the middle of the screen, for pages that use all of it.
    vz::Node& stage() const { return *stage_; }
    /// Sets the window's centre on the stage.
    void placeWindow(vz::Vec2 middle) { windowAt_ = middle; }
    /// A title on the window's upper edge.
    void heading(int64_t textId);
    /// Every part of the window passes through here: it fades in after those before it, then `then` is called.
    template<class Part>
    Part* withFadeIn(Part* part, std::function<void()> then = {})
    {
        fadeIn(*part, std::move(then));
        return part;
    }
    void caption(int64_t textId);
    struct Value
    {
        const char* icon;
        int64_t title, value;
        std::string remark = {}; // at the right, in green
        int64_t change = 0;      // by how much the value differs from the one before
    };
    /// A row with an icon, a title and a number, which runs from the value before to the new one.
    vz::Node* valueRow(const Value& value);
    void listPrizes(const Prizes& prizes);
    using Need = std::function<int64_t(int64_t level)>;
    /// A bar that runs from the old level and experience to the new ones. Reads `old_level`, `old_exp` and `add_xp`.
    /// `need` tells how much experience a level takes.
    void experienceBar(const Need& need);

    /// `Over` is for fights that the viewer neither wins nor loses: those of other players, and those against a boss
    /// that can't be beaten.
    enum Outcome { Lost, Won, Over };
    void setOutcome(Outcome outcome) { outcome_ = outcome; }
    bool isLost() const { return outcome_ == Lost; }

protected:
    virtual void createContent();
    /// For bosses that can't be beaten: shows the points and the damage.
    void createSpecialUI();
    void experienceBar(int64_t oldLevel, int64_t oldExp, int64_t gain, const Need& need);

    struct Option
    {
        int64_t title;
        std::function<void()> click;
    };
    /// Further buttons, beside "continue".
    virtual std::vector<Option> options();
    /// Shows the fight again.
    void replay();
    /// Whether it was a fight against a boss that can't be beaten. Then only the damage counts.
    bool isSpecial() const { return traits().isEndless; }

private:
    const FightTraits& traits() const;
    /// Whether the whole team stands on one side of the window.
    bool hasTeamBeside() const { return !isSpecial() && (!page_ || page_->layout == Page::WindowBesideHeroes); }

    void createTitle();
    void createFailUI();
    void showStep(const UpgradeAdvice& step);
    void fitWindow();
    void moveWindow();
    void addHeroes();
    void createButtons();
    bool canShare() const;
    void share();
    void replayNewFight();
    bool isStoryStage() const;

    void fadeIn(vz::Node& part, std::function<void()> then);

    FightEnd end_;
    vz::Json extra_; // values for this mode's page
    const Page* page_;
    Outcome outcome_;
    vz::Node *stage_ = nullptr, *content_ = nullptr; // area in the middle; title, window and buttons
    vz::NinePatch* window_ = nullptr;
    vz::Node* column_ = nullptr; // the window's parts, downwards from its top edge
    float height_ = 0;           // total height of the parts
    std::optional<vz::Vec2> windowAt_;
    int parts_ = 4; // number of parts so far; the title takes the first ones
};

}
