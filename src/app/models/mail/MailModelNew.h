#pragma once
#include "app/models/ModelBase.h"
#include "message/mail.pb.h"
#include "vz/geometry.h"

namespace table {
class MailInfo;
}

/// The mail box, for as long as its screen is open.
class MailModelNew : public ModelBase
{
public:
    MailModelNew();

    vz::Events events;
    static constexpr vz::Event<> MAIL_QUERY_SUCCESS{"MAIL_QUERY_SUCCESS"};
    static constexpr vz::Event<msg::ReadMailRes> MAIL_READ_SUCCESS{"MAIL_READ_SUCCESS"};

    using Mails = std::vector<msg::ClientMail>;
    const Mails& unread_mails() const { return unread_; }
    const Mails& read_mails() const { return read_; }
    /// Sorted as in the list: pinned mails first, then the newest.
    static Mails sorted(Mails mails);
    /// How many mails are unread on the server. `unread_mails` only has those that it has sent.
    int64_t stillUnread() const { return stillUnread_; }

    void QueryMailReq() { send(msg::QueryMailReq()); }
    void ReadOneMailReq(int64_t id);
    void ReadAllMailReq() { ask(&msg::ReadMailReq::set_open_all, true); }

    bool canAward() const;
    bool isMailRead(int64_t id) const;
    static const table::MailInfo* getModelByEntry(int64_t entry);
    static vz::Color getMailSenderColor(int64_t entry);
    static vz::Color getMailSubjectColor(int64_t entry);
    struct MailText
    {
        std::string subject;
        std::string body; // for a `vz::RichText`, or plain text when `isPlain` is set
        int64_t days = 0; // days until the mail is deleted
        bool isPlain = false;
    };
    static MailText getShowText(const msg::ClientMail& mail);

    /// The template of pinned mails: they stay on top until the player confirms them.
    static constexpr int64_t PINNED = 204;

protected:
    virtual void onReadMailRes(const msg::ReadMailRes& reply);

    Mails unread_;
    Mails read_;

private:
    void onQueryMailRes(const msg::QueryMailRes& reply);
    void onReadMailRefused(const Reply& reply);

    int64_t stillUnread_ = 0;
};
