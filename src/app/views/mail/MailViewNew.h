#pragma once
#include "app/models/mail/MailModelNew.h"
#include "app/views/common/BaseView.h"
#include "app/views/common/PublicPanel.h"
#include "vz/Restorable.h"
#include "vz/TabGroup.h"

namespace mail {

/// A mail in the list: its attachment, the sender, and how long it is kept.
class MailCell : public vz::Node
{
public:
    static constexpr float HEIGHT = 96;
    MailCell(const msg::ClientMail& mail, float width);
    void build() override;
    bool touched(const vz::Touch& touch) override;

    void setChosen(bool chosen);
    std::function<void()> onClick;
    const msg::ClientMail mail;

private:
    void showIcon();
    vz::Sprite* ground_ = nullptr;
    std::vector<std::pair<vz::Label*, vz::TextStyle>> lines_; // with their style on a blue background
};

/// The prize itself, or the item that is shown for it: two kinds of prizes have no picture of their own.
msg::ClientPrizeEntry withPicture(msg::ClientPrizeEntry prize);

/// The mail box: mails on the right, the chosen one on the left.
class MailViewNew : public BaseView, public vz::Restorable
{
public:
    void build() override;
    void onFocus() override;
    double onLoseFocus() override;
    int64_t choice() const override { return chosen_ ? chosen_->mail.id() : -1; }
    void restore(int64_t mail) override;

private:
    enum Tab { Unread, Read };

    void addWindows();
    void addListAndTabs();
    static void showEmptyBox(vz::Node& on);
    void showWhetherEmpty(bool isEmpty);
    void choose(Tab tab);
    void fill();
    void show(MailCell& cell);
    void askToChoose();
    void unchoose();
    enum class Task { None, Claim, Confirm }; // what a mail asks of the player, besides reading it
    Task taskOf(const msg::ClientMail& mail) const;
    bool needsConfirming(const msg::ClientMail& mail) const;
    float textHeight(const msg::ClientMail& mail) const;
    void showText(const MailModelNew::MailText& words, float height);
    void showPrizes(const msg::ClientMail& mail);
    void showButtons(const msg::ClientMail& mail);
    void addTaskButton(const msg::ClientMail& mail, float x);
    void addLinkButton(const msg::ClientMail& mail, float x);
    void claimAll();

    void onRead(const msg::ReadMailRes& reply);
    void sweep(const google::protobuf::RepeatedField<int64_t>& ids);
    void layOut();
    enum class Entrance { Animated, Still }; // of the mails in the list
    void queryMore(Entrance entrance);

    MailModelNew model_;
    Tab tab_ = Unread;
    PublicPanel* header_ = nullptr;
    vz::Node* detail_ = nullptr;
    vz::Node* letter_ = nullptr; // content of the chosen mail
    vz::Node* side_ = nullptr;
    vz::ScrollView* list_ = nullptr;
    vz::Node* empty_ = nullptr; // shown when there are no mails
    vz::TabGroup<int>* tabs_ = nullptr;
    vz::Button* claimAll_ = nullptr;
    std::vector<vz::Ref<MailCell>> cells_;
    vz::Ref<MailCell> chosen_;
    bool hideEffect_ = false;
};

}
