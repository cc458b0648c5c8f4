#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/guild.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/login.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleBase.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/redPackets.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/PublicPanel.h"
#include "app/views/common/RewardsPanel.h"
#include "app/views/common/entrance.h"
#include "app/views/common/kit.h"
#include "app/views/common/purchases.h"
#include "app/views/common/stage.h"
#include "app/views/guild/GuildDoor.h"
#include "message/login.pb.h"
#include "table/guild.pb.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include "vz/GridView.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace guild {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_WELFARE = 2482,
    TEXT_GRANT = 2483,
    TEXT_GRAB = 2484,
    TEXT_EVERY_DAY = 2485,
    TEXT_NO_PACKET = 2505,
    TEXT_GRABS_LEFT = 2506,
    TEXT_WHO = 2509,
    TEXT_RANK = 2510,
    TEXT_PLAYER = 2511,
    TEXT_AMOUNT = 2512,
    TEXT_NOBODY = 2513,
    TEXT_PACKETS = 91200217,
    TEXT_GUILD_LEVEL = 91200204,
    TEXT_SEND = 91200205,
    TEXT_SENT = 91200206,
    TEXT_TAKE = 91200207,
    TEXT_LADDER = 91200209,
    TEXT_SHARE = 91200211,
    TEXT_CONTENT = 91200212,
    TEXT_FOR_GIVER = 91200213,
    TEXT_ABOUT_WELFARE = 91200214,
    TEXT_ABOUT_GRANT = 91200215,
    TEXT_ABOUT_GRAB = 91200216,
    TEXT_EMPTY = 91200222,
};

constexpr Size CARD{290, 400};

using GuildRedPacketRows = google::protobuf::RepeatedPtrField<msg::GuildRedPacketLadderRow>;

const table::GuildLevelInfo* guildLevel()
{
    return GuildModel::getLevelInfoByLevel(app.role().getRoleStats().guild_level());
}

/// A list of players and amounts with a title, or a text when it is empty.
class RedPacketRanking : public LayerDialog
{
public:
    RedPacketRanking(Text title, GuildRedPacketRows rows, Text whenEmpty)
        : LayerDialog(text(title), {440, 460}), rows_(std::move(rows)), whenEmpty_(whenEmpty)
    {}
    void build() override
    {
        constexpr float PLACE = 38, NAME = 92, HEADER = 66;
        static constexpr Size ROW{380, 48};
        LayerDialog::build();
        auto list = bg->add<vz::GridView<msg::GuildRedPacketLadderRow>>(
            {.at = {30, 30}, .anchor = {0, 0}}, vz::GridOptions{.view = {ROW.w, 348}, .cell = ROW, .gap = {0, 4}},
            [](const msg::GuildRedPacketLadderRow& data, int index) {
                auto row = vz::make<Node>(ROW);
                kit::row(*row, {.at = row->center()}, ROW);
                kit::label(*row, {.at = {PLACE, 24}}, std::to_string(index + 1), style::PAPER.sized(19));
                kit::label(*row, {.at = {NAME, 24}, .anchor = {0, .5f}}, data.name(), style::PAPER.sized(19));
                kit::label(*row, {.at = {ROW.w - 24, 24}, .anchor = {1, .5f}}, vz::formatThousands(data.amount()),
                           style::PAPER.sized(19).colored(style::COST));
                growIn(*row);
                return row;
            });
        fitHeightToRows(*list, static_cast<int>(rows_.size()));
        list->fill(rows_);
        if (rows_.empty())
            kit::label(*bg, {.at = bg->center()}, text(whenEmpty_), style::LABEL.sized(20));
        auto header = [this](float x, float anchor, Text title) {
            kit::label(*bg, {.at = {30 + x, bg->size.h - HEADER}, .anchor = {anchor, .5f}}, text(title),
                       style::LABEL.sized(17).colored(vz::Color(0xb9c8ff)));
        };
        header(PLACE, .5f, TEXT_RANK);
        header(NAME, 0, TEXT_PLAYER);
        header(ROW.w - 24, 1, TEXT_AMOUNT);
    }

private:
    GuildRedPacketRows rows_;
    Text whenEmpty_;
};

/// Base of the screens for red packets: cards that drop in and fly off again, and an envelope that opens.
class RedPacketViewBase : public BaseView
{
public:
    void build() override
    {
        showBg("image/common/bg/red_packet.png");
        header_ = attach(vz::make<PublicPanel>(PublicPanel::Options{.pageName = text(title_),
                                                                    .resType = {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY},
                                                                    .backCall = [this] { closeWithAnimation(); }}));
        header_->setBackAction(false); // `closeWithAnimation` moves it out together with the cards
        content_ = addDesignNode(*this);
        cards_ = content_->add<Node>({.anchor = {0, 0}}, content_->size);
        footer_ = kit::label(*content_, {.at = {568, 44}}, "", style::LABEL.sized(21));
        listen(app.events, GUILD_RED_PACKETS_REWARDS, [this](const Prizes& prizes) {
            if (app.scene->getTopView() == this) // another packet screen may lie below
                showRewards(prizes);
        });
        // After a reconnection: a packet may have been opened
        listen(app.userModel->events, EVENT_LOGIN_SUCCESS, [this] {
            if (app.scene->getTopView() == this)
                onFocus();
        });
    }

protected:
    explicit RedPacketViewBase(int64_t title) : title_(title) {}
    virtual void showRewards(const Prizes& prizes);

    /// Adds card `index` of `count`, which stand side by side.
    Node* card(int index, int count, const std::string& title, std::string_view picture, float pictureSize = 150)
    {
        constexpr float MIDDLE = 568, PITCH = 316;
        float x = MIDDLE + PITCH * (static_cast<float>(index) - static_cast<float>(count - 1) / 2);
        auto made = cards_->add<Node>({.at = {x, 320}, .anchor = {.5f, .5f}}, CARD);
        kit::card(*made, {.at = made->center()}, CARD);
        constexpr float UNDER_TITLE = 316; // the picture's upper edge
        auto shown = made->add<vz::Sprite>({.at = {CARD.w / 2, UNDER_TITLE - pictureSize / 2}}, picture);
        shown->size = {pictureSize, pictureSize};
        kit::label(*made, {.at = {CARD.w / 2, CARD.h - 42}}, title, style::PAPER.sized(26).colored(style::COST));
        // Only when the screen opens: later the cards are replaced where they hang.
        if (isNew_) {
            made->position.y += ABOVE;
            made->run(seq(vz::wait(STEP * static_cast<float>(index)), vz::moveBy({0, -ABOVE}, SECONDS)));
        }
        return made;
    }
    /// Removes the cards. If there were any, the next ones don't drop in.
    void clear()
    {
        isNew_ = cards_->children().empty();
        cards_->removeChildren();
    }
    void showRankingButton()
    {
        kit::button(*content_, {.at = {110, 44}}, text(TEXT_LADDER), kit::ButtonKind::Small,
                    [] { app.GuildModel->GuildRedPacketsLadderReq(); });
        listen(app.events, GUILD_RED_PACKETS_LADDER_RES, [this](const msg::GuildRedPacketsLadderRes& reply) {
            if (app.scene->getTopView() == this) // another packet screen may lie below, and hear this, too
                vz::make<RedPacketRanking>(TEXT_LADDER, reply.ladder(), TEXT_NO_PACKET)->open();
        });
    }

    Node* content_ = nullptr;
    Node* cards_ = nullptr;
    vz::Label* footer_ = nullptr;

private:
    static constexpr float ABOVE = 500, STEP = .1f, SECONDS = .2f;

    /// The cards leave from the last to the first; then the screen closes.
    void closeWithAnimation()
    {
        if (std::exchange(isLeaving_, true))
            return;
        header_->onlyRunOutAction();
        float wait = 0;
        for (auto& made : std::views::reverse(cards_->children())) {
            made->stopActions();
            made->run(seq(vz::wait(wait), vz::moveBy({0, ABOVE}, SECONDS)));
            wait += STEP;
        }
        delay(cards_->children().empty() ? 0 : wait - STEP + SECONDS, [this] { pop(); });
    }

    int64_t title_;
    PublicPanel* header_ = nullptr;
    bool isNew_ = true;
    bool isLeaving_ = false;
};

void RedPacketViewBase::showRewards(const Prizes& prizes)
{
    vz::Audio::get().play("Mode_Packet");
    auto envelope = add<vz::Sprite>({.at = center(), .z = 900, .scale = .2f}, "ui/packet_grab");
    envelope->add<vz::Effect>({.at = envelope->center()}, "effects/effect_redpacket/skeleton")->play("effect");
    envelope->run(seq(vz::scaleTo(2, .3f, vz::Ease::BackOut), vz::wait(.3f), vz::fadeOut(.2f), vz::call([prizes] {
                          if (!prizes.empty())
                              RewardsPanel::show({prizes.begin(), prizes.end()});
                      }),
                      vz::removeSelf()));
}

std::vector<const table::GuildRedPacketsInfo*> kindsOf(int64_t packetClass)
{
    std::vector<const table::GuildRedPacketsInfo*> kinds;
    for (auto& row : app.configUtils->getTable<table::GuildRedPacketsInfo>())
        if (row.class_() == packetClass)
            kinds.push_back(&row);
    std::ranges::sort(kinds, {}, &table::GuildRedPacketsInfo::index);
    return kinds;
}

/// Daily packets for every member, by the guild's level.
class GuildWelfareView : public RedPacketViewBase
{
public:
    GuildWelfareView() : RedPacketViewBase(TEXT_WELFARE) {}
    void build() override
    {
        RedPacketViewBase::build();
        auto times = app.configUtils->getVariable("GUILD_RED_PACKETS_TIME").numbers();
        int64_t time = times.empty() ? 0 : static_cast<int64_t>(times[0]); // second of the day
        footer_->setText(
            text(TEXT_EVERY_DAY, {fmt::format("{}:{:02}", time / vz::HOUR, time % vz::HOUR / vz::MINUTE)}));
        listen(app.events, GUILD_RED_PACKETS_CHANGE, &GuildWelfareView::update);
    }
    void onFocus() override { app.GuildModel->GuildRedPacketsSysQueryReq(); }

private:
    void update()
    {
        clear();
        int64_t expires = 0;
        auto kinds = kindsOf(GUILD_WELFARE_CLASS);
        for (int i = 0; i < static_cast<int>(kinds.size()); i++) {
            auto kind = kinds[static_cast<size_t>(i)];
            auto made = card(i, static_cast<int>(kinds.size()), text(kind->name()),
                             displayInfo(kind->red_packet_type()).picture);
            auto packet = app.GuildModel->getRedPacketsDataByEntry(kind->id());
            if (!packet) {
                kit::label(*made, {.at = {CARD.w / 2, 60}}, text(TEXT_GUILD_LEVEL, {kind->guild_level()}),
                           style::PAPER.sized(20).colored(style::NOT_ENOUGH));
                continue;
            }
            expires = packet->record_info().red_packet_deadline();
            kit::label(*made, {.at = {CARD.w / 2, 126}},
                       text(TEXT_SHARE, {vz::formatThousands(welfareShare(*kind, guildLevel()))}),
                       style::PAPER.sized(20));
            kit::button(*made, {.at = {CARD.w / 2, 60}}, text(packet->is_receive() ? WORD_PRIZES_CLAIMED : WORD_FETCH),
                        kit::ButtonKind::Yellow,
                        [id = packet->record_info().red_packet_id()] { app.GuildModel->GuildRedPacketsSysGetReq(id); })
                ->setEnabled(!packet->is_receive());
        }
        // When these expire, the next ones come.
        nextPackets_.stop();
        if (expires)
            nextPackets_ = after(std::max(1., static_cast<double>(expires) - vz::Clock::get().serverTime()),
                                 [] { app.GuildModel->GuildRedPacketsSysQueryReq(); });
    }

    vz::Timer nextPackets_;
};

/// Packets that the player buys for the other members.
class GuildGivePacketView : public RedPacketViewBase
{
public:
    GuildGivePacketView() : RedPacketViewBase(TEXT_GRANT) {}
    void build() override
    {
        RedPacketViewBase::build();
        showRankingButton();
        listen(app.events, GUILD_GRANT_RED_PACKETS_QUERY_RES, &GuildGivePacketView::update);
        listen(app.events, GUILD_RED_PACKETS_BUY_TIMES_CHANGE, &GuildGivePacketView::update);
    }
    void onFocus() override { app.GuildModel->GuildGrantRedPacketsQueryReq(); }

private:
    /// No envelope to open: the packet is for others.
    void showRewards(const Prizes& prizes) override { RewardsPanel::show({prizes.begin(), prizes.end()}); }

    void update()
    {
        clear();
        auto kinds = kindsOf(GUILD_RED_PACKET_CLASS);
        for (int i = 0; i < static_cast<int>(kinds.size()); i++) {
            auto kind = kinds[static_cast<size_t>(i)];
            float pictureSize = 84 + 34 * static_cast<float>(i); // dearer packets look bigger
            auto made = card(i, static_cast<int>(kinds.size()), text(kind->name()), "ui/packet_give", pictureSize);
            auto content =
                vz::formatThousands(packetValue(*kind, guildLevel())) + displayInfo(kind->red_packet_type()).name;
            kit::label(*made, {.at = {CARD.w / 2, 192}}, text(TEXT_CONTENT, {kind->red_packet_num(), content}),
                       style::PAPER.sized(19))
                ->shrinkTo(CARD.w - 30);
            showThanks(*made, kind->giver_drop());
            kit::price(*made, {.at = {CARD.w / 2 - 60, 94}, .anchor = {.5f, .5f}},
                       displayInfo(ITEM_DIAMOND_ENTRY).picture, std::to_string(kind->cost()), style::PAPER.sized(22),
                       kit::Cost{ITEM_DIAMOND_ENTRY, kind->cost()}); // red while the player has too little
            kit::label(*made, {.at = {CARD.w / 2 + 60, 94}},
                       text(TEXT_SENT, {app.GuildModel->getBuyTimesByIndex(kind->index()).value_or(0)}),
                       style::PAPER.sized(17).colored(style::INK_LABEL));
            kit::button(*made, {.at = {CARD.w / 2, 46}}, text(TEXT_SEND), kit::ButtonKind::Yellow,
                        [kind] { askToSend(*kind); });
        }
    }

    /// Asks for confirmation before diamonds are spent.
    static void askToSend(const table::GuildRedPacketsInfo& kind)
    {
        if (!diamondEnoughJudge(kind.cost())) // offers him more if he has too few
            return;
        vz::make<RefreshConfirm>( // in spite of its name, it is for any payment
            RefreshConfirm::Options{.costs = {{ITEM_DIAMOND_ENTRY, std::to_string(kind.cost())}},
                                    .pay = [id = kind.id()] { app.GuildModel->GuildGrantRedPacketsReq(id); }})
            ->open();
    }

    /// The prize for the player who sends the packet.
    static void showThanks(Node& card, int64_t drop)
    {
        constexpr float Y = 146, SIDE = 50, STEP = 58;
        auto prizes = app.role().getItemsByDropId(drop);
        auto words = vz::make<vz::Label>(text(TEXT_FOR_GIVER), style::PAPER.sized(18));
        float x = (CARD.w - words->size.w - 10 - STEP * static_cast<float>(prizes.size())) / 2;
        card.add({.at = {x, Y}, .anchor = {0, .5f}}, words);
        x += words->size.w + 10 + SIDE / 2;
        for (auto& prize : prizes) {
            card.add({.at = {x, Y}, .anchor = {.5f, .5f}}, itemOf(prize, SIDE));
            x += STEP;
        }
    }
};

/// Packets that other members have sent. Whoever opens one first gets the most.
class GuildRobPacketView : public RedPacketViewBase
{
public:
    GuildRobPacketView() : RedPacketViewBase(TEXT_GRAB) {}
    void build() override
    {
        RedPacketViewBase::build();
        showRankingButton();
        list_ = content_->add<vz::GridView<msg::GuildRedPacketEntry>>(
            {.at = {30, 110}, .anchor = {0, 0}},
            vz::GridOptions{
                .view = {1076, CARD.h + 4}, .cell = CARD, .gap = {16, 0}, .way = vz::ScrollView::Way::Sideways},
            [](const msg::GuildRedPacketEntry& packet, int) { return cellOf(packet); });
        empty_ = kit::label(*content_, {.at = {568, 320}}, text(TEXT_NO_PACKET), style::LABEL.sized(24));
        empty_->visible = false; // until the list has loaded
        listen(app.events, GUILD_ROB_RED_PACKETS_QUERY_RES, &GuildRobPacketView::showNewList);
        listen(app.events, GUILD_RED_PACKETS_CHANGE, &GuildRobPacketView::update);
        listen(app.events, GUILD_RED_PACKETS_ROB_TIMES_CHANGE, &GuildRobPacketView::update);
        listen(app.events, GUILD_RED_PACKETS_RECORDS_RES, [](const msg::GuildRedPacketsRecordsRes& reply) {
            vz::make<RedPacketRanking>(TEXT_WHO, reply.records(), TEXT_NOBODY)->open();
        });
    }
    void onFocus() override { app.GuildModel->GuildRobRedPacketsQueryReq(); }

private:
    static bool canGrab(const msg::GuildRedPacketEntry& packet)
    {
        auto& info = packet.record_info();
        // Until this screen's list has loaded, the model may still hold the guild's daily packets. They are for
        // everybody, so they have no number of shares.
        bool isEmpty = info.has_rest_cnt() && info.rest_cnt() <= 0;
        return !packet.is_receive() && !isEmpty;
    }

    static vz::Ptr<Node> cellOf(const msg::GuildRedPacketEntry& packet)
    {
        auto cell = vz::make<Node>(CARD);
        auto& info = packet.record_info();
        bool isGrabbable = canGrab(packet);
        kit::card(*cell, {.at = cell->center()}, CARD);
        auto kind = app.configUtils->getGuildRedPacketsConfigById(info.red_packet_entry());
        kit::label(*cell, {.at = {CARD.w / 2, CARD.h - 40}}, info.name(), style::PAPER.sized(24));
        kit::label(*cell, {.at = {CARD.w / 2, CARD.h - 72}}, kind ? text(kind->name()) : "",
                   style::PAPER.sized(18).colored(style::INK_LABEL));
        auto envelope = cell->add<vz::Sprite>({.at = {CARD.w / 2, 230}}, "ui/packet_grab");
        envelope->size = {150, 150};
        envelope->gray = !isGrabbable;
        kit::button(*cell, {.at = {CARD.w / 2, 110}},
                    text(isGrabbable           ? TEXT_TAKE
                         : packet.is_receive() ? WORD_PRIZES_CLAIMED
                                               : TEXT_EMPTY),
                    kit::ButtonKind::Yellow, [id = info.red_packet_id()] { app.GuildModel->GuildRobRedPacketsReq(id); })
            ->setEnabled(isGrabbable);
        kit::button(*cell, {.at = {CARD.w / 2, 46}}, text(TEXT_WHO), kit::ButtonKind::Small,
                    [id = info.red_packet_id()] { app.GuildModel->GuildRedPacketsRecordsReq(id); });
        return cell;
    }

    void showNewList()
    {
        shown_.clear();
        update();
    }

    /// Packets that can be grabbed come first, and the newest of them. Each keeps its place until the server sends a
    /// new list, so that no other packet moves under the finger; what is given meanwhile comes behind them.
    void update()
    {
        auto known = static_cast<std::ptrdiff_t>(shown_.size());
        for (auto& [id, packet] : app.GuildModel->getRedPacketsDatas())
            if (!vz::contains(shown_, id))
                shown_.push_back(id);
        std::ranges::sort(shown_.begin() + known, shown_.end(), {}, [](int64_t id) {
            auto packet = app.GuildModel->getRedPacketsDataByID(id);
            return std::pair(!canGrab(*packet), -packet->record_info().red_packet_deadline());
        });
        std::vector<msg::GuildRedPacketEntry> packets;
        for (int64_t id : shown_)
            if (auto packet = app.GuildModel->getRedPacketsDataByID(id))
                packets.push_back(*packet);
        constexpr float GAP = 16;
        float width = (CARD.w + GAP) * static_cast<float>(packets.size()) - GAP;
        list_->position.x = 30 + std::max(0.f, list_->size.w - width) / 2; // centered when there are few
        list_->refill(packets);
        empty_->visible = packets.empty();
        auto limit = setting("GUILD_RED_PACKETS_RECEIVE_LIMIT");
        footer_->setText(text(TEXT_GRABS_LEFT, {std::max<int64_t>(0, limit - app.GuildModel->getRobTimes()), limit}));
    }

    std::vector<int64_t> shown_; // ids
    vz::GridView<msg::GuildRedPacketEntry>* list_ = nullptr;
    vz::Label* empty_ = nullptr;
};

constexpr vz::Screen<> WELFARE{"GuildWelfareView"}, GRANT{"GuildGivePacketView"}, GRAB{"GuildRobPacketView"};

/// The entry to these three screens.
class GuildPacketView : public RedPacketViewBase
{
public:
    GuildPacketView() : RedPacketViewBase(TEXT_PACKETS) {}
    /// Three cards, one for each screen. They drop in each time the player comes here. That is why the old ones aren't
    /// removed with `clear`: after it, new cards don't drop in.
    void onFocus() override
    {
        cards_->removeChildren();
        // A function has one red dot by its number. Further ones, like that for packets of other players, have names.
        int64_t welfareDot = app.roleModel->redDot(FUNCTION_GUILD_RED_PACKET);
        int64_t grabDot = app.roleModel->redDot("guild_red_packet_player");
        const Entry ENTRIES[] = {
            {TEXT_WELFARE, TEXT_ABOUT_WELFARE, "image/guild/redPacket/welfare.png", WELFARE, welfareDot},
            {TEXT_GRANT, TEXT_ABOUT_GRANT, "image/guild/redPacket/give.png", GRANT},
            {TEXT_GRAB, TEXT_ABOUT_GRAB, "image/guild/redPacket/rob.png", GRAB, grabDot}};
        int index = 0;
        for (auto& entry : ENTRIES)
            addCard(entry, index++, static_cast<int>(std::size(ENTRIES)));
    }

private:
    struct Entry
    {
        Text name, about;
        const char* picture;
        vz::Screen<> view;
        int64_t redDot = 0;
    };
    /// The whole card is a button that opens the screen.
    void addCard(const Entry& entry, int index, int count)
    {
        constexpr float PICTURE = 210;
        auto made = card(index, count, text(entry.name), entry.picture, PICTURE);
        kit::label(*made, {.at = {CARD.w / 2, 62}}, text(entry.about),
                   style::PAPER.sized(19).colored(style::INK_LABEL));
        auto area = made->add<vz::Button>({.at = made->center(), .z = 5}, vz::Button::Options{.size = CARD});
        area->onClick = [view = entry.view] { app.scene->pushView(view); };
        if (entry.redDot > 0)
            kit::dot(*made);
    }
};

const vz::RegisterScreen<GuildPacketView> hubRegistration{GUILD_PACKET_VIEW};
const GuildDoor door{FUNCTION_GUILD_RED_PACKET, GUILD_PACKET_VIEW};
const vz::RegisterScreen<GuildWelfareView> welfareRegistration{WELFARE};
const vz::RegisterScreen<GuildGivePacketView> grantRegistration{GRANT};
const vz::RegisterScreen<GuildRobPacketView> grabRegistration{GRAB};
}

}
