#pragma once
#include "app/models/older/MailModel.h"

/// Views of the publisher's chat kit: a public one, and a private one with friends and letters. Phones alone have the
/// kit; without it a word stands in the place of each view.
class ChatUI : public ModelBase
{
public:
    struct Entry
    {
        std::string icon, zeit, name, id, type;
    };
    /// What the kit asks the game for.
    struct Game
    {
        std::function<std::string(int64_t sid, int64_t rid)> getRoleInfo; // the head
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
        /// "00", or what went wrong.
        virtual std::string init(const Options& options, Game game) = 0;
        virtual void setGpsInfo(const Options& options) = 0;
        virtual void setMailInfoList(const std::vector<Entry>& letters) = 0;
        virtual void setFriendList(const std::vector<Entry>& friends) = 0;
        virtual void publicView(Action action) = 0;
        virtual void privateView(Action action) = 0;
    };

    /// `load` brings the kit, or nothing where there is none.
    explicit ChatUI(std::function<std::shared_ptr<Api>()> load = {});

    /// Starts the kit, or tells it that something has changed.
    void setOpt(const Options& options);
    /// The next options start it again.
    void reset() { api_.reset(); }
    void chatView(Action action);
    void systemView(Action action);

    /// A letter is to be shown; whoever shows it closes the one before.
    std::function<void(const msg::ClientMail& mail)> onMail;
    std::function<void()> onMailClosed;
    std::function<void()> onHideChatView;

private:
    Game game();
    void showMail(const std::string& id);
    void listMails();
    void listFriends();

    std::function<std::shared_ptr<Api>()> load_;
    std::shared_ptr<Api> api_;
    MailModel mails_;
};
