/*
 * Plays one client against the server, sending either invented requests or repeats of ones
 * accepted before. Each request goes through ask, which drives the server and the link until the
 * reply comes and lets the filler learn from whatever arrives, so later guesses rest on earlier
 * answers. Accepted requests are recorded, and one that began a fight is followed at once by
 * attempts to end it. Signing in must come first, because it creates the link that ask uses.
 */
#include "RandomPlayer.h"
#include "../message_types.h"
#include "message/login.pb.h"
#include "server/Feature.h"
#include "server/Server.h"

namespace year {

namespace {

/// All requests that the server answers, but signing in and those of developers.
const std::vector<const Message*>& allRequests()
{
    // Built once, on the first call. The elements are prototypes: callers make their own message
    // with New() and never fill these.
    static const auto requests = [] {
        auto types = allMessages(/*areRequests=*/true);
        std::erase_if(types, [](auto type) {
            auto& name = type->GetDescriptor()->name();
            return !server::handlerOf(*type) || (name.starts_with("Dev") && name != "DevRechargeReq") ||
                   name == "LoginReq" || name == "GameplayReq";
        });
        return types;
    }();
    return requests;
}

// Looks only at direct fields, not deeper ones. For a field that isn't a message, message_type()
// is null and so never matches.
bool hasPart(const google::protobuf::Descriptor& type, const google::protobuf::Descriptor& part)
{
    for (int i = 0; i < type.field_count(); i++)
        if (type.field(i)->message_type() == &part)
            return true;
    return false;
}

}

RandomPlayer::RandomPlayer(Context& context, std::string name, uint64_t seed)
    : name(std::move(name)), context_(context), filler_(seed)
{}

void RandomPlayer::signIn()
{
    link_ = std::make_unique<vz::TcpConnection>("127.0.0.1", std::to_string(context_.server.port()));
    msg::GameplayReq login;
    login.mutable_login_info()->set_username(name);
    login.mutable_login_info()->set_token(name + "'s key");
    if (ask(login) != 0)
        return context_.addFault(fmt::format("{}: can't sign in", name));
    role = context_.server.playerOf(name);
    // Asking these also teaches the filler the player's own numbers before he guesses anything.
    for (const Message* question : std::initializer_list<const Message*>{
             &msg::QueryMyselfReq::default_instance(), &msg::QueryMyselfHeroReq::default_instance(),
             &msg::QueryMyselfStageReq::default_instance(), &msg::QueryMyselfActivityReq::default_instance()})
        if (ask(*question) != 0)
            context_.addFault(fmt::format("{}: {} was refused", name, question->GetDescriptor()->name()));
}

// Returns the status of the reply, or nothing if none came. An empty optional is unequal to 0, so
// callers that compare with 0 treat it like a refusal.
std::optional<int64_t> RandomPlayer::ask(const Message& request)
{
    constexpr int MAX_STEPS = 2000; // the bots may have to catch up first
    auto handler = server::handlerOf(request);
    auto reply = handler ? handler->reply : replyNamedLike(request);
    auto& requestName = request.GetDescriptor()->name();
    hasBegunFight_ = false;
    context_.records.requests++;
    context_.records.last.requests++;
    link_->send(encode(request, {}));
    // Without a known reply type there is nothing to wait for, so one step is made and no fault is
    // noted.
    for (int step = 0; step < (reply ? MAX_STEPS : 1); step++) {
        context_.step();
        link_->step();
        while (auto bytes = link_->receive()) {
            auto packet = decode(*bytes);
            if (!packet)
                continue;
            // Learns before the type is checked, so messages that the server sends unasked are
            // heard as well.
            filler_.learn(*packet->body);
            if (!reply || packet->body->GetDescriptor() != reply->GetDescriptor())
                continue;
            hasBegunFight_ =
                packet->head.status() == 0 && hasPart(*reply->GetDescriptor(), *msg::FightArg::descriptor());
            return packet->head.status();
        }
        // Checked only after the received packets are drained, so a reply that came just before
        // the closing still counts.
        if (link_->state() == vz::TcpConnection::State::Closed) {
            context_.addFault(
                fmt::format("{}: disconnected after {}: {}", name, requestName, request.ShortDebugString()));
            signIn();
            return {};
        }
    }
    if (reply)
        context_.addFault(fmt::format("{}: no reply to {}", name, requestName));
    return {};
}

void RandomPlayer::sendNext()
{
    constexpr int REPEATED = 75; // percent
    auto& acceptedRequests = context_.records.players[name].acceptedRequests;
    // The emptiness test must come first, since repeatRequest draws from the map and needs at
    // least one entry.
    !acceptedRequests.empty() && filler_.random.between(1, 100) <= REPEATED ? repeatRequest() : sendRandomRequest();
}

void RandomPlayer::sendRandomRequest()
{
    auto example = filler_.random.oneOf(allRequests());
    std::unique_ptr<Message> request(example->New());
    filler_.fill(*request);
    if (ask(*request) == 0)
        recordAccepted(*request);
}

void RandomPlayer::repeatRequest()
{
    auto& acceptedRequests = context_.records.players[name].acceptedRequests;
    // Draws the type first and then one of its requests, so a type with one remembered request is
    // as likely as a type with three.
    auto& [type, known] =
        *std::next(acceptedRequests.begin(), filler_.random.between(0, std::ssize(acceptedRequests) - 1));
    auto request = newMessage(type);
    request->ParseFromString(filler_.random.oneOf(known));
    if (ask(*request) == 0)
        recordAccepted(*request);
}

/// Tries the requests that end a fight. They are in the same .proto file as the one that began it.
void RandomPlayer::finishFight(const Message& begun)
{
    constexpr int TRIES = 3;
    for (auto example : allRequests()) {
        auto& type = *example->GetDescriptor();
        // Skips requests that have no fight result among their direct fields.
        if (type.file() != begun.GetDescriptor()->file() || !hasPart(type, *msg::FightResult::descriptor()))
            continue;
        for (int times = 0; times < TRIES; times++) {
            std::unique_ptr<Message> request(example->New());
            filler_.fill(*request);
            // Overwrites guesses with the numbers of the request that began the fight, wherever
            // name and type agree, so that both speak of the same thing. A number unset there is
            // copied as its default. The other fields are guessed anew at each try.
            for (int i = 0; i < type.field_count(); i++)
                if (auto same = begun.GetDescriptor()->FindFieldByName(type.field(i)->name());
                    same && same->type() == type.field(i)->type() && same->type() == same->TYPE_INT64 &&
                    !same->is_repeated())
                    request->GetReflection()->SetInt64(request.get(), type.field(i),
                                                       begun.GetReflection()->GetInt64(begun, same));
            // The first acceptance ends the search, and it is not passed to recordAccepted, so it
            // is neither counted as accepted nor kept for repeating.
            if (ask(*request) == 0)
                return;
        }
    }
}

// Must directly follow the ask that accepted the request, because hasBegunFight_ speaks of the
// latest one only.
void RandomPlayer::recordAccepted(const Message& request)
{
    constexpr size_t MAXIMUM = 3;
    context_.records.accepted++;
    context_.records.acceptedByFeature[request.GetDescriptor()->file()->name()]++;
    auto bytes = request.SerializeAsString();
    // Read-only requests are counted above but not remembered.
    if (!isReadOnly(request)) {
        auto& known = context_.records.players[name].acceptedRequests[request.GetDescriptor()->name()];
        if (std::ranges::find(known, bytes) == known.end()) {
            known.push_back(bytes);
            // Drops the oldest: with a, b and c known, accepting d leaves b, c and d. Accepting b
            // again changes nothing, not even the order.
            if (known.size() > MAXIMUM)
                known.erase(known.begin());
        }
    }
    // Comes last, as finishFight sends requests of its own, which set the flag anew.
    if (std::exchange(hasBegunFight_, false))
        finishFight(request);
}

}
