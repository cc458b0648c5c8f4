#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/guildwar.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/common/stage.h"
#include "app/views/guild/GuildDoor.h"
#include "app/views/guildwar/GVGApplyPanel.h"
#include "app/views/guildwar/GVGBottomPanel.h"
#include "app/views/guildwar/GVGChallengePanel.h"
#include "app/views/guildwar/GVGGroupMatchPanel.h"
#include "app/views/guildwar/WarPanel.h"
#include "app/views/guildwar/texts.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"

static const GuildDoor door{FUNCTION_GUILD_GVG, GUILD_GVG_VIEW};

using namespace guildwar;

/// The guild war: two forts and the field between them. The week's phase decides which panel is shown.
class GuildGVGView : public BaseView
{
public:
    void build() override;
    void onFocus() override { vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_TOURNAMENT); }

private:
    void choosePanel();
    void showPhases();
    void waitForOpening();
    bool canFightNow() const;
    static bool isOpenToday() { return app.timeUtils.getDateBySec().secondsOfDay() >= WAR_OPENS; }

    std::shared_ptr<GuildGVGModel> model_;
    vz::Node *phases_ = nullptr, *panelPlace_ = nullptr;
    vz::Ref<vz::Node> field_; // the panel of the score match
    vz::Timer openingCheck_;  // waits for the score match to open
};

static const vz::RegisterScreen<GuildGVGView> registration{GUILD_GVG_VIEW};

void GuildGVGView::build()
{
    model_ = std::make_shared<GuildGVGModel>();
    listen(app.events, GuildGVGModel::GVG_ENTER_INFO_CHANGE, &GuildGVGView::choosePanel);
    listen(app.events, GVG_BOTTOM_PANEL_RULE, [] {
        constexpr int64_t TEXT_BODY = 2230;
        vz::make<RulePanel>(text(WORD_RULES), text(TEXT_BODY) + "\n" + text(TEXT_ALL_RULES))->open();
    });
    showBg("image/common/bg/guild_gvg_bg.png");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(TEXT_WAR), .hideBg = true}))->showEnterAction();
    constexpr Size PLATE{620, 62};
    constexpr float TITLE = 264; // the header's, beside which the phases have to stand on tablets
    phases_ =
        add<Node>({.at = {std::max(size.w / 2 + 24, TITLE + PLATE.w / 2), 603}, .anchor = {.5f, .5f}, .z = 2}, PLATE);
    auto bottom = add<GVGBottomPanel>({.z = 2}, *model_, size.w);
    panelPlace_ = addDesignNodeAtBottom(*this);
    panelPlace_->z = 3;
    bottom->onMatch = [this](const msg::GvgMatch& match) {
        panelPlace_->removeChildren();
        panelPlace_->add<GVGGroupMatchPanel>({.anchor = {0, 0}}, *model_)->show(match);
    };
    constexpr double CHECK_INTERVAL = 30; // other players' fights change the points
    every(CHECK_INTERVAL, [this] {
        if (field_)
            model_->GvgEnterReq();
    });
    requestNowAndAfterReconnect(*this, [this] { model_->GvgEnterReq(); });
}

/// Whether the player can fight in the score match at this time. It opens at nine each day. Players who have signed up
/// today fight from tomorrow on.
bool GuildGVGView::canFightNow() const
{
    return isOpenToday() && model_->scoreMatch().can_fight();
}

/// Players who haven't signed up, or can't fight yet, see the panel for signing up. The others see the phase's own
/// panel.
void GuildGVGView::choosePanel()
{
    showPhases();
    auto state = model_->state();
    bool isScoreMatch = state == WarState::ScoreMatch;
    bool hasSignedUp = state != WarState::OffSeason && model_->scoreMatch().is_join();
    bool seesSignUp = !hasSignedUp || (isScoreMatch && !canFightNow());
    if (field_ && isScoreMatch && !seesSignUp)
        return; // it updates itself
    panelPlace_->removeChildren();
    if (seesSignUp)
        panelPlace_->add<GVGApplyPanel>({.anchor = {0, 0}}, *model_);
    else if (isScoreMatch)
        field_ = panelPlace_->add<GVGChallengePanel>({.anchor = {0, 0}}, *model_);
    else if (state == WarState::KnockoutPreparation || state == WarState::Knockout)
        panelPlace_->add<GVGGroupMatchPanel>({.anchor = {0, 0}}, *model_);
    openingCheck_.stop();
    if (isScoreMatch && !isOpenToday())
        waitForOpening();
}

void GuildGVGView::waitForOpening()
{
    constexpr double CHECK_INTERVAL = 3;
    openingCheck_ = every(CHECK_INTERVAL, [this] {
        if (isOpenToday())
            choosePanel();
    });
}

void GuildGVGView::showPhases()
{
    constexpr int PHASES = 4;
    constexpr float STEP = 154;
    phases_->removeChildren();
    kit::row(*phases_, {.at = phases_->center()}, phases_->size, kit::Row::Blue);
    for (int i = 0; i < PHASES; i++) {
        Vec2 middle{79 + STEP * static_cast<float>(i), 31};
        bool isNow = i == static_cast<int>(model_->state());
        if (isNow)
            kit::row(*phases_, {.at = middle}, {146, 56}, kit::Row::Gold);
        auto look = isNow ? style::PAPER : style::LABEL;
        kit::label(*phases_, {.at = middle + Vec2{0, 11}}, text(TEXT_PHASES + i), look.sized(20));
        kit::label(*phases_, {.at = middle - Vec2{0, 14}}, text(TEXT_DAYS + i),
                   isNow ? look.sized(14) : look.sized(14).colored(PALE));
    }
}
