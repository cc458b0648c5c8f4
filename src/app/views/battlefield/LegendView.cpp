#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/battlefield.h"
#include "app/models/battlefield/LegendModel.h"
#include "app/models/home/Door.h"
#include "app/rules/battlefield.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "table/functions.pb.h"
#include "vz/Text.h"

namespace battlefield {

/// Finds a battlefield. A player who is already on one returns to it at once.
class LegendView : public BaseView
{
public:
    void build() override;

private:
    void setMatching(bool isMatching);
    void showTip();
    void enter(const msg::BattleField& field);

    LegendModel model_;
    vz::Button *match_ = nullptr, *cancel_ = nullptr;
    vz::Node *about_ = nullptr, *ribbon_ = nullptr;
    vz::Label* tip_ = nullptr;
    size_t counter_ = 1;
};

static const vz::RegisterScreen<LegendView> registration{LEGEND_VIEW};
static const Door door{FUNCTION_BATTLEFIELD, LEGEND_VIEW};

enum Text : int64_t { TEXT_MATCH = 48671, TEXT_SEARCHES, TEXT_ABOUT = 996146 };

void LegendView::build()
{
    model_.BattleEnterReq();
    showBg("ui/bg_battlefield");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_BATTLEFIELD), .hideBg = true}));
    about_ = kit::panel(*this, {.at = {size.w / 2, size.h / 2 + 40}}, {620, 170});
    kit::label(*about_, {.at = about_->center()}, text(TEXT_ABOUT), style::LABEL.sized(21).wrapped(530));
    match_ = kit::button(*this, {.at = {size.w / 2, 70}}, text(TEXT_MATCH), kit::ButtonKind::Yellow, [this] {
        model_.BattleMatchReq();
        setMatching(true);
    });
    cancel_ = kit::button(*this, {.at = {size.w / 2, 70}}, text(WORD_CALL_OFF), kit::ButtonKind::Blue, [this] {
        model_.BattleMatchCancelReq();
        setMatching(false);
    });
    ribbon_ = add<vz::NinePatch>({.at = center()}, "ui/ribbon_toast", vz::Size{520, 62});
    tip_ = kit::label(*ribbon_, {.at = ribbon_->center()}, "", style::TITLE);
    setMatching(false);
    every(.3, [this] { showTip(); });

    listen(model_.events, LegendModel::BATTLE_ENTER_RES, [this](const msg::BattleEnterRes& state) {
        // The player is on a battlefield already: as if it had just been found.
        if (state.status() == BATTLEFIELD_JOINED)
            app.events.dispatch(BATTLE_MATCH_SUCCESS_NOTIFY, state.battle_field());
    });
    listen(app.events, BATTLE_MATCH_SUCCESS_NOTIFY, &LegendView::enter);
}

void LegendView::setMatching(bool isMatching)
{
    match_->visible = !isMatching;
    about_->visible = !isMatching;
    cancel_->visible = ribbon_->visible = isMatching;
}

/// Types the text letter by letter, and repeats from the third.
void LegendView::showTip()
{
    constexpr size_t SHORTEST = 3;
    auto whole = text(TEXT_SEARCHES);
    size_t letters = vz::countLetters(whole);
    counter_ = letters < SHORTEST ? 0 : (counter_ + 1) % (letters - SHORTEST + 1);
    tip_->setText(std::string(vz::cutLetters(whole, 0, counter_ + SHORTEST)));
}

/// Replaces this screen by the battlefield. If this screen stayed below it, players who go back would come here first,
/// and be sent to the battlefield again.
void LegendView::enter(const msg::BattleField& field)
{
    setMatching(false);
    pop();
    app.scene->pushView(LEGEND_OF_EMPIRE_VIEW, field);
}

}
