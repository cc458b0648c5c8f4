#pragma once
#include "app/models/arena/ArenaModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/Item.h"

namespace arena {

/// A prize's card: claimable, claimed, or not reached yet.
class AwardRender : public vz::Node
{
public:
    static constexpr vz::Size SIZE{238, 378};
    enum State { NotYet, Ready, Claimed };
    struct Options
    {
        std::string title;
        int quality = 3;
        Prizes awards = {};
        State state = NotYet;
        msg::RankAwardFriendInfo friendInfo = {}; // friends who have reached it
        std::function<void()> claim = {};
        std::string notReachedText = {}; // text for a prize that isn't reached yet
    };
    explicit AwardRender(Options options);
    void build() override;

    void show(State state);
    void showFriends(const msg::RankAwardFriendInfo& friends);
    vz::Button* claimButton() const { return claim_; }

private:
    void showPrizes();

    Options options_;
    vz::Node* content_ = nullptr;
    vz::Node* friend_ = nullptr;
    vz::Button* claim_ = nullptr;
    vz::Label* stamp_ = nullptr;
    vz::Label* notReachedLabel_ = nullptr;
};

}
