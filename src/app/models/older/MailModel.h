#pragma once
#include "app/models/mail/MailModelNew.h"

/// The mail box of earlier versions: whoever uses it moves the letters himself, and words them from what it prepares.
class MailModel : public MailModelNew
{
public:
    /// With the flag of a reply to claiming all.
    static constexpr vz::Event<bool> MAIL_READ_SUCCESS{"MAIL_READ_SUCCESS"};

    /// Also for one that has been read.
    void ReadOneMailReq(int64_t id) { askOnce(&msg::ReadMailReq::set_mail_id, id); }

    /// What the last reply brought, by its items, and what didn't fit the bag.
    const std::vector<msg::ClientPrizeEntry>& getRewardState() const { return rewards_; }
    const std::vector<int64_t>& getOverFlowItem() const { return overflow_; }

    const msg::ClientMail* GetMailById(int64_t id) const;
    /// Its place in the list that holds it, from 1.
    std::optional<int> GetMailIndexById(int64_t id) const;
    enum Status { Unread, Read, Nowhere };
    Status StatsNow(int64_t id) const;
    /// Moves an unread one to the end of those that have been read.
    void ChangeStats(int64_t id);

    /// A letter as a template's screen wants it.
    struct Prepared
    {
        msg::ClientMail mail;
        bool model = false; // a template words it, with these texts
        int64_t sender = 0, subject = 0, body = 0;
        std::string rank = {}; // its arguments, joined by "|"
        std::string tpl_subject = {};
    };
    static Prepared ChangeValue(const msg::ClientMail& mail);

private:
    void onRead(const msg::ReadMailRes& reply) override;

    std::vector<msg::ClientPrizeEntry> rewards_;
    std::vector<int64_t> overflow_;
};
