/*
 * Declares the dialog that merges invitations and open rooms into one list of offers.
 */
#pragma once
#include "app/models/halvane/HalvaneModel.h"
#include "app/views/common/LayerDialog.h"
#include "vz/GridView.h"

namespace halvane {

/// Rooms to join: first those with an invitation for the player, then the open ones.
class TeamInfoView : public LayerDialog
{
public:
    explicit TeamInfoView(std::shared_ptr<HalvaneModel> model);
    void build() override;
    void left() override;

private:
    // One row of the grid. For an invitation, `room` is filled from the inviting leader and has no
    // number of members.
    struct Offer
    {
        msg::GeneralTeamRoomRow room;
        bool isInvitation = false;
    };
    void show();
    void onRoomChanged(const msg::GeneralTeamRoomListChangeNotify& change);
    void join(const Offer& offer);
    void dropInvitation(const Offer& offer);
    vz::Ptr<Node> cellOf(const Offer& offer);

    std::shared_ptr<HalvaneModel> model_;
    // The last list from the server with later changes applied. Invitations are not in it; show()
    // adds them.
    HalvaneModel::Rooms rooms_;
    bool hidesFull_ = true;
    vz::GridView<Offer>* list_ = nullptr;
    vz::Label* nobody_ = nullptr;
};

}
