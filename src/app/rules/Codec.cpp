#include "app/rules/Codec.h"
#include "message/options.pb.h"
#include "vz/Digest.h"
#include "vz/Log.h"
#include <google/protobuf/descriptor.h>

using namespace google::protobuf;

namespace {

constexpr size_t HEADER_SIZE = 6; // address and length of the head

/// Message types by address: module and id in one number. Created when the first packet arrives.
const std::unordered_map<uint32_t, const Message*>& types()
{
    static const auto types = [] {
        std::unordered_map<uint32_t, const Message*> found;
        auto all = DescriptorPool::generated_pool()->FindFileByName("message/all.proto");
        for (int i = 0; i < all->dependency_count(); i++) {
            for (int k = 0; k < all->dependency(i)->message_type_count(); k++) {
                auto type = all->dependency(i)->message_type(k);
                auto& address = type->options().GetExtension(msg::address);
                uint32_t key = static_cast<uint32_t>(address.module()) << 16 | static_cast<uint32_t>(address.id());
                if (key && !found.emplace(key, MessageFactory::generated_factory()->GetPrototype(type)).second)
                    vz::logError("{} has the address of another message", type->name());
            }
        }
        return found;
    }();
    return types;
}

/// Writes a number in `size` bytes, the lowest one first.
void put(std::string& bytes, uint32_t number, int size)
{
    for (int i = 0; i < size; i++)
        bytes += static_cast<char>(number >> 8 * i);
}

uint32_t get(std::string_view bytes, size_t at, int size)
{
    uint32_t number = 0;
    for (int i = 0; i < size; i++)
        number |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[at + i])) << 8 * i;
    return number;
}

}

/// The type of a packet's message, by the address at its beginning. Null for an unknown one.
static const Message* typeOf(std::string_view packet)
{
    auto type = types().find(get(packet, 0, 2) << 16 | get(packet, 2, 2));
    return type == types().end() ? nullptr : type->second;
}

std::string encode(const Message& body, const msg::MessageHead& head)
{
    auto& address = body.GetDescriptor()->options().GetExtension(msg::address);
    if (!address.id())
        vz::logError("{} has no address", body.GetDescriptor()->name());
    std::string headBytes = head.SerializeAsString();
    bool isError = head.status() != 0;
    std::string bodyBytes = isError ? std::string() : body.SerializeAsString();

    std::string packet;
    packet.reserve(HEADER_SIZE + headBytes.size() + bodyBytes.size());
    put(packet, static_cast<uint32_t>(address.module()), 2);
    put(packet, static_cast<uint32_t>(address.id()), 2);
    put(packet, static_cast<uint32_t>(headBytes.size()), 2);
    packet += headBytes;
    packet += bodyBytes;
    return packet;
}

static bool parse(std::string_view bytes, Message& into)
{
    return into.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()));
}

std::optional<Packet> decode(std::string_view packet)
{
    if (packet.size() < HEADER_SIZE)
        return {};
    auto type = typeOf(packet);
    size_t headSize = get(packet, 4, 2); // the last two bytes of the header
    if (!type || packet.size() < HEADER_SIZE + headSize)
        return {};
    Packet read{.head = {}, .body = std::unique_ptr<Message>(type->New())};
    bool isIntact = parse(packet.substr(HEADER_SIZE, headSize), read.head) &&
                    parse(packet.substr(HEADER_SIZE + headSize), *read.body);
    if (!isIntact)
        return {};
    return read;
}

bool knowsAddress(std::string_view packet)
{
    return packet.size() < HEADER_SIZE || typeOf(packet);
}

bool isReadOnly(const Message& request)
{
    return request.GetDescriptor()->options().GetExtension(msg::address).read_only();
}

std::string feedbackTicket(std::string_view token)
{
    return token.empty() ? "" : vz::md5("feedback/" + std::string(token));
}

static const Message* prototypeOf(const std::string& name)
{
    auto type = DescriptorPool::generated_pool()->FindMessageTypeByName("msg." + name);
    return type ? MessageFactory::generated_factory()->GetPrototype(type) : nullptr;
}

std::unique_ptr<Message> newMessage(std::string_view name)
{
    auto example = prototypeOf(std::string(name));
    return std::unique_ptr<Message>(example ? example->New() : nullptr);
}

const Message* replyNamedLike(const Message& request)
{
    std::string name = request.GetDescriptor()->name();
    if (!name.ends_with("Req"))
        return nullptr;
    return prototypeOf(name.replace(name.size() - 3, 3, "Res"));
}
