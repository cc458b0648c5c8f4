#include "app/views/guild/BadgePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/guild.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/things.h"
#include "app/views/common/purchases.h"

namespace guild {

namespace {

enum Text {
    TEXT_BADGE = 91200120,
    TEXT_MORE_MEMBERS = 91200121,
    TEXT_IN_USE = 91200122,
    TEXT_USE = 91200123,
    TEXT_VIP = 91200133,
};

constexpr vz::Size CARD{270, 216};

}

BadgePanel::BadgePanel() : LayerDialog(text(TEXT_BADGE), {900, 540}) {}

void BadgePanel::build()
{
    LayerDialog::build();
    list_ = bg->add<Node>({.at = {30, 24}, .anchor = {0, 0}}, vz::Size{840, 460});
    show();
    listen(app.events, BUY_BADGE_SUCCESS, [this](int64_t) { show(); });
    listen(app.events, UPDATE_AFTER_CHANGE_BADGE_EVENT, &BadgePanel::show);
}

void BadgePanel::show()
{
    auto& model = *app.GuildModel;
    auto guild = model.getGuildInfo();
    if (!guild)
        return;
    list_->removeChildren();
    int place = 0;
    for (auto& row : app.configUtils->getTable<table::GuildBadgeInfo>()) {
        auto column = static_cast<float>(place % 3), line = static_cast<float>(place / 3);
        auto card =
            kit::card(*list_, {.at = {CARD.w / 2 + 282 * column, list_->size.h - CARD.h / 2 - 226 * line}}, CARD);
        place++;
        float middle = CARD.w / 2;
        card->add<vz::Sprite>({.at = {middle, 164}}, fmt::format("image/configImage/badgeIcon/{}.png", row.icon()))
            ->size = {84, 84};
        kit::label(*card, {.at = {middle, 104}}, text(row.des()),
                   style::PAPER.sized(16).aligned(vz::Align::Center).wrapped(CARD.w - 40));
        if (row.member_add())
            kit::label(*card, {.at = {middle, 72}}, text(TEXT_MORE_MEMBERS, {row.member_add()}),
                       style::PAPER.sized(17).colored(style::GAIN));
        bool isOwned = model.isHaveFormInventory(row.item_entry());
        if (isOwned && guild->info.badge() == row.entry()) {
            kit::tag(*card, {.at = {middle, 36}}, text(TEXT_IN_USE), "green");
        } else if (isOwned) {
            kit::button(*card, {.at = {middle, 36}}, text(TEXT_USE), kit::ButtonKind::Small, [entry = row.entry()] {
                app.GuildModel->requestSaveBadge(entry, 0);
            })->setEnabled(model.may(GuildModel::MAY_WRITE));
        } else if (app.role().getVip() < row.vip_limit()) {
            kit::label(*card, {.at = {middle, 36}}, text(TEXT_VIP, {row.vip_limit()}),
                       style::PAPER.colored(style::SHORT));
        } else {
            auto buy = kit::button(*card, {.at = {middle, 36}}, "", kit::ButtonKind::SmallYellow,
                                   [entry = row.entry(), cost = row.cost()] {
                                       if (diamondEnoughJudge(cost))
                                           app.GuildModel->GuildBuyBadgeReq(entry);
                                   });
            kit::price(*buy->face(), {.at = buy->center()}, thingOf(ITEM_DIAMOND_ENTRY).picture,
                       std::to_string(row.cost()), style::YELLOW_BUTTON.sized(19));
            auto before = row.pre_entry() ? app.configUtils->getGuildBadgeConfig(row.pre_entry()) : nullptr;
            buy->setEnabled(!before || model.isHaveFormInventory(before->item_entry()));
        }
    }
}

}
