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

void stopCountDown(vz::Label& label)
{
    auto isCount = [](auto& child) { return dynamic_cast<Count*>(child.get()) != nullptr; };
    auto running = std::ranges::find_if(label.children(), isCount);
    if (running != label.children().end())
        (*running)->remove();
}

void countDown(vz::Label& label, int64_t end, const std::string& words, std::function<void()> over)
{
    bool containsTime = words.find("%{1}") != std::string::npos; // otherwise the time follows the words
    auto say = [words, containsTime](int64_t seconds) {
        auto left = app.timeUtils.getTimeStr4_2_diff(seconds); // "01:59:59", or with the days before it
        return containsTime ? fillText(words, {left}) : words + left;
    };
    countDown(label, end, say, std::move(over));
}

void countDown(vz::Label& label, int64_t end, std::function<void()> over)
{
    countDown(label, end, "", std::move(over));
}

void countDown(vz::Label& label, int64_t end, std::function<std::string(int64_t)> say, std::function<void()> over)
{
    stopCountDown(label); // the new one replaces it
    label.setText("");
    bool isOver = end <= vz::Clock::get().serverTime(); // then the label stays empty, and `over` isn't called
    if (!isOver)
        label.add<Count>({}, label, end, std::move(say), std::move(over))->show();
}
