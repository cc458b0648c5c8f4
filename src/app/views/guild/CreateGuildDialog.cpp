#include "app/views/guild/CreateGuildDialog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/vip.h"
#include "app/views/common/purchases.h"
#include "vz/Screens.h"
#include "vz/Text.h"

static const vz::RegisterScreen<guild::CreateGuildDialog> registration{vz::Screen<>{"CreateGuildDialog"}};
static const vz::RegisterScreen<guild::MassMailDialog> mailRegistration{vz::Screen<>{"MassMailDialog"}};

namespace guild {

namespace {

enum Text : int64_t {
    TEXT_CREATE = 48434,
    TEXT_NAME = 2220,
    TEXT_COST = 2222,
    TEXT_NAME_HINT = 2226,
    TEXT_VIP = 2475,
    TEXT_MOST_LETTERS = 2248,
    TEXT_MASS_MAIL = 2268,
    TEXT_MAIL_HINT = 2269,
    TEXT_SEND = 2271,
    TEXT_NOTHING_WRITTEN = 2273,
    TEXT_SENT = 2274,
};

int64_t cost()
{
    return setting("GUILD_CREATE_COST");
}

vz::TextField* addField(vz::Node& on, const vz::Place& place, vz::Size size, const std::string& hint, int letters)
{
    bool isLong = size.h > 80;
    // The border of "ui/input" only fits one line
    auto ground = on.add<vz::NinePatch>(place, isLong ? "ui/card" : "ui/input", size);
    return ground->add<vz::TextField>({.at = ground->center()},
                                      vz::TextField::Options{.size = {size.w - 32, size.h - (isLong ? 24.f : 6.f)},
                                                             .style = style::PAPER.sized(20),
                                                             .placeholder = hint,
                                                             .maxLength = letters,
                                                             .isMultiline = isLong});
}

/// Adds a node above the dialog's background, which itself gets no touches.
vz::Node& addContentNode(vz::Node& dialog, const vz::Node& parchment)
{
    return *dialog.add<vz::Node>({.at = parchment.position, .anchor = {.5f, .5f}, .z = 1}, parchment.size);
}

}

CreateGuildDialog::CreateGuildDialog() : BaseConfirmDialog({.titleTxt = text(TEXT_CREATE)}) {}

void CreateGuildDialog::build()
{
    constexpr int LETTERS = 10;
    BaseConfirmDialog::build();
    auto& card = addContentNode(*this, *infoWarpBg);
    constexpr float LABELS = 34, VALUES = 136; // left edges of the two columns
    float top = card.size.h - 54;
    kit::label(card, {.at = {LABELS, top}, .anchor = {0, .5f}}, text(TEXT_NAME),
               style::PAPER.colored(style::INK_LABEL));
    name_ = addField(card, {.at = {VALUES + 130, top}}, {260, 50}, text(TEXT_NAME_HINT), LETTERS);
    kit::label(card, {.at = {LABELS, top - 66}, .anchor = {0, .5f}}, text(TEXT_COST),
               style::PAPER.colored(style::INK_LABEL));
    kit::price(card, {.at = {VALUES, top - 66}, .anchor = {0, .5f}}, displayInfo(ITEM_DIAMOND_ENTRY).picture,
               std::to_string(cost()), style::PAPER.sized(22), {ITEM_DIAMOND_ENTRY, cost()});
    kit::label(card, {.at = {card.size.w / 2, 34}}, text(TEXT_VIP, {firstVipWith(VIP_CREATE_GUILD_LIMITED)}),
               style::PAPER.sized(17).colored(style::COST));
}

void CreateGuildDialog::onOk()
{
    if (app.role().getVip() < firstVipWith(VIP_CREATE_GUILD_LIMITED))
        return toast(text(TEXT_VIP, {firstVipWith(VIP_CREATE_GUILD_LIMITED)}));
    if (diamondEnoughJudge(cost()))
        app.GuildModel->CreateGuildReq(name_->text());
}

MassMailDialog::MassMailDialog() : BaseConfirmDialog({.titleTxt = text(TEXT_MASS_MAIL), .okTxt = text(TEXT_SEND)}) {}

void MassMailDialog::build()
{
    constexpr int LETTERS = 60;
    BaseConfirmDialog::build();
    auto& card = addContentNode(*this, *infoWarpBg);
    body_ = addField(card, {.at = card.center()}, {card.size.w - 40, card.size.h - 40}, text(TEXT_MAIL_HINT, {LETTERS}),
                     LETTERS);
    // This replaces the click that closes the dialog: it stays open until the mail has been sent.
    okBtn->onClick = [this] {
        body_->text().empty() ? toast(TEXT_NOTHING_WRITTEN) : app.GuildModel->GuildMailReq(body_->text());
    };
    listen(app.events, GUILD_MAIL_RES, [this] {
        toast(TEXT_SENT);
        close();
    });
}

ChangeNoticePanel::ChangeNoticePanel() : BaseConfirmDialog({.titleTxt = text(WORD_GUILD_NOTICE)}) {}

void ChangeNoticePanel::build()
{
    constexpr int LETTERS = 30;
    BaseConfirmDialog::build();
    auto& card = addContentNode(*this, *infoWarpBg);
    notice_ = addField(card, {.at = card.center() + vz::Vec2{0, 14}}, {card.size.w - 40, card.size.h - 68},
                       text(WORD_GUILD_NOTICE_HINT), LETTERS);
    kit::label(card, {.at = {card.size.w / 2, 26}}, text(TEXT_MOST_LETTERS, {LETTERS}),
               style::PAPER.sized(17).colored(style::INK_LABEL));
    if (auto guild = app.GuildModel->getGuildInfo())
        notice_->setText(guild->info.notice());
}

void ChangeNoticePanel::onOk()
{
    app.GuildModel->EditGuildNoticeReq(notice_->text());
}

}
