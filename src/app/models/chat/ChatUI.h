#pragma once
#include "app/models/older/MailModel.h"

/// The views of the publisher's chat kit: a public one, and a private one with friends and mail. Only phones have the
/// kit; elsewhere a message takes the place of each view.
class ChatUI : public ModelBase
{
public:
    struct Entry
    {
        std::string icon, zeit, name, id, type;
    };
    /// Callbacks that the kit needs from the game.
    struct GameCallbacks
    {
        std::function<std::string(int64_t sid, int64_t rid)> getRoleInfo; // the avatar
        std::function<void()> showAddFriendView;
        std::function<void(const std::string& id)> showMailInfoView;
        std::function<void(const std::string& id)> showDeleteFriendView;
        std::function<void()> closePublicViewEnded, closePrivateViewEnded;
    };
    struct Options
    {
        std::string gid, gps, rid, sid, sign, userName;
        std::string fontName = "Helvetica-Bold";
    };
    enum class Action { Open, Close, Show, Hide };
    /// The kit itself.
    class Api
    {
    public:
        virtual ~Api() = default;
        /// Returns "00", or an error code.
        virtual std::string init(const Options& options, GameCallbacks game) = 0;
        virtual void setGpsInfo(const Options& options) = 0;
        virtual void setMailInfoList(const std::vector<Entry>& mails) = 0;
        virtual void setFriendList(const std::vector<Entry>& friends) = 0;
        virtual void publicView(Action action) = 0;
        virtual void privateView(Action action) = 0;
    };

    /// `load` returns the kit, or null on devices without it.
    explicit ChatUI(std::function<std::shared_ptr<Api>()> load = {});

    /// Starts the kit, or updates its options.
    void setOpt(const Options& options);
    /// The next `setOpt` starts the kit again.
    void reset() { api_.reset(); }
    void chatView(Action action);
    void systemView(Action action); // the list of mails and friends

    /// Called to show a mail, and to close the one that is shown.
    std::function<void(const msg::ClientMail& mail)> onMail;
    std::function<void()> onCloseMail;
    std::function<void()> onHideChatView;

private:
    GameCallbacks game();
    void showMail(const std::string& id);
    void closeMail();
    void listMails();
    void listFriends();

    std::function<std::shared_ptr<Api>()> load_;
    std::shared_ptr<Api> api_;
    MailModel mails_;
};
