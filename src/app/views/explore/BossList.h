#pragma once
#include "app/views/explore/boss.h"

namespace vz {
template<class Record>
class GridView;
}

namespace explore {

/// All bosses that the player and friends have found; those that can still be fought come first.
class BossList : public vz::Node
{
public:
    explicit BossList(ExploreModel& model);
    void build() override;

    std::function<void()> onBack;

private:
    void refresh();
    vz::Ptr<Node> card(const Boss& boss, int place);

    ExploreModel& model_;
    vz::GridView<Boss>* list_ = nullptr;
    vz::Label* own_ = nullptr;
};

}
