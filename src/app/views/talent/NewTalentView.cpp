#include "app/views/talent/NewTalentView.h"
#include "app/config/ConfigUtils.h"
#include "app/config/functionName.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/manager/screens/talent.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/gains.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "table/functions.pb.h"
#include "table/growth.pb.h"
#include "table/talents.pb.h"
#include "vz/zip.h"
#include <fmt/ranges.h>

static const vz::RegisterScreen<talent::NewTalentView> registration{NEW_TALENT_VIEW};
static const Door door{FUNCTION_TAlENT, NEW_TALENT_VIEW};

namespace talent {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_COST = 2356,
    TEXT_DONE = 48608,
    TEXT_LATER = 48609,
    TEXT_TOGETHER = 48734,
    TEXT_ATTRIBUTES = 48735,
    TEXT_GIFT = 990430,
    TEXT_COMES_WITH = 990611,
};

constexpr Size WINDOW{940, 560}, PAGE{760, 262}, TALENT{76, 76};
constexpr float BOOK_STEP = 110;

/// A talent's position on its page, from text such as "18,173".
Vec2 placeOf(const table::TalentInfo& talent)
{
    auto place = Setting(talent.coordinate()).parts(',');
    if (place.size() < 2)
        return {};
    return Vec2{std::strtof(place[0].c_str(), nullptr), std::strtof(place[1].c_str(), nullptr)} + TALENT.center();
}

Rows<table::TalentInfo> talentsOf(int64_t book)
{
    return app.configUtils->getTalentInfo(book);
}

/// Whether the player has learned the talent, learns it next, or later.
NewTalentModel::Status statusOf(const table::TalentInfo& talent)
{
    return NewTalentModel::isTalentLocked(talent.entry());
}

/// The book from which the player is learning. He may be looking at another one.
int64_t currentBook()
{
    return NewTalentModel::getSelectedIndex();
}

/// "生命+100", a text for each attribute that the talent raises.
std::vector<std::string> bonusesOf(const table::TalentInfo& talent)
{
    std::vector<std::string> gains;
    for (auto [kind, value] : vz::zip(talent.attr_class(), talent.attr_value()))
        if (value != 0) {
            auto gain = getShowStr({kind, value});
            gains.push_back(gain.name + gain.valueText());
        }
    return gains;
}

/// Opens a simple dialog. A tap outside closes it.
void openSheet(const std::string& title, const vz::Ptr<vz::Node>& sheet)
{
    auto dialog = vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = title, .alertNode = sheet});
    dialog->removeAllBtn().setInfoBgSize();
    sheet->position = sheet->parent()->center();
    dialog->open();
}

void showTotalBonuses()
{
    constexpr float WIDTH = 420, HEAD = 70, LINE = 42;
    auto sums = NewTalentModel::getAttrValues();
    auto sheet = vz::make<vz::Node>(Size{WIDTH, HEAD + LINE * static_cast<float>((sums.size() + 1) / 2)});
    float top = sheet->size.h;
    kit::label(*sheet, {.at = {WIDTH / 2, top - 24}}, text(TEXT_TOGETHER), style::PAPER.sized(24).colored(style::COST));
    sheet->add<vz::ColorRect>({.at = {0, top - 50}, .anchor = {0, .5f}}, Size{WIDTH, 2}, style::INK_LABEL);
    int place = 0;
    for (auto [kind, value] : sums) {
        auto gain = getShowStr({kind, value});
        Vec2 at{WIDTH / 2 * static_cast<float>(place % 2) + 24,
                top - HEAD - LINE * (static_cast<float>(place / 2) + .5f)};
        auto name = kit::label(*sheet, {.at = at, .anchor = {0, .5f}}, gain.name, style::PAPER.sized(22));
        kit::label(*sheet, {.at = at + Vec2{name->size.w + 8, 0}, .anchor = {0, .5f}}, gain.valueText(),
                   style::PAPER.sized(22).colored(style::GAIN));
        place++;
    }
    openSheet(text(TEXT_ATTRIBUTES), sheet);
}

}

void NewTalentView::build()
{
    model_ = std::make_shared<NewTalentModel>();
    showBg("ui/bg_talent");
    attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = functionName(FUNCTION_TAlENT),
                                                      .resType = {ITEM_TALENT_ENTRY, ITEM_DIAMOND_ENTRY}}));
    window_ = kit::panel(*this, {.at = {size.w / 2, 8}, .anchor = {.5f, 0}}, WINDOW);
    auto sums =
        window_->add<vz::Button>({.at = {WINDOW.w - 90, WINDOW.h - 74}}, vz::Button::Options{.size = {110, 88}});
    sums->face()->add<vz::Sprite>({.at = {55, 54}}, "ui/func_stats")->size = {60, 60};
    kit::label(*sums->face(), {.at = {55, 13}}, text(TEXT_ATTRIBUTES), style::LABEL.sized(18));
    sums->onClick = showTotalBonuses;

    book_ = currentBook();
    showBooks();
    auto paper = kit::card(*window_, {.at = {WINDOW.w / 2, 116}, .anchor = {.5f, 0}}, {PAGE.w + 60, PAGE.h + 32});
    pages_ = paper->add<vz::PageView>({.at = paper->center(), .anchor = {.5f, .5f}}, PAGE);
    fillPages();
    pages_->onTurn = [this](int page) { select(page + 1); };
    action_ = window_->add<Node>({.anchor = {0, 0}}, Size{WINDOW.w, 116});
    select(book_);

    listen(app.events, ITEM_INFO_CHANGED, &NewTalentView::refresh);
    listen(model_->events, ACTIVE_SUCCESS, &NewTalentView::onTalentLearned);
}

// --- the books

void NewTalentView::showBooks()
{
    constexpr Size ROW{560, 96};
    strip_ = window_->add<vz::ScrollView>({.at = {WINDOW.w / 2, 480}, .anchor = {.5f, .5f}}, ROW,
                                          vz::ScrollView::Way::Sideways);
    strip_->glides = false;
    strip_->onRest = [this] { snapToBook(); };
    float x = ROW.w / 2;
    for (auto& book : app.configUtils->getTalentTreeInfo()) {
        auto button = strip_->content()->add<vz::Button>(
            {.at = {x, ROW.h / 2 + 4}},
            vz::Button::Options{.picture = fmt::format("image/talent/book_{}", book.icon()), .size = {72, 72}});
        button->onClick = [this, number = book.book()] { select(number); };
        books_.push_back(button);
        x += BOOK_STEP;
    }
    strip_->setContentSize({x - BOOK_STEP + ROW.w / 2, ROW.h});
    title_ = kit::label(*window_, {.at = {WINDOW.w / 2, 426}}, "", style::TITLE.sized(22));
}

void NewTalentView::snapToBook()
{
    float place = strip_->offset() / BOOK_STEP, nearest = std::round(place);
    int64_t book = static_cast<int64_t>(nearest) + 1;
    bool isInMiddle = std::abs(place - nearest) <= .02f;
    if (!isInMiddle || book != book_)
        select(book);
}

void NewTalentView::select(int64_t book)
{
    if (books_.empty())
        return;
    // After the last book, the number of the player's book is higher than that of any book here.
    book_ = std::clamp<int64_t>(book, 1, std::ssize(books_));
    auto place = static_cast<size_t>(book_ - 1);
    strip_->scrollToChild(*books_[place], .2f);
    for (size_t i = 0; i < books_.size(); i++) {
        books_[i]->scale = Vec2{1, 1} * (i == place ? 1.15f : .8f);
        books_[i]->opacity = i == place ? 1 : .7f;
    }
    for (auto& row : app.configUtils->getTalentTreeInfo())
        if (row.book() == book_)
            title_->setText(text(row.book_name()));
    if (pages_->page() != static_cast<int>(place))
        pages_->turnTo(static_cast<int>(place));
    refresh();
    moveGlow(book_);
}

// --- the pages

/// The connection between two talents: a solid line if it has been passed, else dots.
static void addConnection(vz::Node& page, Vec2 from, Vec2 way, bool isPassed)
{
    float length = std::hypot(way.x, way.y);
    if (isPassed) {
        auto line = page.add<vz::ColorRect>({.at = from, .anchor = {0, .5f}}, Size{length, 9}, vz::Color(0xf3a52c));
        constexpr float DEGREES = 57.29578f; // in a radian
        line->rotation = -std::atan2(way.y, way.x) * DEGREES;
        return;
    }
    constexpr float STEP = 19;
    for (float at = STEP; at < length; at += STEP) {
        auto dot = page.add<vz::Sprite>({.at = from + way * (at / length)}, "ui/dot_state_grey");
        dot->size = {10, 10};
        dot->tint = vz::Color(0xd8b888);
    }
}

/// A book's last talent is larger. It is the only one with a gift.
static float scaleOf(const table::TalentInfo& talent)
{
    return talent.drop() ? 1.16f : 1;
}

static void showAttributes(vz::Node& page, const table::TalentInfo& talent, Vec2 at, NewTalentModel::Status status)
{
    bool isLater = status == NewTalentModel::Later;
    float toEdge = TALENT.h / 2 * scaleOf(talent);
    kit::label(page, {.at = at - Vec2{0, toEdge + 13}, .z = 3}, fmt::format("{}", fmt::join(bonusesOf(talent), " ")),
               style::PAPER.sized(17).colored(isLater ? style::INK_LABEL : style::GAIN));
    if (talent.drop())
        kit::tag(page, {.at = at + Vec2{0, toEdge - 8}, .z = 3, .scale = .8f}, text(TEXT_COMES_WITH), "gold");
}

static void showTalent(const table::TalentInfo& talent)
{
    constexpr float ICON = 72;
    auto gifts = app.roleModel->getItemsByDropId(talent.drop());
    auto sheet = vz::make<vz::Node>(Size{400, gifts.empty() ? 90.f : 210.f});
    float y = sheet->size.h - 30;
    for (auto& gain : bonusesOf(talent)) {
        kit::label(*sheet, {.at = {200, y}}, gain, style::PAPER.sized(26).colored(style::GAIN));
        y -= 36;
    }
    if (!gifts.empty())
        kit::label(*sheet, {.at = {200, 118}}, text(TEXT_GIFT), style::PAPER.colored(style::INK_LABEL));
    float x = 200 - (ICON + 14) * static_cast<float>(gifts.size() - 1) / 2;
    for (auto& gift : gifts) {
        sheet->add({.at = {x, 58}}, itemOf(gift, ICON));
        x += ICON + 14;
    }
    openSheet(text(talent.book_name()), sheet);
}

static void addTalent(vz::Node& page, const table::TalentInfo& talent, Vec2 at, int64_t book,
                      NewTalentModel::Status status)
{
    auto button = page.add<vz::Button>({.at = at, .anchor = {.5f, .5f}, .z = 1}, vz::Button::Options{.size = TALENT});
    button->onClick = [talent = &talent] { showTalent(*talent); };
    auto cell = button->face();
    if (status == NewTalentModel::Next)
        cell->add<vz::NinePatch>({.at = cell->center(), .z = -1}, "ui/glow_soft_gold",
                                 Size{TALENT.w + 66, TALENT.h + 66});
    // Each book has its own colour of frames; talents for later have the plainest. Pictures count from 1.
    kit::framedIcon(*cell, fmt::format("ui/talent_{}", talent.entry() + 1),
                    status == NewTalentModel::Later ? 1 : 3 + book % 3, .78f);
    if (status == NewTalentModel::Later) {
        cell->gray = true;
        cell->add<vz::Sprite>({.at = {TALENT.w - 12, 14}, .z = 3}, "ui/func_lock")->size = {30, 30};
    }
    showAttributes(page, talent, at, status);
    cell->scale = Vec2{1, 1} * scaleOf(talent);
    if (status == NewTalentModel::Active)
        cell->add<vz::Sprite>({.at = {TALENT.w - 12, 14}, .z = 3}, "ui/row_check_done")->size = {30, 30};
}

/// The book's talents, connected in the order in which they are learned.
vz::Ptr<vz::Node> NewTalentView::pageOf(int64_t book)
{
    auto page = vz::make<Node>(PAGE);
    std::optional<Vec2> before;
    for (auto& row : talentsOf(book)) {
        Vec2 at = placeOf(row);
        auto status = statusOf(row);
        if (before)
            addConnection(*page, *before, at - *before, status == NewTalentModel::Active);
        addTalent(*page, row, at, book, status);
        before = at;
    }
    return page;
}

/// A light that moves along the learned talents to the next one. It rests on the first one while that isn't learned.
void NewTalentView::moveGlow(int64_t book)
{
    if (glow_)
        glow_->remove();
    std::vector<Vec2> path;
    for (auto& talent : talentsOf(book)) {
        bool isFirst = path.empty();
        if (isFirst || statusOf(talent) != NewTalentModel::Later)
            path.push_back(placeOf(talent));
    }
    if (path.empty())
        return;
    auto page = pages_->children()[static_cast<size_t>(book - 1)];
    auto glow = page->add<vz::Sprite>({.at = path[0]}, "ui/fx_spark");
    glow->size = {64, 64};
    glow->blend = vz::Blend::Add;
    glow_ = glow;
    if (path.size() == 1)
        return;
    std::vector<vz::ActionPtr> steps;
    for (size_t i = 1; i < path.size(); i++)
        steps.push_back(vz::moveTo(path[i], .5f));
    steps.push_back(vz::moveTo(path[0], 0));
    steps.push_back(vz::wait(1.5f));
    glow->run(vz::forever(vz::sequence(std::move(steps))));
}

// --- reading on

/// Below the page: the price of the next talent with its button, or whether the book is learned or comes later.
void NewTalentView::refresh()
{
    action_->removeChildren();
    bool isFinished = NewTalentModel::isFinished();
    int64_t current = currentBook();
    if (isFinished || book_ != current) {
        bool isLearned = isFinished || book_ < current;
        kit::label(*action_, {.at = {WINDOW.w / 2, 62}}, text(isLearned ? TEXT_DONE : TEXT_LATER),
                   style::LABEL.sized(22));
        return;
    }
    int64_t cost = NewTalentModel::next().cost_points(), owned = NewTalentModel::getTalentCount();
    auto caption = kit::label(*action_, {.at = {WINDOW.w / 2 - 150, 62}, .anchor = {0, .5f}}, text(TEXT_COST) + "：");
    kit::price(*action_, {.at = {caption->position.x + caption->size.w + 4, 62}, .anchor = {0, .5f}},
               displayInfo(ITEM_TALENT_ENTRY).picture, fmt::format("{}/{}", owned, cost),
               style::LABEL.sized(22).colored(owned < cost ? style::NOT_ENOUGH_DARK : style::CREAM));
    kit::button(*action_, {.at = {WINDOW.w / 2 + 110, 62}}, text(WORD_ACTIVATE), kit::ButtonKind::Yellow, [this] {
        model_->talentActiveReq();
    })->gray = owned < cost;
}

void NewTalentView::fillPages()
{
    pages_->removePages();
    for (int64_t book = 1; book <= static_cast<int64_t>(books_.size()); book++)
        pages_->addPage(pageOf(book));
    pages_->turnTo(static_cast<int>(book_) - 1, /*atOnce=*/true);
}

void NewTalentView::onTalentLearned()
{
    fillPages(); // update the talents' states
    select(currentBook());
    // The player's entry is already that of the next talent.
    auto learned = app.configUtils->getTalent(app.roleModel->getLastTalentEntry() - 1);
    if (auto gifts = app.roleModel->getItemsByDropId(learned ? learned->drop() : 0); !gifts.empty())
        RewardsPanel::show(gifts);
}

}
