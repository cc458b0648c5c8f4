#pragma once
#include "message/friends.pb.h"
#include "message/ranking.pb.h"
#include "vz/Text.h"

/// Who said a line, as the server signs it.
struct Speaker
{
    int64_t id = 0; // 0: the server itself
    std::string name;
    int64_t avatar = 0;
    int64_t frame = 0;
    int64_t level = 0;
    int64_t vip = 0;
    int64_t district = 0;

    static Speaker of(const msg::ClientTalkMessage& line)
    {
        auto& sender = line.sender();
        auto fact = [&](int place) {
            return place < sender.args_size() ? static_cast<int64_t>(vz::toNumber(sender.args(place)).value_or(0)) : 0;
        };
        return {sender.id(), sender.args().empty() ? "" : sender.args(0), fact(1), fact(2), fact(3), fact(4), fact(5)};
    }
};

/// Whom the player talks to, from his card.
msg::FriendInfo partnerOf(const msg::QueryPlayerInfoRes& player);
