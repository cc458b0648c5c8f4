#pragma once
#include "app/views/common/kit.h"

namespace table {
class CarnivalInfo;
}

namespace carnival {

/// A task of the carnival: description, prizes, and a button to go there or claim them.
class CarnivalTask : public vz::Node
{
public:
    static constexpr float HEIGHT = 112;

    CarnivalTask(const table::CarnivalInfo& row, float width, int64_t day);
    void build() override;

private:
    std::string progressText() const;
    void showState();
    enum Look { Blue, Yellow };
    vz::Button* showButton(int64_t title, std::function<void()> click, Look look = Blue);

    const table::CarnivalInfo& row_;
    int64_t day_;
};

/// Shows the prizes of a drop in a row, from the left.
void showPrizes(vz::Node& on, vz::Vec2 at, int64_t drop, float width, float step);

}
