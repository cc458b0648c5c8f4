#include "message/activity.pb.h"
#include "message/player.pb.h"
#include "server/Feature.h"

namespace server {

namespace {

/// What is kept of an activity is just what its question gets.
template<class Request, class Reply>
int query(Player& player, const Request&, Reply& reply)
{
    reply = player.state.get<Reply>();
    return 0;
}

Feature feature([] {
    on(query<msg::FundQueryReq, msg::FundQueryRes>);
    on(query<msg::LotteryQueryReq, msg::LotteryQueryRes>);
    on(query<msg::QueryPayBackPlayerReq, msg::QueryPayBackPlayerRes>); // nobody has paid before the game opened
});

}

}
