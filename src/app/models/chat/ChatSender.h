/*
 * Turns the sender's positional arguments into named fields: the name comes from place 0, the
 * numbers from places 1 to 5, so the order must match the message.
 */
#pragma once
#include "message/friends.pb.h"
#include "message/ranking.pb.h"
#include "vz/Text.h"

/// The sender of a chat line, read from the arguments that the server adds.
struct ChatSender
{
    int64_t id = 0; // 0: the server itself
    std::string name;
    int64_t avatar = 0;
    int64_t frame = 0;
    int64_t level = 0;
    int64_t vip = 0;
    int64_t district = 0;

    static ChatSender of(const msg::ClientTalkMessage& line)
    {
        auto& sender = line.sender();
        // Missing or non-numeric arguments count as 0. With three arguments, `fact(3)` fails the
        // bounds check and the level is 0.
        auto fact = [&](int place) {
            return place < sender.args_size() ? static_cast<int64_t>(vz::toNumber(sender.args(place)).value_or(0)) : 0;
        };
        return {.id = sender.id(),
                .name = sender.args().empty() ? "" : sender.args(0),
                .avatar = fact(1),
                .frame = fact(2),
                .level = fact(3),
                .vip = fact(4),
                .district = fact(5)};
    }
};

msg::FriendInfo partnerOf(const msg::QueryPlayerInfoRes& player);
