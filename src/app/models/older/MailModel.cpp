#include "app/models/older/MailModel.h"
#include "table/texts.pb.h"

static auto findMail(const MailModelNew::Mails& mails, int64_t id)
{
    return std::ranges::find(mails, id, &msg::ClientMail::id);
}

void MailModel::onReadMailRes(const msg::ReadMailRes& reply)
{
    prizes_.assign(reply.prizes().begin(), reply.prizes().end());
    std::ranges::stable_sort(prizes_, {}, &msg::ClientPrizeEntry::refer); // by item: so the older screen lists them
    overflow_.assign(reply.overflow_items().begin(), reply.overflow_items().end());
    bool haveAllBeenClaimed = reply.is_onekey(); // with one tap
    events.dispatch(MAIL_READ_SUCCESS, haveAllBeenClaimed);
}

const msg::ClientMail* MailModel::GetMailById(int64_t id) const
{
    for (auto list : {&unread_, &read_})
        if (auto mail = findMail(*list, id); mail != list->end())
            return &*mail;
    return nullptr;
}

std::optional<int> MailModel::GetMailIndexById(int64_t id) const
{
    for (auto list : {&unread_, &read_})
        if (auto mail = findMail(*list, id); mail != list->end())
            return static_cast<int>(mail - list->begin()) + 1;
    return {};
}

MailModel::Status MailModel::StatsNow(int64_t id) const
{
    if (findMail(unread_, id) != unread_.end())
        return Unread;
    return isMailRead(id) ? Read : Nowhere;
}

void MailModel::ChangeStats(int64_t id)
{
    auto mail = findMail(unread_, id);
    if (mail == unread_.end())
        return;
    read_.push_back(*mail);
    unread_.erase(mail);
}

/// Returns a copy of the mail, with what an older screen needs to write the text of a mail from a template. Any other
/// mail has its own text. In spite of its name, this changes nothing.
MailModel::PreparedMail MailModel::ChangeValue(const msg::ClientMail& mail)
{
    auto row = mail.entry() > 0 ? getModelByEntry(mail.entry()) : nullptr;
    if (!row)
        return {.mail = mail};
    return {.mail = mail,
            .model = true,
            .sender = row->sender(), // this and the next two are the template's, as ids of texts
            .subject = row->subject(),
            .body = row->body(),
            // In spite of their names, these are the mail's own body and subject. The body has the words for the gaps
            // in the template's text.
            .rank = mail.body(),
            .tpl_subject = mail.subject()};
}
