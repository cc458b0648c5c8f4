#include "app/rules/Codec.h"
#include "message/all.pb.h"
#include "message/arena.pb.h"
#include "message/escort.pb.h"
#include "message/options.pb.h"
#include "message/recruit.pb.h"
#include "message/task.pb.h"
#include "message/tournament.pb.h"
#include <gtest/gtest.h>

TEST(Codec, DecodesWhatItHasEncoded)
{
    msg::TaskGetAwardRes reply;
    reply.set_task_entry(0);
    reply.add_prizes()->set_amount(-(int64_t{1} << 40));
    msg::MessageHead head;
    head.set_district(7);

    std::string bytes = encode(reply, head);
    auto packet = decode(bytes);
    ASSERT_TRUE(packet);
    EXPECT_EQ(packet->name(), "TaskGetAwardRes");
    EXPECT_EQ(packet->head.district(), 7);
    auto& read = dynamic_cast<msg::TaskGetAwardRes&>(*packet->body);
    EXPECT_TRUE(read.has_task_entry()) << "0 is not the same as absent";
    EXPECT_FALSE(read.has_player_xp());
    EXPECT_EQ(read.prizes(0).amount(), -(int64_t{1} << 40));

    for (size_t cut = 0; cut < bytes.size(); cut++)
        decode(std::string(bytes, 0, cut)); // must not read beyond the end
    EXPECT_FALSE(decode("\xff\xff\xff\xff\0\0"));
    EXPECT_FALSE(decode(""));
}

TEST(Codec, KeepsTheAddressesOfMessages)
{
    auto address = [](const google::protobuf::Message& message) {
        auto& found = message.GetDescriptor()->options().GetExtension(msg::address);
        return std::pair(found.module(), found.id());
    };
    EXPECT_EQ(address(msg::ArenaBuyTimesReq()), std::pair(5, 4011));
    EXPECT_EQ(address(msg::ArenaEnterRes()), std::pair(5, 4002));
    EXPECT_EQ(address(msg::GlobalTimedHeroQueryLadderRes()), std::pair(203, 4010));
    EXPECT_EQ(address(msg::TransportDirectRes()), std::pair(131, 4038));
    EXPECT_EQ(address(msg::MatchLineupReq()), std::pair(3, 4145));
    EXPECT_EQ(address(msg::QueryActivityReq()), std::pair(3, 4217));
    EXPECT_EQ(address(msg::ActivityMallQueryReq()), std::pair(3, 4283));
    EXPECT_EQ(address(msg::ActivityExchangeQueryReq()), std::pair(3, 4319));
    EXPECT_EQ(address(msg::ActivityRedPointsQueryReq()), std::pair(3, 4323));
    EXPECT_EQ(address(msg::ActivitySimpleDataQueryReq()), std::pair(3, 4329));

    // Each message with an address can be decoded, and a reply's address follows its request's.
    int count = 0;
    auto all = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
    for (int i = 0; i < all->dependency_count(); i++) {
        auto file = all->dependency(i);
        for (int k = 0; k < file->message_type_count(); k++) {
            std::string name = file->message_type(k)->name();
            auto message = newMessage(name);
            if (!address(*message).second)
                continue;
            auto packet = decode(encode(*message, {}));
            ASSERT_TRUE(packet) << name;
            EXPECT_EQ(packet->name(), name);
            count++;
            auto reply = name.ends_with("Req") ? newMessage(name.substr(0, name.size() - 3) + "Res") : nullptr;
            if (reply) {
                EXPECT_EQ(address(*reply), std::pair(address(*message).first, address(*message).second + 1)) << name;
            }
        }
    }
    EXPECT_GT(count, 1000);
}
