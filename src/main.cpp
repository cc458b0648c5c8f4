#include "app/scenes/MyApp.h"
#include <chrono>
#include <thread>

/// Thirty times a second: let time pass, then draw.
int main()
{
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::duration<double> FRAME{1 / 30.0};
    constexpr double LONGEST_STEP = 0.25; // after a pause of the whole machine

    MyApp game({});
    auto last = Clock::now();
    for (bool open = true; open;) {
        auto now = Clock::now();
        std::chrono::duration<double> passed = now - last;
        last = now;
        open = game.step(std::min(passed.count(), LONGEST_STEP));
        game.draw();
        std::this_thread::sleep_until(now + FRAME);
    }
}
