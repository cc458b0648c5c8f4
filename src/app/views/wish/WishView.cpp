#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/wish.h"
#include "app/manager/toast.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/RulePanel.h"
#include "app/views/wish/WishProgressBox.h"
#include "app/views/wish/WishTreeLvUpPanel.h"
#include "app/views/wish/prizes.h"
#include "table/recruit.pb.h"
#include "vz/Date.h"
#include "vz/Effect.h"
#include "vz/Random.h"
#include "vz/RichText.h"

namespace wish {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 91100152,
    TEXT_REST = 91100163,
    TEXT_WISH = 91100165,
    TEXT_GROWTH = 91100170,
    TEXT_TARGET,
    TEXT_NOTICE = 91100173,
    TEXT_NO_MORE = 500000069,
    TEXT_FIRST_WISH = 500000787,
    TEXT_DAYS_END = 500000710,
    TEXT_DAYS = 500000971,
    TEXT_UNTIL = 500000507,
    TEXT_DATE = 500000744,
    TEXT_RULES_BODY = 990050,
};

constexpr vz::Screen<> TASKS{"wish.WishTaskView"}, PRIZES{"wish.WishRewardDialog"};
constexpr float FOOTER = 80;

struct ColoredText
{
    std::string words;
    vz::Color color;
};

/// Fills in the colour of a notice, but leaves its other placeholders.
std::string withColor(std::string notice, const std::string& color)
{
    constexpr std::string_view PLACEHOLDER = "%{3}";
    if (size_t place = notice.find(PLACEHOLDER); place != notice.npos)
        notice.replace(place, PLACEHOLDER.size(), color);
    return notice;
}

/// "#ffe27a" sets the colour of the words after it.
std::vector<ColoredText> splitByColor(const std::string& marked)
{
    std::vector<ColoredText> parts;
    vz::Color now = style::CREAM;
    for (auto& part : vz::split(marked, "#")) {
        auto words = std::string_view(part);
        bool isFirst = parts.empty(); // there is no # before it
        auto color = !isFirst && part.size() >= 6 ? vz::toColor(words.substr(0, 6)) : std::nullopt;
        if (color) {
            now = *color;
            words.remove_prefix(6);
        }
        parts.push_back({std::string(words), now});
    }
    return parts;
}
}

/// The wishing tree: a few wishes a day, and tasks that let it grow.
class WishView : public BaseView
{
public:
    void build() override;
    void left() override;
    void onFocus() override;

private:
    void initCenter();
    void initLeft();
    void showFooter();
    void createTalk();
    void refreshTalk();
    void refreshWishView();
    void refreshTree();
    void showPrizes();
    void refreshWishes();
    void requestWish();
    void openTasks();
    void randomNotify();
    vz::Node* addNotice(const msg::DipperRecord& record);

    WishModel& model_ = WishModel::get();
    int64_t treeLevel_ = 0; // level that is shown; 0: none yet
    vz::Sprite* tree_ = nullptr;
    vz::Node* cells_ = nullptr;
    vz::Label* growth_ = nullptr;
    vz::Label* rest_ = nullptr;
    vz::Label* days_ = nullptr;
    vz::Label* date_ = nullptr;
    vz::Label* target_ = nullptr;
    vz::Button* plus_ = nullptr;
    vz::Button* wish_ = nullptr;
    vz::Button* care_ = nullptr;
    vz::Sprite* wishDot_ = nullptr;
    vz::Sprite* careDot_ = nullptr;
    vz::Node* info_ = nullptr;
    vz::Node* bottom_ = nullptr;
    WishProgressBox* boxes_ = nullptr;
    vz::Label* talk_ = nullptr;
    vz::Timer talkTimer_;
    vz::Node* notice_ = nullptr;
    vz::Ref<vz::Node> line_; // the line that is running through the notice
};

static const vz::RegisterScreen<WishView> registration{WISH_VIEW};
static const Door door{FUNCTION_WISH, WISH_VIEW};

void WishView::build()
{
    showBg("image/common/bg/wish_tree_bg.png");
    for (float x : {.3f, .7f})
        add<vz::Effect>({.at = {size.w * x, 240}, .z = -1, .scale = 1.5f}, "particle/sea")->play("effect", vz::LOOPS);
    attach(vz::make<PublicPanel>(
               PublicPanel::Options{.pageName = text(TEXT_TITLE), .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY}}))
        ->showEnterAction();
    tree_ = add<vz::Sprite>({.at = {size.w / 2, 196}, .anchor = {.5f, 0}});
    tree_->visible = false;
    cells_ = add<Node>({.anchor = {0, 0}, .z = 1}, size);
    initCenter();
    initLeft();
    showFooter();
    createTalk();
    rulesButton(*this, {.at = {size.w - 40, size.h - 100}, .z = 2}, WORD_REGULATIONS, TEXT_RULES_BODY);

    listen(app.events, WishModel::WISH_REFRESH_VIEW, &WishView::refreshWishView);
    listen(app.events, WishModel::WISH_GACHA_RES, [this](const Prizes& prizes) {
        RewardsPanel::show(prizes);
        refreshWishes();
    });
    listen(app.events, WishModel::WISH_PROGRESS_OPEN_BOX, [this](int box) {
        if (auto row = model_.getWishCurrChestVo(); row && box >= 1 && box <= row->prize_size())
            RewardsPanel::show(prizesOf(Setting(row->prize(box - 1))));
        boxes_->refresh();
    });
    listen(app.events, PLAYER_STATS_CHANGED, [this] { boxes_->refresh(); }); // these tell which boxes are open
    listen(app.events, ITEM_INFO_CHANGED, &WishView::refreshTree);           // the tree's growth is an item
    listen(app.events, DIPPER_TASK_CHANGED, &WishView::refreshWishes);
    model_.queryInfoReq();
}

void WishView::left()
{
    model_.quitReq(); // part of the protocol, though our server only acknowledges it
    BaseView::left();
}

void WishView::onFocus()
{
    info_->position.x = -260;
    info_->run(vz::moveTo({16, info_->position.y}, .3f, vz::Ease::SineOut));
    bottom_->position.y = -FOOTER;
    bottom_->run(vz::moveTo({0, 0}, .3f, vz::Ease::SineOut));
}

void WishView::initCenter()
{
    auto panel = add<Node>({.at = {size.w / 2, FOOTER}, .anchor = {.5f, 0}, .z = 2}, Size{470, 112});
    float middle = panel->size.w / 2;
    kit::field(*panel, {.at = {middle, 90}}, {260, 32}, .6f);
    rest_ = kit::label(*panel, {.at = {middle, 90}}, text(TEXT_REST), style::LABEL.sized(19));
    wish_ = kit::button(
        *panel, {.at = {middle - 114, 38}}, text(TEXT_WISH), kit::ButtonKind::Yellow, [this] { requestWish(); }, 204);
    wishDot_ = kit::dot(*wish_);
    care_ = kit::button(
        *panel, {.at = {middle + 114, 38}}, text(WORD_WISH_CARE), kit::ButtonKind::Blue, [this] { openTasks(); }, 204);
    careDot_ = kit::dot(*care_);
}

void WishView::initLeft()
{
    info_ = add<Node>({.at = {16, 226}, .anchor = {0, 0}, .z = 2}, Size{236, 286});
    kit::panel(*info_, {.at = info_->center()}, info_->size);
    float y = info_->size.h - 36, middle = info_->size.w / 2;
    auto line = [&](const std::string& words, const vz::TextStyle& look, float down) {
        auto label = kit::label(*info_, {.at = {middle, y}}, words, look);
        y -= down;
        return label;
    };
    auto head = style::LABEL.sized(18).colored(vz::Color(0xffe98a));
    auto value = style::LABEL.sized(18).colored(colors::GREEN4);
    growth_ = line(text(TEXT_GROWTH), style::LABEL.sized(20), 36);
    days_ = line("", value.sized(16), 38);
    line(text(TEXT_UNTIL), head, 27);
    date_ = line("", value, 38);
    line(text(TEXT_TARGET), head, 42);
    target_ = line("", value.wrapped(190), 0);
    plus_ =
        kit::plus(*info_, {.at = {info_->size.w - 34, growth_->position.y}}, 32, [] { app.scene->pushView(TASKS); });
}

void WishView::showFooter()
{
    bottom_ = add<Node>({.anchor = {0, 0}, .z = 3}, Size{size.w, FOOTER});
    bottom_->add<vz::NinePatch>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, "ui/bottom", Size{size.w, FOOTER});
    kit::button(
        *bottom_, {.at = {112, 38}}, text(WORD_WISH_PRIZES), kit::ButtonKind::Small,
        [] { app.scene->openPanel(PRIZES); }, 170);
    boxes_ = bottom_->add<WishProgressBox>({.at = {236, 6}, .anchor = {0, 0}}, size.w - 236 - 70);
}

// --- the tree's keeper

void WishView::createTalk()
{
    constexpr float GROUND = 108, HEIGHT = 253, CLEAR = 64; // CLEAR: the picture's lower edge, where nothing is drawn
    Vec2 at{size.w - 124, GROUND - CLEAR};
    auto figure =
        add<vz::Button>({.at = at, .z = 2}, vz::Button::Options{.picture = "image/wish/1.png", .zooms = false});
    float zoom = HEIGHT / std::max(figure->size.h, 1.f);
    figure->anchor = {.5f, 0};
    figure->scale = {zoom, zoom};
    figure->run(vz::forever(
        seq(vz::scaleTo(zoom * .97f, 1.5f, vz::Ease::SineInOut), vz::scaleTo(zoom, 1.5f, vz::Ease::SineInOut))));
    figure->onClick = [this] { refreshTalk(); };
    auto shadow = add<vz::Sprite>({.at = {at.x, GROUND}, .z = 1}, "ui/shadow");
    shadow->size = {150, 28};
    auto bubble = add<vz::NinePatch>({.at = {size.w - 134, FOOTER + 276}, .z = 2}, "ui/talk_bubble_1", Size{254, 92});
    bubble->add<vz::Sprite>({.at = {bubble->size.w / 2, 11}, .anchor = {.5f, 1}}, "ui/talk_tail_1");
    bubble->run(vz::forever(
        seq(vz::moveBy({-5, -10}, 1.5f, vz::Ease::SineInOut), vz::moveBy({5, 10}, 1.5f, vz::Ease::SineInOut))));
    talk_ = kit::label(*bubble, {.at = bubble->center()}, "",
                       style::PAPER.sized(19).wrapped(226).aligned(vz::Align::Center));
    refreshTalk();
}

void WishView::refreshTalk()
{
    auto lines = app.configUtils->getTable<table::DipperDialogueInfo>();
    auto& random = vz::Random::get();
    if (!lines.empty())
        talk_->setText(text(lines[static_cast<size_t>(random.between(0, std::ssize(lines) - 1))].text()));
    talkTimer_ = after(static_cast<double>(random.between(6, 11)), [this] { refreshTalk(); });
}

// --- the tree

void WishView::refreshWishView()
{
    refreshTree();
    refreshWishes();
    auto lastDay = vz::localDate(model_.player()->dipper_end_time() - 1); // a second before the midnight at its end
    date_->setText(vz::format(text(TEXT_DATE), lastDay.year, lastDay.month, lastDay.day));
    if (auto pool = model_.getWishLevelPrizesVo())
        target_->setText(text(pool->topic()));
    randomNotify();
}

void WishView::refreshTree()
{
    auto level = model_.getWishTreeLevelVo();
    if (!model_.player() || !level)
        return;
    growth_->setText(text(TEXT_GROWTH) + std::to_string(model_.getWishValue()));
    boxes_->refresh();
    if (level->level() == treeLevel_)
        return;
    if (int64_t before = std::exchange(treeLevel_, level->level());
        before && before < treeLevel_) // a lower level means that a new tree was planted
        app.scene->getLayerPop()->attach(vz::make<WishTreeLvUpPanel>(before, treeLevel_));
    tree_->show(fmt::format("image/wish/tree_level{}.png", treeLevel_));
    tree_->visible = true;
    tree_->scale = {.7f, .7f};
    tree_->run(vz::scaleTo(.86f, .4f, vz::Ease::BackOut));
    showPrizes();
    refreshWishes();
}

void WishView::showPrizes()
{
    constexpr Vec2 PLACES[] = {{-128, 196}, {0, 262}, {128, 196}, {-64, 130}, {64, 130}};
    cells_->removeChildren();
    auto pool = model_.getWishLevelPrizesVo();
    if (!pool)
        return;
    size_t place = 0;
    for (auto& prize : WishModel::parseJsonPrizes(pool->prizes())) {
        if (place >= std::size(PLACES))
            break;
        auto cell = cells_->add({.at = tree_->position + PLACES[place++]}, prizeCell(prize, 78));
        cell->add<vz::Sprite>({.at = {cell->size.w / 2, cell->size.h + 4}, .z = 7}, "ui/wish_bow");
        auto swing = .9f + .2f * static_cast<float>(place);
        cell->rotation = -2;
        cell->run(vz::forever(
            seq(vz::rotateTo(2, swing, vz::Ease::SineInOut), vz::rotateTo(-2, swing, vz::Ease::SineInOut))));
    }
}

/// The wishes that are left today, the bonus for days with a wish, and the buttons that depend on them.
void WishView::refreshWishes()
{
    auto level = model_.getWishTreeLevelVo();
    if (!model_.player() || !level)
        return;
    rest_->setText(fmt::format("{}{}/{}", text(TEXT_REST), model_.getRestTimes(), level->times()));
    int64_t daysWithWish = model_.player()->dipper_days(); // this month
    auto fasterPercent = std::lround(model_.getAccleRate() * 100);
    // "This month's bonus for days (3) 15%"
    days_->setText(fmt::format("{}{}{}{}%", text(TEXT_DAYS), daysWithWish, text(TEXT_DAYS_END), fasterPercent));
    days_->shrinkTo(206, 11);
    bool canWish = model_.getRestTimes() > 0;
    wish_->gray = !canWish;
    wishDot_->visible = canWish;
    care_->gray = canWish; // the tasks only open after the day's wishes
    careDot_->visible = !canWish && WishModel::hasTaskToClaim();
    plus_->visible = !canWish;
}

void WishView::requestWish()
{
    wish_->gray ? toast(TEXT_NO_MORE) : model_.wishGachaReq();
}

void WishView::openTasks()
{
    care_->gray ? toast(TEXT_FIRST_WISH) : app.scene->pushView(TASKS);
}

// --- notices of granted wishes

/// One random notice after the other runs across the screen.
void WishView::randomNotify()
{
    constexpr float HEIGHT = 30, SECONDS = 10;
    auto& records = model_.records();
    if (records.empty())
        return;
    if (!notice_) {
        notice_ = add<Node>({.at = {262, size.h - 104}, .anchor = {0, 0}, .z = 1}, Size{size.w - 352, HEIGHT});
        notice_->clips = true;
        kit::field(*notice_, {.at = notice_->center()}, notice_->size, .6f);
    }
    if (line_)
        line_->remove();
    auto line = addNotice(vz::Random::get().oneOf(records));
    line_ = line;
    line->run(seq(vz::moveTo({-line->size.w, HEIGHT / 2}, SECONDS), vz::call([this] { randomNotify(); })));
}

/// Adds a line at the right end of the strip, from where it starts to run.
vz::Node* WishView::addNotice(const msg::DipperRecord& record)
{
    float height = notice_->size.h;
    auto line = notice_->add<Node>({.at = {notice_->size.w, height / 2}, .anchor = {0, .5f}}, Size{0, height});
    auto prize = displayInfo(record.item(), record.category());
    auto quality = colors::toText(style::quality(static_cast<int>(prize.quality)));
    TextArguments arguments{record.local_name(), record.server_name(), quality,
                            fmt::format("{}×{}", prize.name, record.amount())};
    // The names are filled in after the text is split by its colours: no player can set a colour with his name.
    for (auto& [words, color] : splitByColor(withColor(text(TEXT_NOTICE), quality))) {
        auto label = kit::label(*line, {.at = {line->size.w, height / 2}, .anchor = {0, .5f}},
                                fillText(words, arguments), style::LABEL.sized(17).colored(color));
        line->size.w += label->size.w;
    }
    return line;
}

}
