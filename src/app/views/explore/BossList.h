#pragma once
#include "app/views/explore/pieces.h"

namespace vz {
template<class Record>
class GridView;
}

namespace explore {

/// All the big ones that the player and his friends have met; those who can still be fought stand first.
class BossList : public vz::Node
{
public:
    explicit BossList(ExploreModel& model);
    void build() override;

    std::function<void()> onBack;

private:
    void fill(bool comesIn);
    vz::Ptr<Node> card(const Boss& boss, int place);

    ExploreModel& model_;
    vz::GridView<Boss>* list_ = nullptr;
    vz::Label* own_ = nullptr;
};

}
