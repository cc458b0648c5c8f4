#include "app/views/halvane/panels.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/halvane.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/views/common/ItemInfoDialog.h"
#include "app/views/common/requestAfterEachLogin.h"
#include "app/views/friends/FriendRow.h"
#include "app/views/halvane/widgets.h"
#include "vz/Clock.h"
#include "vz/Stage.h"

namespace halvane {

using vz::Size;
using vz::Vec2;

namespace {

enum Text : int64_t {
    TEXT_PUT_OUT = 91100547,
    TEXT_SEARCHING = 91100662,
    TEXT_FOUND,
    TEXT_SECONDS,
    TEXT_CALL_OFF,
    TEXT_LEADER_SEARCHES,
    TEXT_INVITED = 91100668,
    TEXT_NO_FRIENDS,
    TEXT_HIDE_FULL,
    TEXT_JOIN,
    TEXT_IGNORE,
    TEXT_INVITES_YOU,
    TEXT_NO_ROOMS,
    TEXT_AGAINST,
    TEXT_NO_FIGHTS,
    TEXT_WELL_DONE,
    TEXT_NEXT_TIME,
    TEXT_BEATEN,
    TEXT_BEST,
    TEXT_CALL_FRIENDS = 91100687,
};

constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};
constexpr Size LIST{700, 552};

}

// --- looking for an opponent

AutoMatchPanel::AutoMatchPanel(Model model, int64_t since)
    : Node(vz::Stage::get().size), model_(std::move(model)), since_(since)
{}

void AutoMatchPanel::build()
{
    constexpr Size WINDOW{620, 340};
    constexpr float HEAD = 78, STEP = 106, MIDDLE = WINDOW.w / 2;
    add<MaskLayer>({.at = center(), .z = -1});
    auto window = kit::panel(*this, {.at = center()}, WINDOW);
    title_ = kit::label(*window, {.at = {MIDDLE, 286}}, text(TEXT_SEARCHING), style::TITLE.sized(30).colored(GOLD));
    float x = MIDDLE - STEP * (HALVANE_PLACES - 1) / 2;
    auto members = model_->roomData().member_info();
    std::ranges::sort(members, {}, &Member::position);
    for (auto& member : members) {
        auto head = window->add<PlayerHeadIcon>({.at = {x, 206}}, headOf(member), HEAD);
        kit::label(*window, {.at = {x, 152}}, member.name(), style::LABEL.sized(16))->shrinkTo(STEP - 6, 10);
        // The heads jump one after the other.
        float turn = (x - MIDDLE) / STEP + 2;
        head->run(vz::forever(vz::seq(vz::wait(.2f * turn), vz::moveBy({0, 10}, .15f, vz::Ease::SineOut),
                                      vz::moveBy({0, -10}, .15f, vz::Ease::SineIn), vz::wait(1.2f - .2f * turn))));
        x += STEP;
    }
    auto time = kit::label(*window, {.at = {MIDDLE, 112}}, "", style::LABEL.sized(20).colored(PALE));
    auto tick = [this, time] {
        time->setText(text(TEXT_SECONDS, {std::max<int64_t>(0, vz::Clock::get().serverTime() - since_)}));
    };
    tick();
    every(1, tick);
    if (model_->isLeader())
        cancel_ = kit::button(*window, {.at = {MIDDLE, 58}}, text(TEXT_CALL_OFF), kit::ButtonKind::Blue,
                              [this] { model_->GeneralTeamRoomStartCancelReq(); });
    else
        kit::label(*window, {.at = {MIDDLE, 62}}, text(TEXT_LEADER_SEARCHES), style::LABEL.sized(18));
    window->scale = {.4f, .4f};
    window->run(vz::scaleTo(1, .25f, vz::Ease::BackOut));
    listen(model_->events, HalvaneModel::HALVANE_CLOSE_AUTOMATCH_PANEL, &AutoMatchPanel::close);
    listen(model_->events, HalvaneModel::HALVANE_LEAVE_ROOM, [this] { remove(); });
}

void AutoMatchPanel::close(double seconds)
{
    if (seconds <= 0)
        return remove();
    title_->setText(text(TEXT_FOUND));
    if (cancel_)
        cancel_->setEnabled(false);
    after(seconds, [this] { remove(); });
}

// --- rooms

TeamInfoView::TeamInfoView(Model model) : LayerDialog(text(WORD_TEAM), LIST), model_(std::move(model)) {}

void TeamInfoView::build()
{
    LayerDialog::build();
    constexpr Size ROW{640, 88};
    kit::check(
        *bg, {.at = {36, 488}, .anchor = {0, .5f}}, text(TEXT_HIDE_FULL), hidesFull_,
        [this](bool hides) {
            hidesFull_ = hides;
            model_->GeneralTeamRoomListQueryReq(hides);
        },
        style::LABEL.sized(19));
    list_ = bg->add<vz::GridView<Offer>>({.at = {30, 28}, .anchor = {0, 0}},
                                         vz::GridOptions{.view = {ROW.w, 430}, .cell = ROW, .gap = {0, 6}},
                                         [this](const Offer& offer, int) { return cellOf(offer); });
    nobody_ =
        kit::label(*bg, {.at = {LIST.w / 2, 250}}, text(TEXT_NO_ROOMS), style::LABEL.sized(21).wrapped(LIST.w - 120));
    nobody_->visible = false;
    auto& events = model_->events;
    listen(events, HalvaneModel::HALVANE_QUERY_ROOM_LIST, [this](const HalvaneModel::Rooms& rooms) {
        rooms_ = rooms;
        show();
    });
    listen(events, HalvaneModel::HALVANE_ROOM_LIST_CHANGED, &TeamInfoView::onRoomChanged);
    listen(app.events, SHOW_NOTIFY_TIPS, [this] { show(); });
    auto ask = [this] { model_->GeneralTeamRoomListQueryReq(hidesFull_); };
    requestAfterEachLogin(*this, ask);
    constexpr double OFTEN = 10; // rooms set out, and others open
    every(OFTEN, [ask] {
        if (modes::isHalvaneOpen(app.timeUtils.getDateBySec()))
            ask();
    });
}

void TeamInfoView::left()
{
    if (app.sockets)
        model_->GeneralTeamLeaveFuncReq();
}

void TeamInfoView::show()
{
    std::vector<Offer> offers;
    for (auto& invitation : app.roleModel->getTeamInviteList(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND)) {
        auto& offer = offers.emplace_back(Offer{.isInvitation = true});
        offer.room.set_room_id(invitation.id);
        offer.room.set_name(invitation.leader.name());
        offer.room.set_avatar(invitation.leader.avatar());
        offer.room.set_frame(invitation.leader.frame());
        offer.room.set_level(invitation.leader.level());
        offer.room.set_ability(invitation.leader.ability());
    }
    for (auto& room : rooms_)
        offers.push_back({room});
    nobody_->visible = offers.empty();
    list_->refill(offers);
}

void TeamInfoView::onRoomChanged(const msg::GeneralTeamRoomListChangeNotify& change)
{
    auto room = std::ranges::find(rooms_, change.room_id(), &msg::GeneralTeamRoomRow::room_id);
    switch (static_cast<HalvaneRoom>(change.kind())) {
    case HalvaneRoom::Count:
        if (room == rooms_.end())
            return;
        room->set_number(change.room_cnt());
        if (hidesFull_ && room->number() >= HALVANE_PLACES)
            rooms_.erase(room);
        return show();
    case HalvaneRoom::Dissolved:
    case HalvaneRoom::Closed:
        if (room != rooms_.end())
            rooms_.erase(room);
        return show();
    default: // the notification doesn't contain the room's leader
        model_->GeneralTeamRoomListQueryReq(hidesFull_);
    }
}

void TeamInfoView::join(const Offer& offer)
{
    if (offer.isInvitation)
        ignore(offer);
    model_->GeneralTeamJoinRoomReq(offer.room.room_id(), offer.isInvitation);
}

void TeamInfoView::ignore(const Offer& offer)
{
    app.roleModel->ignoreOneInviteTeam(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND, offer.room.room_id());
    model_->events.dispatch(HalvaneModel::UPDATE_HALVANE_MAIL_PANEL);
    show();
}

vz::Ptr<vz::Node> TeamInfoView::cellOf(const Offer& offer)
{
    constexpr Size ROW{640, 88};
    constexpr float MIDDLE = ROW.h / 2;
    auto& room = offer.room;
    auto cell = vz::make<Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW, offer.isInvitation ? kit::Row::Mine : kit::Row::Plain);
    cell->add<PlayerHeadIcon>({.at = {52, MIDDLE}}, PlayerHeadIcon::Data{room.avatar(), room.frame(), room.level()},
                              68.f);
    kit::label(*cell, {.at = {100, MIDDLE + 15}, .anchor = {0, .5f}}, room.name(), style::PAPER.sized(21))
        ->shrinkTo(170, 13);
    Member leader;
    leader.set_ability(room.ability());
    kit::label(*cell, {.at = {100, MIDDLE - 15}, .anchor = {0, .5f}}, text(WORD_HALVANE_POWER) + powerOf(leader),
               style::PAPER.sized(17).colored(style::COST));
    if (offer.isInvitation)
        kit::label(*cell, {.at = {330, MIDDLE}}, text(TEXT_INVITES_YOU), style::PAPER.sized(19).colored(style::GAIN));
    else
        kit::label(*cell, {.at = {350, MIDDLE}}, fmt::format("{} / {}", room.number(), HALVANE_PLACES),
                   style::PAPER.sized(24));
    kit::button(
        *cell, {.at = {ROW.w - 76, MIDDLE}}, text(TEXT_JOIN),
        offer.isInvitation ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, offer] { join(offer); },
        116);
    if (offer.isInvitation)
        kit::button(
            *cell, {.at = {ROW.w - 190, MIDDLE}}, text(TEXT_IGNORE), kit::ButtonKind::Small,
            [this, offer] { ignore(offer); }, 100);
    return cell;
}

// --- friends

InvateFriendsView::InvateFriendsView(Model model) : LayerDialog(text(TEXT_CALL_FRIENDS), LIST), model_(std::move(model))
{}

void InvateFriendsView::build()
{
    LayerDialog::build();
    static constexpr float WIDTH = 640;
    list_ = bg->add<vz::GridView<HalvaneModel::Friend>>(
        {.at = {30, 28}, .anchor = {0, 0}},
        vz::GridOptions{.view = {WIDTH, 470}, .cell = {WIDTH, friends::FriendRow::HEIGHT}, .gap = {0, 4}},
        [this](const HalvaneModel::Friend& one, int) {
            auto row = vz::make<friends::FriendRow>(one.info, WIDTH);
            // Again, too: the invitation may have run out, or the friend has left since.
            row->addButton(one.isInvated ? TEXT_INVITED : WORD_HALVANE_INVITE,
                           [this, id = one.info.owner()] { model_->GeneralTeamRoomInviteReq({id}); });
            return row;
        });
    nobody_ =
        kit::label(*bg, {.at = {LIST.w / 2, 260}}, text(TEXT_NO_FRIENDS), style::LABEL.sized(21).wrapped(LIST.w - 120));
    nobody_->visible = false;
    auto& events = model_->events;
    listen(events, HalvaneModel::HALVANE_ONLINE_FRIEND_LIST, &InvateFriendsView::show);
    listen(events, HalvaneModel::HALVANE_INVITE_SUCCESS, [this](const std::vector<int64_t>& invited) {
        if (!invited.empty())
            toast(TEXT_INVITED);
        model_->findFriendsCall();
    });
    model_->findFriendsCall();
}

void InvateFriendsView::show(const std::vector<HalvaneModel::Friend>& friends)
{
    nobody_->visible = friends.empty();
    list_->refill(friends);
}

// --- reports

static constexpr int64_t CAPTAIN = 6021;

ReportListPanel::ReportListPanel(Model model)
    : ReportPanel(text(WORD_REPORTS), CAPTAIN, 1.75f), model_(std::move(model))
{}

void ReportListPanel::build()
{
    ReportPanel::build();
    listen(model_->events, HalvaneModel::QUERY_HALVANE_REPORT_SUCCESS, &ReportListPanel::showReports);
    model_->FinalBattleFightReportQueryReq();
}

void ReportListPanel::showReports(const std::vector<HalvaneModel::Report>& reports)
{
    std::vector<ReportRow> rows;
    for (auto& report : reports) {
        auto first = std::ranges::min_element(report.otherTeam, {}, &Member::position);
        if (first == report.otherTeam.end())
            continue;
        rows.push_back({.outcome = report.result ? ReportRow::WON : ReportRow::LOST,
                        .avatar = first->avatar(),
                        .frame = first->frame(),
                        .level = first->level(),
                        .name = first->name(),
                        .when = text(WORD_HALVANE_POWER) + powerOf(*first),
                        .words = text(TEXT_AGAINST, {first->name(), report.otherTeam.size()}),
                        .isGood = report.result,
                        .play = [data = report.data] { app.scene->pushView(HALVANE_BATTLE_VIEW, data, {}); }});
    }
    show(rows);
    setHostText(text(rows.empty() ? TEXT_NO_FIGHTS : reports.front().result ? TEXT_WELL_DONE : TEXT_NEXT_TIME));
}

// --- the ranking

static RankingModel::Tab thisWeek()
{
    using Row = RankingModel::Row;
    return {.rank_type = 1,
            .name = WORD_THIS_WEEK,
            .columns = RankingModel::withPlayerColumns({&Row::level, &Row::arg1}),
            .ownColumns = {&Row::id, &Row::name, &Row::arg1, &Row::rank},
            .title = {WORD_RANK, WORD_PLAYER, WORD_LEVEL, WORD_POINTS},
            .values = {&Row::level, &Row::arg1},
            .request = RankingModel::rankingRequest<msg::FinalBattleLadderQueryReq, msg::FinalBattleLadderQueryRes>(),
            .condition = text(WORD_PRIZES_ON_MONDAY)};
}

HalvaneRankView::HalvaneRankView(Model model)
    : RankingDialog({.tabs = {thisWeek()},
                     .prizes = {{9504463, 1, {}}},
                     .back = [](auto&) { return ReturnTarget(HALVANE_VIEW); }}),
      model_(std::move(model))
{}

/// The prizes come from the server.
void HalvaneRankView::build()
{
    RankingDialog::build();
    listen(model_->events, HalvaneModel::HALVANE_RANK_PANEL_UPDATE,
           [this](const msg::FinalBattleLadderQueryRes& reply) {
               std::vector<rankings::PrizeTab::Band> bands;
               for (auto& band : reply.rank_award())
                   bands.push_back({band.rank_down(), band.rank_up(), prizesOf(band.prizes())});
               setPrizes(0, std::move(bands));
           });
}

BattleLogPanel::BattleLogPanel(std::vector<HalvaneBattleModel::Team> teams)
    : LayerDialog(text(WORD_REPORTS), {700, 470}), teams_(std::move(teams))
{}

void BattleLogPanel::build()
{
    constexpr Size CARD{316, 380};
    constexpr float ROW = 56;
    LayerDialog::build();
    float x = 30 + CARD.w / 2;
    for (auto& team : teams_) {
        auto card = kit::card(*bg, {.at = {x, 26 + CARD.h / 2}}, CARD);
        kit::label(*card, {.at = {CARD.w / 2, CARD.h - 34}}, text(team.isWin ? WORD_WON : WORD_LOST),
                   style::TITLE.sized(34).colored(team.isWin ? vz::Color(0xffe27a) : vz::Color(0xc3c9e6)));
        float y = CARD.h - 86;
        for (auto& row : team.players) {
            kit::label(*card, {.at = {24, y}, .anchor = {0, .5f}}, row.name, style::PAPER.sized(20))->shrinkTo(140, 12);
            if (row.isMvp)
                kit::tag(*card, {.at = {196, y}, .anchor = {.5f, .5f}}, text(TEXT_BEST), "gold");
            kit::label(*card, {.at = {CARD.w - 24, y}, .anchor = {1, .5f}}, text(TEXT_BEATEN, {row.kills}),
                       style::PAPER.sized(18).colored(row.kills ? style::GAIN : style::INK_LABEL));
            y -= ROW;
        }
        x += CARD.w + 8;
    }
}

// --- a member

HalvaneMemberDialog::HalvaneMemberDialog(std::string guid, Model model)
    : Node(vz::Stage::get().size), guid_(std::move(guid)), model_(std::move(model))
{}

void HalvaneMemberDialog::build()
{
    constexpr Size BOX{105, 90};
    auto mask = add<MaskLayer>({.at = center()}, vz::Color(0, 0, 0, 0));
    mask->onClick = [this](Vec2) {
        remove();
        app.events.dispatch(CLOSE_ITEM_INFO_DIALOG_EVENT);
    };
    box_ = add<vz::NinePatch>({.at = center(), .z = 1}, "ui/inset", BOX);
    box_->touchable = true;
    box_->onTouch = [](const vz::Touch&) { return true; };
    kit::button(
        *box_, {.at = box_->center()}, text(TEXT_PUT_OUT), kit::ButtonKind::Small,
        [this] {
            model_->GeneralTeamRoomKickReq(guid_);
            remove();
        },
        BOX.w - 8);
    listen(app.events, CLOSE_ITEM_INFO_DIALOG_EVENT, [this] { remove(); });
}

void HalvaneMemberDialog::open(Vec2 worldPos)
{
    constexpr float ABOVE = 50;
    Vec2 half{box_->size.w / 2, box_->size.h / 2};
    box_->position = {std::clamp(worldPos.x, half.x, size.w - half.x),
                      std::clamp(worldPos.y + half.y + ABOVE, half.y, size.h - half.y)};
    app.scene->getLayerPop()->add({.anchor = {0, 0}},
                                  std::static_pointer_cast<HalvaneMemberDialog>(shared_from_this()));
}

}
