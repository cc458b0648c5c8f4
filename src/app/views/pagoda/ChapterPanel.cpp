/*
 * Draws the pagoda's chapter screen: a scrolling tower of lamps, a window about the chosen
 * chapter, the player's plate and a footer with overall progress. The chosen chapter is the state
 * that ties lamps and window together; a tap on a lamp changes it and redraws those two. When the
 * model reports a change, all parts except the keeper are emptied and filled again from model and
 * config. A chapter is open exactly when the model has a status for it, and lamps, prizes and the
 * enter button all go by that.
 */
#include "app/views/pagoda/ChapterPanel.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/cg/ChatBubble.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/Role.h"
#include "app/views/common/RulePanel.h"
#include "app/views/common/heads.h"
#include "app/views/common/smallFooterButton.h"
#include "table/towers.pb.h"
#include "vz/Text.h"

namespace pagoda {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_RULES_TITLE = 1505,
    TEXT_RULES = 1506,
    TEXT_ENTER = 1600,
    TEXT_FLOORS = 1601,
    TEXT_FLOOR = 1602,
    TEXT_FIRST = 1603,
    TEXT_LEFT = 1604,
    TEXT_LIT = 1605,
    TEXT_LAMPS = 1606,
    TEXT_LOCKED = 1608,
    TEXT_KEEPER = 1609, // two more follow
};

constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, GREEN{0x8be07a};
constexpr int64_t KEEPER = 8191; // the keeper's figure
constexpr int GUIDE_ENTER = 20510;
constexpr float FOOTER = 78, WINDOW = 350; // width of the window on the right
constexpr float PITCH = 118, LOWEST = 218; // of the hooks on which the lamps hang
constexpr int64_t STARS = 3;

/// How many of three stars to show. A chapter has more stars of its own, so they are scaled.
int starsOf(const msg::PagodaChapter* chapter, const table::PagodaChapterInfo& row)
{
    // Multiplied before dividing, and rounded down: 20 of 30 stars give 2, and 29 still give 2, so
    // the third star needs the full number. A chapter without a status, or without stars in its
    // row, gives 0.
    return chapter && row.stars() > 0 ? static_cast<int>(std::min(STARS, chapter->stars() * STARS / row.stars())) : 0;
}

}

static int64_t highestOpenChapter(const ParadiseModel& model)
{
    // Starts at 1, so that a chapter is chosen even if none is open. Later open rows replace
    // earlier ones, which finds the highest as long as the rows are in ascending order.
    int64_t highest = 1;
    for (auto row : model.getChapterInfo())
        if (model.getChapterStatus(row->entry()))
            highest = row->entry();
    return highest;
}

void ChapterPanel::build()
{
    // Set first, because both the keeper and the lamps are placed relative to it.
    towerX_ = size.w / 2 - 196; // the screen's background shows the tower there
    showKeeper();
    chapterLamps_ =
        add<vz::ScrollView>({.at = {0, FOOTER}, .anchor = {0, 0}, .z = 1}, Size{size.w - WINDOW, size.h - FOOTER - 4});
    player_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    window_ = kit::panel(*this, {.at = {size.w - 177, 325}, .z = 2}, {338, 486});
    footer_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    // Has to come before refresh(), which draws the lamps and the window for this chapter.
    chosen_ = highestOpenChapter(model_);
    refresh();
    listen(model_.events, ParadiseModel::PARADISE_CHANGED, &ChapterPanel::refresh);
    // Done once on opening and not in refresh(), so that a change in the model doesn't pull the
    // list away from where the player has scrolled.
    if (chosenChapterLamp_)
        chapterLamps_->scrollToChild(*chosenChapterLamp_);
}

void ChapterPanel::refresh()
{
    // The keeper is not redrawn here. It was added once with its timers, and a second call would
    // add another figure that speaks as well.
    showPlayer();
    showChapterLamps();
    showChapter();
    showFooter();
}

void ChapterPanel::showPlayer()
{
    player_->removeChildren();
    // A background, since lamps scroll past behind it.
    kit::field(*player_, {.at = {4, size.h - 62}, .anchor = {0, 1}}, {232, 76}, .92f);
    player_->add({.at = {43, size.h - 99}, .z = 1}, PlayerHeadIcon::mine(66));
    auto plate = player_->add<vz::NinePatch>({.at = {66, size.h - 74}, .anchor = {0, 1}}, "ui/name", Size{160, 26});
    auto& role = app.role();
    kit::label(*plate, {.at = {18, 13}, .anchor = {0, .5f}}, role.getNickName(), style::LABEL.sized(17));
    auto vip = kit::label(*player_, {.at = {84, size.h - 114}, .anchor = {0, .5f}}, fmt::format("V{}", role.getVip()),
                          style::LABEL.colored(vz::Color(0xff9a8a)));
    // Placed after the measured width of the label before it, so the two don't overlap when that
    // number gets longer.
    kit::label(*player_, {.at = {vip->position.x + vip->size.w + 10, size.h - 114}, .anchor = {0, .5f}},
               std::to_string(role.getTotalAbility()), style::LABEL.colored(GOLD));
}

void ChapterPanel::showKeeper()
{
    constexpr double EVERY = 8;
    constexpr int64_t LINES = 3;
    auto keeper = add<Role>({.at = {towerX_, 84}}, KEEPER, 1.42f);
    keeper->touchable = false;
    // The same function serves the first line, after .6 seconds, and the later ones, every 8
    // seconds. The counter runs through the texts 1609, 1610 and 1611 and then starts over.
    auto speak = [this, keeper = vz::Ref<Role>(keeper)] {
        add<cg::ChatBubble>({.z = 4}, *keeper, Vec2{-70, 318})
            ->talk(text(TEXT_KEEPER + said_++ % LINES), cg::ChatBubble::Speech);
    };
    after(.6, speak);
    every(EVERY, speak);
}

// --- the lamps

void ChapterPanel::showChapterLamps()
{
    constexpr float ABOVE = 160;
    auto rows = model_.getChapterInfo();
    auto content = chapterLamps_->content();
    content->removeChildren();
    // The content reaches from the lowest hook to 160 above the highest: five chapters need 218 +
    // 4 * 118 + 160 = 850. It is at least as high as the view. An empty list is counted as one
    // row, since subtracting 1 from an unsigned 0 would give a huge height.
    chapterLamps_->setContentSize(
        {chapterLamps_->size.w,
         std::max(chapterLamps_->size.h,
                  LOWEST + PITCH * static_cast<float>(std::max<size_t>(rows.size(), 1) - 1) + ABOVE)});
    for (auto row : rows)
        addChapterLamp(*row);
}

static void hangLamp(vz::Button& lamp, int64_t number, bool isOpen, bool isChosen, float zoom)
{
    // Picture and number hang in a node of their own, fixed at its top middle. The swing thus
    // moves them, while the name, the stars and the dot on the lamp's face stay still.
    auto hanging =
        lamp.face()->add<vz::Node>({.at = {75, lamp.size.h}, .anchor = {.5f, 1}}, Size{140 * zoom, 170 * zoom});
    hanging->add<vz::Sprite>({.at = hanging->center(), .scale = zoom}, !isOpen    ? "ui/paradise_lamp_off"
                                                                       : isChosen ? "ui/paradise_lamp_now"
                                                                                  : "ui/paradise_lamp_on");
    kit::label(*hanging, {.at = {70 * zoom, 92 * zoom}}, std::to_string(number),
               style::TITLE.sized(30 * zoom + 4).colored(isOpen ? vz::Color(0xfffbe6) : vz::Color(0xc4c8f0)));
    // Lamp 1 takes 2.17 seconds for a swing to one side and lamp 4 takes 2.68; lamp 5 is back at
    // 2.
    float seconds = 2 + .17f * static_cast<float>(number % 5); // neighbours don't swing together
    // The loop ends at this angle too, so it repeats without a jump.
    hanging->rotation = -3;
    hanging->run(vz::forever(
        vz::seq(vz::rotateTo(3, seconds, vz::Ease::SineInOut), vz::rotateTo(-3, seconds, vz::Ease::SineInOut))));
}

static void showNameAndStars(vz::Node& face, Vec2 at, const table::PagodaChapterInfo& row,
                             const msg::PagodaChapter* chapter, bool isChosen)
{
    constexpr vz::Color OPEN{0xfff6dc}, LOCKED{0xb9bfe0};
    auto color = isChosen ? GOLD : chapter ? OPEN : LOCKED;
    // The label is made first because the plate takes its width from it. The plate still lies
    // behind, through its lower z.
    auto name = kit::label(face, {.at = at, .z = 2}, text(row.name()), style::LABEL.colored(color));
    face.add<vz::NinePatch>({.at = name->position, .z = 1}, "ui/name", Size{name->size.w + 40, 28});
    if (chapter)
        kit::stars(face, {.at = at - Vec2{0, 26}, .anchor = {.5f, .5f}, .z = 2}, starsOf(chapter, row), STARS, 24);
}

/// Adds a chapter's lamp. The lamps hang left and right of the tower in turn, the first one lowest.
void ChapterPanel::addChapterLamp(const table::PagodaChapterInfo& row)
{
    constexpr float HALF = 80; // of a lamp
    auto chapter = model_.getChapterStatus(row.entry());
    // Even entries hang on the left and odd ones on the right.
    bool isLeft = row.entry() % 2 == 0, isChosen = row.entry() == chosen_;
    float zoom = isChosen ? .98f : .8f;
    // Keeps half a lamp's width to either edge on a narrow screen: with the tower at 300, the left
    // hook would be at 38 and is moved to 80. The height follows from the entry, so chapter 3
    // hangs at 218 + 2 * 118 = 454.
    Vec2 hook{isLeft ? std::max(towerX_ - 262, HALF) : std::min(towerX_ + 280, chapterLamps_->size.w - HALF),
              LOWEST + PITCH * static_cast<float>(row.entry() - 1)};
    auto beam = chapterLamps_->content()->add<vz::Sprite>({.at = hook, .anchor = {0, 0}, .z = -1}, "ui/paradise_beam");
    // The beam starts at the hook and has to run towards the tower, so it is mirrored for lamps on
    // the right.
    beam->scale.x = isLeft ? 1.f : -1.f;
    // The chosen lamp is bigger and gets z 1, which puts it in front of its neighbours. The height
    // grows with the zoom and leaves 30 more below the lamp for the name.
    auto lamp =
        chapterLamps_->content()->add<vz::Button>({.at = hook, .anchor = {.5f, 1}, .z = isChosen},
                                                  vz::Button::Options{.picture = "", .size = {150, 170 * zoom + 30}});
    // Noted again on each redraw, since the lamp from before has been removed with the old
    // content.
    if (isChosen)
        chosenChapterLamp_ = lamp;
    hangLamp(*lamp, row.entry(), chapter != nullptr, isChosen, zoom);
    auto& face = *lamp->face();
    float top = lamp->size.h;
    showNameAndStars(face, {75, top - 156 * zoom}, row, chapter, isChosen);
    bool hasPrize = chapter && chapter->can_get() == paradise::READY;
    if (hasPrize)
        face.add<vz::Sprite>({.at = {75 + 46 * zoom, top - 30 * zoom}, .z = 3}, "ui/dot")->size = {24, 24};
    lamp->onClick = [this, entry = row.entry()] { choose(entry); };
}

void ChapterPanel::choose(int64_t chapter)
{
    // The player's plate and the footer don't depend on the choice, so they are left as they are.
    chosen_ = chapter;
    showChapterLamps();
    showChapter();
}

// --- the chosen one

static constexpr float MIDDLE = 169; // of the window

void ChapterPanel::showChapter()
{
    window_->removeChildren();
    auto row = app.configUtils->row<table::PagodaChapterInfo>(chosen_);
    // Without a config row the window stays empty.
    if (!row)
        return;
    kit::label(*window_, {.at = {MIDDLE, 447}}, text(row->name()), style::TITLE.sized(27));
    showBosses(*window_, *row);
    showFirstPrizes(*row);
    showPowerAndClimbs();
    showEnterButton();
}

/// What the first climb to the top brings. A tap claims it when it is ready, and otherwise shows all of it.
void ChapterPanel::showFirstPrizes(const table::PagodaChapterInfo& row)
{
    auto chapter = model_.getChapterStatus(chosen_);
    // Ready means that the prizes can be claimed but have not been yet. It decides the glow and
    // what a tap does.
    bool isReady = chapter && chapter->can_get() == paradise::READY;
    kit::label(*window_, {.at = {28, 268}, .anchor = {0, .5f}}, text(TEXT_FIRST), style::LABEL.colored(GOLD));
    auto prizes =
        window_->add<vz::Button>({.at = {MIDDLE, 219}}, vz::Button::Options{.picture = "", .size = {294, 74}});
    if (isReady)
        kit::glow(*prizes->face(), {290, 70});
    float x = 37;
    for (auto& prize : app.role().getItemsByDropId(row.award())) {
        // Icons are 73 apart from x 37 on, so those at 37, 110, 183 and 256 fit and a fifth at 329
        // is left out. The dialog opened by a tap gets the whole drop.
        if (x > 270) // no room for more
            break;
        auto item = prizes->face()->add({.at = {x, 37}, .anchor = {.5f, .5f}}, itemOf(prize, 66));
        // The icons cover much of the button, so while the prizes are ready they pass their taps
        // on to it. Otherwise they keep their own behaviour.
        if (isReady)
            item->onClick = [prizes](Item&) { prizes->click(); };
        if (chapter && chapter->can_get() == paradise::CLAIMED)
            item->showDone();
        x += 73;
    }
    // The readiness is the one at the time of drawing. It fits the chosen chapter read at the tap,
    // because choosing another chapter rebuilds this button.
    prizes->onClick = [this, isReady, drop = row.award()] {
        if (isReady)
            return model_.requestChapterBox(chosen_);
        vz::make<BoxRewardsDialog>(text(WORD_PAGODA_BOX), drop)->open();
    };
}

void ChapterPanel::showPowerAndClimbs()
{
    auto line = [&](float y, int64_t caption, const std::string& value, vz::Color color, float right) {
        kit::label(*window_, {.at = {28, y}, .anchor = {0, .5f}}, text(caption), style::LABEL.colored(PALE));
        kit::label(*window_, {.at = {right, y}, .anchor = {1, .5f}}, value, style::LABEL.sized(21).colored(color));
    };
    auto floors = paradise::floorsOf(chosen_);
    // A chapter without floors, or a top floor without numbers, gives a power of 0, which any
    // player reaches, so the line is then green.
    auto powers = floors.empty() ? Setting::Numbers() : Setting(floors.back()->ability()).numbers();
    // The recommended power is that of the easiest opponents on the top floor.
    double power = powers.empty() ? 0 : powers[0];
    bool isStrong = static_cast<double>(app.role().getTotalAbility()) >= power;
    line(159, WORD_RECOMMENDED_POWER, vz::numberSwitch(power), isStrong ? GREEN : style::NOT_ENOUGH_DARK, 308);
    int64_t left = model_.getMainData().rest_cnt();
    // Ends at 256 instead of 308, to leave room for the plus button at 290.
    line(123, TEXT_LEFT, std::to_string(left), left > 0 ? style::CREAM : style::NOT_ENOUGH_DARK, 256);
    kit::plus(*window_, {.at = {290, 123}}, 38, [this] { buyClimbs(); });
}

void ChapterPanel::showEnterButton()
{
    auto button = kit::button(
        *window_, {.at = {MIDDLE, 62}}, text(TEXT_ENTER), kit::ButtonKind::Yellow, [this] { enterChapter(); }, 234);
    // Gray but still open to taps, since enterChapter() then tells which chapter comes first.
    button->gray = !model_.getChapterStatus(chosen_);
    // The button is a new one after each redraw, so the guide has to be given it again.
    app.guideModel->setCheckPoint(GUIDE_ENTER, button, FUNCTION_PAGODA);
    if (auto before = chapterToPassFirst())
        kit::label(*window_, {.at = {MIDDLE, 22}}, text(TEXT_LOCKED, {text(before->name())}),
                   style::LABEL.sized(16).colored(PALE));
}

/// The chapter that unlocks the chosen one. Null if that is open.
const table::PagodaChapterInfo* ChapterPanel::chapterToPassFirst() const
{
    // Chapters unlock in the order of their entries: for a locked chapter 5 this returns the row
    // of chapter 4. The result is also null if no row comes before the chosen one.
    bool isOpen = model_.getChapterStatus(chosen_) != nullptr;
    return isOpen ? nullptr : app.configUtils->row<table::PagodaChapterInfo>(chosen_ - 1);
}

void ChapterPanel::showBosses(Node& window, const table::PagodaChapterInfo& chapter)
{
    constexpr int64_t VIOLET = 4, ORANGE = 5; // the qualities whose frames have these colours
    auto floors = paradise::floorsOf(chapter.entry());
    int64_t bosses = 0;
    for (auto floor : floors) {
        if (floor->catalog() != paradise::BOSS)
            continue;
        // Counts bosses, not floors, so the heads stand close together at 73, 169 and 265 however
        // many ordinary floors lie between them.
        float x = 73 + 96 * static_cast<float>(bosses++);
        // The boss on the last floor of the list gets the orange frame, the others the violet one.
        // If the top floor has no boss, no frame is orange.
        bool isTop = floor == floors.back();
        auto head = window.add<HeroIcon>(
            {.at = {x, 358}}, HeroIcon::Data{.entry = floor->model(), .quality = isTop ? ORANGE : VIOLET}, 80.f);
        head->showHeroInfoTip();
        kit::label(window, {.at = {x, 303}}, text(TEXT_FLOOR, {floor->floor()}), style::LABEL.sized(16));
    }
    // Comes after the loop, which has by then counted the bosses. The number of floors includes
    // them.
    kit::label(window, {.at = {169, 416}}, text(TEXT_FLOORS, {static_cast<int64_t>(floors.size()), bosses}),
               style::LABEL.sized(17).colored(PALE));
}

/// Begins a climb. In a locked chapter, says which one has to be passed first; without a climb left, sells some.
void ChapterPanel::enterChapter()
{
    // The lock is checked before the climbs, so a player with none left isn't sold some for a
    // chapter that can't be entered yet.
    if (auto before = chapterToPassFirst())
        return toast(text(TEXT_LOCKED, {text(before->name())}));
    bool hasClimb = model_.getMainData().rest_cnt() > 0;
    hasClimb ? model_.chapterEnterCall(chosen_) : buyClimbs();
}

void ChapterPanel::buyClimbs()
{
    vz::make<BuyTimesDialog>(
        BuyTimesDialog::Options{.what = paradise::CLIMBS,
                                // The dialog can outlast this panel, so its functions refer to the model.
                                .bought = [&model = model_] { return model.getMainData().buy_times_cnt(); },
                                .buy = [&model = model_](int64_t times) { model.requestBuyNum(times); }})
        ->open();
}

// --- the lower edge

/// How many chapters the player has lit. Reaching the top lights a chapter, and unlocks its box.
static void showLitChapters(vz::Node& footer, const ParadiseModel& model)
{
    auto all = app.configUtils->getTable<table::PagodaChapterInfo>();
    auto isLit = [&](const table::PagodaChapterInfo& row) {
        auto chapter = model.getChapterStatus(row.entry());
        // A chapter counts as lit both while its box waits to be claimed and after that.
        return chapter && chapter->can_get() != paradise::SHUT;
    };
    int64_t lit = std::ranges::count_if(all, isLit), count = static_cast<int64_t>(all.size());
    kit::label(footer, {.at = {120, 35}, .anchor = {0, .5f}}, text(TEXT_LIT), style::LABEL.sized(19).colored(PALE));
    auto bar = kit::bar(footer, {.at = {footer.size.w / 2 - 100, 34}}, kit::Bar::Experience, {footer.size.w - 576, 24});
    // With 3 of 12 chapters lit the bar stands at 25. An empty table is divided by 1 instead of 0
    // and gives an empty bar.
    bar->setPercent(100 * static_cast<float>(lit) / static_cast<float>(std::max<int64_t>(1, count)));
    kit::label(*bar, {.at = bar->center(), .z = 2}, text(TEXT_LAMPS, {lit, count}), style::LABEL.sized(18));
}

static void showStars(vz::Node& footer, const ParadiseModel& model)
{
    int64_t won = 0, all = 0;
    for (auto& row : app.configUtils->getTable<table::PagodaChapterInfo>()) {
        // Locked chapters add nothing to the stars won but do count in the total, so the second
        // number is what the whole pagoda can give.
        auto chapter = model.getChapterStatus(row.entry());
        won += chapter ? chapter->stars() : 0;
        all += row.stars();
    }
    footer.add<vz::Sprite>({.at = {footer.size.w - 318, 34}}, "ui/star_small_on")->size = {36, 36};
    kit::label(footer, {.at = {footer.size.w - 294, 34}, .anchor = {0, .5f}}, fmt::format("{} / {}", won, all),
               style::LABEL.sized(21));
}

void ChapterPanel::showFooter()
{
    footer_->removeChildren();
    footer_->add<vz::NinePatch>({.at = {size.w / 2, FOOTER}, .anchor = {.5f, 1}}, "ui/bottom", Size{size.w, 96});
    smallFooterButton(*footer_, 50, "ui/func_rules", text(WORD_RULES_OF_PLAY),
                      [] { vz::make<RulePanel>(text(TEXT_RULES_TITLE), text(TEXT_RULES))->open(); });
    showLitChapters(*footer_, model_);
    showStars(*footer_, model_);
    auto& boxes = model_.getMainData().boxes();
    // Also true for an empty list, so the button is missing both when all offers are bought and
    // when there are none.
    if (std::ranges::all_of(boxes, &msg::PagodaSuperBox::is_buy))
        return;
    auto button =
        smallFooterButton(*footer_, size.w - 62, "ui/item_box_4", text(WORD_PAGODA_TOP_BOX), [this] { onOffers(); });
    int64_t diamonds = app.role().getItemNum(ITEM_DIAMOND_ENTRY);
    // The dot marks an offer that can be bought right now: with 250 diamonds, an unbought box for
    // 200 shows it and one for 300 doesn't.
    if (std::ranges::any_of(boxes, [&](auto& box) { return !box.is_buy() && box.price() <= diamonds; }))
        kit::dot(*button);
}

}
