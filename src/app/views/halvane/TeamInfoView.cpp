/*
 * Lists the rooms that the player can join, from two sources: invitations kept by the role model
 * and open rooms kept in `rooms_`. A full answer from the server replaces `rooms_`, and single
 * notifications patch it or trigger a new query. All of these paths end in show(), which merges
 * both sources into offers and refills the grid through cellOf(). The buttons of a cell lead to
 * join() or dropInvitation(). `hidesFull_` is shared by the checkbox, the queries and the
 * patching, so they all follow the same filter.
 */
#include "app/views/halvane/TeamInfoView.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/views/common/requestNowAndAfterReconnect.h"
#include "app/views/halvane/members.h"

namespace halvane {

using vz::Size;

namespace {

// Only the first entry has a number and the others count on from it, up to 91100674 for
// TEXT_NO_ROOMS. An entry inserted in between would shift the ids of those after it.
enum Text : int64_t {
    TEXT_HIDE_FULL = 91100670,
    TEXT_JOIN,
    TEXT_IGNORE,
    TEXT_INVITES_YOU,
    TEXT_NO_ROOMS,
};

constexpr Size LIST{700, 552};

}

TeamInfoView::TeamInfoView(std::shared_ptr<HalvaneModel> model)
    : LayerDialog(text(WORD_TEAM), LIST), model_(std::move(model))
{}

void TeamInfoView::build()
{
    LayerDialog::build();
    constexpr Size ROW{640, 88};
    kit::check(
        *bg, {.at = {36, 488}, .anchor = {0, .5f}}, text(TEXT_HIDE_FULL), hidesFull_,
        [this](bool hides) {
            // Stored before the query, because the timer and onRoomChanged() read it later. The
            // rows on the screen stay as they are until the new list arrives.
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
        // Kept as a copy, since show() also runs without a new list, for example after an
        // invitation, and onRoomChanged() edits it in place.
        rooms_ = rooms;
        show();
    });
    listen(events, HalvaneModel::HALVANE_ROOM_LIST_CHANGED, &TeamInfoView::onRoomChanged);
    listen(app.events, SHOW_NOTIFY_TIPS, [this] { show(); }); // somebody may have invited the player
    // Reads `hidesFull_` at each call, not once here, so repeated queries follow the checkbox. The
    // timer below takes its own copy, as it runs on after build() has returned.
    auto ask = [this] { model_->GeneralTeamRoomListQueryReq(hidesFull_); };
    requestNowAndAfterReconnect(*this, ask);
    constexpr double REFILL_INTERVAL = 10; // the server opens new rooms for the list only when it is asked for it
    every(REFILL_INTERVAL, [ask] {
        if (modes::isHalvaneOpen(app.timeUtils.getDateBySec())) // otherwise each refusal would show a message
            ask();
    });
}

void TeamInfoView::left()
{
    model_->GeneralTeamLeaveFuncReq(); // the server stops reporting changes of the list
}

void TeamInfoView::show()
{
    // Built anew on each call from both sources, invitations first. With 2 invitations and 3 rooms
    // the grid gets 5 rows, and the first 2 are the golden ones.
    std::vector<Offer> offers;
    for (auto& invitation : app.roleModel->getTeamInviteList(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND)) {
        // An invitation is written into the same message type as an open room, with the leader's
        // data in place of the room's, so that cellOf() can draw both. The number of members stays
        // unset, and cellOf() shows other words there. The reference holds only until the next
        // emplace_back, so it must not be kept beyond this round.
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
    case HalvaneRoom::MembersChanged:
        if (room == rooms_.end())
            return;
        // Changes the stored room, so the new number survives later calls of show().
        room->set_number(change.room_cnt());
        // A room that is erased here is unknown to later changes of its members, which return
        // early above. Only a new list brings it back, at the latest with a query of the timer.
        if (hidesFull_ && room->number() >= HALVANE_PLACES)
            rooms_.erase(room);
        return show();
    case HalvaneRoom::Dissolved:
    case HalvaneRoom::Closed:
        // The room may be missing already, for instance because it was full and hidden, and
        // erase() must not be given end().
        if (room != rooms_.end())
            rooms_.erase(room);
        return show();
    default: // a new room or another leader, whom the notification doesn't describe
        model_->GeneralTeamRoomListQueryReq(hidesFull_);
    }
}

void TeamInfoView::join(const Offer& offer)
{
    // The flag tells the server whether the player comes by invitation. The invitation is dropped
    // right after sending, without waiting for the answer.
    model_->GeneralTeamJoinRoomReq(offer.room.room_id(), offer.isInvitation);
    if (offer.isInvitation)
        dropInvitation(offer);
}

void TeamInfoView::dropInvitation(const Offer& offer)
{
    // The role model has to forget the invitation first: both the listeners of the event and
    // show() read the list again afterwards.
    app.roleModel->ignoreOneInviteTeam(HALVANE_TEAM_KIND, HALVANE_TEAM_SUBKIND, offer.room.room_id());
    model_->events.dispatch(HalvaneModel::UPDATE_HALVANE_MAIL_PANEL); // the screen behind counts the invitations
    show();
}

vz::Ptr<vz::Node> TeamInfoView::cellOf(const Offer& offer)
{
    // Has to match the cell size that build() gives to the grid, where the same numbers are
    // written once more.
    constexpr Size ROW{640, 88};
    constexpr float MIDDLE = ROW.h / 2;
    auto& room = offer.room;
    auto cell = vz::make<Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW, offer.isInvitation ? kit::Row::Gold : kit::Row::Plain);
    cell->add<PlayerHeadIcon>({.at = {52, MIDDLE}}, PlayerHeadIcon::Data{room.avatar(), room.frame(), room.level()},
                              68.f);
    kit::label(*cell, {.at = {100, MIDDLE + 15}, .anchor = {0, .5f}}, room.name(), style::PAPER.sized(21))
        ->shrinkTo(170, 13);
    Member leader; // as `powerOf` takes it
    leader.set_ability(room.ability());
    kit::label(*cell, {.at = {100, MIDDLE - 15}, .anchor = {0, .5f}}, text(WORD_HALVANE_POWER) + powerOf(leader),
               style::PAPER.sized(17).colored(style::COST));
    if (offer.isInvitation)
        kit::label(*cell, {.at = {330, MIDDLE}}, text(TEXT_INVITES_YOU), style::PAPER.sized(19).colored(style::GAIN));
    else
        kit::label(*cell, {.at = {350, MIDDLE}}, fmt::format("{} / {}", room.number(), HALVANE_PLACES),
                   style::PAPER.sized(24));
    // The handlers own a copy of the offer, because they run long after the reference passed to
    // cellOf() has ended.
    kit::button(
        *cell, {.at = {ROW.w - 76, MIDDLE}}, text(TEXT_JOIN),
        offer.isInvitation ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small, [this, offer] { join(offer); },
        116);
    if (offer.isInvitation)
        kit::button(
            *cell, {.at = {ROW.w - 190, MIDDLE}}, text(TEXT_IGNORE), kit::ButtonKind::Small,
            [this, offer] { dropInvitation(offer); }, 100);
    return cell;
}

}
