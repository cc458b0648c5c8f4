#include "app/views/common/countDown.h"
#include "app/config/Template.h"
#include "app/manager/App.h"
#include "vz/Clock.h"

namespace {

/// Hangs on its label, so that it goes with it.
class Count : public vz::Node
{
public:
    Count(vz::Label& label, int64_t end, std::string words, std::function<void()> over)
        : label_(label), end_(end), words_(std::move(words)), over_(std::move(over))
    {
        every(1, [this] { tick(); });
    }

    void show()
    {
        auto left = app.timeUtils.getTimeStr4_2_diff(end_ - vz::Clock::get().serverTime());
        label_.setText(words_.find("%{1}") == std::string::npos ? words_ + left : fillText(words_, {left}));
    }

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
    std::string words_;
    std::function<void()> over_;
};

}

void countDown(vz::Label& label, int64_t end, const std::string& words, std::function<void()> over)
{
    auto last = std::ranges::find_if(label.children(), [](auto& child) { return dynamic_cast<Count*>(child.get()); });
    if (last != label.children().end())
        (*last)->remove();
    label.setText("");
    if (end > vz::Clock::get().serverTime())
        label.add<Count>({}, label, end, words, std::move(over))->show();
}
