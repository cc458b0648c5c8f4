#include "app/views/friends/FriendRow.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/home.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "app/views/common/heads.h"
#include "app/views/common/timeAgo.h"
#include "vz/Text.h"

namespace friends {

/// Called when the player comes back from a duel with a friend: shows the town, and the friends' panel over it.
static void reopenFriends()
{
    app.scene->openView(HOME_VIEW);
    getOrMake(app.friendsModel).requestMainData(FriendsModel::List); // the reply opens the panel
}

FriendRow::FriendRow(const msg::FriendInfo& data, float width)
    : Node(vz::Size{width, HEIGHT}), data_(data), right_(width - 16)
{}

void FriendRow::build()
{
    ground_ = kit::row(*this, {.at = center()}, {size.w, HEIGHT - 6});
    auto head = ground_->add<PlayerHeadIcon>({.at = {46, ground_->center().y}},
                                             PlayerHeadIcon::Data{data_.avatar(), data_.frame(), data_.level()}, 60.f);
    head->onClick = [data = data_] {
        app.chatModel->requestOtherInfo(data.owner(), data.district(),
                                        {.isRobot = data.robot(), .offersComparison = true, .back = reopenFriends});
    };
    auto name = kit::label(*ground_, {.at = {88, 48}, .anchor = {0, .5f}}, data_.name(), style::PAPER.sized(20));
    if (data_.vip())
        kit::tag(*ground_, {.at = {96 + name->size.w, 48}, .anchor = {0, .5f}, .scale = .75f},
                 fmt::format("VIP {}", data_.vip()), "red");
    if (!data_.ability())
        return; // someone from a notification: the list that has the rest is on its way
    auto power = kit::label(*ground_, {.at = {88, 22}, .anchor = {0, .5f}},
                            text(WORD_POWER_OF, {vz::numberSwitch(static_cast<double>(data_.ability()))}),
                            style::PAPER.sized(16).colored(style::COST));
    bool isThere = data_.offline_time() == 0;
    kit::label(*ground_, {.at = {104 + power->size.w, 22}, .anchor = {0, .5f}},
               isThere ? text(WORD_ONLINE) : timeAgo(data_.offline_time()),
               style::PAPER.sized(16).colored(isThere ? style::GAIN : style::INK_LABEL));
}

vz::Button* FriendRow::addButton(int64_t title, std::function<void()> click, kit::ButtonKind kind)
{
    constexpr float WIDTH = 104;
    vz::Vec2 middle{right_ - WIDTH / 2, ground_->center().y};
    right_ -= WIDTH + 6;
    return kit::button(*ground_, {.at = middle}, text(title), kind, std::move(click), WIDTH);
}

}
