#include "app/views/battle/BattleControls.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "app/manager/colors.h"
#include "app/manager/constants/sounds.h"
#include "app/models/RoleBase.h"
#include "app/views/battle/BattleView.h"
#include "app/views/battle/slantedDigits.h"
#include "app/views/common/SimpleChatPanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/stage.h"
#include "vz/Audio.h"
#include "vz/Stage.h"

namespace battle {

using logic::SIDE_ATTACKER;
using logic::SIDE_DEFENDER;
using vz::Ease;
using vz::Size;
using vz::Vec2;

namespace {

constexpr int SLIDE = 1; // tag
constexpr float SECONDS = .15f;

constexpr float BOTTOM_HEIGHT = 78;
constexpr float BALL = 128;
constexpr float OPTION = 62; // a button's side
constexpr float FIRST_HEAD = 196, HEAD_STEP = 128;
constexpr float HIDDEN = 300; // how far the panels slide out of the screen

const vz::TextStyle NUMBERS = style::LABEL.sized(30);
constexpr const char* FULL = "effects/effect_fight_aoyi_full/skeleton"; // shown when the team's energy is full

}

BattleControls::BattleControls(BattleView& view) : Node(vz::Stage::get().size), view_(view) {}

void BattleControls::build()
{
    createHeroListPanel();
    createOptionPanel();
    createTopPanel();
    createComboxPanel();
    createChatPanel();
    hideAtOnce(); // they slide in when the fight begins
}

// --- heroes and energy

void BattleControls::createHeroListPanel()
{
    heroPanel_ = add<Node>({.anchor = {0, 0}}, Size{size.w, 160});
    heroPanel_->add<vz::NinePatch>({.at = {size.w / 2, BOTTOM_HEIGHT / 2}, .z = -999},
                                   "image/common/border/fight_bottom_bg.png", Size{size.w + 8, BOTTOM_HEIGHT});
    float step = HEAD_STEP * std::max(1.f, size.w / DESIGN_SIZE.w);
    for (int i = 0; i < logic::TEAM_MAX_UNIT_SIZE; i++)
        heads_.push_back(heroPanel_->add<BattleHeroIcon>(
            {.at = {FIRST_HEAD + step * static_cast<float>(i), 2}, .z = 20 - i}, view_, i + 1));
    nextUltimate_ = heroPanel_->add<vz::Sprite>({.z = 60}, "image/common/other/fight_ao.png");
    nextUltimate_->visible = false;
    createEnergyBall();
}

void BattleControls::createEnergyBall()
{
    ball_ =
        heroPanel_->add<Node>({.at = {BALL / 2 - 4, BALL / 2 - 4}, .anchor = {.5f, .5f}, .z = 30}, Size{BALL, BALL});
    auto ground = ball_->add<vz::Sprite>({.at = ball_->center()}, "image/common/other/fight_all_sp_bg.png");
    ground->size = ball_->size;
    ground->gray = true;
    ballLevel_ = ball_->add<vz::Sprite>({.at = ball_->center()}, "image/common/other/fight_all_sp.png");
    ballLevel_->size = ball_->size;
    ballLevel_->showPart(0, /*upright=*/true); // it fills from below
    ballWord_ = ball_->add<vz::Sprite>({.at = ball_->center(), .z = 2, .scale = .8f}, "word/strike");
    ball_->touchable = true;
    ball_->onTouch = [this](const vz::Touch& touch) {
        if (touch.phase != vz::Touch::Moved)
            showTip(touch.phase == vz::Touch::Began);
        return true;
    };
}

/// In the first stages the team has no energy yet.
void BattleControls::lockEnergyBall()
{
    if (ballLock_)
        return;
    ballLevel_->visible = ballWord_->visible = false;
    ballLock_ = ball_->add<vz::Sprite>({.at = ball_->center(), .z = 3}, "image/common/other/fight_all_sp_lock.png");
    ballLock_->size = {54, 54};
}

void BattleControls::burstEnergyBall()
{
    heroPanel_->add<vz::Effect>({.at = ball_->position, .z = 32}, FULL)->playAndRemove("effect1");
}

/// Shows how much energy the team gains, while the ball is touched.
void BattleControls::showTip(bool shows)
{
    if (tip_)
        tip_->remove();
    auto battle = view_.model().battle();
    if (!shows || !battle)
        return;
    constexpr int64_t PER_ACTION = 2657, PER_ROUND = 2736, LIMIT = 2658;
    auto gain = battle->getAttackerSuperValue();
    auto extra = gain.extra == 0 ? "" : fmt::format("({:g})", gain.extra);
    auto& rows = battle->env.res;
    constexpr Size TIP{350, 150};
    auto tip = heroPanel_->add<vz::NinePatch>({.at = {TIP.w / 2 + 10, BALL + TIP.h / 2 + 12}, .z = 200},
                                              "image/common/border/hero_info_tip_bg.png", TIP);
    float y = TIP.h - 36;
    for (auto& line : {text(PER_ACTION, {fmt::format("{:g}", gain.base), extra}),
                       text(PER_ROUND, {fmt::format("{:g}", rows.teamAngerEndturn)}),
                       text(LIMIT, {fmt::format("{:g}", rows.teamAngerLimit)})}) {
        kit::label(*tip, {.at = {TIP.w / 2, y}}, line, style::LABEL.sized(18))->shrinkTo(TIP.w - 30, 12);
        y -= 38;
    }
    tip_ = tip;
}

void BattleControls::updateHeadList()
{
    std::vector<logic::Unit*> units;
    for (auto unit : view_.model().attackers())
        if (unit)
            units.push_back(unit);
    auto order = view_.handler().getAoyiSequence();
    auto placeIn = [&](const logic::Unit* unit) {
        auto found = std::ranges::find(order, heroOf(*unit));
        constexpr int FIRST = -1; // for those who fell in an earlier wave
        return found == order.end() ? FIRST : static_cast<int>(found - order.begin());
    };
    std::ranges::stable_sort(units, {}, [&](const logic::Unit* unit) { return std::pair(placeIn(unit), unit->place); });
    for (size_t i = 0; i < heads_.size(); i++)
        heads_[i]->updateData(i < units.size() ? units[i] : nullptr);
}

BattleHeroIcon* BattleControls::getAttackerHeadByHeroEntry(int64_t hero) const
{
    for (auto head : heads_)
        if (head->unit() && heroOf(*head->unit()) == hero)
            return head;
    return nullptr;
}

void BattleControls::showNextUltimate(const logic::Unit* unit)
{
    auto head = unit ? getAttackerHeadByHeroEntry(heroOf(*unit)) : nullptr;
    nextUltimate_->visible = head;
    if (head)
        nextUltimate_->position = head->position + Vec2{0, head->size.h + 6};
}

/// How many percent of the ball are filled. Before the team's energy is complete it is less than 80, so that nobody
/// takes the ball for full.
static int filledPercent(const logic::Battle& battle)
{
    double limit = battle.env.res.teamAngerLimit;
    if (limit <= 0)
        return 0;
    double share = battle.team(SIDE_ATTACKER).energy / limit;
    int energy = static_cast<int>(std::max(0., std::min(100., share * 100)));
    return energy < 100 ? energy * 80 / 100 : 100;
}

void BattleControls::updateAllSpBar()
{
    view_.handler().onBeforeUpdateAllSp(); // tutorial fights may lower the energy before the ball shows it
    auto percent = static_cast<float>(filledPercent(*view_.model().battle()));
    if (percent != ballPercent_)
        raiseBall(percent);
    bool shines = view_.canTeamSpell(); // a full ball doesn't while the tutorial has locked casting
    if (shines == shines_)
        return;
    shines_ = shines;
    view_.handler().onTeamSPStateChange(shines);
    if (shines)
        showFullEnergy();
    else if (fullWord_)
        fullWord_->remove();
}

void BattleControls::raiseBall(float percent)
{
    constexpr int RISE = 1;
    float from = std::max(0.f, ballPercent_);
    ballPercent_ = percent;
    ballLevel_->run(vz::tween(.12f,
                              [this, from, percent](Node&, float part) {
                                  ballLevel_->showPart((from + (percent - from) * part) / 100, /*upright=*/true);
                              }),
                    RISE);
}

/// The ball bursts and then shines, with two sounds, as the team's energy is full: a hero can use an ultimate.
void BattleControls::showFullEnergy()
{
    burstEnergyBall();
    fullWord_ = heroPanel_->add<vz::Effect>({.at = ball_->position, .z = 31}, FULL);
    constexpr double BURSTS = .2; // seconds
    fullWord_->delay(BURSTS, [this] { fullWord_->play("effect2", vz::LOOPS); });
    vz::playButtonSound(UI_EFFECT_MUSIC::UI_POWER_UP);
    constexpr const char* ULTIMATE_READY = "1013";
    vz::Audio::get().play(ULTIMATE_READY);
}

// --- the buttons

void BattleControls::createOptionPanel()
{
    constexpr float STEP = 64, BOTTOM = 128, TOP = 530; // below the opponent's head
    optionPanel_ = add<Node>({.at = {size.w, 0}, .anchor = {1, 0}}, Size{OPTION + 12, size.h});
    auto options = view_.handler().getOptionList();
    float y = BOTTOM, step = std::min(STEP, (TOP - BOTTOM) / std::max(1.f, static_cast<float>(options.size()) - 1));
    for (auto& option : options) {
        auto button = addOption(option, y);
        bool skipsReplay = option.name == "pass", skipsWave = option.name == "toend", pauses = option.name == "stop";
        if (skipsReplay || pauses) // the back key does the same
            onBackKey(*button, [button] { button->click(); });
        if (skipsReplay || skipsWave)
            addSkipping(button, skipsReplay);
        if (option.name == "auto") {
            bool isLocked = app.role().getRoleLevel() < BattleModel::autoLevel();
            button->gray = isLocked || view_.model().isRecorded();
            autoLight_ = kit::glow(*button, button->size);
        }
        y += step;
    }
    showAuto(view_.model().isAuto());
}

/// A button that skips something pulsates. It is grey while the player may not skip the whole fight.
void BattleControls::addSkipping(vz::Button* button, bool isWholeFight)
{
    button->gray = isWholeFight && !view_.maySkipFight();
    if (!button->gray)
        button->run(vz::forever(vz::seq(vz::scaleTo(.92f, 1), vz::scaleTo(1, 1))));
}

vz::Button* BattleControls::addOption(const FightOption& option, float y)
{
    double coolDown = option.name == "speed" ? .2 : 1; // players tap through the speeds
    auto button = optionPanel_->add<vz::Button>({.at = {OPTION / 2, y}},
                                                vz::Button::Options{.picture = "image/common/btn/fight_option.png",
                                                                    .size = {OPTION, OPTION},
                                                                    .coolDown = coolDown});
    button->onClick = [&view = view_, handle = option.handle] { std::invoke(handle, view); };
    if (option.title)
        kit::label(*button->face(), {.at = button->face()->center()}, text(option.title), style::LABEL.sized(20));
    auto icon = button->face()->add<vz::Sprite>({.at = button->face()->center()}, option.icon);
    if (icon->size.w > OPTION - 8)
        icon->scale = {(OPTION - 8) / icon->size.w, (OPTION - 8) / icon->size.w};
    options_[option.name] = button;
    optionIcons_[option.name] = icon;
    return button;
}

vz::Button* BattleControls::option(const std::string& name) const
{
    auto found = options_.find(name);
    return found == options_.end() ? nullptr : found->second;
}

/// The button's text names the present mode, not the one that a tap would choose. Its light is on in the automatic
/// mode.
void BattleControls::showAuto(bool isAuto)
{
    auto found = optionIcons_.find("auto");
    if (found == optionIcons_.end())
        return;
    found->second->show(fmt::format("image/common/other/fight_btn_text_{}.png", isAuto ? "auto" : "manual"));
    autoLight_->visible = isAuto;
}

void BattleControls::showSpeed(int step)
{
    if (auto found = optionIcons_.find("speed"); found != optionIcons_.end())
        found->second->show(fmt::format("image/common/other/fight_btn_text_speed{}.png", std::min(3, step)));
}

/// Shows on a developers' button whether it is on. While it is on, a tap on a fighter lists that fighter's attributes.
void BattleControls::showAttributesSwitch(bool isOn)
{
    if (auto found = optionIcons_.find("rec"); found != optionIcons_.end())
        found->second->show(fmt::format("image/common/other/fight_btn_text_rec{}.png", isOn ? 2 : 1));
}

// --- team information

void BattleControls::createTopPanel()
{
    topPanel_ = add<Node>({.at = {0, size.h}, .anchor = {0, 1}}, Size{size.w, 160});
    if (view_.handler().isBossMode())
        createBossPanel();
    else
        createTeamPanel();

    float top = topPanel_->size.h;
    topPanel_->add<vz::NinePatch>({.at = {size.w / 2, top - 34}, .z = 5}, "ui/title", Size{212, 62});
    seconds_ = kit::label(*topPanel_, {.at = {size.w / 2, top - 32}, .z = 6}, "", NUMBERS);
    wave_ = kit::label(*topPanel_, {.at = {size.w / 2, top - 76}, .z = 6}, "", style::LABEL);
    wave_->visible = !view_.handler().isBossMode();
    topPanel_->visible = !view_.handler().isCGMode();

    if (view_.model().stage().isStory)
        createStoryBanner();
}

void BattleControls::createStoryBanner()
{
    constexpr int64_t TEXT_STORY = 48234;
    float top = topPanel_->size.h;
    // Beside the names of skills, which are called out in the middle.
    auto banner = topPanel_->add<vz::Sprite>({.at = {size.w - 130, top - 84}, .scale = .62f},
                                             "image/common/border/battle_story_bg.png");
    story_ = kit::label(*banner, {.at = banner->center()}, text(TEXT_STORY), style::LABEL.sized(28));
    // Only the dots at its end move.
    story_->position.x -= story_->size.w / 2;
    story_->anchor.x = 0;
    int word = 0;
    story_->every(.37, [this, word]() mutable {
        constexpr int64_t WORDS[] = {48247, 48248, TEXT_STORY};
        story_->setText(text(WORDS[word++ % 3]));
    });
}

void BattleControls::createTeamPanel()
{
    constexpr float HEAD = 62, ROW = 56;
    float half = size.w / 2, top = topPanel_->size.h;
    for (int side : {SIDE_ATTACKER, SIDE_DEFENDER}) {
        auto& team = teams_[side - 1];
        bool isLeft = side == SIDE_ATTACKER;
        auto x = [&](float fromEdge) { return isLeft ? fromEdge : size.w - fromEdge; };
        Vec2 outer{isLeft ? 0.f : 1.f, .5f}, inner{isLeft ? 1.f : 0.f, .5f};
        float width = half - HEAD - 104;
        topPanel_
            ->add<vz::NinePatch>({.at = {x(half / 2 + 24), top - ROW / 2 - 4}, .z = -1}, "ui/inset",
                                 Size{half - 40, ROW})
            ->opacity = .8f;
        team.head = topPanel_->add<Node>({.at = {x(HEAD / 2 + 12), top - HEAD / 2 - 3}, .anchor = {.5f, .5f}, .z = 2},
                                         Size{HEAD, HEAD});
        team.name = kit::label(*topPanel_, {.at = {x(HEAD + 22), top - 22}, .anchor = outer, .z = 2}, "",
                               style::LABEL.sized(17));
        constexpr float RIBBON = 114; // half the clock's width
        team.ability = kit::label(*topPanel_, {.at = {x(half - RIBBON), top - 22}, .anchor = inner, .z = 2}, "",
                                  style::LABEL.sized(17).colored(colors::ORANGE12));
        team.bar = kit::bar(*topPanel_, {.at = {x(HEAD + 20 + width / 2), top - 43}, .z = 2},
                            isLeft ? kit::Bar::Life : kit::Bar::Foe, Size{width, 17});
        if (isLeft)
            team.bar->scale.x = -1; // empties towards the outside
    }
}

void BattleControls::createBossPanel()
{
    constexpr float HEAD = 74;
    constexpr int64_t TEXT_DAMAGE = 2704;
    float top = topPanel_->size.h;
    auto& boss = teams_[SIDE_DEFENDER - 1];
    float width = size.w / 2 - HEAD - 110;
    boss.head = topPanel_->add<Node>({.at = {size.w - HEAD / 2 - 10, top - HEAD / 2 - 6}, .anchor = {.5f, .5f}, .z = 3},
                                     Size{HEAD, HEAD});
    boss.bar = kit::bar(*topPanel_, {.at = {size.w - HEAD - 18 - width / 2, top - 38}}, kit::Bar::Foe, Size{width, 24});
    auto ground = topPanel_->add<vz::NinePatch>({.at = {160, top - 36}}, "image/common/border/fight_total_dam_bg.png",
                                                Size{300, 52});
    auto title = kit::label(*ground, {.at = {16, 26}, .anchor = {0, .5f}}, text(TEXT_DAMAGE), style::LABEL.sized(20));
    totalDamage_ = kit::label(*ground, {.at = {26 + title->size.w, 26}, .anchor = {0, .5f}}, "0", NUMBERS.sized(26));
}

/// The unit whose head stands for its team: the boss, or else the strongest.
static const logic::Unit* faceOf(const logic::Team& team)
{
    const logic::Unit* face = nullptr;
    auto rank = [](const logic::Unit* unit) { return std::pair(isBoss(*unit), unit->ability); };
    for (auto unit : team.units)
        if (unit && (!face || rank(unit) > rank(face)))
            face = unit;
    return face;
}

/// Shows the team's name, its power and the head of its boss or strongest unit. A fight against a boss has only the
/// boss's head.
void BattleControls::showTeam(const Team& shown, const logic::Team& team)
{
    constexpr int64_t TEXT_POWER = 2705;
    if (shown.name) {
        shown.name->setText(team.name);
        shown.name->shrinkTo(190, 11);
    }
    if (shown.ability && view_.handler().showAbilityText())
        shown.ability->setText(text(TEXT_POWER, {static_cast<int64_t>(team.ability)}));
    if (!shown.head)
        return;
    shown.head->removeChildren();
    if (auto face = faceOf(team))
        shown.head->add<HeroIcon>(
            {.at = shown.head->center()},
            HeroIcon::Data{.entry = heroOf(*face), .quality = static_cast<int64_t>(face->quality)}, shown.head->size.w);
}

void BattleControls::startWave()
{
    auto& model = view_.model();
    wave_->setText(fmt::format("{}/{}", model.wave(), model.waves()));
    for (int side : {SIDE_ATTACKER, SIDE_DEFENDER})
        showTeam(teams_[side - 1], model.battle()->team(side));
    updateTeamInfoShow(/*isAtOnce=*/true);
    updateHeadList();
}

void BattleControls::updateSeconds()
{
    auto battle = view_.model().battle();
    showSeconds(std::max(0, battle->max_tick - battle->ticks) / logic::LOGIC_FPS);
}

void BattleControls::showSeconds(int left)
{
    if (left == lastSecond_)
        return;
    lastSecond_ = left;
    seconds_->setText(std::to_string(left));
    if (left < 10) {
        seconds_->scale = {1.15f, 1.15f};
        seconds_->run(vz::scaleTo(1, .15f, Ease::SineIn));
    }
}

void BattleControls::showNoTimeLeft()
{
    lastSecond_ = 0;
    seconds_->setText("0");
}

void BattleControls::updateTeamInfoShow(bool isAtOnce)
{
    auto battle = view_.model().battle();
    for (int side : {SIDE_ATTACKER, SIDE_DEFENDER}) {
        auto bar = teams_[side - 1].bar;
        if (!bar)
            continue;
        double share = battle->team(side).CalcHPPercent().percent;
        auto percent = static_cast<float>(std::min(100., std::floor(share * 100 + .5)));
        if (isAtOnce)
            bar->setPercent(percent);
        else if (percent != bar->percent())
            bar->progressTo(percent, .2f);
    }
    if (!totalDamage_)
        return;
    auto& team = battle->team(SIDE_ATTACKER);
    // Besides its heroes, a team has an unseen leader, who casts the spells of the whole team.
    double damage = team.leader ? team.leader->stats.damage : 0;
    for (auto unit : team.units)
        if (unit)
            damage += unit->stats.damage;
    totalDamage_->setText(fmt::format("{:.0f}", std::floor(damage)));
}

void BattleControls::updateShow()
{
    for (auto head : heads_)
        head->updateShow();
    updateAllSpBar();
}

// --- blows in a row

void BattleControls::createComboxPanel()
{
    combo_ = add<Node>({.at = {size.w - 20, size.h - 120}});
    combo_->opacity = 0;
    total_ = add<Node>({.at = {size.w / 2, 160}, .anchor = {.5f, .5f}, .z = 999});
    total_->opacity = 0;
    auto title = total_->add<vz::Sprite>({.at = {-50, 0}}, "image/common/fightValue/total_dam.png");
    auto digits = NUMBERS.sized(36).colored(vz::Color(0xffe9a0));
    digits.outline = 5;
    digits.outlineColor = vz::Color(0x5a1226); // like the word's
    totalText_ = kit::label(*total_, {.at = {title->size.w / 2 - 50, 0}, .anchor = {0, .5f}}, "0", digits);
}

void BattleControls::countHit(double damage)
{
    constexpr double ROW_ENDS = 3; // seconds without a hit
    hitsInARow_++;
    comboTimer_ = after(ROW_ENDS, [this] { hitsInARow_ = comboCount_ = 0; });
    if (damage == 0)
        return;
    damageShown_ = damageSum_; // the shown number grows from the old total to the new one
    damageSum_ += damage;
    if (hitsInARow_ >= 2)
        countUpDamage(damage);
}

/// Shows the total damage: it grows to its new value by `added`, and fades unless more comes.
void BattleControls::countUpDamage(double added)
{
    constexpr double FRAMES = 15, SHOWN = 1.2; // for counting up, and seconds until the total fades
    double step = std::max(1., std::floor(added / FRAMES + .5));
    total_->opacity = 1;
    total_->everyFrame([this, step](float) {
        damageShown_ = std::min(damageSum_, damageShown_ + step);
        totalText_->setText(fmt::format("{:.0f}", damageShown_));
        if (damageShown_ >= damageSum_)
            total_->everyFrame({});
    });
    damageTimer_ = after(SHOWN, [this] {
        damageSum_ = 0; // the next hit begins a new total, even in the same row
        total_->everyFrame({});
        total_->run(vz::fadeOut(.5f), SLIDE);
    });
    total_->stop(SLIDE);
}

void BattleControls::countCombo()
{
    if (hitsInARow_ == 0)
        return;
    comboCount_++;
    if (hitsInARow_ >= 2)
        showCombo();
}

void BattleControls::showCombo()
{
    constexpr int SHOWING = 1; // tag: the next number ends it
    combo_->removeChildren();
    auto word = combo_->add<vz::Sprite>({.at = {0, -4}, .anchor = {1, .5f}}, "image/common/fightValue/combo.png");
    combo_->add({.at = {-word->size.w, 0}, .anchor = {1, .5f}}, slantedDigits("crit", comboCount_));
    combo_->opacity = 1;
    combo_->scale = {1.2f, 1.2f};
    combo_->run(vz::seq(vz::scaleTo(1, .2f), vz::wait(2), vz::fadeOut(.5f)), SHOWING);
}

// --- in and out

/// A new line in the world channel is shown for a few seconds beside the button that opens the chat.
void BattleControls::createChatPanel()
{
    constexpr float BUTTON = 46, SHOWN = 5, FADE = .8f;
    constexpr int FADING = 2; // tag
    static constexpr int WORLD_TAB = 2;
    constexpr Size STRIP{420, 30};
    chat_ = add<Node>({.at = {0, size.h - 118}, .anchor = {0, 0}}, Size{BUTTON + 8 + STRIP.w, BUTTON});
    if (view_.model().fightType() == FIGHT_TYPE_GUIDE) // the very first fight comes without chat
        return;
    auto button = chat_->add<vz::Button>({.at = {6 + BUTTON / 2, BUTTON / 2}},
                                         vz::Button::Options{.picture = "ui/func_chat", .size = {BUTTON, BUTTON}});
    button->onClick = [] { app.events.dispatch(OPEN_CHAT_DETAIL_PANEL_EVENT, WORLD_TAB); };
    auto strip = chat_->add<SimpleChatPanel>({.at = {BUTTON + 14, BUTTON / 2}, .anchor = {0, .5f}}, STRIP);
    strip->touchable = false;
    strip->setShowChannel({scene::WORLD});
    strip->hide();
    strip->setNewChatCall([](SimpleChatPanel& strip) {
        strip.show();
        strip.opacity = 1;
        strip.run(vz::seq(vz::wait(SHOWN), vz::fadeOut(FADE), vz::hide()), FADING);
    });
}

void BattleControls::showUI(bool shows, bool moves, std::function<void()> done)
{
    isShown_ = shows;
    const std::pair<Node*, Vec2> panels[] = {{heroPanel_, {0, shows ? 0 : -HIDDEN}},
                                             {topPanel_, {0, size.h + (shows ? 0 : topPanel_->size.h)}},
                                             {optionPanel_, {size.w + (shows ? 0 : 100), 0}},
                                             {chat_, {shows ? 0 : -chat_->size.w, chat_->position.y}}};
    stop(SLIDE);
    for (auto [panel, place] : panels) {
        panel->stop(SLIDE);
        if (moves)
            panel->run(vz::moveTo(place, SECONDS, shows ? Ease::SineIn : Ease::SineOut), SLIDE);
        else
            panel->position = place;
    }
    if (done && moves)
        delay(SECONDS, std::move(done), SLIDE);
    else if (done)
        done();
}

}
