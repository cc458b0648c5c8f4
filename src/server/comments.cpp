#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/heroes.h"
#include "app/rules/protocol.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "vz/Text.h"
#include "vz/trim.h"

// What players write about heroes, for everybody on the server. Each player has one comment on a topic.

namespace server {

namespace {

constexpr int MAXIMUM = 50;
constexpr size_t MAX_LETTERS = 60;

/// The key under which a topic is saved: a hero's entry, or -1 for the one about all heroes. 0 when there is no such
/// topic.
int64_t keyOf(std::string_view topic)
{
    constexpr std::string_view PREFIX = TOPIC_PREFIX_HERO;
    constexpr int64_t ABOUT_ALL = -1, NONE = 0;
    auto number = topic.starts_with(PREFIX) ? vz::toNumber(topic.substr(PREFIX.size())) : std::nullopt;
    if (!number)
        return NONE;
    auto hero = static_cast<int64_t>(*number);
    if (topic != PREFIX.data() + std::to_string(hero)) // another spelling, such as 07
        return NONE;
    if (hero == 0)
        return ABOUT_ALL;
    return tables().getHeroInfoByEntry(hero) ? hero : NONE;
}

/// Older worlds have all topics in one message.
void splitOldMessage(State& state)
{
    if (state.get<save::Topics>().topics().empty())
        return;
    auto& topics = *state.change<save::Topics>().mutable_topics();
    for (auto& [key, topic] : topics)
        if (int64_t number = keyOf(key))
            state.change<save::Topic>(number).Swap(&topic);
    topics.clear();
}

int64_t countVotes(const save::Topic::Comment& comment, bool isUp)
{
    return std::ranges::count_if(comment.votes(), [&](auto& vote) { return vote.second == isUp; });
}

/// A comment as the reader sees it: with the votes, the reader's own vote, and the author.
msg::TopicComment describe(Player& reader, const save::Topic::Comment& comment)
{
    constexpr int64_t OTHERS = 1, OWN = 2;
    msg::TopicComment told;
    told.set_id(comment.id());
    told.set_owner(comment.player());
    told.set_content(comment.content());
    told.set_created(comment.created());
    told.set_device(comment.device());
    told.set_up(countVotes(comment, /*isUp=*/true));
    told.set_down(countVotes(comment, /*isUp=*/false));
    auto ownVote = comment.votes().find(reader.info().id());
    bool hasVoted = ownVote != comment.votes().end();
    told.set_is_up(hasVoted && ownVote->second);
    told.set_is_down(hasVoted && !ownVote->second);
    told.set_kind(comment.player() == reader.info().id() ? OWN : OTHERS);
    if (auto author = reader.server.player(comment.player())) {
        told.set_name(author->info().nickname());
        told.set_avater(author->info().avatar());
        told.set_frame(author->info().frame());
        told.set_level(author->level());
    }
    return told;
}

int query(Player& player, const msg::TopicQueryCommentReq& request, msg::TopicQueryCommentRes& reply)
{
    reply.set_topic_key(request.topic_key());
    splitOldMessage(player.server.state);
    for (auto& comment : player.server.state.get<save::Topic>(keyOf(request.topic_key())).comments())
        *reply.add_comments() = describe(player, comment);
    // The most liked come first.
    std::ranges::stable_sort(*reply.mutable_comments(), std::greater(), [](auto& comment) { return comment.up(); });
    reply.set_len(reply.comments_size());
    return 0;
}

int vote(Player& player, const msg::TopicReviewCommentReq& request, msg::TopicReviewCommentRes& reply)
{
    int64_t topic = keyOf(request.topic_key());
    splitOldMessage(player.server.state);
    auto& comments = *player.server.state.change<save::Topic>(topic).mutable_comments();
    auto comment = std::ranges::find(comments, request.id(), &save::Topic::Comment::id);
    if (comment == comments.end())
        return proto::NOT_FOUND;
    auto& votes = *comment->mutable_votes();
    auto own = votes.find(player.info().id());
    if (own != votes.end() && own->second == request.up_down())
        votes.erase(own); // a second tap takes it back
    else
        votes[player.info().id()] = request.up_down();
    auto now = describe(player, *comment);
    reply.set_topic_key(request.topic_key());
    reply.set_id(now.id());
    reply.set_up(now.up());
    reply.set_down(now.down());
    reply.set_is_up(now.is_up());
    reply.set_is_down(now.is_down());
    return 0;
}

/// A new comment replaces the player's old one. On a full topic the oldest goes.
int submit(Player& player, const msg::TopicSubmitCommentReq& request, msg::TopicSubmitCommentRes& reply)
{
    int64_t topic = keyOf(request.topic_key());
    auto& content = request.content();
    if (!topic || content.empty() || vz::hasControls(content) || vz::countLetters(content) > MAX_LETTERS)
        return proto::NOT_FOUND;
    splitOldMessage(player.server.state);
    auto& comments = *player.server.state.change<save::Topic>(topic).mutable_comments();
    auto own = std::ranges::find(comments, player.info().id(), &save::Topic::Comment::player);
    if (own != comments.end())
        comments.erase(own);
    else if (comments.size() >= MAXIMUM)
        comments.erase(comments.begin());
    auto& comment = *comments.Add();
    comment.set_id(player.server.newId());
    comment.set_player(player.info().id());
    comment.set_content(content);
    comment.set_created(player.server.now());
    comment.set_device(std::string(vz::cutLetters(request.device(), 0, MAX_LETTERS)));
    reply.set_topic_key(request.topic_key());
    *reply.mutable_self_comment() = describe(player, comment);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::TopicQueryCommentReq>(query);
    on<msg::TopicReviewCommentReq>(vote);
    on<msg::TopicSubmitCommentReq>(submit);
});

}

}
