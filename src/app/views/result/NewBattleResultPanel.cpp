#include "app/views/result/NewBattleResultPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/teamfight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/profile.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Item.h"
#include "app/views/common/stage.h"
#include "app/views/result/StatisticsPanel.h"
#include "app/views/result/TeamAfterFight.h"
#include "app/views/result/bestUpgrade.h"
#include "app/views/result/sharing.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"
#include "vz/RichText.h"
#include "vz/Stage.h"
#include "vz/ranges.h"

namespace result {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size CONTENT{600, 640};
constexpr float MIDDLE = CONTENT.w / 2;
constexpr float STEP = .1f, FADE = .3f;
constexpr float EDGE = 28, GAP = 8; // of the window; between its parts
constexpr float WINDOW = NewBattleResultPanel::WIDTH + 2 * EDGE;
constexpr float WINDOW_Y = 308, ROOM = 326; // height between title and buttons

enum Text : int64_t {
    TEXT_SHARE = 2609,
    TEXT_AGAIN = 2610,
    TEXT_ADVICE = 2614,
    TEXT_NO_PRIZES = 2615,
    TEXT_POINTS_WON = 2616,
    TEXT_DAMAGE_DONE = 2617,
    TEXT_OPENING = 2620, // brackets
    TEXT_CLOSING = 2621,
    TEXT_MOST = 2640,
    TEXT_SHARE_OF_DAMAGE = 2674,
    TEXT_DAMAGE = 2728,
};

}

NewBattleResultPanel::NewBattleResultPanel(FightEnd end)
    : Node(vz::Stage::get().size), end_(std::move(end)), extra_(vz::readJson(end_.param->resultExtraData)),
      page_(Page::of(end_.fightType)), outcome_(end_.isWin() ? Won : Lost)
{
    touchable = true;
    if (isSpecial()) // a boss that nobody can beat: only the damage counts
        outcome_ = Over;
    if (extra_.is_null())
        extra_ = vz::Json::object();
}

static std::map<int64_t, const Page*>& pages()
{
    static std::map<int64_t, const Page*> all;
    return all;
}

Page::Page(int fightType, Show show, When when, Layout layout) : show(show), when(when), layout(layout)
{
    pages()[fightType] = this;
}

const Page* Page::of(int64_t fightType)
{
    auto known = pages().find(fightType);
    return known == pages().end() ? nullptr : known->second;
}

const FightTraits& NewBattleResultPanel::traits() const
{
    return FightKind::of(end_.fightType).traits;
}

void NewBattleResultPanel::build()
{
    constexpr float ASIDE = 14;
    float x = size.w / 2;
    // Beside the window the heroes need room. Winners stand to its left, losers to its right.
    if (hasTeamBeside())
        x = end_.isWin() ? size.w - MIDDLE + ASIDE : MIDDLE - ASIDE;
    stage_ =
        add<Node>({.at = center(), .anchor = {.5f, .5f}, .scale = designScale(size.w)}, Size{DESIGN_SIZE.w, size.h});
    content_ = add<Node>({.at = {x, size.h / 2}, .anchor = {.5f, .5f}, .z = 1}, CONTENT);
    window_ = content_->add<vz::NinePatch>({.at = {MIDDLE, WINDOW_Y}}, "ui/panel", Size{WINDOW, 0});
    column_ = window_->add<Node>({});
    createContent();
    fitWindow();
    moveWindow();
    addHeroes();
    createButtons();
    createTitle();
    float untilAllHaveAppeared = STEP * static_cast<float>(parts_) + FADE;
    delay(untilAllHaveAppeared, [this] {
        if (onShown)
            onShown();
    });
}

/// Parts appear one after the other: each waits a bit longer than the one before.
void NewBattleResultPanel::fadeIn(vz::Node& part, std::function<void()> then)
{
    part.opacity = 0;
    part.run(
        vz::seq(vz::wait(STEP * static_cast<float>(parts_++)), vz::fadeIn(FADE), vz::call([then = std::move(then)] {
                    if (then)
                        then();
                })));
}

/// Darkens the screen behind the panel, most of all its edges and what is behind the buttons.
static void addShade(vz::Node& screen, vz::Color shade)
{
    // Stretching gives a picture soft edges, so they lie outside the screen. "fade_middle" is only 16 pixels high and
    // is stretched most in height.
    constexpr float FOOTER = 150, OVER = 6, HIGHER = 1.07f;
    screen.add<vz::ColorRect>({.anchor = {0, 0}, .z = -3}, screen.size, shade);
    auto edges = screen.add<vz::Sprite>({.at = screen.center(), .z = -3}, "ui/fade_middle");
    edges->size = {screen.size.w + 2 * OVER, screen.size.h * HIGHER};
    auto footer = screen.add<vz::Sprite>({.at = {screen.center().x, FOOTER / 2 - OVER}, .z = -3}, "ui/fade_down");
    footer->size = {screen.size.w + 2 * OVER, FOOTER};
    footer->scale.y = -1; // upside down, as the picture is darkest at its upper edge
    for (auto dark : {edges, footer})
        dark->tint = vz::Color(0x1a1044);
    edges->opacity = .5f;
    footer->opacity = .75f;
}

/// Victory, defeat or neither: the word on its banner, the sound, and how dark the screen becomes.
void NewBattleResultPanel::createTitle()
{
    constexpr float FROM_TOP = 84, ZOOM = 1.06f;
    constexpr vz::Color HIDES_FIGHTERS{0x0c0a28, 190};
    struct Look
    {
        const char *banner, *word, *sound;
        vz::Color shade;
    };
    static const Look LOOKS[] = {
        // in the order of `Outcome`
        {"image/battleResult/result_top_bg_fail.png", "word/defeat", UI_EFFECT_MUSIC::FAILURE,
         vz::Color(0x141238, 180)},
        {"image/common/other/battle_success_new.png", "word/victory", UI_EFFECT_MUSIC::VICTORY,
         vz::Color(0x2a1458, 84)},
        {"image/common/other/battle_over_new.png", "word/over", UI_EFFECT_MUSIC::FINISH, vz::Color(0x17123f, 130)}};
    auto& look = LOOKS[outcome_];
    vz::Audio::get().playMusic(""); // the battle music would clash with the sound of the outcome
    vz::playButtonSound(look.sound);
    // Only team fights have their window in the middle. Behind it, their fighters still stand on the field.
    bool isOverFighters = page_ && page_->layout == Page::WindowInMiddle;
    addShade(*this, isOverFighters ? HIDES_FIGHTERS : look.shade);
    auto title = add<vz::Sprite>({.at = {size.w / 2, size.h - FROM_TOP}, .z = 2}, look.banner);
    title->add<vz::Sprite>({.at = title->center() - Vec2{0, 9}}, look.word);
    title->scale = {0, 0};
    title->run(vz::scaleTo(ZOOM, .5f, vz::Ease::BackOut));
}

// --- the window and the heroes beside it

vz::Node* NewBattleResultPanel::addPart(float height)
{
    height_ += height_ > 0 ? height + GAP : height;
    return column_->add<Node>({.at = {EDGE, -height_}, .anchor = {0, 0}}, Size{WIDTH, height});
}

/// Makes the window as high as its parts, or smaller if they need too much room. Without parts there is no window.
void NewBattleResultPanel::fitWindow()
{
    window_->visible = height_ > 0;
    window_->size.h = height_ + 2 * EDGE;
    column_->position.y = window_->size.h - EDGE;
    float zoom = std::min(1.f, ROOM / window_->size.h);
    window_->scale = {zoom, zoom};
}

/// Moves the window to the place on the stage that the page wants. Such a page fills the screen, so `stage_` and
/// `content_`, the window's parent, have the same middle; but only the stage is scaled.
void NewBattleResultPanel::moveWindow()
{
    if (windowAt_)
        window_->position = content_->center() + (*windowAt_ - stage_->center()) * stage_->scale.x;
}

/// Winners stand to the left of the window, losers to the right. Without a window, winners stand in the middle.
void NewBattleResultPanel::addHeroes()
{
    constexpr float GROUND = 130, HIGHER = 176;
    if (isSpecial()) // neither a victory nor a defeat
        return addHeroesOnBothSides(*this, end_, WINDOW);
    if (!hasTeamBeside()) // the page shows what it needs
        return;
    float x = content_->position.x, half = WINDOW / 2;
    const float leftOfWindow = x - half, rightOfWindow = size.w - x - half; // the free widths
    if (!window_->visible && end_.isWin())
        add<TeamAfterFight>({.at = {size.w / 2, HIGHER}}, end_, size.w * .7f);
    else if (end_.isWin())
        add<TeamAfterFight>({.at = {leftOfWindow / 2, GROUND}}, end_, leftOfWindow);
    else
        add<TeamAfterFight>({.at = {(size.w + x + half) / 2, GROUND}}, end_, rightOfWindow);
}

/// What the window shows. A kind of fight may have a page of its own, most of them only for victories.
void NewBattleResultPanel::createContent()
{
    bool hasPage = page_ && (end_.isWin() || page_->when == Page::WonOrLost);
    if (isSpecial()) {     // a boss that can't be beaten
        createSpecialUI(); // points and damage
        listPrizes(end_.prizes);
    } else if (hasPage) {
        page_->show(*this);
    } else if (!end_.isWin()) {
        createFailUI();
    } else if (!end_.prizes.empty() || traits().showsEmptyPrizes) {
        listPrizes(end_.prizes);
    }
}

// --- the buttons

bool NewBattleResultPanel::isStoryStage() const
{
    return app.configUtils->getStoryStageInfoConfigByEntry(end_.param->stage_entry);
}

/// Whether the player can post the fight in the chat, where others can watch it.
bool NewBattleResultPanel::canShare() const
{
    bool hasNotice = traits().notice != 0;    // a line for the chat, which not all kinds of fights have
    bool comesFromChat = end_.param->isShare; // somebody has posted it already
    bool isRecorded =
        std::ranges::any_of(end_.fightResults, [](auto& result) { return !result.reporter_id().empty(); });
    return hasNotice && !comesFromChat && end_.isWin() && isRecorded;
}

std::vector<NewBattleResultPanel::Option> NewBattleResultPanel::options()
{
    constexpr int64_t STATISTICS_FROM = 9;   // the player's level
    bool isTeamFight = end_.team != nullptr; // of several players, with a list of its single fights
    std::vector<Option> row;
    if (canShare())
        row.push_back({TEXT_SHARE, [this] { share(); }});
    if (isTeamFight)
        row.push_back({WORD_REPORTS, end_.team->report});
    row.push_back({TEXT_AGAIN, [this] { replay(); }});
    // A stage that tells a story shows neither stars nor statistics.
    if (!isTeamFight && !isStoryStage() && app.role().getRoleLevel() >= STATISTICS_FROM)
        row.push_back({WORD_DETAILS, [this] { vz::make<StatisticsPanel>(end_)->open(this); }});
    return row;
}

/// Where a button stands in the row, counted from "continue" in the middle. The first `onLeft` buttons are to the left
/// of it, the rest to the right; `nearest` is the distance of those beside it.
static float placeInRow(size_t button, size_t onLeft, float nearest, float step)
{
    return button < onLeft ? -nearest - step * static_cast<float>(onLeft - 1 - button)
                           : nearest + step * static_cast<float>(button - onLeft);
}

/// All buttons in one row: "continue" in the middle, half of the others on each side.
void NewBattleResultPanel::createButtons()
{
    constexpr float LINE = 48, RAISED = 4, LEAVE = 256, APART = 20;
    auto footer = add<Node>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2, .scale = designScale(size.w)},
                            Size{DESIGN_SIZE.w, 2 * LINE});
    auto others = options();
    size_t onLeft = (others.size() + 1) / 2;
    const float width = onLeft < 2 ? 180 : 156, step = width + APART;
    const float nearest = (LEAVE + width) / 2 + APART;
    for (size_t i = 0; i < others.size(); i++) {
        float x = placeInRow(i, onLeft, nearest, step);
        withFadeIn(kit::button(*footer, {.at = {DESIGN_SIZE.w / 2 + x, LINE}}, text(others[i].title),
                               kit::ButtonKind::Blue, others[i].click, width));
    }
    auto leave = withFadeIn(kit::button(*footer, {.at = {DESIGN_SIZE.w / 2, LINE + RAISED}}, text(WORD_GO_ON),
                                        kit::ButtonKind::Yellow, end_.leave, LEAVE));
    onBackKey(*leave, [leave] { leave->click(); });
}

void NewBattleResultPanel::share()
{
    auto &title = end_.param->title, &defender = end_.names[1];
    shareFight(end_, traits().notice, title.empty() ? defender : title);
}

void NewBattleResultPanel::replay()
{
    if (end_.team) // the mode itself knows how to repeat a fight of several players
        return end_.team->replay();
    bool wasReplay = end_.isReporter;
    end_.param->isReplay = true; // from now on
    if (wasReplay)               // `param` still has the record
        app.scene->openView(BATTLE_VIEW, std::make_shared<FightParam>(*end_.param));
    else
        replayNewFight();
}

/// Shows a fight again that has just been fought on this device: as the server has recorded it or, if it hasn't, from
/// the results that are still here.
void NewBattleResultPanel::replayNewFight()
{
    std::vector<std::string> records;
    for (auto& result : end_.fightResults)
        records.push_back(result.reporter_id());
    bool hasServerRecorded = std::ranges::any_of(records, [](auto& id) { return !id.empty(); });
    if (!hasServerRecorded)
        return app.role().replayFight(end_.fightResults, *end_.param);
    auto again = *end_.param;
    again.results = end_.fightResults; // in case the server has deleted its records meanwhile
    app.role().reportFight(records, again.stage_entry, again);
}

// --- parts for pages

void NewBattleResultPanel::caption(int64_t textId)
{
    auto line = withFadeIn(addPart(34));
    auto plate = line->add<vz::NinePatch>({.at = line->center()}, "ui/name", Size{230, 34});
    kit::label(*plate, {.at = plate->center()}, text(textId), style::LABEL.sized(20));
    plate->gray = isLost();
}

void NewBattleResultPanel::heading(int64_t textId)
{
    constexpr float ROOM_BELOW = 10;
    auto line = addPart(ROOM_BELOW);
    kit::title(*line, {.at = {WIDTH / 2, ROOM_BELOW + EDGE - 8}, .scale = .9f}, text(textId))->gray = isLost();
}

void NewBattleResultPanel::experienceBar(const Need& need)
{
    if (has("old_level")) // else the fight brings no experience
        experienceBar(resultNumber("old_level"), resultNumber("old_exp"), resultNumber("add_xp"), need);
}

/// Whether it is the highest level of players. Escorts have levels of their own, which end earlier.
static bool isHighestLevel(int64_t level)
{
    return level >= app.configUtils->getPlayerMaxLevel();
}

/// How full a level's bar is, in percent. A bit of it is filled from the start.
static float filledPercent(int64_t level, int64_t exp, int64_t needed)
{
    constexpr float START = 5;
    if (isHighestLevel(level)) // an empty bar, with words on it
        return 0;
    bool isHighestOfEscorts = needed <= 0;
    if (isHighestOfEscorts)
        return START;
    float part = static_cast<float>(exp) / static_cast<float>(needed);
    return START + (100 - START) * part;
}

/// The level, and the experience within it, after a gain.
static std::pair<int64_t, int64_t> levelAfter(int64_t gain, int64_t oldLevel, int64_t oldExp,
                                              const NewBattleResultPanel::Need& need)
{
    int64_t level = oldLevel, exp = oldExp + gain;
    while (need(level) > 0 && exp >= need(level)) // the highest level needs none
        exp -= need(level++);
    return {level, exp};
}

/// Counts up to the gain while the bar runs, then fades.
static void countGain(vz::Label& label, int64_t gain, float seconds)
{
    auto count = vz::tween(std::max(.1f, seconds - .1f), [&label, gain](vz::Node&, float part) {
        label.setText(fmt::format("+{:.0f}", static_cast<float>(gain) * part));
    });
    label.run(vz::seq(std::move(count), vz::fadeOut(1)));
}

void NewBattleResultPanel::experienceBar(int64_t oldLevel, int64_t oldExp, int64_t gain, const Need& need)
{
    auto [level, exp] = levelAfter(gain, oldLevel, oldExp, need);

    // The bar is filled once for each new level: it runs to 250 percent for two levels and a half.
    float from = filledPercent(oldLevel, oldExp, need(oldLevel));
    float to = static_cast<float>(level - oldLevel) * 100 + filledPercent(level, exp, need(level));
    auto name = [](int64_t level) { return text(WORD_LV) + std::to_string(level); };
    auto row = addPart(52);
    auto label = kit::label(*row, {.at = {4, 38}, .anchor = {0, .5f}}, name(oldLevel), style::LABEL.sized(20));
    auto gained = kit::label(*row, {.at = {WIDTH - 4, 38}, .anchor = {1, .5f}}, "",
                             style::LABEL.sized(20).colored(colors::GREEN4));
    auto bar = kit::bar(*row, {.at = {WIDTH / 2, 12}}, kit::Bar::Experience, {WIDTH, 22});
    bar->setPercent(from);
    bool isHighest = isHighestLevel(oldLevel); // then the bar stands still
    if (isHighest)
        kit::label(*row, {.at = bar->position, .z = 2}, text(TEXT_MOST), style::LABEL.sized(16));
    withFadeIn(row, [=] {
        constexpr float SPEED = 100; // percent per second
        if (gain == 0 || isHighest)
            return;
        bar->runLaps(from, to, SPEED, [label, name, oldLevel](int lap) { label->setText(name(oldLevel + lap)); });
        countGain(*gained, gain, (to - from) / SPEED);
    });
}

/// Extra prizes come first, and the latest of them at the very front. In both groups, equal ones are merged.
static Prizes sortedPrizes(const Prizes& given)
{
    constexpr int64_t EXTRA = 2; // marks prizes for a first win
    Prizes extra, usual;
    for (auto& prize : given)
        if (prize.extra() == EXTRA)
            extra.insert(extra.begin(), prize);
        else
            usual.push_back(prize);
    auto prizes = RoleBase::merged(extra);
    std::ranges::move(RoleBase::merged(usual), std::back_inserter(prizes));
    return prizes;
}

/// The prizes in one row. If they are more than four it scrolls, and a cut one shows that.
void NewBattleResultPanel::listPrizes(const Prizes& given)
{
    constexpr float SHOWN = 4, SIDE = 80, STEP = 90;
    caption(WORD_PRIZES_WON);
    auto strip = withFadeIn(addPart(SIDE + 12));
    kit::field(*strip, {.at = strip->center()}, strip->size);
    if (given.empty()) {
        kit::label(*strip, {.at = strip->center()}, text(TEXT_NO_PRIZES), style::LABEL);
        return;
    }
    auto prizes = sortedPrizes(given);
    auto count = static_cast<float>(prizes.size());
    Size view{(count > SHOWN ? SHOWN - .4f : count) * STEP, SIDE};
    auto row =
        strip->add<vz::ScrollView>({.at = strip->center(), .anchor = {.5f, .5f}}, view, vz::ScrollView::Way::Sideways);
    row->setContentSize({count * STEP, view.h});
    float x = STEP / 2;
    for (auto& prize : prizes)
        row->content()->add({.at = {std::exchange(x, x + STEP), view.h / 2}, .anchor = {.5f, .5f}},
                            itemOf(prize, SIDE));
}

std::string inBrackets(const std::string& words)
{
    return text(TEXT_OPENING) + words + text(TEXT_CLOSING);
}

vz::Node* NewBattleResultPanel::valueRow(const Value& value)
{
    constexpr float COUNTS = .5f, ICON = 70, LEFT = 98;
    auto row = addPart(92);
    kit::row(*row, {.at = row->center()}, row->size);
    row->add<vz::Sprite>({.at = {52, row->size.h / 2}}, value.icon)->size = {ICON, ICON};
    kit::label(*row, {.at = {LEFT, 65}, .anchor = {0, .5f}}, text(value.title),
               style::PAPER.sized(18).colored(style::INK_LABEL));
    auto number =
        kit::label(*row, {.at = {LEFT, 33}, .anchor = {0, .5f}}, std::to_string(value.value), style::PAPER.sized(33));
    kit::label(*row, {.at = {WIDTH - 14, 33}, .anchor = {1, .5f}}, value.remark,
               style::PAPER.sized(22).colored(style::GAIN))
        ->shrinkTo(WIDTH - LEFT - 24 - number->size.w, 12);
    return withFadeIn(row, [number, now = value.value, change = value.change] {
        if (change)
            kit::countTo(*number, now - change, now, COUNTS);
    });
}

void NewBattleResultPanel::createSpecialUI()
{
    double damage = 0;
    for (auto& result : end_.fightResults) {
        for (auto& unit : result.attacker_stats())
            damage += unit.damage();
        damage += result.attacker_team_stats().damage(); // of the spell that the whole team casts
    }
    auto done = static_cast<int64_t>(damage);
    if (auto points = end_.param->points)
        valueRow({.icon = "ui/func_explore", .title = TEXT_POINTS_WON, .value = *points, .change = *points});
    Value value{.icon = "ui/func_power",
                .title = end_.param->points ? TEXT_DAMAGE_DONE : TEXT_DAMAGE,
                .value = done,
                .change = done};
    if (int64_t share = resultNumber("damage_per"); share > 0) // in hundredths of a percent
        value.remark = text(TEXT_SHARE_OF_DAMAGE, {fmt::format("{:g}", static_cast<double>(share) / 100)});
    valueRow(value);
}

/// Opens something once the battle screen has closed, above the one that follows it, so that the player can quickly try
/// again. Only the last tap counts: the next screen may have to load first.
static void openAfterFight(const std::function<void()>& open)
{
    constexpr double SOON = .1;
    static vz::Timer next; // a new one ends the last
    next = app.role().after(SOON, [open] {
        auto top = app.scene->getTopViewName();
        bool isStillClosing = top.empty() || top == BATTLE_VIEW.name;
        if (isStillClosing)
            openAfterFight(open); // tries again later: a timer can be replaced while its call runs
        else
            open();
    });
}

/// Advice after a defeat: what the player can do at once, and all ways of getting stronger.
void NewBattleResultPanel::createFailUI()
{
    auto title = withFadeIn(addPart(26));
    kit::label(*title, {.at = title->center()}, text(TEXT_ADVICE), style::LABEL.sized(19));
    if (auto step = bestUpgrade(end_.teams[0]))
        showStep(*step);
    constexpr Size CARD{180, 136};
    auto line = withFadeIn(addPart(CARD.h));
    auto tip = line->add<vz::Button>({.at = line->center()}, vz::Button::Options{.picture = "", .size = CARD});
    auto& face = *tip->face();
    auto frame = face.add<vz::Sprite>({.at = {90, 82}}, "image/common/border/quality_1.png");
    frame->size = {100, 100};
    constexpr float PULSE = .75f;
    kit::glow(*frame, frame->size)->run(vz::forever(vz::seq(vz::fadeTo(.3f, PULSE), vz::fadeTo(1, PULSE))));
    auto function = app.configUtils->getFunctionByEntry(FUNCTION_CULTIVATE_HELP);
    auto icon = face.add<vz::Sprite>(
        {.at = {90, 82}}, fmt::format("image/configImage/functionIcon/{}.png", function ? function->icon() : 0));
    icon->size = {76, 76};
    kit::label(face, {.at = {90, 14}}, text(WORD_GET_STRONGER), style::LABEL.sized(19));
    tip->onClick = [this] {
        openAfterFight([] { app.scene->openPanel(POWER_HELP_PANEL); });
        end_.leave();
    };
}

/// The upgrade that helps most. A tap leads to it.
void NewBattleResultPanel::showStep(const UpgradeAdvice& step)
{
    constexpr float ICON = 58, LEFT = 84, ARROW = 34;
    auto row = withFadeIn(addPart(76));
    auto way = row->add<vz::Button>({.at = row->center()}, vz::Button::Options{.picture = "", .size = row->size});
    auto& face = *way->face();
    kit::row(face, {.at = face.center()}, row->size, kit::Row::Gold);
    face.add<vz::Sprite>({.at = {44, 38}}, step.icon)->size = {ICON, ICON};
    auto words = face.add<vz::RichText>({.at = {LEFT, 38}, .anchor = {0, .5f}}, WIDTH - LEFT - ARROW - 10,
                                        style::PAPER.sized(18));
    words->setText(step.words);
    face.add<vz::Sprite>({.at = {WIDTH - 26, 38}, .turn = 90}, "ui/arrow_up")->size = {ARROW, ARROW};
    way->onClick = [this, open = step.open] {
        openAfterFight(open);
        end_.leave();
    };
}

}
