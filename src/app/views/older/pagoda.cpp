#include "app/manager/screens/pagoda.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/heads.h"
#include "app/views/older/OlderScreen.h"
#include "app/views/pagoda/older.h"

namespace pagoda {

using vz::Size;

namespace {

enum Text : int64_t {
    TEXT_MORE_BOXES = 2060,
    TEXT_TIMES = 2061,
    TEXT_COST = 2062,
    TEXT_ALL = 2066,
    TEXT_PASSED = 2067,
    TEXT_HEROES = 2068,
    TEXT_HIGHEST = 2069,
    TEXT_FLOORS = 2077,
    TEXT_PERSONS = 2078,
    TEXT_POOR = 10201,
};

}

/// The older tower, for servers that still have it, with its dialogs.
class PagodaView : public BaseView
{
public:
    void build() override;

private:
    void refresh();
    void passFast();

    std::shared_ptr<PagodaModel> model_ = std::make_shared<PagodaModel>();
    vz::Label* state_ = nullptr;
};

static const vz::RegisterScreen<PagodaView> registration{OLDER_TOWER_VIEW};
static const OlderScreen older{"千燈塔", [] { app.scene->pushView(OLDER_TOWER_VIEW); }};

void PagodaView::build()
{
    showBg("ui/bg_paradise");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_PAGODA), .resType = {ITEM_DIAMOND_ENTRY}}))
        ->showEnterAction();
    kit::card(*this, {.at = center()}, {520, 260});
    state_ = kit::label(*this, {.at = center() + vz::Vec2{0, 50}, .z = 1}, "",
                        style::PAPER.sized(22).aligned(vz::Align::Center));
    kit::button(*this, {.at = center() + vz::Vec2{-115, -80}, .z = 1}, text(WORD_FAST_CLIMB), kit::ButtonKind::Yellow,
                [this] { passFast(); });
    kit::button(*this, {.at = center() + vz::Vec2{115, -80}, .z = 1}, text(TEXT_MORE_BOXES), kit::ButtonKind::Blue,
                [this] { vz::make<ExtraRewardsOpenDialog>(model_, model_->state().box_open_num())->open(); });
    listen(model_->events, PagodaModel::PAGODA_POINT_CHANGE, &PagodaView::refresh);
    listen(model_->events, PagodaModel::PAGODA_BOX_OPEN_NUM_CHANGE, &PagodaView::refresh);
    listen(model_->events, PagodaModel::PAGODA_FAST_PASS_RES,
           [this] { RewardsPanel::show(model_->getFloorRewards()); });
    listen(model_->events, PagodaModel::PAGODA_BOX_RES, [this] { RewardsPanel::show(model_->getExtraRewards()); });
    model_->PagodaEnterReq();
}

void PagodaView::refresh()
{
    auto& state = model_->state();
    state_->setText(fmt::format("{} {}{}\n{}\n{} {}", text(TEXT_HIGHEST), state.max_floor(), text(TEXT_FLOORS),
                                vz::format(text(WORD_POINTS_NOW), state.points()), text(TEXT_TIMES),
                                state.box_open_num()));
}

void PagodaView::passFast()
{
    auto& state = model_->state();
    vz::make<ParadiseFastFloorDialog>(
        ParadiseFastFloorDialog::FastFloorInfo{.fastFloor = state.fast_floor(),
                                               .todayRole = {state.today_unit().begin(), state.today_unit().end()},
                                               .history = state.max_floor(),
                                               .okFun = [model = model_] { model->PagodaFastPassReq(); }})
        ->open();
}

// --- more boxes

ExtraRewardsOpenDialog::ExtraRewardsOpenDialog(std::shared_ptr<PagodaModel> model, int64_t opened)
    : BaseDialog({590, 310}), model_(std::move(model)), opened_(opened)
{}

int64_t ExtraRewardsOpenDialog::getCostNum(int64_t opened, int64_t more)
{
    return priceOfMore(app.configUtils->getVariable("PAGODA_BUY_BOX_COST").pairs(), opened, more);
}

void ExtraRewardsOpenDialog::showAmount()
{
    kit::label(*this, {.at = {60, 212}, .anchor = {0, .5f}, .z = 1}, text(TEXT_TIMES), style::PAPER.sized(21));
    auto step = [this](float x, const char* picture, int64_t by) {
        auto button =
            add<vz::Button>({.at = {x, 212}, .z = 1}, vz::Button::Options{.picture = picture, .size = {50, 50}});
        button->onClick = [this, by] { choose(count_ + by); };
        return button;
    };
    minus_ = step(190, "ui/row_step_minus", -1);
    auto plus = step(360, "ui/row_step_plus", 1);
    amount_ = kit::label(*this, {.at = {275, 212}, .z = 1}, "", style::PAPER.sized(24));
    auto ten = kit::button(
        *this, {.at = {470, 212}, .z = 1}, "+10", kit::ButtonKind::Small, [this] { choose(count_ + 10); }, 100);
    for (auto button : {minus_, plus, ten})
        button->setCoolDown(0); // for many taps in a row
}

void ExtraRewardsOpenDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center()}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 10}, .z = 1}, text(TEXT_MORE_BOXES));
    kit::card(*this, {.at = {size.w / 2, 178}}, {size.w - 52, 150});
    showAmount();
    kit::label(*this, {.at = {60, 144}, .anchor = {0, .5f}, .z = 1}, text(TEXT_COST), style::PAPER.sized(21));
    price_ = kit::label(*this, {.at = {275, 144}, .z = 1}, "", style::PAPER.sized(24));
    add<vz::Sprite>({.at = {190, 144}, .z = 1}, "ui/res_diamond")->size = {40, 40};
    kit::button(*this, {.at = {size.w / 2 - 110, 54}}, text(WORD_CANCEL), kit::ButtonKind::Blue,
                [this] { close(BY_CANCEL); });
    kit::button(*this, {.at = {size.w / 2 + 110, 54}}, text(WORD_CONFIRM), kit::ButtonKind::Yellow, [this] { buy(); });
    setClosedCallback([](Answer answer) {
        bool hasBought = answer.value_or(false);
        if (!hasBought) // tells other screens, though none listens
            app.events.dispatch(EXTRA_REWARD_OPEN_DIALOG_CANCEL_BTN_CLICK_EVENT);
    });
    choose(1);
}

void ExtraRewardsOpenDialog::choose(int64_t count)
{
    count_ = std::max<int64_t>(1, count);
    amount_->setText(std::to_string(count_));
    price_->setText(std::to_string(getCostNum(opened_, count_)));
    minus_->setEnabled(count_ > 1);
}

void ExtraRewardsOpenDialog::buy()
{
    if (getCostNum(opened_, count_) > app.role().getDiamond())
        return toast(TEXT_POOR);
    model_->PagodaBoxReq(count_);
    close(BY_OK);
}

// --- rules

static constexpr float RULE_WIDTH = 430;

static vz::TextStyle ruleStyle()
{
    return style::LABEL.sized(23).wrapped(RULE_WIDTH - 60).aligned(vz::Align::Left);
}

ParadiseRuleDialog::ParadiseRuleDialog(std::string titleText, std::string contentText)
    : BaseDialog({RULE_WIDTH, 60 + vz::Label(contentText, ruleStyle()).size.h + 30}), title_(std::move(titleText)),
      content_(std::move(contentText))
{}

void ParadiseRuleDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center()}, size);
    constexpr float SMALLER = .78f; // scale of the title, as this dialog is narrow
    kit::title(*this, {.at = {size.w / 2, size.h - 20}, .z = 1, .scale = SMALLER}, title_);
    kit::label(*this, {.at = {size.w / 2, size.h - 60}, .anchor = {.5f, 1}, .z = 1}, content_, ruleStyle());
}

// --- the fast way

ParadiseFastFloorDialog::ParadiseFastFloorDialog(FastFloorInfo info) : BaseDialog({752, 497}), info_(std::move(info)) {}

static bool isOwned(int64_t hero)
{
    return hero != 0 && app.role().getHeroByHeroEntry(hero);
}

void ParadiseFastFloorDialog::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center()}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 10}, .z = 1}, text(WORD_FAST_CLIMB));
    kit::field(*this, {.at = {size.w / 2, 376}}, {690, 134});
    showHeroes();
    int64_t owned = std::ranges::count_if(info_.todayRole, isOwned);
    int64_t byHeroes = owned; // each of today's heroes passes one floor
    int64_t byRecord = info_.fastFloor - byHeroes;
    showNumber(LEFT, 276, TEXT_HEROES, owned, TEXT_PERSONS);
    showNumber(RIGHT, 276, TEXT_PASSED, byHeroes, TEXT_FLOORS);
    showNumber(LEFT, 238, TEXT_HIGHEST, info_.history, TEXT_FLOORS);
    showNumber(RIGHT, 238, TEXT_PASSED, byRecord, TEXT_FLOORS);
    add<vz::ColorRect>({.at = {size.w / 2, 210}, .anchor = {.5f, .5f}, .z = 1}, Size{680, 2}, vz::Color(0x7d93e8));
    showNumber(RIGHT, 182, TEXT_ALL, info_.fastFloor, TEXT_FLOORS);
    kit::field(*this, {.at = {size.w / 2, 92}}, {690, 97});
    kit::button(*this, {.at = {size.w / 2, 92}, .z = 1}, text(WORD_CONFIRM), kit::ButtonKind::Yellow, [this] {
        if (info_.okFun)
            info_.okFun();
        close(BY_OK);
    });
}

/// A line at the left or right edge: a caption, a golden number and its unit.
void ParadiseFastFloorDialog::showNumber(Edge edge, float y, int64_t caption, int64_t number, int64_t unit)
{
    bool isRight = edge == RIGHT;
    auto line = add<Node>({.at = {isRight ? size.w - 36 : 36, y}, .anchor = {isRight ? 1.f : 0.f, .5f}, .z = 1});
    float x = 0;
    for (auto& [words, color] :
         {std::pair(text(caption) + " ", style::CREAM), std::pair(std::to_string(number), vz::Color(0xffe98a)),
          std::pair(" " + text(unit), style::CREAM)}) {
        auto part = kit::label(*line, {.at = {x, 0}, .anchor = {0, .5f}}, words, style::LABEL.sized(20).colored(color));
        x += part->size.w;
    }
    line->size = {x, 0};
}

/// Shows today's heroes. Those that the player doesn't have are grey.
void ParadiseFastFloorDialog::showHeroes()
{
    constexpr float PITCH = 110, WIDTH = 96;
    auto places = static_cast<float>(std::max<size_t>(1, info_.todayRole.size()));
    float x = size.w / 2 - PITCH * (places - 1) / 2;
    for (int64_t hero : info_.todayRole) {
        if (hero != 0) {
            auto icon = add<HeroIcon>({.at = {x, 376}, .z = 1}, HeroIcon::Data{.entry = hero}, WIDTH);
            icon->gray = !isOwned(hero);
            if (isOwned(hero))
                icon->add<vz::Sprite>({.at = {WIDTH - 16, 16}, .z = 6}, "ui/row_check_done")->size = {34, 34};
        }
        x += PITCH;
    }
}

}
