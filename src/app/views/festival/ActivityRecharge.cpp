#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/manager/toast.h"
#include "app/views/activity/ActivityPanel.h"
#include "app/views/common/BoxRewardsDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/beckon.h"
#include "app/views/common/countDown.h"
#include "app/views/common/purchases.h"
#include "app/views/festival/FestivalPanel.h"
#include "vz/Date.h"
#include "vz/Effect.h"
#include "vz/Screens.h"

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_PREVIEW = 2612,
    TEXT_GREAT = 4510,
    TEXT_A_DAY = 48143,
    TEXT_LEFT = 48144,
    TEXT_OVER = 48145,
    TEXT_LAST = 48149,
    TEXT_DATE = 48150,
    TEXT_PAY = 48151,
    TEXT_CLAIM = 48152,
    TEXT_CLAIMED = 48153,
    TEXT_PERIOD = 48154,
    TEXT_DAILY = 48155,
    TEXT_MIDNIGHT = 48156,
    TEXT_ANEW = 48157,
    TEXT_TODAY = 48158,
    TEXT_DIAMONDS = 48159,
    TEXT_MORE = 48160,
    TEXT_TO_CLAIM = 48161,
    TEXT_ALL_DAYS = 48995,
};

/// Enough paid on each of several days: a prize a day, and a great one for all of them.
class ActivityRecharge : public FestivalPanel
{
public:
    using FestivalPanel::FestivalPanel;
    void build() override;
    void updateUI(const GMActivityDetail& detail) override;

private:
    void prepare();
    void showToday();
    void showDays();
    void showBox(size_t index, Vec2 at);
    void tapBox(size_t index);
    bool isLast(size_t index) const { return index + 1 == days_.size(); }

    std::vector<GMActivityTask> days_; // and after them the great prize
    size_t count_ = 0;                 // of days
    size_t current_ = 0;               // the day that is completed, or is still to be
    int64_t total_ = 0, paid_ = 0;     // diamonds: wanted a day, and bought today
    Node *today_ = nullptr, *boxes_ = nullptr;
    vz::Button* chest_ = nullptr;
};

const vz::Shows<ActivityRecharge> shows{vz::Screen<FestivalPanel::Options>{"ActivityRecharge"}};

int64_t diamondsOf(double hundredths)
{
    return std::llround(hundredths * static_cast<double>(setting("RECHARGE_RATIO")) / 100);
}

void ActivityRecharge::build()
{
    prepare();
    auto money = thingOf(ITEM_DIAMOND_ENTRY).picture;
    auto title = kit::label(*this, {.at = {22, size.h - 32}, .anchor = {0, .5f}}, text(TEXT_A_DAY),
                            style::TITLE.sized(26).colored(vz::Color(0xffe98a)));
    kit::price(*this, {.at = {28 + title->size.w, size.h - 32}, .anchor = {0, .5f}}, money, std::to_string(total_),
               style::TITLE.sized(26).colored(vz::Color(0xffe98a)));
    kit::label(*this, {.at = {22, size.h - 64}, .anchor = {0, .5f}}, vz::format(text(TEXT_ALL_DAYS), count_),
               style::LABEL.sized(18));

    auto rays = add<vz::Sprite>({.at = {150, 300}}, "ui/fx_rays");
    rays->size = {290, 290};
    rays->run(vz::forever(vz::rotateBy(360, 20)));
    chest_ = add<vz::Button>({.at = {150, 306}}, vz::Button::Options{.picture = "ui/item_chest_5", .size = {190, 190}});
    chest_->onClick = [this] {
        if (!days_.empty())
            tapBox(days_.size() - 1);
    };
    kit::tag(*this, {.at = {150, 196}, .z = 2}, text(TEXT_GREAT), "red");

    today_ = add<Node>({.at = {296, 122}, .anchor = {0, 0}}, Size{size.w - 308, size.h - 216});
    boxes_ = add<Node>({.at = {12, 12}, .anchor = {0, 0}}, Size{size.w - 24, 100});
    updateUI(detail_);
}

void ActivityRecharge::updateUI(const GMActivityDetail& detail)
{
    FestivalPanel::updateUI(detail);
    prepare();
    if (days_.empty())
        return;
    showToday();
    showDays();
    chest_->setPicture(days_.back().state == GMActivityTask::Done ? "ui/star_box_open" : "ui/item_chest_5");
}

void ActivityRecharge::prepare()
{
    days_ = detail_.tasks2;
    std::ranges::stable_sort(days_, {}, &GMActivityTask::sort);
    int64_t last = 0;
    for (auto& day : days_)
        last = std::max(last, day.args.empty() ? 0 : day.args[0]);
    count_ = std::min(static_cast<size_t>(last), days_.size());
    if (!count_)
        return days_.clear();

    // Second and fourth say how much was paid on which day.
    enum { MONEY = 1, DAY = 3, FIELDS };
    auto payment = vz::split(days_[0].now_arg, ",");
    auto now = app.timeUtils.getDateBySec();
    bool isToday =
        payment.size() >= FIELDS && payment[DAY] == fmt::format("{:04}{:02}{:02}", now.year, now.month, now.day);
    total_ = diamondsOf(static_cast<double>(days_[0].total_progress));
    paid_ = isToday ? std::min(total_, diamondsOf(vz::toNumber(payment[MONEY]).value_or(0))) : 0;

    auto open = std::ranges::find(days_, GMActivityTask::NotYet, &GMActivityTask::state);
    current_ = std::min(static_cast<size_t>(open - days_.begin()), count_ - 1);
    if (open != days_.end() && paid_ >= total_ && open != days_.begin())
        current_ = static_cast<size_t>(open - days_.begin()) - 1;
}

void ActivityRecharge::showToday()
{
    auto& day = days_[current_];
    auto& box = *today_;
    box.removeChildren();
    kit::field(box, {.at = box.center()}, box.size);
    float y = box.size.h - 24;
    auto line = [&](const std::string& words, vz::Color color = style::CREAM) {
        auto label = kit::label(box, {.at = {16, y}, .anchor = {0, .5f}}, words, style::LABEL.sized(18).colored(color));
        label->shrinkTo(box.size.w - 32, 12);
        y -= 28;
        return label;
    };
    auto date = [](int64_t time) { return vz::dateText(text(TEXT_DATE), app.timeUtils.getDateBySec(time)); };
    line(fmt::format("{} {}-{}", text(TEXT_PERIOD), date(detail_.start_time), date(detail_.end_time)));
    auto left = line("");
    countDown(*left, detail_.end_time, text(TEXT_LEFT), [left] { left->setText(text(TEXT_OVER)); });
    if (left->text().empty())
        left->setText(text(TEXT_OVER));
    line(text(TEXT_DAILY) + text(TEXT_MIDNIGHT) + text(TEXT_ANEW), vz::Color(0xb9c8ff));
    line(fmt::format("{}{}{}", text(TEXT_TODAY), paid_, text(TEXT_DIAMONDS)), vz::Color(0x8be07a));
    if (paid_ < total_)
        line(fmt::format("{}{}{}", text(TEXT_MORE), total_ - paid_, text(TEXT_TO_CLAIM)));
    showPrizes(box, {.at = {box.size.w / 2, 102}, .anchor = {.5f, .5f}}, day.prizes, 70, 80);

    bool canClaim = day.state == GMActivityTask::Ready, isDone = day.state == GMActivityTask::Done;
    auto button = kit::button(
        box, {.at = {box.size.w / 2, 34}},
        text(canClaim ? TEXT_CLAIM
             : isDone ? TEXT_CLAIMED
                      : TEXT_PAY),
        kit::ButtonKind::SmallYellow,
        [this, canClaim] { canClaim ? ask(days_[current_]) : gotoRecharge(RECHARGE_PRODUCTS); }, 200);
    button->setEnabled(!isDone);
    if (canClaim)
        kit::dot(*button);
}

void ActivityRecharge::showDays()
{
    constexpr float FROM = 10, GREAT = 112;
    boxes_->removeChildren();
    kit::field(*boxes_, {.at = boxes_->center()}, boxes_->size);
    bool hasGreat = days_.size() > count_;
    float width = boxes_->size.w - FROM - (hasGreat ? GREAT : 40);
    auto bar = kit::bar(*boxes_, {.at = {FROM, 26}, .anchor = {0, .5f}}, kit::Bar::Experience, {width, 20});
    float part = days_[current_].state != GMActivityTask::NotYet ? 1
                 : total_ > 0 ? static_cast<float>(paid_) / static_cast<float>(total_)
                              : 0;
    bar->setPercent(100 * (static_cast<float>(current_) + part) / static_cast<float>(count_));
    for (size_t i = 0; i < count_; i++)
        showBox(i, {FROM +
                        width * static_cast<float>(days_[i].args.empty() ? 0 : days_[i].args[0]) /
                            static_cast<float>(count_) -
                        14,
                    52});
    if (!hasGreat || days_.back().prizes.empty())
        return;
    auto icon = itemOf(days_.back().prizes[0], 64);
    icon->onClick = [this](Item&) { tapBox(days_.size() - 1); };
    boxes_->add({.at = {boxes_->size.w - 48, 58}, .anchor = {.5f, .5f}, .z = 1}, icon);
    kit::label(*boxes_, {.at = {boxes_->size.w - 48, 14}, .z = 1}, text(TEXT_LAST), style::LABEL.sized(16));
}

void ActivityRecharge::showBox(size_t index, Vec2 at)
{
    auto state = days_[index].state;
    bool isLastDay = index + 1 == count_;
    auto box = boxes_->add<vz::Button>({.at = at, .z = 1},
                                       vz::Button::Options{.picture = state == GMActivityTask::Done ? "ui/star_box_open"
                                                                      : index == 0                  ? "ui/star_box_shut"
                                                                      : isLastDay                   ? "ui/item_chest_5"
                                                                                                    : "ui/item_chest_3",
                                                           .size = {58, 58}});
    box->onClick = [this, index] { tapBox(index); };
    if (state != GMActivityTask::Ready)
        return;
    kit::dot(*box);
    box->add<vz::Effect>({.at = box->center(), .z = -1}, "effects/new_effect_chest_a/skeleton")->play("effect", true);
    box->run(beckon(3));
}

/// What can't be claimed shows what is in it. The great one opens first.
void ActivityRecharge::tapBox(size_t index)
{
    auto& day = days_[index];
    if (day.state != GMActivityTask::Ready)
        return void(vz::make<BoxRewardsDialog>(text(TEXT_PREVIEW), day.prizes)->open());
    if (!isLast(index))
        return ask(day);
    constexpr int OPENING = 1;
    if (chest_->isRunning(OPENING))
        return;
    chest_->run(vz::seq(vz::rotateTo(-8, .08f), vz::rotateTo(8, .08f), vz::rotateTo(0, .08f), vz::scaleTo(1.2f, .2f),
                        vz::scaleTo(1, .1f), vz::call([this, day] { ask(day); })),
                OPENING);
}

}
