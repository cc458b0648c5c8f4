#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/common/wiggle.h"
#include "app/views/festival/FestivalPanel.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Effect.h"
#include "vz/Screens.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_GREAT = 4510,
    TEXT_A_DAY = 48143,
    TEXT_LAST = 48149,
    TEXT_DATE = 48150,
    TEXT_PAY = 48151,
    TEXT_PERIOD = 48154,
    TEXT_DAILY = 48155,
    TEXT_MIDNIGHT = 48156,
    TEXT_TODAY = 48158,
    TEXT_MORE = 48160,
    TEXT_TO_CLAIM = 48161,
    TEXT_ALL_DAYS = 48995,
};

constexpr Vec2 GREAT{152, 322}; // centre of the large box

/// Purchases on several days: a prize for each day with enough of them, and a large one for all days.
class ActivityRecharge : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

private:
    void showStage();
    void readDetail();
    void readToday();
    void showToday();
    void showTodayButton();
    void showDays();
    void showBox(size_t index, Vec2 at);
    const char* boxPicture(size_t index) const;
    float paidPart() const;
    void tapBox(size_t index);
    /// The large box holds the last of the prizes.
    bool isInLargeBox(size_t index) const { return index + 1 == days_.size(); }
    bool canEarnLargePrize() const;

    std::vector<GMActivityTask> days_; // followed by the large prize
    size_t count_ = 0;                 // number of days
    size_t current_ = 0;               // the day that today's payments are for
    int64_t total_ = 0, paid_ = 0;     // in diamonds: needed per day, and bought today
    Node *today_ = nullptr, *boxes_ = nullptr;
    vz::Sprite* glow_ = nullptr; // behind the large box
    vz::Button* largeBox_ = nullptr;
};

const vz::RegisterScreen<ActivityRecharge> registration{vz::Screen<FestivalPanel::Options>{"ActivityRecharge"}};

int64_t diamondsOf(double hundredths)
{
    return std::llround(hundredths * static_cast<double>(setting("RECHARGE_RATIO")) / 100);
}

/// The day that a row is for, from 1.
int64_t dayOf(const GMActivityTask& row)
{
    return row.args.empty() ? 0 : row.args[0];
}

void ActivityRecharge::build()
{
    readDetail();
    auto money = displayInfo(ITEM_DIAMOND_ENTRY).picture;
    auto title = kit::label(*this, {.at = {22, size.h - 32}, .anchor = {0, .5f}}, text(TEXT_A_DAY),
                            style::TITLE.sized(26).colored(vz::Color(0xffe98a)));
    kit::price(*this, {.at = {28 + title->size.w, size.h - 32}, .anchor = {0, .5f}}, money, std::to_string(total_),
               style::TITLE.sized(26).colored(vz::Color(0xffe98a)));
    if (canEarnLargePrize())
        kit::label(*this, {.at = {22, size.h - 64}, .anchor = {0, .5f}}, vz::format(text(TEXT_ALL_DAYS), count_),
                   style::LABEL.sized(18));

    showStage();
    largeBox_ =
        add<vz::Button>({.at = GREAT, .z = 1}, vz::Button::Options{.picture = "ui/item_box_5", .size = {216, 216}});
    largeBox_->onClick = [this] {
        if (!days_.empty())
            tapBox(days_.size() - 1);
    };
    kit::tag(*this, {.at = {GREAT.x, 184}, .z = 2, .scale = 1.25f}, text(canEarnLargePrize() ? TEXT_GREAT : WORD_OVER),
             "red");

    today_ = add<Node>({.at = {size.w - 8, size.h - 88}, .anchor = {1, 1}}, Size{296, 300});
    boxes_ = add<Node>({.at = {6, 6}, .anchor = {0, 0}}, Size{size.w - 12, 124});
    updateUI(detail_);
}

void ActivityRecharge::showStage()
{
    constexpr float FRAME = 6;
    auto hall =
        add<Node>({.at = {FRAME, FRAME}, .anchor = {0, 0}, .z = -5}, Size{size.w - 2 * FRAME, size.h - 2 * FRAME});
    const Vec2 middle = GREAT - Vec2{FRAME, FRAME};
    hall->clips = true;
    hall->add<vz::Sprite>({.at = hall->center()}, "ui/festival_hall")->size = hall->size;
    auto rays = hall->add<vz::Sprite>({.at = middle}, "ui/fx_rays");
    rays->size = {900, 900};
    rays->opacity = .35f;
    rays->run(vz::forever(vz::rotateBy(360, 60)));
    glow_ = hall->add<vz::Sprite>({.at = middle}, "ui/light_round_white");
    glow_->size = {430, 430};
    hall->add<vz::Sprite>({.at = {middle.x, 184}}, "ui/ranking_pedestal")->size = {250, 118};
    constexpr std::pair<Vec2, float> SPARKS[] = {
        {{-122, 62}, .8f}, {{112, 78}, .76f}, {{110, -46}, .7f}, {{-108, -62}, .5f}};
    for (auto& [off, scale] : SPARKS) {
        float seconds = scale; // larger sparks twinkle more slowly
        hall->add<vz::Sprite>({.at = middle + off, .scale = scale}, "ui/fx_spark")
            ->run(vz::forever(seq(vz::wait(3 + 3 * seconds), vz::fadeTo(.5f, seconds), vz::fadeTo(1, seconds))));
    }
}

void ActivityRecharge::updateUI(const GMActivityDetail& detail)
{
    FestivalPanel::updateUI(detail);
    readDetail();
    if (days_.empty())
        return;
    showToday();
    showDays();
    bool isDone = days_.back().state == GMActivityTask::Done;
    largeBox_->setPicture(isDone ? "ui/star_box_open" : "ui/item_box_5");
    glow_->visible = !isDone;
}

/// Reads the rows: one for each day, then the one for the large prize. The highest day in them is the number of days.
void ActivityRecharge::readDetail()
{
    days_ = detail_.tasks2; // those for paying on several days; `tasks` has all other kinds
    std::ranges::stable_sort(days_, {}, &GMActivityTask::sort);
    int64_t last = 0;
    for (auto& day : days_)
        last = std::max(last, dayOf(day));
    count_ = std::min(static_cast<size_t>(last), days_.size());
    if (count_)
        readToday();
    else
        days_.clear();
}

/// Reads how much the player has paid today, and which day of the activity that is for.
void ActivityRecharge::readToday()
{
    // The second field is the payment, the fourth one its day.
    enum { MONEY = 1, DAY = 3, FIELDS };
    auto payment = vz::split(days_[0].now_arg, ",");
    auto now = app.timeUtils.getDateBySec();
    bool isToday = payment.size() >= FIELDS && payment[DAY] == std::to_string(now.yyyymmdd());
    total_ = diamondsOf(static_cast<double>(days_[0].total_progress));
    paid_ = isToday ? std::min(total_, diamondsOf(vz::toNumber(payment[MONEY]).value_or(0))) : 0;

    // The first day without enough payments; but once today's suffice, today stays the current one.
    auto open = std::ranges::find(days_, GMActivityTask::NotYet, &GMActivityTask::state);
    auto paidDays = static_cast<size_t>(open - days_.begin());
    bool isTodayPaid = paidDays > 0 && paid_ >= total_;
    current_ = std::min(isTodayPaid ? paidDays - 1 : paidDays, count_ - 1);
}

/// False when too few days are left to pay on.
bool ActivityRecharge::canEarnLargePrize() const
{
    bool isTodayPaid = total_ > 0 && paid_ >= total_;
    int64_t daysLeft = vz::daysBetween(vz::Clock::get().serverTime(), detail_.end_time) - isTodayPaid;
    auto paidDays = std::ranges::count_if(days_, [](auto& day) { return day.state != GMActivityTask::NotYet; });
    return paidDays + daysLeft >= static_cast<int64_t>(count_);
}

/// The activity's time, today's progress, its prizes, and a button.
void ActivityRecharge::showToday()
{
    constexpr float LEFT = 18;
    auto& box = *today_;
    box.removeChildren();
    kit::row(box, {.at = box.center()}, box.size);
    auto line = [&](float y, const std::string& words, float size, vz::Color color = style::INK) {
        auto label =
            kit::label(box, {.at = {LEFT, y}, .anchor = {0, .5f}}, words, style::PAPER.sized(size).colored(color));
        label->shrinkTo(box.size.w - 2 * LEFT, 12);
        return label;
    };
    auto date = [](int64_t time) { return vz::dateText(text(TEXT_DATE), app.timeUtils.getDateBySec(time)); };
    line(280, fmt::format("{} {}-{}", text(TEXT_PERIOD), date(detail_.start_time), date(detail_.end_time - 1)), 16,
         style::INK_LABEL);
    auto left = line(258, "", 16, style::INK_LABEL);
    countDown(*left, detail_.end_time, text(WORD_ENDS_IN), [left] { left->setText(text(WORD_EVENT_ENDED)); });
    if (left->text().empty()) // it had ended before
        left->setText(text(WORD_EVENT_ENDED));
    line(230, fmt::format("{}{}{}", text(TEXT_TODAY), paid_, text(WORD_DIAMONDS)), 20, style::GAIN);
    auto bar = kit::bar(box, {.at = {box.size.w / 2, 206}}, kit::Bar::Experience, {260, 22});
    bar->setPercent(total_ > 0 ? 100 * static_cast<float>(paid_) / static_cast<float>(total_) : 0);
    kit::label(*bar, {.at = bar->center(), .z = 2}, fmt::format("{}/{}", paid_, total_), style::LABEL.sized(18));
    if (paid_ < total_)
        line(180, fmt::format("{}{}{}", text(TEXT_MORE), total_ - paid_, text(TEXT_TO_CLAIM)), 19);
    showPrizes(box, {.at = {box.size.w / 2, 122}, .anchor = {.5f, .5f}}, days_[current_].prizes, 78, 92);
    showTodayButton();
}

/// Claims the prize of the current day or, before it has been earned, leads to the products.
void ActivityRecharge::showTodayButton()
{
    auto& day = days_[current_];
    bool canClaim = day.state == GMActivityTask::Ready, isDone = day.state == GMActivityTask::Done;
    auto button = kit::button(
        *today_, {.at = {today_->size.w / 2, 42}},
        text(canClaim ? WORD_CLAIM_PRIZES
             : isDone ? WORD_PRIZES_CLAIMED
                      : TEXT_PAY),
        kit::ButtonKind::Yellow,
        [this, canClaim] { canClaim ? claimOrBuy(days_[current_]) : gotoRecharge(RECHARGE_PRODUCTS); }, 212);
    button->setEnabled(!isDone);
    if (canClaim)
        kit::dot(*button);
}

/// How much of the current day is paid, from 0 to 1.
float ActivityRecharge::paidPart() const
{
    if (days_[current_].state != GMActivityTask::NotYet)
        return 1;
    return total_ > 0 ? static_cast<float>(paid_) / static_cast<float>(total_) : 0;
}

/// A bar from the first day to the last, with each day's box above it, and the large prize at its end.
void ActivityRecharge::showDays()
{
    constexpr float FROM = 20, PRIZE = 120;
    boxes_->removeChildren();
    kit::field(*boxes_, {.at = boxes_->center()}, boxes_->size);
    kit::label(*boxes_, {.at = {FROM, 18}, .anchor = {0, .5f}},
               text(TEXT_DAILY) + text(TEXT_MIDNIGHT) + text(WORD_START_ANEW),
               style::LABEL.sized(16).colored(vz::Color(0xd4deff)));
    bool hasGreat = days_.size() > count_;
    float width = boxes_->size.w - FROM - (hasGreat ? PRIZE : 40);
    auto bar = kit::bar(*boxes_, {.at = {FROM, 50}, .anchor = {0, .5f}}, kit::Bar::Experience, {width, 22});
    bar->setPercent(100 * (static_cast<float>(current_) + paidPart()) / static_cast<float>(count_));
    for (size_t i = 0; i < count_; i++) {
        auto day = static_cast<float>(dayOf(days_[i]));
        showBox(i, {FROM + width * day / static_cast<float>(count_) - 26, 74});
    }
    if (!hasGreat || days_.back().prizes.empty())
        return;
    auto icon = itemOf(days_.back().prizes[0], 74);
    icon->onClick = [this](Item&) { tapBox(days_.size() - 1); };
    boxes_->add({.at = {boxes_->size.w - 55, 80}, .anchor = {.5f, .5f}, .z = 1}, icon);
    kit::label(*boxes_, {.at = {boxes_->size.w - 55, 24}, .z = 1}, text(canEarnLargePrize() ? TEXT_LAST : WORD_OVER),
               style::LABEL.sized(18).colored(vz::Color(0xffe98a)));
}

const char* ActivityRecharge::boxPicture(size_t index) const
{
    bool isFirstDay = index == 0, isLastDay = index + 1 == count_;
    if (days_[index].state == GMActivityTask::Done)
        return "ui/star_box_open";
    if (isFirstDay)
        return "ui/star_box_shut";
    return isLastDay ? "ui/item_box_5" : "ui/item_box_3";
}

void ActivityRecharge::showBox(size_t index, Vec2 at)
{
    auto state = days_[index].state;
    bool isLastDay = index + 1 == count_;
    if (index == current_ && state != GMActivityTask::Done)
        boxes_->add<vz::Sprite>({.at = at}, "ui/light_round_white")->size = {104, 104};
    auto box = boxes_->add<vz::Button>(
        {.at = at, .z = 1},
        vz::Button::Options{.picture = boxPicture(index), .size = isLastDay ? Size{76, 76} : Size{62, 62}});
    box->onClick = [this, index] { tapBox(index); };
    if (state != GMActivityTask::Ready)
        return;
    kit::dot(*box);
    box->add<vz::Effect>({.at = box->center(), .z = -1}, "effects/new_effect_chest_a/skeleton")
        ->play("effect", vz::LOOPS);
    box->run(wiggle(3));
}

/// Claims a prize, or shows what it contains. The large box first plays its animation.
void ActivityRecharge::tapBox(size_t index)
{
    auto& day = days_[index];
    if (day.state != GMActivityTask::Ready)
        return void(vz::make<BoxRewardsDialog>(text(WORD_PRIZES_WON), day.prizes)->open());
    if (!isInLargeBox(index))
        return claimOrBuy(day);
    constexpr int OPENING = 1;
    if (largeBox_->isRunning(OPENING)) // the request follows at its end
        return;
    largeBox_->run(vz::seq(vz::rotateTo(-8, .08f), vz::rotateTo(8, .08f), vz::rotateTo(0, .08f), vz::scaleTo(1.2f, .2f),
                           vz::scaleTo(1, .1f), vz::call([this, day] { claimOrBuy(day); })),
                   OPENING);
}

}
