/*
 * Draws the lower bar of the campaign map in one of two forms, picked by kind_: a chapter with
 * arrows, a star bar and boxes, or the daily towers with the challenges left. updateListByType()
 * sets the kind and picks a chapter or tower; choose() stores the pick, redraws and reports it
 * through onChapter, and the arrows and tower buttons go through choose() as well. refresh() drops
 * everything under content_ and rebuilds it from the models and config, so what a button captured
 * stays as it was until the next refresh. build() has to run first, because it creates content_.
 */
#include "app/views/campaign/BottomInfoPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/campaign/LevelModel.h"
#include "app/rules/stars.h"
#include "app/rules/vip.h"
#include "app/views/campaign/LevelStoryPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/BuyTimesDialog.h"
#include "app/views/common/smallFooterButton.h"
#include "message/login.pb.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/stages.pb.h"
#include "vz/at.h"

namespace campaign {

using vz::Size;
using vz::Vec2;

namespace {

constexpr float RIGHT = 150; // width for the buttons of stories and line-up

// Ids for text(). TEXT_CHAPTER and TEXT_CHALLENGES_LEFT are filled in with a number when they are
// shown.
enum Text : int64_t {
    TEXT_STAR_BOX = 1025,
    TEXT_NO_MORE_CHALLENGES = 1511,
    TEXT_CLAIM_ALL = 990200,
    TEXT_CHALLENGES_LEFT = 990201,
    TEXT_BUY_CHALLENGES = 990202,
    TEXT_CHAPTER = 990218,
};

// A chapter without a record yields the shared default message, which has 0 stars and no awards,
// so callers need no null check and the lookup adds nothing to the map.
const msg::ChapterRecord& recordOf(int64_t chapter)
{
    auto& chapters = app.roleModel->getChapters();
    auto found = chapters.find(chapter);
    return found == chapters.end() ? msg::ChapterRecord::default_instance() : found->second;
}

bool isTaken(const msg::ChapterRecord& record, int box)
{
    return vz::at(record.award(), box);
}

// Requirements and awards are paired by index, and the surplus of the longer list is ignored. With
// requirements 5, 10 and 15, 12 stars and the first box taken, the result is 1. A requirement of 0
// never counts.
int claimableBoxes(const table::ChapterInfo& chapter)
{
    auto& record = recordOf(chapter.entry());
    int ready = 0;
    for (int box = 0; box < std::min(chapter.star_req_size(), chapter.award_size()); box++)
        ready += chapter.star_req(box) > 0 && record.stars() >= chapter.star_req(box) && !isTaken(record, box);
    return ready;
}

}

BottomInfoPanel::BottomInfoPanel(float width) : Node(Size{width, HEIGHT}) {}

void BottomInfoPanel::build()
{
    add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", size);
    // The background stays outside this node, so refresh() can clear the contents without
    // rebuilding it.
    content_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    touchable = true;
    onTouch = [](const vz::Touch&) { return true; };
}

void BottomInfoPanel::comeAction(std::function<void()> arrived)
{
    // Starts one bar height below the resting place at y = 0; arrived runs once the slide has
    // ended.
    position.y = -HEIGHT;
    run(seq(vz::moveTo({0, 0}, .15f, vz::Ease::SineOut), vz::call(std::move(arrived))));
}

void BottomInfoPanel::backAction()
{
    run(vz::moveTo({0, -HEIGHT}, .15f, vz::Ease::SineIn));
}

void BottomInfoPanel::updateListByType(int64_t kind, int64_t stage)
{
    // Has to be set first, since chapterAt(), choose() and refresh() all read it.
    kind_ = kind;
    auto& model = *app.levelModel;
    auto wanted = model.stage(stage);
    // A stage of another kind says nothing about this bar, so it is passed over like an unknown
    // one. If the fallbacks find nothing either, choose() isn't called and the bar keeps its
    // former contents.
    if (wanted && wanted->kind == kind)
        return choose(wanted->chapter);
    if (kind == LevelModel::Daily) {
        auto towers = model.getDailyChapterInfo(); // those that are open today come first
        if (!towers.empty())
            choose(model.isChapterOpen(model.curChapterEntry) ? model.curChapterEntry : towers.front()->entry());
    } else if (auto last = chapterAt(model.getLastChapterIndex(kind))) {
        choose(last->entry());
    }
}

void BottomInfoPanel::choose(int64_t chapter)
{
    // Both the field and the model's current tower are stored before the redraw, because the tower
    // buttons compare with chapter_ and the purchase of challenges reads curChapterEntry.
    // onChapter must be set by then: an empty std::function throws when called.
    chapter_ = chapter;
    if (kind_ == LevelModel::Daily)
        app.levelModel->curChapterEntry = chapter;
    refresh();
    onChapter(chapter);
}

void BottomInfoPanel::refresh()
{
    content_->removeChildren();
    // addBox() only stores a button while this is null, so without the reset the tutorial would
    // keep getting a button of the former contents.
    claimableBox_ = nullptr;
    if (kind_ == LevelModel::Daily) {
        showTowers();
        showChallenges();
    } else {
        showChapter();
        smallFooterButton(*content_, size.w - RIGHT + 38, "ui/item_book", text(WORD_STORIES),
                          [] { vz::make<LevelStoryPanel>()->open(); });
    }
    showLineUp();
}

void BottomInfoPanel::showLineUp()
{
    // Daily towers pass stage 0 to the line-up view, as does a chapter without stages; otherwise
    // it gets the chapter's first stage.
    auto stages = kind_ == LevelModel::Daily ? std::vector<Stage>() : app.levelModel->stagesOf(chapter_);
    auto button = smallFooterButton(
        *content_, size.w - 42, "ui/func_lineup", functionName(FUNCTION_LINE),
        [stage = stages.empty() ? 0 : stages.front().entry] { app.scene->pushView(LINE_VIEW, {.stage = stage}); });
    if (app.roleModel->canHeroLineUp())
        kit::dot(*button);
}

// --- the road

const table::ChapterInfo* BottomInfoPanel::chapterAt(int64_t idx) const
{
    for (auto& chapter : app.configUtils->getChapterInfoByCatalog(kind_))
        if (chapter.idx() == idx)
            return &chapter;
    return nullptr;
}

/// Adds the arrow to the chapter before or after this one. It has a dot while any chapter in that direction has a box
/// that the player can claim: the last box of a chapter is often earned when the next chapter is already open.
void BottomInfoPanel::addArrow(const table::ChapterInfo& chapter, bool isForward)
{
    auto next = chapterAt(chapter.idx() + (isForward ? 1 : -1));
    auto arrow = content_->add<vz::Button>({.at = {isForward ? 206.f : 32.f, 38}},
                                           vz::Button::Options{.picture = "", .size = {56, 60}});
    // One picture serves both directions; the negative x scale mirrors it for the way back.
    arrow->face()->add<vz::Sprite>({.at = {28, 30}}, "ui/arrow")->scale = {isForward ? .8f : -.8f, .8f};
    // The neighbour must exist and must not lie beyond the furthest chapter reached. The click
    // callback uses next without a check and so relies on the arrow being disabled when it is
    // null.
    arrow->setEnabled(next && next->idx() <= app.levelModel->getLastChapterIndex(kind_));
    arrow->onClick = [this, next] { choose(next->entry()); };
    // Looks at all chapters on that side, not just the neighbour: from chapter 5, a box left in
    // chapter 2 puts a dot on the back arrow.
    bool leadsToBox = std::ranges::any_of(app.configUtils->getChapterInfoByCatalog(kind_), [&](auto& other) {
        bool isThere = isForward ? other.idx() > chapter.idx() : other.idx() < chapter.idx();
        return isThere && claimableBoxes(other) > 0;
    });
    if (leadsToBox && arrow->isEnabled())
        kit::dot(*arrow);
}

void BottomInfoPanel::showChapter()
{
    auto chapter = app.configUtils->getChapterInfo(chapter_);
    // Without a config entry the bar shows just the buttons for stories and line-up, which
    // refresh() adds itself.
    if (!chapter)
        return;
    for (bool isForward : {false, true})
        addArrow(*chapter, isForward);
    kit::label(*content_, {.at = {64, 54}, .anchor = {0, .5f}}, text(TEXT_CHAPTER, {chineseNumber(chapter->idx())}),
               style::LABEL.sized(16).colored(vz::Color(0xb9c8ff)));
    // The table holds the id as a string; one that isn't a number becomes id 0.
    int64_t name = static_cast<int64_t>(vz::toNumber(chapter->name()).value_or(0)); // a text's id
    kit::label(*content_, {.at = {64, 26}, .anchor = {0, .5f}}, text(name),
               style::TITLE.sized(22).colored(vz::Color(0xffe98a)))
        ->shrinkTo(118, 12);
    showBoxes(*chapter);
}

void BottomInfoPanel::showBoxes(const table::ChapterInfo& chapter)
{
    int boxes = std::min(chapter.star_req_size(), chapter.award_size());
    if (boxes == 0)
        return;
    // The 120 on the right is room for the button that claims all boxes. A bar 1136 wide gives
    // WIDTH = 1136 - 370 - 150 - 120 = 496.
    const float LEFT = 370, WIDTH = size.w - LEFT - RIGHT - 120;
    auto& record = recordOf(chapter.entry());
    // The bar is full with all stars of the chapter; the last box can open earlier.
    auto most = static_cast<float>(std::max<size_t>(1, MAX_STARS * app.levelModel->stagesOf(chapter_).size()));
    content_->add<vz::Sprite>({.at = {256, 38}}, "ui/star_small_on")->size = {36, 36};
    kit::label(*content_, {.at = {278, 38}, .anchor = {0, .5f}}, fmt::format("{} / {:.0f}", record.stars(), most),
               style::LABEL.sized(21));
    auto bar = kit::bar(*content_, {.at = {LEFT + WIDTH / 2, 36}}, kit::Bar::Experience, {WIDTH, 24});
    // 45 of 60 stars give 75 percent. The divisor is at least 1, so a chapter without stages
    // doesn't divide by zero.
    bar->setPercent(std::min(100.f, 100 * static_cast<float>(record.stars()) / most));
    // Each box stands at its share of the full bar: one that needs 15 of 30 stars gets x = LEFT +
    // WIDTH / 2 - 14.
    for (int box = 0; box < boxes; box++)
        addBox(chapter, box, {LEFT + WIDTH * static_cast<float>(chapter.star_req(box)) / most - 14, 46});
    // A single ready box is claimed by its own button, so this one appears from two upwards.
    if (claimableBoxes(chapter) > 1)
        kit::button(
            *content_, {.at = {LEFT + WIDTH + 78, 40}}, text(TEXT_CLAIM_ALL), kit::ButtonKind::SmallYellow,
            [entry = chapter.entry()] { app.levelModel->requestOneGetBoxs(entry); }, 110);
}

void BottomInfoPanel::addBox(const table::ChapterInfo& chapter, int box, Vec2 at)
{
    auto& record = recordOf(chapter.entry());
    bool taken = isTaken(record, box), isReady = !taken && record.stars() >= chapter.star_req(box);
    auto button = content_->add<vz::Button>({.at = at, .z = 3}, vz::Button::Options{.picture = "", .size = {72, 72}});
    auto picture = taken ? "ui/star_box_open" : isReady ? "ui/star_box_ready" : "ui/star_box_shut";
    button->face()->add<vz::Sprite>({.at = {36, 38}}, picture)->size = {72, 72};
    kit::label(*button->face(), {.at = {36, 2}}, std::to_string(chapter.star_req(box)), style::LABEL.sized(16));
    // isReady is the state at drawing time, so a claimed box changes its behaviour only after a
    // refresh(). The chapter is held by reference and has to outlive the button.
    button->onClick = [&chapter, box, isReady] {
        if (isReady)
            app.levelModel->requestGainStarBox(chapter.entry(), box);
        else
            vz::make<BoxRewardsDialog>(text(TEXT_STAR_BOX), chapter.award(box))->open();
    };
    if (!isReady)
        return;
    kit::dot(*button);
    if (!claimableBox_)
        claimableBox_ = button; // the tutorial points at the first one
}

// --- daily resources

/// The picture of what a tower's stages bring.
static std::string pictureOfDrops(int64_t tower)
{
    // The first drop of the first stage stands for the whole tower; a tower without stages or
    // drops gets the general picture.
    auto stages = app.levelModel->stagesOf(tower);
    if (!stages.empty())
        if (auto drops = app.configUtils->getRewardsByDropId(stages.front().drops); !drops.empty())
            return displayInfo(drops.front()->item_id()).picture;
    return "ui/func_resource";
}

void BottomInfoPanel::showTowers()
{
    constexpr float FIRST = 54, WIDEST = 92;
    constexpr float CHALLENGES = 133; // their width
    auto towers = app.levelModel->getDailyChapterInfo();
    float room = size.w - RIGHT - FIRST - CHALLENGES;
    // Towers stand 92 apart until they no longer fit. At a width of 960 the room is 623, so 7
    // towers keep 92 and 9 towers get 623 / 8, about 78. Counting at least 2 avoids a division by
    // zero for a single tower.
    float pitch = std::min(WIDEST, room / static_cast<float>(std::max<size_t>(2, towers.size()) - 1));
    float x = FIRST;
    for (auto tower : towers) {
        addTower(*tower, x);
        x += pitch;
    }
}

/// Adds the button of a tower. A tower that is closed today is grey, but can be chosen.
void BottomInfoPanel::addTower(const table::DailyChapterInfo& tower, float x)
{
    auto button = content_->add<vz::Button>({.at = {x, 40}}, vz::Button::Options{.picture = "", .size = {86, 76}});
    button->onClick = [this, entry = tower.entry()] { choose(entry); };
    auto& face = *button->face();
    bool isChosen = tower.entry() == chapter_;
    if (isChosen)
        face.add<vz::NinePatch>({.at = face.center()}, "ui/tab_on", Size{88, 76});
    auto picture = face.add<vz::Sprite>({.at = {43, 48}}, pictureOfDrops(tower.entry()));
    picture->size = {46, 46};
    kit::label(face, {.at = {43, 14}}, text(tower.name()), isChosen ? style::TAB_ON.sized(17) : style::LABEL.sized(17))
        ->shrinkTo(80, 11);
    // Both the day and the player's level must allow the tower; failing either gives the same
    // lock.
    bool isOpen = app.levelModel->isChapterOpen(tower.entry()) && tower.unlock_level() <= app.roleModel->getRoleLevel();
    picture->gray = !isOpen;
    if (!isOpen)
        face.add<vz::Sprite>({.at = {64, 34}, .z = 2}, "ui/func_lock")->size = {26, 26};
}

void BottomInfoPanel::showChallenges()
{
    int64_t left = std::max<int64_t>(0, app.levelModel->getDailyChallengeTime());
    float x = size.w - RIGHT - 86;
    kit::label(*content_, {.at = {x + 50, 55}}, text(TEXT_CHALLENGES_LEFT, {left}), style::LABEL.sized(17));
    auto buy = kit::button(*content_, {.at = {x + 50, 24}}, text(TEXT_BUY_CHALLENGES), kit::ButtonKind::Small, [] {
        auto& model = *app.levelModel;
        int64_t vip = app.roleModel->getVip();
        // Having used up the present VIP level's purchases isn't enough: a higher level that
        // allows more still opens the dialog.
        bool canNeverBuyMore =
            model.dailyBought() >= DAILY_STAGE_FIGHTS.most(vip) && !nextVipRaise(DAILY_STAGE_FIGHTS.privilege, vip);
        if (canNeverBuyMore) // else the dialog tells which VIP level allows more
            return toast(TEXT_NO_MORE_CHALLENGES);
        // The tower is fixed when the dialog opens, so a later choice on the bar can't redirect
        // the purchase.
        auto request = [chapter = model.curChapterEntry](int64_t times) {
            app.levelModel->requestDailyBuyTimes(chapter, times);
        };
        int64_t mostThatFit = model.dailyRoom(); // a tower holds only a certain number of challenges
        vz::make<BuyTimesDialog>(BuyTimesDialog::Options{.what = DAILY_STAGE_FIGHTS,
                                                         .bought = [] { return app.levelModel->dailyBought(); },
                                                         .buy = request,
                                                         .room = mostThatFit})
            ->open();
    });
    buy->scale = {.8f, .8f};
    auto tower = app.configUtils->getDailyChapterInfo(chapter_);
    // With a maximum of 10, the button works at 9 challenges left and not at 10. A tower missing
    // from the config disables it too.
    buy->setEnabled(tower && left < tower->max_times());
}

}
