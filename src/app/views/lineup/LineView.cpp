#include "app/views/lineup/LineView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/models/battle/BattleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/rules/protocol.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/battleground.h"
#include "app/views/common/stage.h"
#include "app/views/growth/AttrStyleType2.h"
#include "app/views/lineup/SequencePanel.h"
#include "table/functions.pb.h"
#include "table/spells.pb.h"
#include "vz/runInstead.h"

static const vz::RegisterScreen<lineup::LineView> registration{LINE_VIEW};
static const Door door{FUNCTION_LINE, LINE_VIEW};
static const Door always{FUNCTION_LINE_UP, LINE_VIEW};
static const Door spells{FUNCTION_TEAM_SPELLS, TEAM_SPELL_VIEW};

namespace lineup {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float LIST_HEIGHT = 205, STEP = 165, MOVE = .3f;
/// The tutorial's steps for adding a first hero, and for adding a second one. The tutorial has each of these lessons
/// several times, with a step of its own for each time.
const std::vector<int64_t> JOIN_GUIDE_STEPS[] = {{10150, 20011, 1006, 30005}, {10153, 20012}};
/// Steps that point at the way back.
constexpr int64_t LEAVE_GUIDE_STEPS[] = {10151, 20050, 1007};
constexpr vz::Color GOLD{0xffd98a}, PALE{0x8f9bd0};

enum Text : int64_t {
    TEXT_MORE_AT = 2659,
    TEXT_JOBS = 2680,
    TEXT_SPELL = 2681,
    TEXT_NO_SPELL = 2682,
    TEXT_PERCENT = 2691,
    TEXT_POINTS = 2692,
    TEXT_DRAG = 3013,
    TEXT_ULTIMATES = 3015,
    TEXT_NOBODY = 3019,
    TEXT_NO_AURA = 7016, // of the first vocation; the others follow
};

}

LineView::LineView(LineViewParam param) : param_(std::move(param)) {}

std::shared_ptr<LineModel> LineView::createModel()
{
    return param_.edited ? param_.edited : vz::make<LineModel>(param_);
}

/// For building the screen again as the player sees it: with the line-up that is being edited.
std::any LineView::arguments() const
{
    auto now = param_;
    now.edited = model_;
    return LINE_VIEW.with(now);
}

void LineView::build()
{
    model_ = createModel();
    addBattleground(*this, ground());
    createLineTeamPanel();
    createHeroListPanel();
    createHeader();
    createInfoPanel();
    addListeners();
    initLineupHeroes();
    initHeroIconList();
    updateTeamSpellShow();
    updatePowerAndAuras(/*immediately=*/true);
}

/// The battlefield of the stage, or else that of this kind of fight.
battle::BackgroundOptions LineView::ground() const
{
    if (auto stage = BattleStage::find(FIGHT_TYPE_LEVEL, param_.stage))
        return {.id = stage->background, .decoration = stage->decoration};
    if (int64_t own = FightKind::ofLineup(param_.lineType).traits.ground)
        return {.id = own};
    return {.name = "battle"};
}

/// Announces that team spells have risen, with their old and new levels.
static void announceSpellRise(const TeamSpellRise& rise)
{
    TeamSpellGrowth growth;
    for (auto& spell : rise.oldData)
        growth.before.push_back({spell.entry(), spell.level()});
    for (auto& spell : rise.newData)
        growth.now.push_back({spell.entry(), spell.level()});
    AttrStyleType2::show(growth);
}

void LineView::addListeners()
{
    listen(app.events, LINE_SERVER_INIT, &LineView::updateLineupRight);
    // The server has computed the power of the edited line-up.
    listen(app.events, SHOW_ABILITY_TEMP, [this] { onTeamAbilityChange(model_->curAbility()); });
    // The power of the main line-up is also a value of the player, which changes without that event.
    listen(app.events, PLAYER_INFO_CHANGED, [this](const FieldValues& before) {
        bool hasPowerChanged = before.contains(proto::PLAYER_ABILITY);
        if (hasPowerChanged && model_->getLineTypeId() == LINEUP_TYPE_MAIN)
            onTeamAbilityChange(app.role().getTotalAbility());
    });
    // Elsewhere a message tells of a new power. Here the number at the top is enough.
    listen(app.events, SHOW_ABILITY_TIPS, [] { return vz::Pass::Stop; });
    listen(app.events, SHOW_ATTRSTYLETYPE, [](const TeamSpellRise& rise) { announceSpellRise(rise); });
    // Figures further down are drawn in front.
    everyFrame([this](float) {
        constexpr int STANDING = 15000, DRAGGED = 20000;
        for (auto& [hero, role] : roles_) {
            bool isDragged = role->opacity < 1;
            role->z = (isDragged ? DRAGGED : STANDING) - static_cast<int>(role->position.y);
        }
    });
}

// --- parts of the screen

void LineView::createHeader()
{
    header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{
        .pageName = functionName(FUNCTION_LINE), .backCall = [this] { onClose(); }, .hideBg = true}));
    header_->setBackAction(false); // `showUIMove` moves the header, together with everything else
    header_->position.y = size.h + PublicPanel::HEIGHT;
    power_ = add<vz::NinePatch>({.at = {size.w / 2, size.h + 40}, .z = 5}, "ui/ribbon_toast", Size{380, 52});
    powerLabel_ = kit::label(*power_, {.at = power_->center()}, "", style::LABEL.sized(27).colored(GOLD));
}

/// A row with a vocation's picture and name, the description of its aura, and the aura's bonus. `showAura` fills it.
void LineView::addAuraRow(int job)
{
    constexpr float ROW = 44, FIRST = 296;
    float y = FIRST - ROW * static_cast<float>(job - 1) - 16;
    auto row = kit::field(*info_, {.at = {info_->size.w / 2, y}}, {info_->size.w - 24, ROW - 5});
    auto picture = row->add<vz::Sprite>({.at = {22, row->size.h / 2}}, fmt::format("ui/card_job_{}", job));
    picture->size = {33, 33};
    auto at = [row](float x) { return vz::Place{.at = {x, row->size.h / 2}, .anchor = {0, .5f}}; };
    auto name = kit::label(*row, at(44), text(HERO_TYPE_LIST[job - 1]), style::LABEL.sized(18));
    auto description = kit::label(*row, at(92), "", style::LABEL.sized(16));
    auto bonus = kit::label(*row, at(0), "", style::LABEL.sized(17).colored(GOLD)); // moves behind the description
    jobs_.push_back({picture, name, description, bonus});
}

void LineView::createInfoPanel()
{
    constexpr Size PANEL{318, 352};
    // Smaller on tablets, so that the panel covers nobody on the field. Its upper edge stays at the same height.
    float zoom = designScale(size.w);
    info_ = kit::row(*this, {.at = {-PANEL.w, 220 + (1 - zoom) * PANEL.h}, .anchor = {0, 0}, .z = 4, .scale = zoom},
                     PANEL, kit::Row::Blue);
    kit::label(*info_, {.at = {16, PANEL.h - 28}, .anchor = {0, .5f}}, text(TEXT_JOBS), style::TITLE.sized(20));
    for (int job = ATTACK_HERO; job <= CONTROL_HERO; job++)
        addAuraRow(job);
    kit::label(*info_, {.at = {16, 102}, .anchor = {0, .5f}}, text(TEXT_SPELL), style::TITLE.sized(20));
    spellPicture_ = info_->add<vz::Sprite>({.at = {42, 50}});
    spellName_ =
        kit::label(*info_, {.at = {78, 76}, .anchor = {0, .5f}}, "", style::LABEL.sized(18).colored(style::quality(5)));
    spellText_ = info_->add<vz::RichText>({.at = {78, 64}, .anchor = {0, 1}}, PANEL.w - 92,
                                          style::LABEL.sized(14).aligned(vz::Align::Left));
}

void LineView::createHeroListPanel()
{
    constexpr float BUTTONS = 110; // the height of the strip above the cards
    constexpr float HEIGHT = LIST_HEIGHT + BUTTONS;
    bottom_ = add<Node>({.at = {0, -HEIGHT}, .anchor = {0, 0}, .z = 6}, Size{size.w, HEIGHT});
    addCardBar(*bottom_);
    list_ = bottom_->add<vz::ScrollView>({.at = {0, 0}, .anchor = {0, 0}, .z = 1}, Size{size.w, LIST_HEIGHT},
                                         vz::ScrollView::Way::Sideways);
    auto limit = model_->getCanLineUpNum();
    dragTip_ = bottom_->add<vz::RichText>({.at = {size.w / 2, LIST_HEIGHT + 16}, .anchor = {.5f, .5f}},
                                          vz::RichText::UNWRAPPED, style::LABEL.sized(17));
    dragTip_->setText(limit.now < LineModel::PLACES ? text(TEXT_MORE_AT, {limit.nextLevel, limit.next})
                                                    : text(TEXT_DRAG));
    addBottomButton(size.w - 152, "ui/orb", text(TEXT_ULTIMATES), [this] { aoyiClicked(); });
    spellButton_ =
        addBottomButton(size.w - 56, "ui/func_spell", text(WORD_TEAM_SPELLS), [this] { onTeamSkillClick(); });
}

vz::Button* LineView::addBottomButton(float x, const char* picture, const std::string& title,
                                      std::function<void()> click)
{
    constexpr Size ICON{66, 66};
    auto button =
        bottom_->add<vz::Button>({.at = {x, LIST_HEIGHT + 58}, .z = 2}, vz::Button::Options{.size = {84, 92}});
    button->face()->add<vz::Sprite>({.at = {42, 56}}, picture)->size = ICON;
    kit::label(*button->face(), {.at = {42, 14}}, title, style::LABEL.sized(17));
    button->onClick = std::move(click);
    return button;
}

void LineView::onFocus()
{
    isOnTop_ = true;
    for (int64_t step : LEAVE_GUIDE_STEPS)
        app.guideModel->setCheckPoint(step, header_->backBtn(), FUNCTION_LINE);
    updateTeamSpellShow();
    nextFrame([this] { // the field is there first, then the panels slide in
        showUIMove(/*in=*/true, [this] {
            constexpr int64_t STEP_SPELLS = 30002;
            if (!app.role().isOpen(FUNCTION_TEAM_SPELLS))
                return;
            app.guideModel->setCheckPoint(STEP_SPELLS, spellButton_, FUNCTION_LINE);
            app.guideModel->check(STEP_SPELLS);
        });
    });
}

double LineView::onLoseFocus()
{
    bool wasOnTop = std::exchange(isOnTop_, false); // false when a covered screen closes: it was saved before
    if (wasOnTop && model_->isLoaded())             // the player may leave before the server has sent the line-up
        saveChanges();
    app.guideModel->unsetCheckPoint(FUNCTION_LINE);
    showUIMove(/*in=*/false);
    constexpr double SPARE = .03;
    return MOVE + SPARE; // the screen stays until everything has slid out
}

void LineView::moveBottom(bool in, float seconds, std::function<void()> done)
{
    areCardsShown_ = in;
    if (in && app.guideModel->isOnGuiding()) // it couldn't point at cards that have come while they weren't shown
        initHeroIconList();
    runInstead(*bottom_, seq(vz::moveTo({0, in ? 0 : -bottom_->size.h}, seconds), vz::call([done = std::move(done)] {
                                 if (done)
                                     done();
                             })));
}

double LineView::showUIMove(bool in, std::function<void()> done)
{
    auto slide = [](vz::Node& node, Vec2 to) { runInstead(node, vz::moveTo(to, MOVE)); };
    enableTouch(false);
    slide(*info_, {in ? 12 : -info_->size.w, info_->position.y});
    slide(*header_, {0, size.h + (in ? 0 : PublicPanel::HEIGHT)});
    moveBottom(in, MOVE, std::move(done));
    runInstead(*power_, seq(vz::moveTo({size.w / 2, size.h + (in ? -30.f : 40.f)}, MOVE),
                            vz::call([this] { enableTouch(true); })));
    return MOVE;
}

// --- the list of heroes

vz::Ptr<LineHeroIcon> LineView::createHeroIcon(const LineHero& hero, LineHeroIcon::Touched touched)
{
    return vz::make<LineHeroIcon>(hero, std::move(touched));
}

/// Fills the list with the cards of all heroes to choose from. The model calls these "left", and the line-up "right".
void LineView::initHeroIconList()
{
    filling_.stop();
    list_->content()->removeChildren();
    icons_.clear();
    // The tutorial can point at two of these cards. Before the saved line-up has come, all its lessons count as shown,
    // since the cards will be replaced.
    constexpr int ALL = std::size(JOIN_GUIDE_STEPS);
    joinStepsShown_ = model_->isLoaded() ? 0 : ALL;
    list_->setContentSize(
        {std::max(size.w, 10 + STEP * static_cast<float>(model_->getLeftHeroes().size())), LIST_HEIGHT});
    filling_ = after(.2, [this] { addNextIcon(0); });
}

/// The cards drop into their places one after the other.
void LineView::addNextIcon(size_t index)
{
    constexpr float HIGH = 300, FALL = .2f;
    auto& heroes = model_->getLeftHeroes();
    if (index >= heroes.size()) {
        filling_ = after(.3, [this] { skipRemainingSteps(); });
        return list_->scrollTo(0, .5f);
    }
    Vec2 place{10 + STEP * static_cast<float>(index) + LineHeroIcon::SIZE.w / 2, LineHeroIcon::SIZE.h / 2 + 5};
    auto icon = list_->content()->add(
        {.at = place + Vec2{0, HIGH}},
        createHeroIcon(heroes[index], [this](auto& touched, auto& touch) { onTouchCard(touched, touch); }));
    icons_[heroes[index].entry] = icon;
    updateHeroListIcon(heroes[index].entry);
    icon->run(seq(vz::moveTo(place, FALL), vz::call([this, icon] { setGuidePoints(*icon); })));
    filling_ = after(.035, [this, index] { addNextIcon(index + 1); });
}

/// The tutorial has two lessons in which a hero joins the line-up. Lets the next one point at this card, if its hero
/// can join.
void LineView::setGuidePoints(LineHeroIcon& icon)
{
    bool haveAllBegun = joinStepsShown_ == std::ssize(JOIN_GUIDE_STEPS);
    bool isSeen = icon.position.x < size.w;
    if (haveAllBegun || !isSeen || !areCardsShown_)
        return;
    // The saved line-up, not the edited one: a hero of the first lesson may have joined that already, and would count
    // twice.
    auto saved = app.role().getLineInfo();
    auto joined = std::ranges::count_if(saved, [](int64_t hero) { return hero > 0; });
    bool hasRoom = joined + joinStepsShown_ < model_->getCanLineUpNum().now; // each lesson fills a place
    if (!hasRoom || app.role().isLineHero(icon.hero().entry))
        return;
    for (int64_t step : JOIN_GUIDE_STEPS[joinStepsShown_++]) { // at most one of them is due, and is shown
        app.guideModel->setCheckPoint(step, &icon, FUNCTION_LINE, [this, hero = icon.hero()] { joinInLesson(hero); });
        app.guideModel->check(step);
    }
}

/// The player has tapped the card that the tutorial points at: its hero joins the line-up.
void LineView::joinInLesson(const LineHero& hero)
{
    bool hasJoined = model_->getHeroRightPos(hero.entry); // the player may have added the hero before the lesson came
    if (!hasJoined)
        onTouchHeadEnd(hero); // does the same as a usual tap on the card
    bool haveAllCardsCome = !filling_.isRunning();
    if (haveAllCardsCome)                            // else `addNextIcon` calls it after the last card
        nextFrame([this] { skipRemainingSteps(); }); // the next lesson becomes due only after this tap
}

/// Skips the lessons for which there was no card to point at. `skipStep` ignores those that aren't due.
void LineView::skipRemainingSteps()
{
    if (!areCardsShown_)
        return;
    for (auto i = static_cast<size_t>(joinStepsShown_); i < std::size(JOIN_GUIDE_STEPS); i++)
        for (int64_t step : JOIN_GUIDE_STEPS[i])
            app.guideModel->skipStep(step);
}

void LineView::updateHeroListIcon(int64_t hero)
{
    if (auto icon = icons_.find(hero); icon != icons_.end())
        icon->second->setMark(model_->getHeroIconLineStyle(hero));
}

// --- power, auras and the team's spell

void LineView::rollPower(int64_t to, float seconds)
{
    auto words = text(WORD_POWER) + "  ";
    powerLabel_->stopActions();
    if (seconds > 0)
        kit::countTo(*powerLabel_, shownPower_, to, seconds, words);
    else
        powerLabel_->setText(words + std::to_string(to));
    shownPower_ = to;
}

void LineView::updatePowerAndAuras(bool immediately)
{
    constexpr float ROLL = 2;
    rollPower(model_->getTotalAbility(), immediately ? 0 : ROLL);
    updateAuras(!immediately);
}

void LineView::onTeamAbilityChange(int64_t ability)
{
    constexpr float ROLL = .5f;
    bool isEmpty = model_->getLineupNum() == 0; // then the given power is still that of the heroes who were in it
    rollPower(isEmpty ? 0 : ability, ROLL);
}

static auto strengthOf(const table::SpellInfo& aura)
{
    return aura.base_size() ? aura.base(0) : 0;
}

/// The strongest aura among the heroes of each vocation. Only these count.
static std::map<int64_t, const table::SpellInfo*> strongestAuras(const LineModel::Units& heroes)
{
    std::map<int64_t, const table::SpellInfo*> auras;
    for (int64_t entry : heroes) {
        auto hero = app.role().getHeroByHeroEntry(entry);
        auto aura = hero ? hero->getAureoleInfo() : nullptr;
        if (!aura)
            continue;
        auto& strongest = auras[hero->info().vocation_id()];
        if (!strongest || strengthOf(*aura) > strengthOf(*strongest))
            strongest = aura;
    }
    return auras;
}

/// Shows the auras of the line-up. With `shines`, new ones flash.
void LineView::updateAuras(bool shines)
{
    auto auras = strongestAuras(model_->getRightHeroes());
    for (int job = ATTACK_HERO; job <= CONTROL_HERO; job++) {
        std::string description, bonus; // empty without an aura
        if (auto found = auras.find(job); found != auras.end()) {
            auto& aura = *found->second;
            description = text(aura.basic_des());
            bonus = fmt::format("+{}{}", strengthOf(aura), text(job == CONTROL_HERO ? TEXT_POINTS : TEXT_PERCENT));
        }
        showAura(job, description, bonus, shines);
    }
}

/// Shows a vocation's aura in its row, which is grey without one. With `shines`, the row flashes if the aura is new.
void LineView::showAura(int job, const std::string& description, const std::string& bonus, bool shines)
{
    auto& row = jobs_[static_cast<size_t>(job - 1)];
    bool hasAura = !bonus.empty(), isNew = hasAura && row.description->text() != description;
    row.picture->gray = !hasAura;
    row.title->setColor(hasAura ? style::CREAM : PALE);
    row.description->setText(hasAura ? description : text(TEXT_NO_AURA + job - 1));
    row.description->setColor(hasAura ? vz::WHITE : PALE);
    row.bonus->setText(bonus);
    row.bonus->position.x = row.description->position.x + row.description->size.w + 4;
    if (!isNew || !shines)
        return;
    auto field = row.picture->parent();
    auto light = kit::glow(*field, field->size);
    light->z = 5;
    light->run(seq(vz::fadeOut(.8f), vz::removeSelf()));
}

void LineView::updateTeamSpellShow()
{
    auto entry = model_->getCurSpell();
    auto spell = entry > 0 ? app.configUtils->getSpellInfoByEntry(entry) : nullptr;
    spellPicture_->show(spell ? fmt::format("image/configImage/teamSpell/{}", spell->icon()) : "ui/item_manual_spell");
    spellPicture_->size = {56, 56};
    spellPicture_->gray = !spell;
    spellName_->setText(spell ? text(spell->name()) : text(TEXT_NO_SPELL));
    spellText_->setText(spell ? model_->getTeamSpellDesc(entry) : "");
}

/// The line-up has arrived from the server: the former heroes walk out, the new ones in. The list of cards is rebuilt,
/// so a drag in progress ends.
void LineView::updateLineupRight()
{
    showDragEnd();
    removeUnusedFigure();
    for (int64_t hero : model_->getOldRightHeroes())
        walkOff(hero);
    initLineupHeroes();
    initHeroIconList();
    updateTeamSpellShow();
    updatePowerAndAuras();
}

// --- buttons

bool LineView::checkCanClose()
{
    if (model_->getLineupNum() > 0)
        return true;
    vz::make<AlertDialog>(
        ConfirmDialogData{.titleTxt = text(WORD_NOTICE), .alertTxt = text(TEXT_NOBODY), .okTxt = text(WORD_CONFIRM)})
        ->open();
    return false;
}

void LineView::onClose()
{
    if (!model_->isLoaded() || checkCanClose()) // the server may refuse to load it
        pop();
}

void LineView::saveChanges()
{
    if (model_->getLineupNum() <= 0)
        return;
    model_->saveLineInfo();
    // Tell other screens the new power, and whether more heroes can join.
    model_->reAbilityValue();
    model_->canHeroLineUp();
}

void LineView::onTeamSkillClick()
{
    if (app.role().conditionsTest(FUNCTION_TEAM_SPELLS, RoleBase::PreviewIfLocked) && checkCanClose())
        app.scene->pushView(TEAM_SPELL_VIEW, model_);
}

/// Opens the order of the ultimates, which are called "aoyi" in some names.
void LineView::aoyiClicked()
{
    if (checkCanClose())
        showSequencePanel();
}

/// The order of the ultimates takes the place of the cards.
void LineView::showSequencePanel()
{
    constexpr float SLIDE = .2f;
    constexpr int ABOVE_HEADER = 101;
    enableTouch(false);
    moveBottom(/*in=*/false, SLIDE, [this] {
        auto panel = add<SequencePanel>(
            {.anchor = {0, 0}, .z = ABOVE_HEADER}, model_,
            [this](const LineHero& hero, auto touched) { return createHeroIcon(hero, std::move(touched)); });
        panel->onOpened = [this] { enableTouch(true); };
        panel->onClosing = [this] { enableTouch(false); };
        panel->onClosed = [this] { moveBottom(/*in=*/true, SLIDE, [this] { enableTouch(true); }); };
        panel->open();
    });
}

}
