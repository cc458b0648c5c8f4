#include "app/config/ConfigUtils.h"
#include "app/manager/Resumable.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/guild.h"
#include "app/manager/screens/guildboss.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/models/home/Door.h"
#include "app/rules/protocol.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/smallFooterButton.h"
#include "app/views/common/stage.h"
#include "app/views/guildboss/GVEDefaultBossPanel.h"
#include "app/views/guildboss/GveBoxesDialog.h"
#include "app/views/guildboss/GveChapterBoxPanel.h"
#include "app/views/guildboss/GveItem.h"
#include "app/views/guildboss/GveResetDialog.h"
#include "app/views/guildboss/buyFight.h"
#include "app/views/guildboss/openRankings.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/runInstead.h"

namespace guildboss {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_NO_FIGHTS = 1000,
    TEXT_HOURS = 4263,
    TEXT_PAST = 4265,
    TEXT_CLEARED = 4266,
    TEXT_LOCKED = 4267,
    TEXT_FIGHTS = 4405,
    TEXT_CLOSED = 4407,
    TEXT_LAST_MOMENT = 4408,
    TEXT_BEATEN = 5021,
    TEXT_DAILY = 5024,
    TEXT_GUILD_GAINS = 91200301,
};

constexpr vz::Color PALE{0xb9c8ff}, GREEN{0x8be07a}, GOLD{0xffe98a}, ORANGE{0xffb25a};
constexpr float FOOTER = 78; // height of the bar at the bottom
constexpr float STRIP = 119; // lower edge of the gates
}

/// The guild boss: a row of moon gates, one for each stage. The boss waits at today's gate, and runs away when it is
/// beaten.
class GveView : public BaseView, public Resumable
{
public:
    explicit GveView(int64_t stage = 0, const RankingReturn& rankings = {}) : chosen_(stage), rankings_(rankings) {}
    void build() override;
    void onFocus() override { vz::Audio::get().playMusic(UI_EFFECT_MUSIC::SCENE_TRIAL); }
    std::any arguments() const override { return GVE_VIEW.with(chosen_, {}); }
    void left() override
    {
        app.roleModel->unRegisterSocketNotify(proto::MSG_GVE_INFO);
        BaseView::left();
    }

private:
    void showTop();
    void showFooter();
    void refresh();

    // --- the gates
    void showGates();
    void addGate(int64_t stage);
    /// The chosen gate stands in front. Of the others, earlier ones cover later ones.
    int depthOf(int64_t stage) const { return stage == chosen_ ? 1000 : 900 - static_cast<int>(stage); }
    float widthOfGate() const { return strip_->size.w / 3; }
    /// How far the strip is scrolled while that gate is in the middle.
    float offsetOf(int64_t stage) const { return static_cast<float>(stage - 1) * widthOfGate(); }
    bool isInMiddle(int64_t stage) const { return std::abs(strip_->offset() - offsetOf(stage)) < 1; }
    void choose(int64_t stage, bool slides = true);
    void chooseNearest();

    // --- the chosen stage
    void showChosenStage();
    void showBoxes(const table::GveInfo& row);
    void addBox(const table::GveInfo& row, int number, float x);
    void onBox(int box);
    void openBoxes(const GveModel::Box& box);

    // --- the member who is fighting, and the escaped boss
    void showFighter();
    void playAttack();
    void showEscapedBoss();
    void offerEscapedBoss();

    enum class Boss { AtGate, Escaped };
    void fight(Boss boss = Boss::AtGate);
    void addTimes();

    GveModel& model_ = app.GuildModel->gveModel();
    int64_t chosen_;
    RankingReturn rankings_; // that were open before a duel
    float left_ = 0;         // where the design's left edge is on wide screens
    vz::ScrollView* strip_ = nullptr;
    std::map<int64_t, GveItem*> gates_;
    vz::Label *fights_ = nullptr, *rest_ = nullptr, *hours_ = nullptr, *gains_ = nullptr;
    vz::Node *boxes_ = nullptr, *footer_ = nullptr, *fighter_ = nullptr, *escapedBoss_ = nullptr;
    vz::Button *fight_ = nullptr, *stagePrizesButton_ = nullptr;
    vz::Sprite *stagePrizesDot_ = nullptr, *strawMan_ = nullptr;
    Role* attackerFigure_ = nullptr;
    std::string attackerName_;
    int64_t attackerUntil_ = 0; // when the attacker's time ends
    vz::Ref<GveBoxesDialog> boxesDialog_;
};

static const vz::RegisterScreen<GveView> registration{GVE_VIEW};
static const Door door{FUNCTION_GUILD_GVE, [] {
                           app.roleModel->isInGuild() ? app.GuildModel->gveModel().gveEnterReq()
                                                      : app.scene->pushView(NO_GUILD_VIEW);
                       }};

void GveView::build()
{
    left_ = (size.w - DESIGN_SIZE.w) / 2;
    if (!chosen_)
        chosen_ = model_.getStage();
    showBg("ui/bg_gve");
    constexpr float GATES = 770 / 960.f; // of the width; beside them stands the straw man or the escaped boss
    strawMan_ = add<vz::Sprite>({.at = {size.w - 71, 90}, .anchor = {.5f, 0}}, "ui/gve_dummy");
    strip_ = add<vz::ScrollView>({.at = {0, STRIP}, .anchor = {0, 0}, .z = 1}, Size{size.w * GATES, size.h - STRIP},
                                 vz::ScrollView::Way::Sideways);
    strip_->glides = false;
    strip_->onRest = [this] { chooseNearest(); };
    escapedBoss_ = add<Node>({.at = {size.w - 78, 118}, .anchor = {0, 0}, .z = 2}, Size{0, 0});
    boxes_ = add<Node>({.anchor = {0, 0}, .z = 4}, Size{size.w, STRIP});
    fighter_ = add<Node>({.anchor = {0, 0}, .z = 5}, Size{0, 0});
    showTop();
    showFooter();
    showGates();
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(WORD_GUILD_BOSS), .hideBg = true}))
        ->showEnterAction();
    listen(model_.events, GveModel::GVE_NOTIFY_VIEW, &GveView::refresh);
    listen(model_.events, GveModel::GVE_ENTER_RES, [this] { // the next day has begun, with another boss
        chosen_ = model_.getStage();
        showGates();
        return vz::Pass::Stop; // else another such screen would open
    });
    listen(model_.events, GveModel::SHOW_REWARD_PANEL, [](const Prizes& prizes) { RewardsPanel::show(prizes); });
    listen(model_.events, GveModel::PROGRESS_BOX_RES, &GveView::openBoxes);
    every(2, [this] { playAttack(); });
    every(30, [this] { refresh(); }); // closing time comes without a notification
    app.roleModel->registerSocketNotify(proto::MSG_GVE_INFO);
    // After a duel that began in the rankings, these open again. Dialogs open on the top screen, which this one only
    // is after `build`.
    if (rankings_.owner)
        delay(0, [this] { openRankings(rankings_); });
}

void GveView::showTop()
{
    auto card = kit::row(*this, {.at = {126, size.h - 110}, .z = 6}, {236, 84}, kit::Row::Blue);
    fights_ = kit::label(*card, {.at = {16, 60}, .anchor = {0, .5f}}, "", style::LABEL.colored(PALE));
    rest_ = kit::label(*card, {.at = {16, 25}, .anchor = {0, .5f}}, "", style::LABEL.sized(22).colored(GREEN));
    kit::plus(*card, {.at = {204, 26}}, 44, [this] { addTimes(); });

    auto plate = kit::field(*this, {.at = {size.w / 2, size.h - 32}, .z = 6}, {260, 36}, .8f);
    auto open = hours();
    hours_ = kit::label(*plate, {.at = plate->center()},
                        text(TEXT_HOURS, {fmt::format("{:02}", open.from), fmt::format("{:02}", open.to)}),
                        style::LABEL.sized(19));
    bool wasOpenYesterday = app.roleModel->getServerOpenDays() > 1;
    if (wasOpenYesterday)
        kit::tag(*this, {.at = {size.w / 2 + 156, size.h - 31}, .anchor = {.5f, .5f}, .z = 6}, text(TEXT_DAILY));
}

void GveView::showFooter()
{
    constexpr float SLIDE = .2f, BELOW = -200;
    footer_ = add<Node>({.at = {0, BELOW}, .anchor = {0, 0}, .z = 6}, Size{size.w, FOOTER});
    footer_->run(vz::seq(vz::wait(SLIDE), vz::moveTo({0, 0}, SLIDE)));
    footer_->add<vz::NinePatch>({.at = {size.w / 2, FOOTER}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    auto row = addFooterRow(*footer_);
    smallFooterButton(*row, 50, "ui/func_rules", text(WORD_RULES_OF_PLAY),
                      [] { vz::make<RulePanel>(text(WORD_RULES_OF_PLAY), text(WORD_BOSS_RULES))->open(); });
    smallFooterButton(*row, 154, "ui/func_rank", text(WORD_LEADERBOARD), [] { openRankings(); });
    stagePrizesButton_ = smallFooterButton(*row, 258, "ui/item_box_3", text(WORD_BOSS_CLEAR_BOXES),
                                           [this] { vz::make<GveChapterBoxPanel>(model_)->open(this); });
    stagePrizesDot_ = kit::dot(*stagePrizesButton_);
    smallFooterButton(*row, 362, "ui/func_recover", text(WORD_BOSS_TOMORROW),
                      [this] { vz::make<GveResetDialog>(model_)->open(); });
    gains_ = kit::label(*row, {.at = {row->size.w / 2 + 68, 36}}, "", style::LABEL.colored(PALE));
    fight_ = kit::button(
        *row, {.at = {row->size.w - 146, 42}}, text(WORD_CHALLENGE), kit::ButtonKind::Yellow, [this] { fight(); }, 256);
}

void GveView::refresh()
{
    auto& data = model_.getGveData();
    fights_->setText(text(TEXT_FIGHTS, {data.fight_times(), data.fight_max_times()}));
    rest_->setText(text(WORD_BOSS_TIMES_LEFT, {data.stats().rest_fight_times()}));
    rest_->setColor(data.stats().rest_fight_times() > 0 ? GREEN : style::NOT_ENOUGH_DARK);
    hours_->setColor(GveModel::isFightTimeEnabed() ? style::CREAM : style::NOT_ENOUGH_DARK);
    if (auto gate = gates_.find(chosen_); gate != gates_.end())
        gate->second->refresh();
    stagePrizesDot_->visible = model_.getStageBox(model_.getStage()) == GveModel::READY;
    showChosenStage();
    showFighter();
    showEscapedBoss();
}

// --- the gates

/// Adds the gates around today's one at once, the others a frame later.
void GveView::showGates()
{
    int64_t now = model_.getStage(), last = std::min(now + 1, stageCount());
    for (auto& [stage, gate] : gates_)
        gate->remove();
    gates_.clear();
    strip_->setContentSize({static_cast<float>(last) * widthOfGate() + strip_->size.w, strip_->size.h});
    chosen_ = std::clamp<int64_t>(chosen_, 1, last);
    for (int64_t stage = std::max<int64_t>(1, now - 1); stage <= last; stage++)
        addGate(stage);
    addGate(chosen_);
    nextFrame([this, last] {
        for (int64_t stage = last; stage >= 1; stage--)
            addGate(stage);
    });
    choose(chosen_, /*slides=*/false);
}

void GveView::addGate(int64_t stage)
{
    auto row = app.configUtils->getGveInfo(stage);
    if (!row || gates_.contains(stage))
        return;
    constexpr float GROUND = 43;
    float x = strip_->size.w / 2 + offsetOf(stage);
    auto gate = strip_->content()->add<GveItem>({.at = {x, GROUND}, .z = depthOf(stage)}, *row, model_);
    gate->setChosen(stage == chosen_);
    gate->onClick = [this, stage] { stage == chosen_ ? fight() : choose(stage); };
    gates_[stage] = gate;
}

void GveView::choose(int64_t stage, bool slides)
{
    constexpr float SLIDE = .2f;
    chosen_ = stage;
    for (auto& [number, gate] : gates_) {
        gate->setChosen(number == chosen_);
        gate->z = depthOf(number);
    }
    float scrollable = strip_->content()->size.w - strip_->size.w;
    if (!isInMiddle(stage))
        strip_->scrollTo(100 * offsetOf(stage) / scrollable, slides ? SLIDE : 0);
    refresh();
}

void GveView::chooseNearest()
{
    int64_t stage = 1 + std::llround(strip_->offset() / widthOfGate());
    stage = std::clamp<int64_t>(stage, 1, std::max<int64_t>(1, std::ssize(gates_)));
    if (stage != chosen_ || !isInMiddle(stage))
        choose(stage);
}

// --- the chosen stage

void GveView::showChosenStage()
{
    boxes_->removeChildren();
    auto row = app.configUtils->getGveInfo(chosen_);
    if (!row)
        return;
    gains_->setText(text(TEXT_GUILD_GAINS, {row->guild_exp(), row->guild_money()}));
    fight_->gray = !GveModel::isFightTimeEnabed() || model_.getStageStats(chosen_) != GveModel::OPEN;
    if (model_.isTodayStage(chosen_)) // the present stage, or one that was won earlier today
        showBoxes(*row);
}

static const char* boxPicture(GveModel::BoxState state, bool isForLastBlow)
{
    if (isForLastBlow)
        return "ui/item_box_4";
    return state == GveModel::READY     ? "ui/star_box_ready"
           : state == GveModel::CLAIMED ? "ui/star_box_open"
                                        : "ui/star_box_shut";
}

/// A bar for the damage done to the boss, with a box at each quarter, and a large box for the last blow.
void GveView::showBoxes(const table::GveInfo& row)
{
    constexpr float BAR = 290;
    float begin = left_ + 372;
    auto bar = kit::bar(*boxes_, {.at = {begin + BAR / 2, 99}}, kit::Bar::Experience, {BAR, 18});
    bar->setPercent(static_cast<float>(
        model_.getStageStats(chosen_) == GveModel::CLEARED ? 100 : model_.getGveData().stats().progress()));
    for (int number = 1; number < LAST_HIT_BOX; number++)
        addBox(row, number, begin + BAR * static_cast<float>(number) / QUARTERS - 8);
    addBox(row, LAST_HIT_BOX, left_ + 733);
}

void GveView::addBox(const table::GveInfo& row, int number, float x)
{
    constexpr float SMALL = 62, LARGE = 78;
    auto state = model_.getProgressBoxRecord(chosen_, number);
    bool isForLastBlow = number == LAST_HIT_BOX;
    float width = isForLastBlow ? LARGE : SMALL;
    auto box = boxes_->add<vz::Button>({.at = {x, 124}, .z = 1}, vz::Button::Options{.picture = "", .size = {72, 96}});
    box->onClick = [this, number] { onBox(number); };
    auto& face = *box->face();
    auto picture = face.add<vz::Sprite>({.at = {36, 56}}, boxPicture(state, isForLastBlow));
    picture->size = {width, width};
    picture->gray = isForLastBlow && state == GveModel::CLAIMED;
    if (state == GveModel::READY)
        kit::dot(*box);
    kit::label(face, {.at = {36, 11}, .z = 2},
               isForLastBlow ? text(WORD_BOSS_LAST_BLOW) : fmt::format("{}%", boxOpensAtPercent(row, number)),
               style::LABEL.sized(16).colored(isForLastBlow ? ORANGE : style::CREAM));
}

/// Opens a dialog with the small boxes in this one, of which each member chooses one. Those for the last blow can
/// always be seen. A box along the bar has to open first: until then, a list shows what it can contain.
void GveView::onBox(int box)
{
    auto row = app.configUtils->getGveInfo(chosen_);
    if (!row)
        return;
    bool isForLastBlow = box == LAST_HIT_BOX;
    if (!isForLastBlow && model_.getProgressBoxRecord(chosen_, box) == GveModel::NOT_YET)
        vz::make<BoxRewardsDialog>(text(WORD_GUILD_BOX), boxPrizePool(*row, box))->open(this);
    else
        model_.queryBox(chosen_, box); // `openBoxes` gets the reply
}

/// Shows the small boxes in a box. The bar at the bottom makes room for them.
void GveView::openBoxes(const GveModel::Box& box)
{
    constexpr float SLIDE = .1f;
    if (boxesDialog_)
        return; // the open dialog is updated by itself
    auto dialog = vz::make<GveBoxesDialog>(model_, box);
    boxesDialog_ = dialog;
    runInstead(*footer_, vz::moveTo({0, -FOOTER - 20}, SLIDE));
    dialog->setClosedCall([this] { runInstead(*footer_, vz::moveTo({0, 0}, SLIDE)); });
    dialog->open(this);
}

// --- who is fighting

void GveView::showFighter()
{
    auto& data = model_.getGveData();
    bool isThere =
        chosen_ == model_.getStage() && model_.getStageStats(chosen_) == GveModel::OPEN && model_.hasFighter();
    auto name = isThere ? data.fight_player_name() : "";
    int64_t until = isThere ? data.fight_end_time() : 0;
    if (name == attackerName_ && until == attackerUntil_)
        return; // it is still the same fight
    attackerName_ = name;
    attackerUntil_ = until;
    fighter_->removeChildren();
    attackerFigure_ = nullptr;
    auto hero = isThere ? app.configUtils->getHeroInfoByEntry(data.fight_player_avatar()) : nullptr;
    if (!hero)
        return;
    attackerFigure_ = fighter_->add<Role>({.at = {left_ + 276, 122}}, hero->image_id(), 1.2f);
    attackerFigure_->touchable = false;
    auto plate = fighter_->add<vz::NinePatch>({.at = {left_ + 276, 98}}, "ui/name", Size{176, 28});
    auto clock = kit::label(*plate, {.at = plate->center()}, "", style::LABEL.sized(17).colored(GOLD));
    countDown(*clock, until, name + " ", [this] { refresh(); });
}

void GveView::playAttack()
{
    auto gate = gates_.find(chosen_);
    if (!attackerFigure_ || gate == gates_.end())
        return;
    attackerFigure_->playAction("skill0", vz::ONCE, [this] {
        if (attackerFigure_)
            attackerFigure_->playAction("fidle");
    });
    delay(.35, [this, gate = vz::Ref<GveItem>(gate->second)] {
        if (!gate || !attackerFigure_)
            return;
        gate->shake();
        auto flash =
            add<vz::Sprite>({.at = fromScreen(gate->hitPosition()) - Vec2{30, 0}, .z = 5}, "ui/fx_hit_smash_2");
        flash->size = {140, 140};
        flash->run(vz::seq(vz::scaleTo(1.2f, .12f), vz::fadeOut(.16f), vz::removeSelf()));
    });
}

// --- beaten

/// The escaped boss takes the place of the straw dummy.
void GveView::showEscapedBoss()
{
    auto row = app.configUtils->getGveInfo(model_.getStage());
    bool runs = row && model_.getStageStats(model_.getStage()) == GveModel::BEATEN && bossNpcOf(*row);
    strawMan_->visible = !runs;
    bool isShown = !escapedBoss_->children().empty();
    if (runs == isShown)
        return;
    escapedBoss_->removeChildren();
    if (!runs)
        return;
    auto boss = escapedBoss_->add<Role>({}, figureOf(*row), .95f);
    boss->faceAt(boss->position.x + 1); // to the right
    boss->playAction("move");
    boss->onClick = [this] { offerEscapedBoss(); };
    auto plate = escapedBoss_->add<vz::NinePatch>({.at = {0, -20}}, "ui/name", Size{110, 28});
    kit::label(*plate, {.at = plate->center()}, text(WORD_BOSS_RUNS), style::LABEL.sized(17));
    auto bubble =
        escapedBoss_->add<vz::Button>({.at = {0, 186}}, vz::Button::Options{.picture = "", .size = {116, 46}});
    bubble->onClick = [this] { offerEscapedBoss(); };
    kit::card(*bubble->face(), {.at = bubble->center()}, bubble->size);
    kit::label(*bubble->face(), {.at = bubble->center(), .z = 1}, text(WORD_BOSS_CHASE), style::PAPER.sized(19));
    bubble->run(vz::forever(vz::seq(vz::scaleTo(.9f, 1), vz::scaleTo(1, 1.2f))));
}

void GveView::offerEscapedBoss()
{
    if (model_.getGveData().stats().rest_fight_times() <= 0)
        return addTimes();
    if (auto row = app.configUtils->getGveInfo(model_.getStage()))
        vz::make<GVEDefaultBossPanel>(*row, [this] { fight(Boss::Escaped); })->open(this);
}

// --- fights

/// Why the boss at a gate can't be fought; 0 if it can.
static int64_t refusalText(GveModel::Stage state)
{
    switch (state) {
    case GveModel::PAST:
        return TEXT_PAST;
    case GveModel::CLEARED:
        return TEXT_CLEARED;
    case GveModel::LOCKED:
        return TEXT_LOCKED;
    case GveModel::BEATEN:
        return TEXT_BEATEN;
    case GveModel::OPEN:
        break;
    }
    return 0;
}

/// Begins a fight with the boss at the chosen gate, or with the one that has escaped; else says why that can't be.
void GveView::fight(Boss boss)
{
    if (!GveModel::isFightTimeEnabed())
        return toast(TEXT_CLOSED);
    bool isAtGate = boss == Boss::AtGate;
    if (int64_t refusal = isAtGate ? refusalText(model_.getStageStats(chosen_)) : 0)
        return toast(refusal);
    if (model_.getGveData().stats().rest_fight_times() <= 0) {
        toast(TEXT_NO_FIGHTS);
        return addTimes();
    }
    if (isAtGate && model_.isLastHitNear()) // another member will probably finish the boss first
        return toast(TEXT_LAST_MOMENT);
    model_.gveFightReq(model_.getStage()); // only the boss of this stage can be at an open gate, or have escaped
}

void GveView::addTimes()
{
    buyFight([&model = model_] { return model.getGveData().stats().buy_fight_times(); },
             [&model = model_] { model.buyGveTimesReq(); });
}

}
