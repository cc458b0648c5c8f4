#include "app/views/common/countDown.h"
#include "app/config/Template.h"
#include "app/manager/App.h"
#include "vz/Clock.h"

namespace {

/// A child of the label, so that it ends with it.
class Count : public vz::Node
{
public:
    Count(vz::Label& label, int64_t end, std::function<std::string(int64_t)> say, std::function<void()> over)
        : label_(label), end_(end), say_(std::move(say)), over_(std::move(over))
    {
        every(1, [this] { tick(); });
    }

    void show() { label_.setText(say_(end_ - vz::Clock::get().serverTime())); }

private:
    void tick()
    {
        if (vz::Clock::get().serverTime() < end_)
            return show();
        label_.setText("");
        auto over = std::move(over_);
        remove();
        if (over)
            over();
    }

    vz::Label& label_;
    int64_t end_;
    std::function<std::string(int64_t)> say_;
    std::function<void()> over_;
};

}

void countDown(vz::Label& label, int64_t end, const std::string& words, std::function<void()> over)
{
    auto say = [words](int64_t seconds) {
        auto left = app.timeUtils.getTimeStr4_2_diff(seconds); // "01:59:59", or with the days before it
        return words.find("%{1}") == std::string::npos ? words + left : fillText(words, {left});
    };
    countDown(label, end, say, std::move(over));
}

void countDown(vz::Label& label, int64_t end, std::function<std::string(int64_t)> say, std::function<void()> over)
{
    auto last = std::ranges::find_if(label.children(), [](auto& child) { return dynamic_cast<Count*>(child.get()); });
    if (last != label.children().end())
        (*last)->remove();
    label.setText("");
    if (end > vz::Clock::get().serverTime())
        label.add<Count>({}, label, end, std::move(say), std::move(over))->show();
}
