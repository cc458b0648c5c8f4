#include "app/config/texts.h"
#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/home/Door.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/tournament/GroupMatchReportPanel.h"
#include "app/views/tournament/MyChipInPanel.h"
#include "app/views/tournament/mounts.h"
#include "vz/Audio.h"
#include "vz/Clock.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_GROUPS_SOON = 1099, TEXT_PLAYOFF, TEXT_FINAL };

}

/// The server's tournament: a panel for the present phase, and a header with title, time of day and back button.
class MeleeView : public BaseView, public Resumable
{
public:
    explicit MeleeView(MeleeReturn where = {}) : returnState_(std::move(where)) {}
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    std::any arguments() const override { return MELEE_VIEW.with(currentState()); }
    void left() override;

private:
    enum class Panel { None, SignUp, Groups, Playoff, Champion };

    Panel panelOfPhase() const;
    int64_t titleOfPhase() const;
    void updateMatchStats();
    void replacePanel(Panel kind);
    void listenToModel();
    vz::Ptr<PhasePanel> createPanel(Panel kind, const MeleeReturn& where);
    void showHeader();
    void showReport(const msg::MatchReport& report);
    MeleeReturn currentState() const;

    MeleeReturn returnState_;
    Model model_;
    Panel shown_ = Panel::None;
    vz::Ref<PhasePanel> panel_;
    vz::Ref<PublicPanel> header_;
    vz::Ref<vz::Node> clock_;
    vz::Ref<LayerDialog> report_;
};

static const vz::RegisterScreen<MeleeView> registration{MELEE_VIEW};
static const Door door{FUNCTION_MELEE, [] { MeleeModel::enter(); }};

void MeleeView::build()
{
    if (!app.meleeModel)
        app.meleeModel = std::make_shared<MeleeModel>();
    model_ = app.meleeModel;
    listenToModel();
    // Who enters the tournament, or comes back from a replay, has loaded the data. Only the way back from other screens
    // comes without it: then `updateMatchStats` builds the rest when the data arrives.
    if (!model_->isLoaded()) {
        showHeader();
        return model_->requestMeleeEnterData();
    }
    auto reportBeforeReplay = returnState_.reportData; // read first, since `updateMatchStats` empties `returnState_`
    updateMatchStats();
    if (reportBeforeReplay)
        showReport(*reportBeforeReplay);
}

void MeleeView::listenToModel()
{
    auto& events = model_->events;
    listen(events, MeleeModel::MELEE_MATCH_STATE_CHANGE_EVENT, &MeleeView::updateMatchStats);
    listen(events, MeleeModel::OPEN_MELEE_BATTLE_REPORT_PANEL, &MeleeView::showReport);
    listen(events, MeleeModel::OPEN_MELEE_CHIP_IN,
           [this](const msg::MatchStakes& stakes) { vz::make<MyChipInPanel>(model_, stakes)->open(this); });
    for (auto& event : {MeleeModel::MELEE_GET_RED_PACKET_SUCCES_EVENT, MeleeModel::MELEE_MOBAI_PACKET_SUCCES_EVENT})
        listen(events, event, [](const Prizes& prizes) { RewardsPanel::show(prizes); });
}

void MeleeView::onFocus()
{
    constexpr int64_t STEP = 21070; // the tutorial's step for this screen
    vz::Audio::get().playMusic(UI_EFFECT_MUSIC::COMBAT_TOURNAMENT);
    nextFrame([] { app.guideModel->check(STEP); }); // by then the screen is complete
}

double MeleeView::onLoseFocus()
{
    // The tutorial can't point at this screen any more.
    app.guideModel->unsetCheckPoint(FUNCTION_MELEE);
    return BaseView::onLoseFocus();
}

void MeleeView::left()
{
    if (app.meleeModel == model_) // the screen may have opened again meanwhile, with a new one
        app.meleeModel = nullptr;
}

// --- phases

MeleeView::Panel MeleeView::panelOfPhase() const
{
    switch (model_->phase()) {
    case SIGN_UP:
    case GROUPS_SOON:
    case WAITING: // for the next tournament
        return Panel::SignUp;
    case GROUPS: // who hasn't signed up is in no group: his panel only says that the groups are on
        return model_->data().is_join() ? Panel::Groups : Panel::SignUp;
    case PLAYOFF_SOON:
    case PLAYOFF:
    case FINAL_SOON:
    case FINAL:
        return Panel::Playoff;
    case CHAMPION:
        return Panel::Champion;
    case CLOSED:
        break;
    }
    return Panel::None;
}

int64_t MeleeView::titleOfPhase() const
{
    auto signUp = dynamic_cast<const SignUpMount*>(panel_.get());
    if (signUp && signUp->isReView())
        return WORD_MATCH_REVIEW;
    if (!model_->isLoaded())
        return WORD_TOURNAMENT;
    switch (model_->phase()) {
    case SIGN_UP:
        return WORD_MATCH_SIGN_UP;
    case GROUPS_SOON:
        return TEXT_GROUPS_SOON;
    case GROUPS:
        return WORD_MATCH_GROUPS;
    case PLAYOFF_SOON:
    case PLAYOFF:
        return TEXT_PLAYOFF;
    case FINAL_SOON:
    case FINAL:
        return TEXT_FINAL;
    case CHAMPION:
        return 0; // none: the header has only the back button
    default:
        return WORD_TOURNAMENT;
    }
}

/// Called when the state of the tournament has changed. Updates the panel, or replaces it if another phase has begun.
void MeleeView::updateMatchStats()
{
    auto kind = panelOfPhase();
    if (kind == shown_ && panel_)
        panel_->update();
    else
        replacePanel(kind);
    showHeader();
}

void MeleeView::replacePanel(Panel kind)
{
    shown_ = kind;
    if (panel_)
        panel_->remove();
    auto where = std::exchange(returnState_, {}); // only the first panel returns to the page that was open before
    if (auto panel = createPanel(kind, where))
        panel_ = attach(panel);
}

/// Creates the panel, with the page that `where` names. Null for `None`.
vz::Ptr<PhasePanel> MeleeView::createPanel(Panel kind, const MeleeReturn& where)
{
    switch (kind) {
    case Panel::SignUp: {
        auto signUp = vz::make<SignUpMount>(model_, where);
        signUp->onPageChange = [this] { showHeader(); }; // the title depends on the page
        return signUp;
    }
    case Panel::Groups:
        return vz::make<GroupMatchMount>(model_, where);
    case Panel::Playoff:
        return vz::make<EliminateMount>(model_, where);
    case Panel::Champion:
        return vz::make<ChampionMount>(model_, where);
    case Panel::None:
        break;
    }
    return nullptr;
}

void MeleeView::showHeader()
{
    if (header_)
        header_->remove();
    if (clock_)
        clock_->remove();
    int64_t title = titleOfPhase();
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = title ? text(title) : "", .hideBg = true}));
    header_->backPreCall = [this] { return !panel_ || panel_->handleBack(); }; // whether the screen may close
    if (!title)
        return;
    auto clock = kit::field(*this, {.at = {size.w - 116, size.h - 31}, .z = 101}, {84, 34}, .85f);
    auto time = kit::label(*clock, {.at = clock->center()}, "", style::LABEL.sized(20));
    auto tick = [time] { time->setText(clockText(vz::Clock::get().serverTime())); };
    tick();
    clock->every(1, tick);
    clock_ = clock;
}

// --- reports

MeleeReturn MeleeView::currentState() const
{
    MeleeReturn where;
    if (panel_)
        where.tabIndex = panel_->tabIndex();
    auto signUp = dynamic_cast<const SignUpMount*>(panel_.get());
    where.isReView = signUp && signUp->isReView();
    return where;
}

void MeleeView::showReport(const msg::MatchReport& report)
{
    if (report_)
        report_->remove();
    auto panel = vz::make<GroupMatchReportPanel>(
        report, [this, report](auto& fight) { model_->requestBattleReport(report, fight, currentState()); });
    panel->open(this);
    report_ = panel.get();
}

}
