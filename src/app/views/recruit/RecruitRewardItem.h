#pragma once
#include "app/views/common/kit.h"
#include "message/common.pb.h"

class HeroModel;

namespace recruit {

/// Somebody to be shown who needn't be there: a hero as he comes.
std::shared_ptr<HeroModel> previewOf(int64_t hero);

/// One prize of a draw as a card: a hero, or a thing with its amount.
class RecruitRewardItem : public vz::Node
{
public:
    static constexpr vz::Size SIZE{166, 204};

    RecruitRewardItem(const msg::ClientPrizeEntry& prize, bool isNew);
    void build() override;

    bool isHero() const { return hero_ != nullptr; }
    int64_t quality() const { return quality_; }

private:
    void showThing();

    msg::ClientPrizeEntry prize_;
    bool isNew_;
    int64_t quality_;
    std::shared_ptr<HeroModel> hero_;
};

}
