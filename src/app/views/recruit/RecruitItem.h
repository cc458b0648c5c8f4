#pragma once
#include "app/models/recruit/RecruitModel.h"
#include "app/views/common/kit.h"

namespace recruit {

/// A pool in the list.
struct RecruitPoolRow
{
    int classType;
    int64_t entry;
    int64_t name;
    int64_t quality; // the colour of its card
};

/// The card of a pool. Once it is unfolded, the heroes that it can bring are shown beside it.
class RecruitItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{356, 404};

    RecruitItem(const RecruitPoolRow& row, std::shared_ptr<RecruitModel> model);
    void build() override;
    bool touched(const vz::Touch& touch) override;

    void moveToPosition(vz::Vec2 to, std::function<void()> arrived = {});
    void unfoldAction(bool unfolds);
    const RecruitPoolRow& row() const { return row_; }

private:
    void refresh();
    void showPoolHeroes();
    void showGuaranteeProgress(vz::Node& window);

    RecruitPoolRow row_;
    std::shared_ptr<RecruitModel> model_;
    vz::Node* free_ = nullptr;
    vz::Node* dot_ = nullptr; // free, or to be paid with tickets that the player has
    vz::Label* wait_ = nullptr;
    vz::Node* details_ = nullptr;
    bool isUnfolded_ = false;
};

}
