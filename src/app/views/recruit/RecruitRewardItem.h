#pragma once
#include "app/views/common/kit.h"
#include "message/common.pb.h"

class HeroModel;

namespace recruit {

inline constexpr int64_t RARE = 5; // quality from which on prizes shine, and the screen shakes

/// A hero with initial values, for showing one that the player may not have.
std::shared_ptr<HeroModel> previewOf(int64_t hero);

/// A card for a prize of a draw: a hero, or an item with its amount.
class RecruitRewardItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{166, 204};

    RecruitRewardItem(const msg::ClientPrizeEntry& prize, bool isNew);
    void build() override;

    bool isHero() const { return hero_ != nullptr; }
    int64_t quality() const { return quality_; }

private:
    void showItem();

    msg::ClientPrizeEntry prize_;
    bool isNew_;
    int64_t quality_;
    std::shared_ptr<HeroModel> hero_;
};

}
