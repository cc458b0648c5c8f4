/*
 * Shows the unread and read mails of a model in one list and passes taps on to it as requests.
 * Opening the panel asks for the mails, and the success event draws them. A tap stores the mail's
 * id before asking to read it; the read event then shows the rewards, updates the model and draws
 * the list again.
 */
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/gained.h"
#include "app/models/older/MailModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/Rewards.h"
#include "app/views/mail/MailViewNew.h"
#include "app/views/older/OlderScreen.h"

namespace mail {

/// The mail box of the older model, unread mails first. A tap opens a mail and claims its attachments.
class OldMailPanel : public LayerDialog
{
public:
    OldMailPanel() : LayerDialog(text(WORD_MAILBOX), {560, 540}) {}
    void build() override
    {
        LayerDialog::build();
        list_ = bg->add<vz::ScrollView>({.at = {30, 90}, .anchor = {0, 0}}, vz::Size{500, 400});
        kit::button(*bg, {.at = {bg->size.w / 2, 50}}, text(WORD_CLAIM_ALL), kit::ButtonKind::Blue,
                    [this] { model_.ReadAllMailReq(); });
        // Both listeners are in place before the first query below, so that its answer finds them.
        listen(model_.events, MailModel::MAIL_QUERY_SUCCESS, &OldMailPanel::show);
        listen(model_.events, MailModel::MAIL_READ_SUCCESS, [this](bool isAll) {
            Prizes prizes{model_.getRewardState().begin(), model_.getRewardState().end()};
            if (!prizes.empty())
                showGained(prizes);
            if (isAll)
                model_.QueryMailReq(); // loads all mails again, as their states have changed
            else
                model_.ChangeStats(chosen_); // moves this mail to the read ones
            show();
        });
        model_.QueryMailReq();
    }

private:
    void show()
    {
        list_->content()->removeChildren();
        auto mails = model_.unread_mails();
        mails.insert(mails.end(), model_.read_mails().begin(), model_.read_mails().end());
        float height = MailCell::HEIGHT * static_cast<float>(mails.size());
        // Never less than the view's height, so that a few mails start at its top: y runs down
        // from the content's upper edge.
        list_->setContentSize({list_->size.w, std::max(list_->size.h, height)});
        float y = list_->content()->size.h;
        for (auto& mail : mails) {
            auto cell =
                list_->content()->add({.at = {0, y}, .anchor = {0, 1}}, vz::make<MailCell>(mail, list_->size.w));
            cell->gray = model_.StatsNow(mail.id()) == MailModel::Read;
            // Keeps a copy of the id, since the mails belong to a local list that is gone when a
            // tap comes.
            cell->onClick = [this, id = mail.id()] {
                chosen_ = id;
                model_.ReadOneMailReq(id);
            };
            y -= MailCell::HEIGHT;
        }
    }

    MailModel model_;
    // The mail tapped last. The read event only tells whether all mails were read, so its listener
    // finds the single mail here.
    int64_t chosen_ = 0;
    vz::ScrollView* list_ = nullptr;
};

static const OlderScreen older{"信箱", [] { vz::make<OldMailPanel>()->open(); }};

}
