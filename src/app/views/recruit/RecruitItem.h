#pragma once
#include "app/models/recruit/RecruitModel.h"
#include "app/views/common/kit.h"

namespace recruit {

/// A pool as the screen lists it.
struct RecruitPoolRow
{
    int classType;
    int64_t entry;
    int64_t name;
    int64_t quality; // the colour of its card
};

/// The card of a pool. Unfolded, who can come stands beside it.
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
    void showWhoComes();
    void showNextSure(vz::Node& window);

    RecruitPoolRow row_;
    std::shared_ptr<RecruitModel> model_;
    vz::Node* free_ = nullptr;
    vz::Node* dot_ = nullptr; // nothing but tickets is asked for
    vz::Label* wait_ = nullptr;
    vz::Node* details_ = nullptr;
    bool isUnfolded_ = false;
};

}
