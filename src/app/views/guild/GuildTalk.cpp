#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/models/RoleModel.h"
#include "app/views/guild/GuildView.h"
#include "vz/Json.h"
#include "vz/Random.h"

namespace guild {

/// The NPCs' speech bubbles, one after the other; NPCs with news for the player come first.

using vz::Vec2;

namespace {

constexpr double STEP = 8, PAUSE = 15; // seconds from one to the next, and after the last
constexpr float BUBBLE = 230;          // width

Vec2 readPair(const std::string& text)
{
    auto pair = vz::readJson(text);
    bool isPair = pair.is_array() && pair.size() == 2 && pair[0].is_number() && pair[1].is_number();
    return isPair ? Vec2{pair[0].get<float>(), pair[1].get<float>()} : Vec2{};
}

/// The kind of news that a feature has, as the NPCs' texts number them; 0 when it has none.
int64_t newsCodeFor(int64_t function)
{
    /// Features with two red dots, and the kind of news that each dot stands for.
    struct TwoDots
    {
        int64_t function;
        const char* otherDot;
        int64_t code = 1, otherCode = 2;
    };
    constexpr TwoDots WITH_TWO_DOTS[] = {{FUNCTION_BOUNTY, "bounty_box"},
                                         {FUNCTION_GUILD_GVE, "gve_box"},
                                         {FUNCTION_GUILD_TECH, "red_guild_tech_study", 2, 1},
                                         {FUNCTION_GUILD_EXCHANGE, "exchanged_donate"},
                                         {FUNCTION_GUILD_RED_PACKET, "guild_red_packet_player"}};
    auto& role = *app.roleModel;
    auto dots = std::ranges::find(WITH_TWO_DOTS, function, &TwoDots::function);
    if (dots == std::end(WITH_TWO_DOTS))
        return role.getRedPointState(function); // the value of a single dot is the kind of news
    // `getRedPointState` would only say that one of the two dots is on, but not which.
    std::vector<int64_t> codes;
    if (role.redDot(function) > 0)
        codes.push_back(dots->code);
    if (role.redDot(dots->otherDot) > 0)
        codes.push_back(dots->otherCode);
    return codes.empty() ? 0 : vz::Random::get().oneOf(codes); // if both dots are on, chance decides
}

/// Lines of about the same length, so that no single word is left on the last one.
vz::Ptr<vz::Label> wrapEvenly(const std::string& sentence, float width)
{
    auto look = style::PAPER.sized(18).aligned(vz::Align::Center);
    float length = vz::make<vz::Label>(sentence, look)->size.w, rows = std::ceil(length / width);
    return vz::make<vz::Label>(sentence, look.wrapped(std::min(width, length / rows + look.size)));
}

}

void GuildView::scrollEndCall()
{
    constexpr float RIGHT_EDGE = 100;                    // the width of a strip in which NPCs don't count as in view
    std::vector<std::pair<int64_t, GuildNpcItem*>> seen; // with their place in the order
    for (auto& [entry, keeper] : keepers_) {
        float x = fromScreen(keeper->parent()->onScreen(keeper->position)).x;
        bool isInView = x > 0 && x <= size.w - RIGHT_EDGE;
        if (!isInView)
            continue;
        bool hasNews = app.roleModel->getRedPointState(keeper->row().fuc()) > 0;
        seen.emplace_back(hasNews ? 0 : vz::Random::get().between(1, 1000), keeper);
    }
    std::ranges::stable_sort(seen, {}, [](auto& one) { return one.first; });
    speakers_.clear();
    for (auto& [order, keeper] : seen)
        speakers_.push_back(keeper);
}

/// Lets one NPC speak, and plans the next one.
void GuildView::nextSpeaker()
{
    constexpr double RETRY = 1;
    if (board_) { // the notice covers the place of the bubbles
        talk_ = after(RETRY, [this] { nextSpeaker(); });
        return;
    }
    bool wasLast = false;
    if (!speakers_.empty()) {
        speaker_ %= speakers_.size(); // fewer NPCs may be in view than before
        speak(*speakers_[speaker_]);
        wasLast = ++speaker_ == speakers_.size();
    }
    talk_ = after(wasLast ? PAUSE : STEP, [this] { nextSpeaker(); });
}

std::vector<int64_t> GuildView::getNpcDialog(const table::GuildNpcInfo& row)
{
    // Pairs of a kind of news and the texts for it; the first pair is for days without news.
    auto dialog = vz::readJson(row.dialog());
    if (!dialog.is_array() || dialog.empty())
        return {};
    int64_t news = newsCodeFor(row.fuc());
    auto lines = std::ranges::find_if(dialog, [news](auto& pair) { return pair.is_array() && pair[0] == news; });
    auto& texts = (lines == dialog.end() ? dialog[0] : *lines)[1];
    return texts.is_array() ? texts.get<std::vector<int64_t>>() : std::vector<int64_t>();
}

/// Lets an NPC say a sentence, with a gesture. Only one speaks at a time, and only while the player sees the town.
void GuildView::speak(GuildNpcItem& keeper)
{
    auto& row = keeper.row();
    if (bubble_ || !hasFocus_ || !app.roleModel->isOpen(row.fuc()))
        return;
    auto sentences = getNpcDialog(row);
    if (sentences.empty())
        return;
    showBubble(keeper, text(vz::Random::get().oneOf(sentences)));
    keeper.playNpcAction(row.action(), vz::ONCE, [&keeper] { keeper.npcRole->rest(); });
}

/// The place of an NPC's bubble: above the NPC's sign, but within the visible part of the town.
Vec2 GuildView::bubblePlace(const GuildNpcItem& keeper, float height) const
{
    constexpr float MARGIN = 10, HEADER = 70;
    Vec2 at = keeper.position + Vec2{readPair(keeper.row().title_offset()).x, keeper.signHeight() + 34};
    float left = town_->offset() + MARGIN + BUBBLE / 2, right = town_->offset() + size.w - MARGIN - BUBBLE / 2;
    return {std::clamp(at.x, left, right), std::min(at.y, size.h - height - HEADER)};
}

/// Shows the sentence for some seconds, or until a tap on it.
void GuildView::showBubble(const GuildNpcItem& keeper, const std::string& sentence)
{
    constexpr float GROW = .3f, STAYS = 5, TAIL = 11;
    constexpr int ABOVE_ALL_KEEPERS = 100000;
    auto words = wrapEvenly(sentence, BUBBLE - 40);
    vz::Size board{BUBBLE, words->size.h + 28};
    Vec2 at = bubblePlace(keeper, board.h);
    auto bubble = town_->content()->add<vz::NinePatch>({.at = at, .anchor = {.5f, 0}, .z = ABOVE_ALL_KEEPERS},
                                                       "ui/talk_bubble_1", board);
    bubble->add({.at = bubble->center()}, words);
    float speaker = std::clamp(keeper.position.x - at.x + BUBBLE / 2, 40.f, BUBBLE - 40); // the tail points at the NPC
    bubble->add<vz::Sprite>({.at = {speaker, TAIL}, .anchor = {.5f, 1}}, "ui/talk_tail_1");
    bubble->touchable = true;
    bubble->onTouch = [this](const vz::Touch& touch) {
        if (touch.phase == vz::Touch::Ended && touch.isTap())
            clearNpcTalk();
        return true;
    };
    bubble->scale = {0, 0};
    bubble->opacity = 0;
    bubble->run(vz::seq(vz::spawn(vz::scaleTo(1, GROW), vz::fadeIn(GROW)), vz::wait(STAYS),
                        vz::call([this] { clearNpcTalk(); })));
    bubble_ = bubble;
}

void GuildView::clearNpcTalk()
{
    constexpr float SHRINK = .3f;
    if (!bubble_)
        return;
    auto bubble = bubble_.get();
    bubble_ = nullptr;
    bubble->stopActions();
    bubble->run(vz::seq(vz::spawn(vz::scaleTo(0, SHRINK), vz::fadeOut(SHRINK)), vz::removeSelf()));
}

}
