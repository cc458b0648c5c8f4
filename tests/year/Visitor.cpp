/*
 * Plays one client against the server over a TCP connection, with guessed requests and with those
 * that were accepted before. Every request goes through ask, which advances the world until the
 * reply comes and lets the guesser learn from each decoded packet. Accepted requests of act go on
 * to remember, which notes them and, if ask has set hasBegunFight_, lets finish end the fight. A
 * call of signIn must come first, because it creates the link that ask uses.
 */
#include "Visitor.h"
#include "../fuzz.h"
#include "message/login.pb.h"
#include "server/Feature.h"
#include "server/Server.h"

namespace year {

namespace {

/// What players may ask: neither to sign in nor what only developers may.
const std::vector<const Message*>& allRequests()
{
    static const auto requests = [] {
        auto types = allMessages(true);
        std::erase_if(types, [](auto type) {
            auto& name = type->GetDescriptor()->name();
            return !server::handlerOf(*type) || (name.starts_with("Dev") && name != "DevRechargeReq") ||
                   name == "LoginReq" || name == "GameplayReq";
        });
        return types;
    }();
    return requests;
}

// Looks only at the type's own fields, not into nested messages. For numbers and strings
// message_type() is null, so these never match.
bool has(const google::protobuf::Descriptor& type, const google::protobuf::Descriptor& part)
{
    for (int i = 0; i < type.field_count(); i++)
        if (type.field(i)->message_type() == &part)
            return true;
    return false;
}

}

Visitor::Visitor(World& world, std::string name, uint64_t seed) : name(std::move(name)), world_(world), guesser_(seed)
{}

void Visitor::signIn()
{
    link_ = std::make_unique<vz::TcpLink>("127.0.0.1", std::to_string(world_.server.port()));
    msg::GameplayReq login;
    login.mutable_login_info()->set_username(name);
    login.mutable_login_info()->set_token(name + "'s key");
    if (ask(login) != 0)
        return world_.complain(fmt::format("{} can't sign in", name));
    role = world_.server.playerOf(name);
    // These replies pass through ask as well, so the guesser has seen them before act makes its
    // first guess.
    for (const Message* question : std::initializer_list<const Message*>{
             &msg::QueryMyselfReq::default_instance(), &msg::QueryMyselfHeroReq::default_instance(),
             &msg::QueryMyselfStageReq::default_instance(), &msg::QueryMyselfActivityReq::default_instance()})
        if (ask(*question) != 0)
            world_.complain(fmt::format("{} is refused {}", name, question->GetDescriptor()->name()));
}

std::optional<int64_t> Visitor::ask(const Message& request)
{
    constexpr int PATIENCE = 2000; // steps: those who live there catch up first
    auto handler = server::handlerOf(request);
    auto reply = handler ? handler->reply : replyOf(request);
    auto& asked = request.GetDescriptor()->name();
    hasBegunFight_ = false;
    world_.notes.requests++;
    world_.notes.last.requests++;
    link_->send(encode(request, {}));
    for (int step = 0; step < (reply ? PATIENCE : 1); step++) {
        world_.step();
        link_->step();
        while (auto bytes = link_->receive()) {
            auto packet = decode(*bytes);
            if (!packet)
                continue;
            // Learns before the types are compared, so messages that come along unasked teach the
            // guesser too.
            guesser_.learn(*packet->body);
            if (!reply || packet->body->GetDescriptor() != reply->GetDescriptor())
                continue;
            hasBegunFight_ = packet->head.status() == 0 && has(*reply->GetDescriptor(), *msg::FightArg::descriptor());
            return packet->head.status();
        }
        // Checked only after the received packets are read, so a reply that came just before the
        // closing still counts. After the new sign-in the request isn't sent again; the empty
        // result differs from 0, so callers don't take it as accepted.
        if (link_->state() == vz::TcpLink::State::Closed) {
            world_.complain(fmt::format("{} is thrown out at {}: {}", name, asked, request.ShortDebugString()));
            signIn();
            return {};
        }
    }
    if (reply)
        world_.complain(fmt::format("{} gets no answer to {}", name, asked));
    return {};
}

void Visitor::act()
{
    constexpr int KNOWN = 75; // percent
    auto& deeds = world_.notes.lives[name].deeds;
    // Without deeds nothing is drawn here, and repeat can rely on having at least one.
    !deeds.empty() && guesser_.random.between(1, 100) <= KNOWN ? repeat() : tryAnything();
}

void Visitor::tryAnything()
{
    auto example = guesser_.random.oneOf(allRequests());
    std::unique_ptr<Message> request(example->New());
    guesser_.fill(*request);
    if (ask(*request) == 0)
        remember(*request);
}

void Visitor::repeat()
{
    auto& deeds = world_.notes.lives[name].deeds;
    // Picks the type first, so a type with one known request comes as often as a type with three.
    auto& [type, known] = *std::next(deeds.begin(), guesser_.random.between(0, std::ssize(deeds) - 1));
    auto request = newMessage(type);
    request->ParseFromString(guesser_.random.oneOf(known));
    if (ask(*request) == 0)
        remember(*request);
}

/// What ends a fight stands in the same file as what begins it.
void Visitor::finish(const Message& begun)
{
    constexpr int TRIES = 3;
    for (auto example : allRequests()) {
        auto& type = *example->GetDescriptor();
        if (type.file() != begun.GetDescriptor()->file() || !has(type, *msg::FightResult::descriptor()))
            continue;
        for (int times = 0; times < TRIES; times++) {
            std::unique_ptr<Message> request(example->New());
            guesser_.fill(*request);
            // Copies single int64 fields that have the same name in both requests, so the end
            // carries the values of the beginning instead of guessed ones.
            for (int i = 0; i < type.field_count(); i++)
                if (auto same = begun.GetDescriptor()->FindFieldByName(type.field(i)->name());
                    same && same->type() == type.field(i)->type() && same->type() == same->TYPE_INT64 &&
                    !same->is_repeated())
                    request->GetReflection()->SetInt64(request.get(), type.field(i),
                                                       begun.GetReflection()->GetInt64(begun, same));
            // Goes through ask alone, so the end of a fight is neither counted as accepted nor
            // kept as a deed. After three failures the next fitting type gets its turn.
            if (ask(*request) == 0)
                return;
        }
    }
}

void Visitor::remember(const Message& request)
{
    constexpr size_t MAXIMUM = 3;
    world_.notes.accepted++;
    world_.notes.modes[request.GetDescriptor()->file()->name()]++;
    auto bytes = request.SerializeAsString();
    // Read-only requests are counted above, but not kept for repeat.
    if (!isReadOnly(request)) {
        auto& known = world_.notes.lives[name].deeds[request.GetDescriptor()->name()];
        if (std::ranges::find(known, bytes) == known.end()) {
            known.push_back(bytes);
            if (known.size() > MAXIMUM)
                known.erase(known.begin());
        }
    }
    if (std::exchange(hasBegunFight_, false))
        finish(request);
}

}
