#include "app/models/chat/ChatUI.h"
#include "app/config/texts.h"
#include "app/manager/toast.h"
#include "app/models/chat/ChatModel.h"
#include "app/models/friends/FriendsModel.h"
#include "app/models/getOrMake.h"
#include "table/texts.pb.h"
#include "vz/Date.h"
#include "vz/Log.h"
#include "vz/Text.h"

namespace {

constexpr const char* ICON = "thirdparty/chat/talk023.png";
/// TEXT_PUBLIC and TEXT_PRIVATE take the place of the kit's views on devices without it.
enum Text : int64_t { TEXT_PUBLIC = 500000477, TEXT_PRIVATE = 500000996, TEXT_TRY_LATER = 48315 };

std::string senderOf(const msg::ClientMail& mail)
{
    auto row = MailModel::getModelByEntry(mail.entry());
    return row ? text(row->sender()) : "";
}

void openAddFriendDialog()
{
    if (app.friendsModel)
        app.friendsModel->openAddFriendDialog();
}

void deleteFriend(const std::string& id)
{
    auto& friends = app.chatModel->friendsKVData().friends;
    auto known = friends.find(static_cast<int64_t>(vz::toNumber(id).value_or(0)));
    if (app.friendsModel && known != friends.end())
        app.friendsModel->requestCancleFriend(known->second);
}

}

ChatUI::ChatUI(std::function<std::shared_ptr<Api>()> load) : load_(std::move(load))
{
    if (!load_) // the device has no chat kit
        return;
    listen(mails_.events, MailModel::MAIL_QUERY_SUCCESS, &ChatUI::listMails);
    listen(mails_.events, MailModel::MAIL_READ_SUCCESS, [this](bool) { listMails(); });
    // `FriendsModel` stores the friends when it gets the same reply, maybe after this model. So the list waits a frame.
    onMessage<msg::FriendListRes>([this](auto&) { nextFrame([this] { listFriends(); }); });
}

void ChatUI::setOpt(const Options& options)
{
    if (!load_)
        return;
    if (api_)
        return api_->setGpsInfo(options); // in spite of its name, it takes all options
    constexpr const char* SUCCESS = "00";
    api_ = load_();
    auto code = api_ ? api_->init(options, game()) : "absent";
    if (code == SUCCESS)
        return;
    toast(TEXT_TRY_LATER);
    vz::logError("the chat kit doesn't start: {}", code);
    api_.reset();
}

ChatUI::GameCallbacks ChatUI::game()
{
    return {.getRoleInfo = [](int64_t, int64_t) { return ICON; }, // the kit only shows a player's picture
            .showAddFriendView = openAddFriendDialog,
            .showMailInfoView = [this](const std::string& id) { showMail(id); },
            .showDeleteFriendView = deleteFriend,
            .closePublicViewEnded =
                [this] {
                    if (onHideChatView)
                        onHideChatView();
                },
            .closePrivateViewEnded = [this] { closeMail(); }};
}

void ChatUI::closeMail()
{
    if (onCloseMail)
        onCloseMail();
}

void ChatUI::chatView(Action action)
{
    api_ ? api_->publicView(action) : toast(TEXT_PUBLIC);
}

void ChatUI::systemView(Action action)
{
    if (!api_)
        return toast(TEXT_PRIVATE);
    if (action == Action::Open) {
        mails_.QueryMailReq();
        getOrMake(app.friendsModel); // takes the reply
        send(msg::FriendListReq());
    }
    api_->privateView(action);
}

void ChatUI::showMail(const std::string& id)
{
    if (id.empty())
        return;
    closeMail(); // the one that is still shown
    auto mail = mails_.GetMailById(static_cast<int64_t>(vz::toNumber(id).value_or(0)));
    if (!mail) // the kit still shows an older list
        return toast(TEXT_TRY_LATER);
    if (onMail)
        onMail(*mail);
}

/// Gives the kit the present list of mails. An open mail is closed, because it may no longer be in the list.
void ChatUI::listMails()
{
    if (!api_)
        return;
    closeMail();
    std::vector<Entry> entries;
    for (auto list : {&mails_.unread_mails(), &mails_.read_mails()})
        for (auto& mail : *list)
            entries.push_back({.icon = ICON,
                               .zeit = vz::dateText("%Y-%m-%d", vz::localDate(mail.created())),
                               .name = senderOf(mail),
                               .id = std::to_string(mail.id()),
                               .type = "mail"});
    api_->setMailInfoList(entries);
}

void ChatUI::listFriends()
{
    if (!api_)
        return;
    std::vector<Entry> entries;
    for (auto& [id, friend_] : app.chatModel->friendsKVData().friends)
        entries.push_back({ICON, "", friend_.name(), std::to_string(id), "friend"});
    api_->setFriendList(entries);
}
