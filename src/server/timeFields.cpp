#include "server/timeFields.h"
#include "server/Feature.h"
#include "server/Server.h"

namespace server {

// The functions that put back times which were set while the machine's clock was ahead. Static objects add them before
// `main`, so the list is created on first use.
static auto& corrections()
{
    static std::vector<std::function<void(State & state, int64_t now)>> all;
    return all;
}

void registerTimeCorrection(std::function<void(State& state, int64_t now)> correct)
{
    corrections().push_back(std::move(correct));
}

/// Puts back times that were set while the machine's clock was ahead.
static void correctTimeFields(State& state, int64_t now)
{
    for (auto& correct : corrections())
        correct(state, now);
}

bool clampTime(Message& message, std::string_view path, int64_t latest)
{
    size_t end = std::min(path.find('.'), path.size());
    auto& fields = *message.GetReflection();
    auto first = message.GetDescriptor()->FindFieldByName(std::string(path.substr(0, end)));
    if (end == path.size()) {
        bool isWrong = fields.GetInt64(message, first) > latest;
        if (isWrong)
            fields.SetInt64(&message, first, latest);
        return isWrong;
    }
    auto rest = path.substr(end + 1);
    if (!first->is_repeated())
        return fields.HasField(message, first) && clampTime(*fields.MutableMessage(&message, first), rest, latest);
    bool wasWrong = false;
    for (int i = 0; i < fields.FieldSize(message, first); i++)
        wasWrong |= clampTime(*fields.MutableRepeatedMessage(&message, first, i), rest, latest);
    return wasWrong;
}

static Feature timeFields(ALWAYS_OPEN, [] {
    onClockCorrected([](Server& server) {
        correctTimeFields(server.state, server.now());
        for (auto& bot : server.bots.all())
            correctTimeFields(bot->state, server.now());
    });
    at(Moment::SignedIn, [](Player& player) { correctTimeFields(player.state, player.server.now()); });
});

}
