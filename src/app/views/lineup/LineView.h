#pragma once
#include "app/manager/Resumable.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/Role.h"
#include "app/views/lineup/LineHeroIcon.h"
#include "vz/RichText.h"

namespace lineup {

/// The line-up screen. Heroes are tapped or dragged from their cards to the field, within it, and back. The model holds
/// the line-up; it is saved when the screen is left.
///
/// Other modes derive their own: `createModel` returns the model, and all other virtual functions can be replaced or
/// extended.
class LineView : public BaseView, public Resumable
{
public:
    explicit LineView(LineViewParam param = {});
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override;

protected:
    virtual std::shared_ptr<LineModel> createModel();
    const std::shared_ptr<LineModel>& model() const { return model_; }

    // --- parts of the screen
    /// The battlefield in the background.
    virtual battle::BackgroundOptions ground() const;
    /// Other modes add their own buttons.
    virtual void createHeader();
    virtual void createInfoPanel();
    virtual void createHeroListPanel();
    virtual vz::Ptr<LineHeroIcon> createHeroIcon(const LineHero& hero, LineHeroIcon::Touched touched);
    virtual void addListeners();
    /// Slides everything in or out. Returns how long that takes.
    virtual double showUIMove(bool in, std::function<void()> done = {});
    void setDragTipShow(bool shows) { dragTip_->visible = shows; }
    void initHeroIconList();
    void updateTeamSpellShow();
    void updatePowerAndAuras(bool immediately = false);
    void onTeamAbilityChange(int64_t ability);
    void updateLineupRight();

    // --- heroes on the field
    struct Way
    {
        int place = 0;        // 0: the hero's present one, or the first free one that suits
        bool refresh = true;  // update power and auras
        bool walks = true;    // enters or leaves over the left edge
        bool farther = false; // the back row starts further away, so that all arrive together
        bool isFirst = false; // the saved line-up comes in: the heroes' ultimates keep their order
    };
    void initLineupHeroes();
    /// `saysWhyNot`: shows a message when the line-up is full. `leaving`: the hero that would be replaced.
    virtual bool canUpHero(const LineHero& hero, bool saysWhyNot, int64_t leaving = 0);
    /// Adds a hero; whoever stood on the place leaves. Returns the place; 0 when there is none.
    int addToLineup(const LineHero& hero, const Way& way);
    int addToLineup(const LineHero& hero) { return addToLineup(hero, {}); }
    /// Removes a hero. Returns the former place; 0 when there was none.
    int removeFromLineup(int64_t hero, const Way& way);
    int removeFromLineup(int64_t hero) { return removeFromLineup(hero, {}); }
    virtual void oneKeyUp();
    virtual void onTouchHeadEnd(const LineHero& hero);
    void updateHeroListIcon(int64_t hero);

    // --- buttons
    virtual void aoyiClicked();
    virtual void showSequencePanel();
    void onTeamSkillClick();
    /// False when nobody is in the line-up; the player is told so.
    virtual bool checkCanClose();
    virtual void onClose();
    /// Called whenever the player leaves the screen, also for one above it.
    virtual void saveChanges();

    vz::Node* infoPanel() const { return info_; }
    vz::Node* bottom() const { return bottom_; }

private:
    struct Job
    {
        vz::Sprite* picture;
        vz::Label* title;
        vz::Label* description;
        vz::Label* bonus;
    };
    struct Holding
    {
        vz::Timer timer;
        bool hasShownDetails = false;
    };

    void createLineTeamPanel();
    vz::Button* addBottomButton(float x, const char* picture, const std::string& title, std::function<void()> click);
    void moveBottom(bool in, float seconds, std::function<void()> done);
    void addNextIcon(size_t index);
    void setGuidePoints(LineHeroIcon& icon);
    void skipRemainingSteps();
    void addAuraRow(int job);
    void joinInLesson(const LineHero& hero);
    void updateAuras(bool shines);
    void showAura(int job, const std::string& description, const std::string& bonus, bool shines);
    void rollPower(int64_t to, float seconds);
    void refreshPower();

    // geometry
    /// 1 to 3 are the front row on the right, 4 to 6 the back row, each from the top down.
    vz::Vec2 slotPoint(int place) const;
    int slotAt(vz::Vec2 point) const; // 0: none
    bool isInBottom(vz::Vec2 screenPoint) const;
    void highlightPlace(int place);

    // figures
    Role* createLineRole(const LineHero& hero);
    void placeFigure(Role& role, vz::Vec2 at, bool walks);
    void removeRole(int64_t hero);
    void walkOff(int64_t hero);
    void exchangeHero(int one, int other);
    /// Moves a hero of the line-up to another place, or lets the figure glide back to its own.
    void moveWithin(int64_t hero, int place);
    void glide(int64_t hero, int place);
    void showDragged(Role& role, bool isDragged);
    bool showsDetailsWhenHeld(int64_t hero, vz::Node& shown, const vz::Touch& touch);
    void onTouchRole(Role& role, const vz::Touch& touch);
    void dropRole(Role& role, vz::Vec2 finger);

    // cards
    void onTouchCard(LineHeroIcon& icon, const vz::Touch& touch);
    void tapCard(const LineHero& hero);
    void dragCard(const LineHero& hero, vz::Vec2 finger);
    Role* figureToDrag(const LineHero& hero);
    void dropCard(const LineHero& hero, vz::Vec2 finger);
    void returnToCards(const LineHero& hero);
    void dropOnField(const LineHero& hero, vz::Vec2 finger);
    void removeDraggedCard();
    void showDragEnd();
    void removeUnusedFigure();

    LineViewParam param_;
    std::shared_ptr<LineModel> model_;
    std::map<int64_t, Role*> roles_;
    std::map<int64_t, LineHeroIcon*> icons_;

    PublicPanel* header_ = nullptr;
    vz::Node* power_ = nullptr;
    vz::Label* powerLabel_ = nullptr;
    int64_t shownPower_ = 0;
    vz::Node* info_ = nullptr;
    std::vector<Job> jobs_;
    vz::Sprite* spellPicture_ = nullptr;
    vz::Label* spellName_ = nullptr;
    vz::RichText* spellText_ = nullptr;
    vz::Node* field_ = nullptr;
    vz::Sprite* hover_ = nullptr;
    vz::Node* bottom_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    vz::RichText* dragTip_ = nullptr;
    vz::Button* spellButton_ = nullptr;
    vz::Timer filling_;
    bool isOnTop_ = false;
    bool areCardsShown_ = false;     // otherwise another screen, or the order of the ultimates, takes their place
    std::map<int, Holding> holding_; // by finger
    int joinStepsShown_ = 0;

    vz::Ref<LineHeroIcon> dragIcon_;
    vz::Ref<Role> dragRole_; // the figure that is dragged from a card
    vz::Vec2 grabbed_;       // from the figure's position to the finger
};

}
