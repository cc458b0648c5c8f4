#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/tournament/MeleeLineModel.h"
#include "app/models/tournament/MeleeModel.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/buttonColor.h"
#include "app/views/lineup/LineView.h"
#include "vz/RichText.h"
#include "vz/runInstead.h"

using vz::Size;

namespace tournament {

namespace {

enum Text : int64_t { TEXT_BOTH_NEED = 48728, TEXT_DIFFERENT, TEXT_A_LACKS, TEXT_B_LACKS };

}

/// Edits the player's two teams, one at a time. Closing it while sign-up is open signs the player up.
class MeleeLineView : public lineup::LineView
{
public:
    explicit MeleeLineView(std::shared_ptr<MeleeLineModel> edited = {}) : teams_(std::move(edited)) {}
    std::any arguments() const override { return MELEE_LINE_VIEW.with(teams_); }

protected:
    std::shared_ptr<LineModel> createModel() override { return teams_ = teams_ ? teams_ : vz::make<MeleeLineModel>(); }
    battle::BackgroundOptions ground() const override { return {.name = "battle_melee"}; }

    /// Adds a button for each of the two teams, which shows it for editing.
    void createHeader() override
    {
        LineView::createHeader();
        for (auto team : {MeleeLineModel::A, MeleeLineModel::B}) {
            float y = team == MeleeLineModel::A ? 506.f : 442.f;
            buttons_[team] = kit::button(
                *this, {.at = {outside(), y}, .z = 7},
                text(team == MeleeLineModel::A ? WORD_MATCH_TEAM_A : WORD_MATCH_TEAM_B), kit::ButtonKind::Small,
                [this, team] { checkLineIsFull(team); }, // only shows the team, in spite of its name
                buttonWidth());
        }
        markTeam();
    }

    /// Above the heroes, one line says that the two teams need different heroes.
    void createHeroListPanel() override
    {
        LineView::createHeroListPanel();
        setDragTipShow(false); // this line takes the place of the usual tip
        auto line = bottom()->add<Node>({.at = {size.w / 2, 221}, .z = 2});
        float x = 0;
        for (auto [words, color] : {std::pair<int64_t, vz::Color>(TEXT_BOTH_NEED, style::CREAM),
                                    {TEXT_DIFFERENT, vz::Color(0xffe27a)},
                                    {WORD_HERO, style::CREAM}})
            x +=
                kit::label(*line, {.at = {x, 0}, .anchor = {0, .5f}}, text(words), style::LABEL.colored(color))->size.w;
        line->position.x -= x / 2;
    }

    double showUIMove(bool in, std::function<void()> done) override
    {
        constexpr float SECONDS = .3f;
        float x = in ? size.w - EDGE - buttonWidth() / 2 : outside();
        for (auto button : buttons_)
            runInstead(*button, vz::moveTo({x, button->position.y}, SECONDS));
        return LineView::showUIMove(in, std::move(done));
    }

    /// A hero can only be in one of the two teams. With `saysWhyNot`, a message says why it can't join.
    bool canUpHero(const LineHero& hero, bool saysWhyNot, int64_t leaving) override
    {
        if (!teams_->isHeroInAnotherTeam(hero.entry))
            return LineView::canUpHero(hero, saysWhyNot, leaving);
        if (saysWhyNot)
            toast(WORD_IN_OTHER_TEAM);
        return false;
    }

    /// A tap on the button for the order of ultimates.
    void aoyiClicked() override
    {
        if (checkComplete(teams_->teamType()))
            showSequencePanel();
    }

    bool checkCanClose() override { return checkComplete(MeleeLineModel::A) && checkComplete(MeleeLineModel::B); }

    /// Called whenever the player leaves the screen. The server refuses teams that aren't complete.
    void saveChanges() override
    {
        if (teams_->isComplete(MeleeLineModel::A) && teams_->isComplete(MeleeLineModel::B))
            teams_->saveLineInfo();
    }

    void onClose() override
    {
        if (!teams_->isLoaded()) // nothing to check or to save
            return pop();
        if (!checkCanClose())
            return;
        pop();               // which also saves the teams
        if (!app.meleeModel) // the editor was opened without the tournament
            return;
        auto& melee = *app.meleeModel; // its screen shows the new teams at once
        melee.updateLineUp(teams_->unitsOf(MeleeLineModel::A), teams_->unitsOf(MeleeLineModel::B),
                           teams_->abilityOf(MeleeLineModel::A), teams_->abilityOf(MeleeLineModel::B));
        if (melee.phase() == SIGN_UP && !melee.data().is_join())
            melee.requestSignUp();
    }

private:
    static constexpr float EDGE = 18;

    /// Where the buttons wait, beyond the screen's right edge, until they slide in.
    float outside() const { return size.w + 90; }
    /// Narrower on tablets, so that the first place on the field stays free.
    float buttonWidth() const
    {
        constexpr float FIELD = 367; // from the middle of the screen to the edge of that place
        return std::min(132.f, size.w / 2 - FIELD - EDGE);
    }

    /// Returns false when the team isn't complete, and tells the player which one.
    bool checkComplete(MeleeLineModel::TeamType team)
    {
        if (teams_->isComplete(team))
            return true;
        vz::make<AlertDialog>(
            ConfirmDialogData{.titleTxt = text(WORD_NOTICE),
                              .alertTxt = text(team == MeleeLineModel::A ? TEXT_A_LACKS : TEXT_B_LACKS),
                              .okTxt = text(WORD_CONFIRM)})
            ->open();
        return false;
    }

    /// Shows the other team, after a tap on its button. In spite of its name, it checks nothing.
    void checkLineIsFull(MeleeLineModel::TeamType team)
    {
        if (team == teams_->teamType())
            return;
        teams_->setTeamType(team);
        markTeam();
    }

    void markTeam()
    {
        for (auto team : {MeleeLineModel::A, MeleeLineModel::B}) {
            bool isShown = team == teams_->teamType();
            auto& button = *buttons_[team];
            setYellow(button, isShown);
            if (lights_[team])
                lights_[team]->remove();
            if (isShown)
                lights_[team] = kit::glow(button, button.size);
        }
    }

    std::shared_ptr<MeleeLineModel> teams_;
    vz::Button* buttons_[2]{};
    vz::Ref<Node> lights_[2];
};

static const vz::RegisterScreen<MeleeLineView> registration{MELEE_LINE_VIEW};
}
