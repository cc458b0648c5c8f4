#include "app/views/campaign/LevelView3.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/fight.h"
#include "app/manager/events/role.h"
#include "app/manager/texts.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/heads.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/monsters.pb.h"
#include "vz/Effect.h"
#include "vz/Figure.h"

static const vz::Shows<campaign::LevelView3> shows{LEVEL_VIEW};

namespace campaign {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float FOOT = 80;
constexpr Size PANEL{338, 476};
constexpr int MOST_STARS = 3;
/// Along the road of the picture.
constexpr Vec2 PLACES[] = {{96, 146},  {196, 214}, {318, 206}, {432, 248},
                           {352, 364}, {480, 414}, {620, 384}, {738, 426}};

enum Text : int64_t {
    TEXT_CHALLENGE = 1021,
    TEXT_POWER = 2669,
    TEXT_SWEEP = 990010,
    TEXT_FOES = 990011,
    TEXT_DROPS = 990012,
    TEXT_SWEEP_TIMES = 990013,
    TEXT_REST = 990014,
    TEXT_RESET = 990015,
    TEXT_ASK_RESET = 990016,
};

const msg::StageRecord* recordOf(int64_t stage)
{
    auto& stages = app.roleModel->getStages();
    auto found = stages.find(stage);
    return found == stages.end() ? nullptr : &found->second;
}

void send(const google::protobuf::Message& request)
{
    app.sockets->send(SOCKET_GAME, request, app.roleModel->life());
}

}

void LevelView3::build()
{
    auto ground = showBg("ui/stage_map");
    ground->anchor = {0, .5f};
    ground->position = {-30, size.h / 2 + 14};
    map_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}, .z = 2}, "ui/bottom", Size{size.w, FOOT});
    foot_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOT});
    panel_ = add<Node>({.at = {size.w - PANEL.w - 8, FOOT + 12}, .anchor = {0, 0}, .z = 2}, PANEL);
    attach(vz::make<PublicPanel>(
        PublicPanel::Options{.pageName = text(app.configUtils->getFunctionByEntry(FUNCTION_LEVEL)->name()),
                             .resType = {ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY}}));
    showKinds();
    listen(app.sockets->events, EVENT_DATA, [this](const Reply& reply) {
        if (auto swept = dynamic_cast<const msg::StageCleanRes*>(&reply.body)) {
            RewardsPanel::Prizes prizes;
            for (auto& result : swept->results())
                prizes.insert(prizes.end(), result.prizes().begin(), result.prizes().end());
            RewardsPanel::show(prizes);
        } else if (auto box = dynamic_cast<const msg::StageChapterRewardRes*>(&reply.body)) {
            RewardsPanel::show({box->prizes().begin(), box->prizes().end()});
        }
    });
    listen(app.events, STAGE_CHANGED, &LevelView3::refresh);
    listen(app.events, CHAPTER_CHANGED, &LevelView3::refresh);

    kind_ = param_.levelType == Elite ? Elite : Normal;
    if (auto wanted = app.configUtils->getStageInfoByEntry(param_.stage_entry)) {
        auto chapter = app.configUtils->getChapterInfo(wanted->chapter());
        if (chapter && recordOf(wanted->entry())) {
            kind_ = static_cast<int>(chapter->catalog());
            chapter_ = chapter->idx();
            chosen_ = wanted->entry();
        }
    }
}

void LevelView3::onFocus()
{
    if (chosen_ && param_.stage_entry)
        showChapter(chapter_);
    else
        chooseKind(kind_);
    param_.stage_entry = 0;
}

// --- which stages

void LevelView3::showKinds()
{
    float x = 272;
    for (auto [kind, function] : {std::pair(Normal, FUNCTION_GATES), std::pair(Elite, FUNCTION_ELITE)}) {
        auto tab =
            add<vz::Button>({.at = {x + 60, size.h - 34}, .z = 101},
                            vz::Button::Options{.picture = "ui/tab_off",
                                                .size = {120, 44},
                                                .title = text(app.configUtils->getFunctionByEntry(function)->name()),
                                                .style = style::TAB_OFF,
                                                .sound = "UI_TAB_A",
                                                .zooms = false});
        tab->onClick = [this, kind = kind, function = function] {
            if (app.roleModel->conditionsTest(function))
                chooseKind(kind);
        };
        if (app.roleModel->getRedPointState(function) > 0)
            kit::dot(*tab);
        kinds_.push_back(tab);
        x += 130;
    }
}

/// With the furthest stage that the player has reached.
void LevelView3::chooseKind(int kind)
{
    kind_ = kind;
    chosen_ = 0;
    for (int i = 0; i < 2; i++) {
        kinds_[static_cast<size_t>(i)]->setPicture(i + 1 == kind ? "ui/tab_on" : "ui/tab_off");
        kinds_[static_cast<size_t>(i)]->label()->setStyle(i + 1 == kind ? style::TAB_ON : style::TAB_OFF);
    }
    auto stage = app.configUtils->getStageInfoByEntry(lastStage());
    auto chapter = stage ? app.configUtils->getChapterInfo(stage->chapter()) : nullptr;
    showChapter(chapter ? chapter->idx() : 1);
}

int64_t LevelView3::lastStage() const
{
    auto& stats = app.roleModel->getRoleStats();
    return kind_ == Elite ? stats.last_stage_elite_entry() : stats.last_stage_entry();
}

const table::ChapterInfo* LevelView3::chapterAt(int64_t idx) const
{
    for (auto& chapter : app.configUtils->getChapterInfoByCatalog(kind_))
        if (chapter.idx() == idx)
            return &chapter;
    return nullptr;
}

void LevelView3::showChapter(int64_t idx)
{
    if (!chapterAt(idx))
        return;
    chapter_ = idx;
    refresh();
}

void LevelView3::refresh()
{
    auto chapter = chapterAt(chapter_);
    if (!chapter)
        return;
    map_->removeChildren();
    std::vector<const table::StageInfo*> stages;
    for (auto& stage : app.configUtils->getTable<table::StageInfo>())
        if (stage.chapter() == chapter->entry())
            stages.push_back(&stage);
    std::ranges::sort(stages, {}, [](auto stage) { return stage->idx(); });
    const table::StageInfo* shown = nullptr;
    for (size_t i = 0; i < std::min(stages.size(), std::size(PLACES)); i++) {
        showStage(*stages[i], PLACES[i]);
        if (stages[i]->entry() == chosen_ || (!chosen_ && recordOf(stages[i]->entry())))
            shown = stages[i];
    }
    showFoot();
    if (!shown && !stages.empty())
        shown = stages.front();
    if (shown)
        choose(*shown);
}

// --- the map

void LevelView3::showStage(const table::StageInfo& stage, Vec2 at)
{
    auto record = recordOf(stage.entry());
    auto stars = record ? static_cast<int>(record->star()) : 0;
    bool isNext = record && stars == 0, isBoss = stage.hero_icon() != 0 && stage.idx() % 3 == 0;
    const char* state = !record ? "lock" : isNext ? "now" : isBoss ? "boss" : "done";
    auto node = map_->add<vz::Button>({.at = at}, vz::Button::Options{.picture = "", .size = {104, 84}, .coolDown = 0});
    auto& face = *node->face();
    face.add<vz::Sprite>({.at = {52, 48}}, fmt::format("ui/stage_node_{}", state))->size = {104, 75};
    auto hero =
        isNext ? app.configUtils->getHeroInfoByEntry(app.roleModel->getLineInfo()[0] ? app.roleModel->getLineInfo()[0]
                                                                                     : app.roleModel->getAvatar())
               : nullptr;
    if (hero) {
        auto figure = face.add<vz::Figure>({.at = {52, 50}, .z = 2, .scale = .76f}, std::to_string(hero->image_id()));
        figure->play("idle");
    } else if (isBoss && record) {
        auto foe = app.configUtils->getHeroInfoByEntry(stage.hero_icon());
        if (foe)
            face.add<vz::Figure>({.at = {52, 50}, .z = 2, .scale = .56f}, std::to_string(foe->image_id()))
                ->play("idle");
    }
    auto plate = face.add<vz::NinePatch>({.at = {52, 2}, .z = 3}, "ui/name", Size{92, 24});
    kit::label(*plate, {.at = plate->center()}, fmt::format("{}-{}", chapter_, stage.idx()),
               style::LABEL.colored(record ? style::CREAM : vz::Color(0xb9bfe0)));
    if (stars > 0)
        kit::stars(face, {.at = {52, isBoss ? -22.f : 80.f}, .z = 4}, stars, MOST_STARS, 24);
    node->onClick = [this, &stage] { choose(stage); };
    if (isNext && app.guideModel)
        for (int64_t step : {9920, 10005, 10016, 10021, 10030, 10060})
            app.guideModel->setCheckPoint(step, node, FUNCTION_LEVEL);
}

void LevelView3::showFoot()
{
    foot_->removeChildren();
    auto chapter = chapterAt(chapter_);
    auto stage = app.configUtils->getStageInfoByEntry(lastStage());
    auto last = stage ? app.configUtils->getChapterInfo(stage->chapter()) : nullptr;
    for (int by : {-1, 1}) {
        bool isThere = chapterAt(chapter_ + by) && (by < 0 || (last && chapter_ < last->idx()));
        auto arrow = foot_->add<vz::Button>({.at = {by < 0 ? 32.f : 206.f, 38}},
                                            vz::Button::Options{.picture = "", .size = {56, 60}});
        arrow->face()->add<vz::Sprite>({.at = {28, 30}}, "ui/arrow")->scale = {by < 0 ? -.8f : .8f, .8f};
        arrow->setEnabled(isThere);
        arrow->onClick = [this, by] {
            chosen_ = 0;
            showChapter(chapter_ + by);
        };
    }
    constexpr const char* NUMBERS[] = {"一", "二", "三", "四", "五", "六", "七", "八", "九", "十"};
    auto number = chapter_ <= 10  ? std::string(NUMBERS[chapter_ - 1])
                  : chapter_ < 20 ? std::string("十") + NUMBERS[chapter_ - 11]
                                  : std::string(NUMBERS[chapter_ / 10 - 1]) + "十" +
                                        (chapter_ % 10 ? NUMBERS[chapter_ % 10 - 1] : "");
    kit::label(*foot_, {.at = {64, 54}, .anchor = {0, .5f}}, fmt::format("第{}章", number),
               style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
    kit::label(*foot_, {.at = {64, 26}, .anchor = {0, .5f}}, text(vz::toNumber(chapter->name()).value_or(0)),
               style::TITLE.sized(22).colored(vz::Color(0xffe98a)))
        ->shrinkTo(118, 12);
    auto& chapters = app.roleModel->getChapters();
    auto record = chapters.find(chapter->entry());
    showBoxes(*chapter, record == chapters.end() ? 0 : record->second.stars());
    auto line = foot_->add<vz::Button>({.at = {size.w - 76, 42}}, vz::Button::Options{.picture = "", .size = {80, 80}});
    line->face()->add<vz::Sprite>({.at = {40, 48}}, "ui/func_lineup")->size = {56, 56};
    kit::label(*line->face(), {.at = {40, 12}}, text(app.configUtils->getFunctionByEntry(FUNCTION_LINE)->name()),
               style::LABEL);
    line->onClick = [] { app.scene->pushView(LINE_VIEW); };
}

/// Three boxes along the chapter's stars.
void LevelView3::showBoxes(const table::ChapterInfo& chapter, int64_t stars)
{
    constexpr float LEFT = 384, WIDTH = 520;
    if (chapter.star_req().empty())
        return;
    auto most = static_cast<float>(std::max<int64_t>(1, *std::ranges::max_element(chapter.star_req())));
    foot_->add<vz::Sprite>({.at = {256, 38}}, "ui/star_small_on")->size = {36, 36};
    kit::label(*foot_, {.at = {278, 38}, .anchor = {0, .5f}}, fmt::format("{} / {:.0f}", stars, most),
               style::LABEL.sized(21));
    auto bar = kit::bar(*foot_, {.at = {LEFT + WIDTH / 2, 36}}, kit::Bar::Experience, {WIDTH, 24});
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(stars) / most));
    auto& chapters = app.roleModel->getChapters();
    auto record = chapters.find(chapter.entry());
    for (int i = 0; i < std::min(chapter.star_req_size(), chapter.award_size()); i++) {
        bool isTaken = record != chapters.end() && i < record->second.award_size() && record->second.award(i);
        bool isReady = !isTaken && stars >= chapter.star_req(i);
        float x = LEFT + WIDTH * static_cast<float>(chapter.star_req(i)) / most - 14;
        auto box =
            foot_->add<vz::Button>({.at = {x, 46}, .z = 3}, vz::Button::Options{.picture = "", .size = {72, 72}});
        box->face()
            ->add<vz::Sprite>({.at = {36, 38}}, fmt::format("ui/star_box_{}", isTaken   ? "open"
                                                                              : isReady ? "ready"
                                                                                        : "shut"))
            ->size = {72, 72};
        kit::label(*box->face(), {.at = {36, 2}}, std::to_string(chapter.star_req(i)), style::LABEL.sized(16));
        if (isReady)
            kit::dot(*box);
        box->onClick = [&chapter, i, isReady] {
            if (!isReady) {
                vz::make<BoxRewardsDialog>(text(TEXT_DROPS), chapter.award(i))->open();
                return;
            }
            msg::StageChapterRewardReq request;
            request.set_chapter_entry(chapter.entry());
            request.set_award_idx(i);
            send(request);
        };
    }
}

// --- the stage's panel

void LevelView3::choose(const table::StageInfo& stage)
{
    chosen_ = stage.entry();
    panel_->removeChildren();
    auto window = kit::panel(*panel_, {.at = panel_->center(), .z = -1}, PANEL);
    window->touchable = true;
    window->onTouch = [](const vz::Touch&) { return true; };
    auto record = recordOf(stage.entry());
    float middle = PANEL.w / 2;
    kit::label(*panel_, {.at = {middle, PANEL.h - 46}},
               fmt::format("{}-{} {}", chapter_, stage.idx(), text(stage.name())), style::TITLE.sized(24))
        ->shrinkTo(PANEL.w - 50, 14);
    kit::stars(*panel_, {.at = {middle, PANEL.h - 78}}, record ? static_cast<int>(record->star()) : 0, MOST_STARS, 30);
    kit::label(*panel_, {.at = {middle, PANEL.h - 108}}, stage.description() ? text(stage.description()) : "",
               style::LABEL.sized(15).colored(vz::Color(0xb9c8ff)))
        ->shrinkTo(PANEL.w - 50, 11);
    showFoes(stage);
    showActions(stage);
}

void LevelView3::showFoes(const table::StageInfo& stage)
{
    constexpr float LEFT = 28, ICON = 66, STEP = 72;
    constexpr int SHOWN = 4;
    auto heading = [this](int64_t words, float y) {
        kit::label(*panel_, {.at = {LEFT, y}, .anchor = {0, .5f}}, text(words),
                   style::LABEL.colored(vz::Color(0xffe98a)));
    };
    heading(TEXT_FOES, PANEL.h - 136);
    std::vector<const table::NpcInfo*> foes;
    std::set<int64_t> known;
    for (int64_t entry : stage.group())
        if (auto group = entry ? app.configUtils->getNpcGroupInfo(entry) : nullptr)
            for (int64_t unit : group->npc())
                if (auto npc = unit ? app.configUtils->getNpcInfoByNpcEntry(unit) : nullptr)
                    if (known.insert(npc->hero_entry()).second)
                        foes.push_back(npc);
    std::ranges::stable_sort(foes, std::greater(), [](auto npc) { return npc->class_(); }); // the boss first
    float x = LEFT + ICON / 2;
    for (int i = 0; i < std::min<int>(SHOWN, static_cast<int>(foes.size())); i++, x += STEP)
        panel_->add<HeroIcon>({.at = {x, PANEL.h - 184}},
                              HeroIcon::Data{.entry = foes[static_cast<size_t>(i)]->hero_entry(),
                                             .quality = foes[static_cast<size_t>(i)]->quality(),
                                             .level = foes[static_cast<size_t>(i)]->level()},
                              ICON);
    heading(TEXT_DROPS, PANEL.h - 234);
    x = LEFT + ICON / 2;
    int shown = 0;
    for (auto drop : app.configUtils->getRewardsByDropId(stage.visible_drops())) {
        if (shown++ == SHOWN)
            break;
        panel_->add<Item>({.at = {x, PANEL.h - 282}, .anchor = {.5f, .5f}}, Item::Data{drop->item_id()}, ICON);
        x += STEP;
    }
}

void LevelView3::showActions(const table::StageInfo& stage)
{
    auto record = recordOf(stage.entry());
    bool isStrong = app.roleModel->getTotalAbility() >= stage.ability();
    auto power = kit::label(*panel_, {.at = {28, 136}, .anchor = {0, .5f}}, text(TEXT_POWER),
                            style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
    kit::label(*panel_, {.at = {36 + power->size.w, 136}, .anchor = {0, .5f}}, std::to_string(stage.ability()),
               style::LABEL.sized(20).colored(isStrong ? colors::GREEN4 : colors::LABEL_TEXT_RED));
    kit::price(*panel_, {.at = {PANEL.w - 62, 136}, .anchor = {.5f, .5f}}, "ui/res_energy",
               std::to_string(stage.energy()), style::LABEL.sized(20),
               app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) >= stage.energy());
    if (record && stage.maxcount() > 0)
        kit::label(*panel_, {.at = {PANEL.w / 2, 108}}, text(TEXT_REST, {record->rest_cnt()}), style::LABEL.sized(15));

    constexpr int64_t AT_ONCE = 10;
    bool isUsedUp = record && stage.maxcount() > 0 && record->rest_cnt() == 0;
    int64_t affordable = stage.energy() > 0 ? app.roleModel->getItemNum(ITEM_ENERGY_ENTRY) / stage.energy() : AT_ONCE;
    int64_t times = std::clamp<int64_t>(
        std::min(affordable, stage.maxcount() > 0 && record ? record->rest_cnt() : AT_ONCE), 1, AT_ONCE);
    if (isUsedUp) {
        auto tiers = app.configUtils->getVariable("STAGE_RESET_COST").pairs();
        auto price = static_cast<int64_t>(priceOf(tiers, record->reset_cnt() + 1, PastTheList::Free));
        auto button = kit::button(
            *panel_, {.at = {PANEL.w / 2, 56}}, text(TEXT_RESET), kit::ButtonKind::Blue,
            [this, &stage, price] { reset(stage, price); }, 200);
        button->setEnabled(price > 0);
        return;
    }
    bool canSweep = record && record->star() == MOST_STARS;
    auto quick = kit::button(
        *panel_, {.at = {82, 56}}, times > 1 ? text(TEXT_SWEEP_TIMES, {times}) : text(TEXT_SWEEP),
        kit::ButtonKind::Small, [this, &stage, times] { sweep(stage, times); }, 124);
    quick->setEnabled(canSweep);
    auto fight = kit::button(
        *panel_, {.at = {PANEL.w - 108, 56}}, text(TEXT_CHALLENGE), kit::ButtonKind::Yellow,
        [entry = stage.entry()] { app.events.dispatch(START_STAGE, entry); }, 168);
    fight->setEnabled(record != nullptr);
    if (record && record->star() == 0 && app.guideModel)
        for (int64_t step : {9930, 10006, 10017, 10022, 10040, 10070})
            app.guideModel->setCheckPoint(step, fight, FUNCTION_LEVEL);
}

void LevelView3::sweep(const table::StageInfo& stage, int64_t times)
{
    msg::StageCleanReq request;
    request.set_stage_entry(stage.entry());
    request.set_clean_num(times);
    if (param_.item_entry && param_.needCount > 0) {
        request.set_item_entry(param_.item_entry);
        request.set_item_amount(std::max<int64_t>(0, param_.needCount - app.roleModel->getItemNum(param_.item_entry)));
    }
    send(request);
}

void LevelView3::reset(const table::StageInfo& stage, int64_t price)
{
    ConfirmDialogData data{.alertTxt = text(TEXT_ASK_RESET, {price}), .cancelTxt = ""};
    data.okFun = [entry = stage.entry()] {
        msg::StageBuyResetReq request;
        request.set_stage_entry(entry);
        send(request);
    };
    vz::make<BaseConfirmDialog>(std::move(data))->open();
}

}
