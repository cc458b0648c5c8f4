#pragma once
#include "app/manager/events/friends.h"
#include "app/views/common/LayerDialog.h"

namespace vz {
class ScrollView;
class TextField;
}

namespace friends {

/// Finds new friends: suggestions from the server, or a search by name.
class AddFriendsDialog : public LayerDialog
{
public:
    AddFriendsDialog();
    void build() override;

private:
    void showSearch();
    void askAll();
    void show(const Friends& found);
    bool mayAsk(const msg::FriendInfo& one) const;

    std::vector<msg::FriendInfo> found_;
    std::set<int64_t> asked_;
    vz::TextField* field_ = nullptr;
    vz::ScrollView* list_ = nullptr;
};

}
