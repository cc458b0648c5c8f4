/*
 * Offers the player's online friends for an invitation and keeps their rows up to date. build()
 * lays out the grid and a hidden hint, subscribes to the model's events and only then asks for the
 * friends, so that no answer can come before its listener. Each list that arrives goes through
 * show(), which refills the grid. A press on a row's button only sends a request; the row itself
 * changes with the next list.
 */
#include "app/views/halvane/InvateFriendsView.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/views/friends/FriendRow.h"

namespace halvane {

using vz::Size;

namespace {

enum Text : int64_t { TEXT_INVITED = 91100668, TEXT_NO_FRIENDS, TEXT_CALL_FRIENDS = 91100687 };

constexpr Size LIST{700, 552};

}

InvateFriendsView::InvateFriendsView(std::shared_ptr<HalvaneModel> model)
    : LayerDialog(text(TEXT_CALL_FRIENDS), LIST), model_(std::move(model))
{}

void InvateFriendsView::build()
{
    LayerDialog::build();
    static constexpr float WIDTH = 640;
    list_ = bg->add<vz::GridView<HalvaneModel::Friend>>(
        {.at = {30, 28}, .anchor = {0, 0}},
        vz::GridOptions{.view = {WIDTH, 470}, .cell = {WIDTH, friends::FriendRow::HEIGHT}, .gap = {0, 4}},
        [this](const HalvaneModel::Friend& one, int) {
            // The button is pressed after this lambda has returned, so its handler holds a copy of
            // the id, not the reference `one`.
            auto row = vz::make<friends::FriendRow>(one.info, WIDTH);
            // Friends can be invited again: the invitation may have run out, or they have left the room since.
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
        if (!invited.empty()) // the server leaves out those who aren't friends any more
            toast(TEXT_INVITED);
        // Asked again even if nobody was invited, since the rows may then show people who are no
        // longer friends.
        model_->findFriendsCall();
    });
    model_->findFriendsCall();
}

void InvateFriendsView::show(const std::vector<HalvaneModel::Friend>& friends)
{
    nobody_->visible = friends.empty();
    list_->refill(friends);
}

}
