#include "app/views/friends/AddFriendsDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/friends/FriendsModel.h"
#include "app/views/friends/FriendRow.h"
#include "vz/ScrollView.h"
#include "vz/TextField.h"

namespace friends {

namespace {

enum Text : int64_t {
    TEXT_NAME = 91200050,
    TEXT_SEARCH = 91200051,
    TEXT_OTHERS = 91200052,
    TEXT_ASK = 91200053,
    TEXT_ASK_ALL = 91200054,
    TEXT_ASKED = 91200062,
    TEXT_FRIEND = 91200031,
    TEXT_BLOCKED = 91200033,
};

constexpr vz::Size WINDOW{660, 610};

/// Says why a player can't be asked.
int64_t reasonNotToAsk(const msg::FriendInfo& one)
{
    return one.status() == Relation::Friend ? TEXT_FRIEND : one.status() == Relation::Black ? TEXT_BLOCKED : TEXT_ASKED;
}
}

AddFriendsDialog::AddFriendsDialog() : LayerDialog(text(WORD_FIND_FRIENDS), WINDOW) {}

void AddFriendsDialog::build()
{
    constexpr float ROWS_SEEN = 5.3f;
    LayerDialog::build();
    auto& model = *app.friendsModel;
    showSearch();
    list_ = bg->add<vz::ScrollView>({.at = {32, 88}, .anchor = {0, 0}},
                                    vz::Size{WINDOW.w - 64, FriendRow::HEIGHT * ROWS_SEEN});
    kit::button(
        *bg, {.at = {140, 54}}, text(TEXT_OTHERS), kit::ButtonKind::Blue, [&model] { model.findFriendsCall(); }, 180);
    kit::button(*bg, {.at = {WINDOW.w - 140, 54}}, text(TEXT_ASK_ALL), kit::ButtonKind::Yellow, [this] { askAll(); });
    listen(app.events, FRIEND_FIND_NEW_PLYAERS_EVENT, &AddFriendsDialog::show);
    listen(app.events, FRIENDS_BATCH_DEAL_APPLY_SUCCESS_EVENT, [this](const std::vector<int64_t>& ids) {
        asked_.insert(ids.begin(), ids.end());
        show({found_.begin(), found_.end()});
    });
    model.findFriendsCall("", /*isFirstSearch=*/true); // without a word, the server suggests some
}

void AddFriendsDialog::showSearch()
{
    auto ground = bg->add<vz::NinePatch>({.at = {226, WINDOW.h - 76}}, "ui/input", vz::Size{380, 50});
    field_ = ground->add<vz::TextField>(
        {.at = ground->center()},
        vz::TextField::Options{
            .size = {344, 44}, .style = style::PAPER.sized(19), .placeholder = text(TEXT_NAME), .maxLength = 20});
    auto search = [this] { app.friendsModel->findFriendsCall(field_->text()); };
    field_->onEnter = search;
    kit::button(*bg, {.at = {WINDOW.w - 130, WINDOW.h - 76}}, text(TEXT_SEARCH), kit::ButtonKind::Blue, search, 180);
}

void AddFriendsDialog::askAll()
{
    std::vector<int64_t> ids;
    for (auto& one : found_)
        if (mayAsk(one))
            ids.push_back(one.owner());
    if (!ids.empty())
        app.friendsModel->batchApplyFriends(ids);
}

bool AddFriendsDialog::mayAsk(const msg::FriendInfo& one) const
{
    return FriendsModel::canAsk(one.status()) && !asked_.contains(one.owner());
}

void AddFriendsDialog::show(const Friends& found)
{
    found_.assign(found.begin(), found.end());
    auto& content = *list_->content();
    content.removeChildren();
    list_->setContentSize(
        {list_->size.w, std::max(list_->size.h, FriendRow::HEIGHT * static_cast<float>(found_.size()))});
    float y = content.size.h;
    for (auto& one : found_) {
        auto row = content.add<FriendRow>({.at = {0, y}, .anchor = {0, 1}}, one, list_->size.w);
        row->addButton(mayAsk(one) ? int64_t{TEXT_ASK} : reasonNotToAsk(one),
                       [one] { app.friendsModel->requestFriend(one.owner(), one.name(), one.robot()); })
            ->setEnabled(mayAsk(one));
        y -= FriendRow::HEIGHT;
    }
}

}
