#include "app/views/common/ShowNews.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/Sockets.h"
#include "app/manager/colors.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/screens/teams.h"
#include "app/manager/screens/tournament.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/tournament/MeleeModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/stage.h"
#include "message/crossteam.pb.h"
#include "message/escort.pb.h"
#include "message/explore.pb.h"
#include "message/guild.pb.h"
#include "message/relic.pb.h"
#include "message/team.pb.h"
#include "message/tournament.pb.h"
#include "table/contests.pb.h"
#include "table/towers.pb.h"
#include "vz/Stage.h"
#include "vz/Text.h"
#include "vz/runInstead.h"

using vz::Size;
using vz::Vec2;
using Line = ShowNews::Line;

vz::Ref<ShowNews> ShowNews::active_;

// --- content of the cards

namespace {

enum Text : int64_t {
    TEXT_EXCHANGED = 2456,
    TEXT_PACKET = 4302,
    TEXT_OPEN_PACKET = 4303,
    TEXT_SHARED_BOSS = 4304,
    TEXT_ESCORT = 4305,
    TEXT_ARRIVED = 4306,
    TEXT_PLACES = 4326,
    TEXT_GROUP = 48057,
    TEXT_RECORD = 48060,
    TEXT_SCORE = 48063,
    TEXT_RANK = 48064,
    TEXT_GLOBAL_RANK = 48065,
    TEXT_SEE = 48066,
    TEXT_KNOCKOUT = 48071,
    TEXT_OPPONENT = 48072,
    TEXT_ROBBED = 48073,
    TEXT_INVITES = 91100537,
};

ShowNews::Segment word(std::string text, vz::Color color = colors::WHITE)
{
    return {std::move(text), color};
}
ShowNews::Segment link(std::string text, vz::Color color)
{
    return {.text = std::move(text), .color = color, .isLink = true, .size = 20};
}
ShowNews::Segment icon(int64_t item)
{
    return {.item = item};
}

std::vector<Line> linesOf(const msg::GuildRedPacketsChangeNotify& news)
{
    return {{word(news.crp().name(), colors::NOTIFY_NAME_COLOR), word(text(TEXT_PACKET)),
             link(text(TEXT_OPEN_PACKET), colors::LOGIN_SERVER_COLOR)}};
}

std::vector<Line> linesOf(const msg::GuildExchangeOwnerNotify& news)
{
    if (news.helper_list().empty())
        return {};
    auto& helper = news.helper_list(0); // the server tells of each gift separately
    return {
        {word(text(TEXT_EXCHANGED, {helper.name()})), icon(news.hero_stone()), word(fmt::format("×{}", helper.cnt()))}};
}

std::vector<Line> linesOf(const msg::TransportArriveNotify& news)
{
    auto row = app.configUtils->getTransportConfigByEntry(news.entry());
    if (!row)
        return {};
    return {{word(text(TEXT_ESCORT)),
             word(text(row->name()), colors::TRANSPORT_NAME_COLOR[static_cast<int>(row->quality())]),
             word(text(TEXT_ARRIVED)), icon(row->item()), word(fmt::format("×{}", news.num()))}};
}

std::vector<Line> linesOf(const msg::ExploreBossIsSharedNotify& news)
{
    constexpr int64_t BELOW_BLUE = 2; // colours that no boss has: the weakest one, of quality 1, is blue
    auto& boss = news.boss_info();
    auto row = app.configUtils->getExploreEventInfo(boss.boss_entry());
    if (!row)
        return {};
    return {{word(boss.boss_owner_name(), colors::NOTIFY_NAME_COLOR), word(text(TEXT_SHARED_BOSS))},
            {link(fmt::format("{}{}{}", text(WORD_LV), boss.boss_level(), text(row->name())),
                  colors::QUALITY_HERO_COLOR[row->quality() + BELOW_BLUE])}};
}

std::vector<Line> linesOf(const msg::RelicRobNotify& news)
{
    auto piece = displayInfo(news.piece_entry());
    return {{word(news.rob_player_name(), colors::NOTIFY_NAME_COLOR), word(text(TEXT_ROBBED)), icon(news.piece_entry()),
             word(piece.name, colors::QUALITY_COLOR[static_cast<int>(piece.quality)])}};
}

/// The number of a round of the tournament's group stage. The news of the stage's end has the number 0.
std::string groupRoundText(int64_t round)
{
    return round > 0 ? vz::format(text(WORD_ROUND), round) : text(WORD_OVER);
}

std::vector<Line> linesOf(const msg::MatchGroupNotify& news)
{
    auto number = [](int64_t value) { return std::to_string(value); };
    return {{word(text(TEXT_GROUP) + groupRoundText(news.index()))},
            {word(text(TEXT_RECORD)), word(number(news.win_times()) + text(WORD_VICTORIES), colors::GREEN),
             word(number(news.lose_times()) + text(WORD_DEFEATS), colors::RED), word("  " + text(TEXT_RANK)),
             word(number(news.rank()), colors::GOLD)},
            {word(text(TEXT_SCORE)), word(number(news.score()), colors::GOLD), word("  " + text(TEXT_GLOBAL_RANK)),
             word(number(news.global_rank()), colors::GOLD), link("  " + text(TEXT_SEE), colors::ORANGE)}};
}

std::vector<Line> linesOf(const msg::MatchMasterNotify& news)
{
    constexpr int64_t ROUND_NAMES[] = {48067, 48068, 48977, 48069, 48070}; // from the last sixteen to the final
    bool hasName = news.index() >= 0 && news.index() < static_cast<int64_t>(std::size(ROUND_NAMES));
    return {{word(text(TEXT_KNOCKOUT)), word(hasName ? text(ROUND_NAMES[news.index()]) : "", vz::Color(0xffdd14))},
            {word(text(TEXT_OPPONENT)), word(news.fight_name(), vz::Color(0x14d3f3)),
             link("  " + text(TEXT_SEE), colors::ORANGE)}};
}

std::vector<Line> linesOf(const msg::GeneralTeamInviteNotify& news)
{
    constexpr int64_t HIGHEST_QUALITY = 6;
    return {{word(news.leader().name(), colors::NOTIFY_NAME_COLOR), word(text(TEXT_INVITES))},
            {link(text(WORD_GO_THERE), colors::QUALITY_HERO_COLOR[HIGHEST_QUALITY])}};
}

/// The lines for a message of any of these types; none for another one.
template<class... Kinds>
std::vector<Line> linesOfAny(const google::protobuf::Message& data)
{
    std::vector<Line> lines;
    auto tryKind = [&]<class Kind>(const Kind* message) {
        if (message)
            lines = linesOf(*message);
    };
    (tryKind(dynamic_cast<const Kinds*>(&data)), ...);
    return lines;
}

}

static Size sizeOf(int tip)
{
    switch (tip) {
    case NOTIFY_DONATE:
        return {430, 116};
    case NOTIFY_EXPLORE:
    case NOTIFY_HALVANE:
        return {460, 116};
    case NOTIFY_MELEE_GROUP:
    case NOTIFY_MELEE_ELIMINATE:
        return {570, 120};
    case NOTIFY_EXPLORE_ARTIFACT_ROBBED:
        return {620, 116};
    }
    return {530, 116};
}

/// Moves the second half of the first line to a line of its own.
static void breakFirstLine(std::vector<Line>& lines)
{
    auto& first = lines.front();
    auto half = first.begin() + (std::ssize(first) + 1) / 2;
    Line second(half, first.end());
    first.erase(half, first.end());
    lines.push_back(std::move(second));
}

/// Makes the card narrower on a tablet, where it would cover a figure in the middle of the screen. A single line is
/// then too long, and becomes two.
static void narrowForTablet(ShowNews::News& news)
{
    constexpr float BESIDE = 20; // distance from the middle
    float screen = vz::Stage::get().size.w;
    bool isTablet = designScale(screen) < 1;
    if (!isTablet || news.size.w <= screen / 2 - BESIDE)
        return;
    news.size.w = screen / 2 - BESIDE;
    if (news.lines.size() == 1)
        breakFirstLine(news.lines);
}

/// The invitation to a team that the news brings; an empty one for all other news.
static msg::GeneralTeamInviteNotify invitationOf(const NotifyTip& tip)
{
    auto invitation = dynamic_cast<const msg::GeneralTeamInviteNotify*>(&tip.data);
    return invitation ? *invitation : msg::GeneralTeamInviteNotify();
}

/// Calls `go`. A player who is in a team's room leaves it first, if he agrees.
static void leaveTeamRoomAnd(std::function<void()> go)
{
    constexpr const char* KEY = "notifyTitle_inTeamRoom";
    constexpr int64_t TEXT_TITLE = 1343, TEXT_ASK = 1342, TEXT_LEAVE = 7013;
    if (app.scene->getTopViewName() != TEAM_LEVEL_VIEW.name || !app.chatModel->getTeamRoomStatus())
        return go();
    auto leave = [go = std::move(go)] {
        app.sockets->send(SOCKET_GAME, msg::TeamQuitReq(), app.role().ownerRef());
        go();
    };
    if (BaseConfirmDialog::isSilencedToday(KEY))
        return leave();
    ConfirmDialogData data{.titleTxt = text(TEXT_TITLE),
                           .alertTxt = text(TEXT_ASK),
                           .okTxt = text(TEXT_LEAVE),
                           .cancelTxt = text(WORD_CANCEL),
                           .okFun = leave};
    vz::make<StorageKeyConfirm>(std::move(data), KEY)->open();
}

static void openScreen(const std::string& view, const msg::GeneralTeamInviteNotify& invitation)
{
    if (view == HALVANE_VIEW.name)
        app.scene->pushView(HALVANE_VIEW, invitation);
    else if (view == MELEE_VIEW.name)
        MeleeModel::enter(); // opens only while there is a tournament
    else
        app.scene->pushView(vz::Screen<>{view.c_str()});
}

/// Whether the news needs no card while this screen is open, as the player sees it there anyway.
static bool showsByItself(const std::string& screen, int notify_type)
{
    switch (notify_type) {
    case NOTIFY_EXPLORE:
    case NOTIFY_TRANSPORT:
        return false; // a shared boss and an arrived transport have a card on every screen
    case NOTIFY_GUILD_RED_PACKET:
        return screen == viewOfTip(notify_type) || screen == "GuildGivePacketView";
    default:
        return !screen.empty() && screen == viewOfTip(notify_type);
    }
}

void ShowNews::tell(const NotifyTip& tip)
{
    std::string top = app.scene->getTopViewName(), view = viewOfTip(tip.notify_type);
    if (top == BATTLE_VIEW.name || showsByItself(top, tip.notify_type))
        return;
    auto lines = linesOfAny<msg::GuildRedPacketsChangeNotify, msg::GuildExchangeOwnerNotify, msg::TransportArriveNotify,
                            msg::ExploreBossIsSharedNotify, msg::RelicRobNotify, msg::MatchGroupNotify,
                            msg::MatchMasterNotify, msg::GeneralTeamInviteNotify>(tip.data);
    if (lines.empty())
        return;
    News news{.notify_type = tip.notify_type, .lines = std::move(lines), .size = sizeOf(tip.notify_type)};
    narrowForTablet(news);
    bool isExploring = tip.notify_type == NOTIFY_EXPLORE && top == view; // needs no link to the screen
    if (vz::Screens::has(view) && !isExploring)
        news.jump = [view, invitation = std::make_shared<msg::GeneralTeamInviteNotify>(invitationOf(tip))] {
            leaveTeamRoomAnd([view, invitation] { openScreen(view, *invitation); });
        };
    showNews(std::move(news));
}

void ShowNews::tell(const std::vector<RankGain>& ranks)
{
    if (app.scene->getTopViewName() != BATTLE_VIEW.name) // it belongs to the result
        return;
    News news{.notify_type = NOTIFY_EXPLORE_TIPS, .size = {368, 120}, .posY = vz::Stage::get().size.h / 2};
    for (auto& rank : ranks) {
        Line line{word(rank.name)};
        if (rank.showAdd) // he was in the ranking before, and still is
            line.push_back(word(vz::format(text(TEXT_PLACES), rank.gap_rank), colors::GREEN));
        news.lines.push_back(std::move(line));
    }
    if (!news.lines.empty())
        showNews(std::move(news));
}

// --- the card

/// Shows the news on a card. If the screen has a card already, news of the same kind replaces its text. Other news
/// waits until the card has slid out, and so does all news after it. In both cases the card slides in again, and so
/// stays longer.
void ShowNews::showNews(News news)
{
    constexpr int ABOVE_SCREEN = 100000;
    auto on = app.scene->getTopView() ? app.scene->getTopView() : app.scene->getLayerPop();
    if (!active_ || active_->parent() != on) { // nobody sees a card on a covered screen
        active_ = on->add<ShowNews>({.z = ABOVE_SCREEN}, std::move(news));
        return;
    }
    auto& card = *active_;
    if (card.waiting_.empty() && card.news_.notify_type == news.notify_type) {
        card.news_ = std::move(news);
        card.fill();
    } else {
        card.waiting_.push_back(std::move(news));
    }
    card.slideIn();
}

/// So much of the card's frame lies beyond the edge of the screen.
constexpr float BEYOND = 50;
constexpr float INDENT = 30; // from the node's edge to the frame

ShowNews::ShowNews(News news) : Node(news.size), news_(std::move(news))
{
    anchor = {0, .5f};
    touchable = true;
}

void ShowNews::build()
{
    position = {vz::Stage::get().size.w + 20, news_.posY};
    add<vz::NinePatch>({.at = center() + Vec2{INDENT, 0}, .z = -1}, "ui/panel", size);
    fill();
    slideIn();
}

/// Adds a word or an icon to a line, at this x. Returns its width.
float ShowNews::addSegment(vz::Node& row, const Segment& segment, float x)
{
    constexpr float ICON = 50;
    if (segment.item) {
        row.add<vz::Sprite>({.at = {x + ICON / 2, 0}}, displayInfo(segment.item).picture)->size = {ICON, ICON};
        return ICON;
    }
    auto label = kit::label(row, {.at = {x, 0}, .anchor = {0, .5f}}, segment.text,
                            style::LABEL.sized(segment.size).colored(segment.color));
    if (segment.isLink) {
        label->add<vz::ColorRect>({.at = {0, -2}, .anchor = {0, 0}}, Size{label->size.w, 1}, segment.color);
        links_.push_back(label);
    }
    return label->size.w;
}

void ShowNews::fill()
{
    constexpr float GAP = 8, MARGINS = 50;
    if (content_)
        content_->remove();
    links_.clear();
    content_ = add<Node>({});
    float pitch = size.h / static_cast<float>(news_.lines.size() + 1), y = size.h - pitch;
    float width = size.w - BEYOND;
    for (auto& line : news_.lines) {
        auto row = content_->add<Node>({.at = {INDENT + width / 2, y}});
        float x = 0;
        for (auto& segment : line)
            x += addSegment(*row, segment, x) + GAP;
        float scale = std::min(1.f, (width - MARGINS) / std::max(x, 1.f));
        row->scale = {scale, scale};
        row->position.x -= x * scale / 2;
        y -= pitch;
    }
}

void ShowNews::slideIn()
{
    float edge = vz::Stage::get().size.w + 20;
    opacity = .3f;
    runInstead(*this,
               vz::seq(vz::spawn(vz::moveTo({edge - size.w, position.y}, .5f, vz::Ease::BackOut), vz::fadeIn(.5f)),
                       vz::wait(3), vz::call([this] { slideOut(); })));
}

void ShowNews::slideOut()
{
    runInstead(*this, vz::seq(vz::spawn(vz::moveTo({vz::Stage::get().size.w + 20, position.y}, .5f, vz::Ease::BackIn),
                                        vz::fadeTo(.3f, .5f)),
                              vz::call([this] {
                                  if (waiting_.empty())
                                      return remove();
                                  news_ = std::move(waiting_.front());
                                  waiting_.pop_front();
                                  fill();
                                  slideIn();
                              })));
}

/// Whether a point is on the card's link. Without a marked link the whole card is one.
bool ShowNews::isOnLink(Vec2 at) const
{
    constexpr float FINGER = 14; // around the words
    return links_.empty() || std::ranges::any_of(links_, [&](auto link) {
               Vec2 own = link->fromScreen(at);
               return own.x > -FINGER && own.x < link->size.w + FINGER && own.y > -FINGER &&
                      own.y < link->size.h + FINGER;
           });
}

/// A tap beside the link closes the card.
bool ShowNews::touched(const vz::Touch& touch)
{
    if (touch.phase != vz::Touch::Ended || !touch.isTap())
        return true;
    if (auto jump = news_.jump; jump && isOnLink(touch.at))
        jump();
    else
        slideOut();
    return true;
}
