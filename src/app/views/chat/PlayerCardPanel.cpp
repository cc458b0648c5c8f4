#include "app/views/chat/PlayerCardPanel.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/chat/ChatSender.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/heads.h"
#include "app/views/common/timeAgo.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace chat {

using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_TITLE = 91200016,
    TEXT_SERVER = 91200017,
    TEXT_ONLINE = 91200018,
    TEXT_ASK = 91200022,
    TEXT_DUEL = 91200023,
    TEXT_BOTH = 91200024,
    TEXT_COMPARE = 91200026,
    TEXT_FRIEND = 91200028,
};

constexpr vz::Size WINDOW{700, 446};
constexpr int PLACES = 6;

/// Says when a player was last online. `leftAt` is the time at which he left, or 0 while he is online.
std::string lastSeen(int64_t leftAt)
{
    int64_t away = vz::Clock::get().serverTime() - leftAt;
    if (leftAt == 0 || away < vz::MINUTE)
        return text(WORD_ONLINE);
    return timeAgo(leftAt);
}

/// A row of heroes, with an empty slot for each that is missing. `tapped` may be empty.
void showHeroes(vz::Node& window, float y, const std::vector<HeroIcon::Data>& heroes,
                const std::function<void(int64_t hero)>& tapped)
{
    constexpr float FIRST = 84, STEP = 106.5f, WIDTH = 96;
    for (int i = 0; i < PLACES; i++) {
        auto place = static_cast<size_t>(i);
        auto hero = place < heroes.size() ? heroes[place] : HeroIcon::Data{};
        Vec2 at{FIRST + STEP * static_cast<float>(i), y};
        auto icon = window.add<HeroIcon>({.at = at}, hero, WIDTH);
        if (hero.entry && tapped)
            icon->onClick = [tapped, entry = hero.entry] { tapped(entry); };
        if (hero.entry)
            kit::label(window, {.at = at - Vec2{0, WIDTH / 2 + 14}}, displayInfo(hero.entry, TYPE_HERO).name,
                       style::LABEL.sized(16).colored(style::quality(static_cast<int>(hero.quality))));
    }
}

/// For heroes that don't open at a tap: the player's own, and those of arena robots, who are no players to ask about.
const std::function<void(int64_t hero)> DOESNT_OPEN;

std::vector<HeroIcon::Data> heroesOf(const msg::ClientSimpleLineup& lineup)
{
    std::vector<HeroIcon::Data> heroes;
    for (auto& hero : lineup.hero())
        heroes.push_back(
            {hero.entry(), displayInfo(hero.entry(), TYPE_HERO).quality, hero.star(), hero.level(), hero.grade()});
    return heroes;
}

std::vector<HeroIcon::Data> ownHeroes()
{
    std::vector<HeroIcon::Data> heroes;
    for (int64_t entry : app.role().getLineInfo())
        if (auto hero = entry ? app.role().getHeroByHeroEntry(entry) : nullptr)
            heroes.push_back(
                {entry, displayInfo(entry, TYPE_HERO).quality, hero->star(), hero->level(), hero->grade()});
    return heroes;
}

/// Compares both players' line-ups. A tap on one of the other's heroes opens it in the handbook.
class Comparison : public LayerDialog
{
public:
    Comparison(msg::QueryPlayerInfoRes other, bool isRobot)
        : LayerDialog(text(TEXT_BOTH), WINDOW), other_(std::move(other)), isRobot_(isRobot)
    {}
    void build() override
    {
        LayerDialog::build();
        listen(app.events, CLOSE_OTHER_PLAYER_BASE_INFO_PANEL, [this] { close(); });
        auto openInHandbook = [this](int64_t hero) {
            heroes_.requestHeroInfo(other_.owner(), other_.district(), hero);
        };
        show(WINDOW.h - 70, other_.name(), other_.ability(), heroesOf(other_.lineups()),
             isRobot_ ? DOESNT_OPEN : openInHandbook);
        show(WINDOW.h - 248, app.role().getNickName(), app.role().getTotalAbility(), ownHeroes(), DOESNT_OPEN);
    }

private:
    void show(float y, const std::string& name, int64_t power, const std::vector<HeroIcon::Data>& heroes,
              const std::function<void(int64_t hero)>& tapped)
    {
        kit::label(*bg, {.at = {40, y}, .anchor = {0, .5f}}, name, style::LABEL.sized(20));
        kit::label(*bg, {.at = {WINDOW.w - 40, y}, .anchor = {1, .5f}},
                   text(WORD_POWER) + " " + vz::formatThousands(power),
                   style::LABEL.sized(20).colored(vz::Color(0xffe98a)));
        showHeroes(*bg, y - 72, heroes, tapped);
    }

    msg::QueryPlayerInfoRes other_;
    bool isRobot_;
    OtherHeroesModel heroes_;
};

/// Whether this screen shows the heroes of another player.
bool showsTheirHeroes(std::string_view view)
{
    return view == PLAYER_PANEL.name || view == HAND_BOOK_VIEW.name;
}

}

/// Opens the card again when the player returns from the screen with the other's heroes.
class CardReopener : public vz::Node
{
public:
    CardReopener(PlayerCard card, std::string view) : card_(std::move(card)), view_(std::move(view)) {}
    void build() override
    {
        constexpr double CHECK_INTERVAL = .1;
        waits_ = every(CHECK_INTERVAL, [this] {
            auto top = app.scene->getTopViewName();
            if (showsTheirHeroes(top)) // the player is still looking at them
                return;
            if (top == view_) // he has come back, not gone on to another screen
                vz::make<PlayerCardPanel>(card_)->open(parent());
            remove();
        });
    }

private:
    PlayerCard card_;
    std::string view_; // the screen on which the card was open
    vz::Timer waits_;
};

PlayerCardPanel::PlayerCardPanel(PlayerCard card) : LayerDialog(text(TEXT_TITLE), WINDOW), card_(std::move(card)) {}

void PlayerCardPanel::build()
{
    LayerDialog::build();
    // Duels, private talks and screens with the player's heroes close the card. After such a screen it opens again.
    listen(app.events, CLOSE_OTHER_PLAYER_BASE_INFO_PANEL, [this, before = std::string(app.scene->getTopViewName())] {
        bool hasLedToHeroes = !showsTheirHeroes(before) && showsTheirHeroes(app.scene->getTopViewName());
        if (hasLedToHeroes)
            parent()->add<CardReopener>({}, card_, before);
        close();
    });
    showPlayer();
    auto openWholeLineup = [this](int64_t firstShown) {
        heroes_.requestPlayerDetailInfo(card_.data.owner(), card_.data.district(), firstShown, card_.lineup_entry);
    };
    showHeroes(*bg, 184, heroesOf(card_.data.lineups()), card_.isRobot ? DOESNT_OPEN : openWholeLineup);
    showButtons();
}

void PlayerCardPanel::showPlayer()
{
    auto& player = card_.data;
    auto card = kit::card(*bg, {.at = {WINDOW.w / 2, WINDOW.h - 130}}, {636, 148});
    card->add<PlayerHeadIcon>({.at = {72, 76}}, PlayerHeadIcon::Data{player.avatar(), player.frame(), player.level()},
                              104.f);
    auto name = kit::label(*card, {.at = {144, 112}, .anchor = {0, .5f}}, player.name(), style::PAPER.sized(26));
    constexpr float ROOM = 272; // the VIP tag and the button are beside it
    name->shrinkTo(ROOM, 16);
    float x = 158 + name->size.w;
    auto tag = [&](const std::string& words, std::string_view color) {
        x += kit::tag(*card, {.at = {x, 112}, .anchor = {0, .5f}}, words, color)->size.w + 8;
    };
    if (player.vip())
        tag(fmt::format("VIP {}", player.vip()), "red");
    bool isFriend = player.friend_status() == Relation::Friend;
    if (isFriend)
        tag(text(TEXT_FRIEND), "green");
    bool isMyself = player.owner() == app.role().getRoleId();
    if (!isMyself && !isFriend && !card_.isRobot)
        kit::button(
            *card, {.at = {card->size.w - 76, 112}}, text(WORD_BAN), kit::ButtonKind::Small, [this] { blockPlayer(); },
            128);
    showFacts(*card);
}

void PlayerCardPanel::showFacts(Node& card)
{
    auto& player = card_.data;
    struct Fact
    {
        int64_t what;
        std::string value;
        vz::Color color = style::INK;
    };
    Fact facts[] = {{TEXT_SERVER, player.district_name()},
                    {WORD_GUILD, player.guild().empty() ? "—" : player.guild()},
                    {WORD_POWER, vz::formatThousands(player.ability()), style::COST},
                    {TEXT_ONLINE, card_.isRobot ? text(WORD_ONLINE) : lastSeen(player.offline_time())}};
    constexpr float LEFT = 144, RIGHT = 384, UPPER = 70, LOWER = 36;
    constexpr Vec2 PLACES_OF_FACTS[] = {{LEFT, UPPER}, {RIGHT, UPPER}, {LEFT, LOWER}, {RIGHT, LOWER}};
    for (size_t i = 0; i < std::size(facts); i++) {
        Vec2 at = PLACES_OF_FACTS[i];
        kit::label(card, {.at = at, .anchor = {0, .5f}}, text(facts[i].what), style::PAPER.colored(style::INK_LABEL));
        kit::label(card, {.at = at + Vec2{64, 0}, .anchor = {0, .5f}}, facts[i].value,
                   style::PAPER.sized(20).colored(facts[i].color))
            ->shrinkTo(160, 13);
    }
}

void PlayerCardPanel::showButtons()
{
    auto& player = card_.data;
    if (player.owner() == app.role().getRoleId())
        return;
    constexpr float Y = 62, WIDTH = 150, GAP = 10;
    float x = 32 + WIDTH / 2;
    auto button = [&](int64_t title, kit::ButtonKind kind, std::function<void()> click) {
        kit::button(*bg, {.at = {x, Y}}, text(title), kind, std::move(click), WIDTH);
        x += WIDTH + GAP;
    };
    button(WORD_PRIVATE_TALK, kit::ButtonKind::Blue,
           [card = card_] { app.chatModel->privateChatCall(card.data, card.isRobot); });
    if (FriendsModel::canAsk(player.friend_status()))
        button(TEXT_ASK, kit::ButtonKind::Blue, [card = card_] {
            getOrMake(app.friendsModel).requestFriend(card.data.owner(), card.data.name(), card.isRobot);
        });
    if (!card_.isHideCompare)
        button(TEXT_COMPARE, kit::ButtonKind::Blue, [this] { compare(); });
    x = WINDOW.w - 32 - WIDTH / 2; // the duel stands apart, at the right edge
    // It is asked for by `guid`, the player's id across all servers; `owner` is only his id on one of them.
    button(TEXT_DUEL, kit::ButtonKind::Yellow, [guid = player.guid()] { app.chatModel->requestPK(guid); });
}

/// Blocks the player. For friends this is done in the friends panel.
void PlayerCardPanel::blockPlayer()
{
    auto answer = [self = vz::Ref<PlayerCardPanel>(this), partner = partnerOf(card_.data), isRobot = card_.isRobot] {
        getOrMake(app.friendsModel).requestBlackFriend(partner, isRobot);
        if (self)
            self->close();
    };
    vz::make<BaseConfirmDialog>(ConfirmDialogData{.titleTxt = text(WORD_BAN),
                                                  .alertTxt = text(WORD_ASK_BAN, {card_.data.name()}),
                                                  .okFun = answer})
        ->open();
}

void PlayerCardPanel::compare()
{
    vz::make<Comparison>(card_.data, card_.isRobot)->open(parent());
}

}
