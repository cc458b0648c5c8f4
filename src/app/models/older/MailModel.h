#pragma once
#include "app/models/mail/MailModelNew.h"

/// The mail box for older screens, which move the mails between the lists and build their texts themselves.
class MailModel : public MailModelNew
{
public:
    /// True when all mails were claimed at once.
    static constexpr vz::Event<bool> MAIL_READ_SUCCESS{"MAIL_READ_SUCCESS"};

    /// Sends the request even for a mail that has been read.
    void ReadOneMailReq(int64_t id) { ask(&msg::ReadMailReq::set_mail_id, id); }

    /// The prizes of the last reply, and the items that didn't fit into the bag.
    const std::vector<msg::ClientPrizeEntry>& getRewardState() const { return prizes_; }
    const std::vector<int64_t>& getOverFlowItem() const { return overflow_; }

    const msg::ClientMail* GetMailById(int64_t id) const;
    /// The mail's position among the unread or the read ones, from 1. `StatsNow` tells in which of these lists it is.
    std::optional<int> GetMailIndexById(int64_t id) const;
    enum Status { Unread, Read, Nowhere };
    Status StatsNow(int64_t id) const;
    /// Moves an unread mail to the end of the read ones.
    void ChangeStats(int64_t id);

    /// A mail with what the older screen needs to build its text.
    struct PreparedMail
    {
        msg::ClientMail mail;
        bool model = false; // true: the text comes from a template, with these text ids
        int64_t sender = 0, subject = 0, body = 0;
        std::string rank = {}; // the arguments, joined by "|"
        std::string tpl_subject = {};
    };
    static PreparedMail ChangeValue(const msg::ClientMail& mail);

private:
    void onReadMailRes(const msg::ReadMailRes& reply) override;

    std::vector<msg::ClientPrizeEntry> prizes_;
    std::vector<int64_t> overflow_;
};
