#include "app/views/guild/BadgePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/guild.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/purchases.h"
#include "app/views/common/roundCorners.h"

namespace guild {

namespace {

enum Text : int64_t { TEXT_MORE_MEMBERS = 91200121, TEXT_IN_USE = 91200122, TEXT_USE = 91200123, TEXT_VIP = 91200133 };

constexpr vz::Size CARD{284, 236};
constexpr vz::Vec2 CORNER{CARD.w - 62, 56}; // of a card, for its button or state
constexpr int64_t SAME_FRAME = 0;           // keeps the frame around the badge

}

BadgePanel::BadgePanel() : LayerDialog(text(WORD_GUILD_BADGE), {928, 560}) {}

void BadgePanel::build()
{
    LayerDialog::build();
    list_ = bg->add<Node>({.at = {28, 26}, .anchor = {0, 0}}, vz::Size{872, 482});
    show();
    listen(app.events, BUY_BADGE_SUCCESS, [this](int64_t) { show(); });
    listen(app.events, UPDATE_AFTER_CHANGE_BADGE_EVENT, &BadgePanel::show);
}

void BadgePanel::show()
{
    constexpr vz::Vec2 STEP{294, 246};
    constexpr int COLUMNS = 3;
    auto guild = app.GuildModel->getGuildInfo();
    if (!guild)
        return;
    list_->removeChildren();
    int place = 0;
    for (auto& row : app.configUtils->getTable<table::GuildBadgeInfo>()) {
        auto column = static_cast<float>(place % COLUMNS), line = static_cast<float>(place / COLUMNS);
        place++;
        vz::Vec2 at{CARD.w / 2 + STEP.x * column, list_->size.h - CARD.h / 2 - STEP.y * line};
        bool isOwned = app.GuildModel->isHaveFormInventory(row.item_entry());
        bool isInUse = isOwned && guild->info.badge() == row.entry();
        auto card = kit::card(*list_, {.at = at, .z = isInUse ? 1 : 0}, CARD);
        if (isInUse)
            kit::glow(*card, CARD);
        showBadge(*card, row, isOwned);
        showDescription(*card, row);
        showState(*card, row, isOwned, isInUse);
    }
}

void BadgePanel::showBadge(Node& card, const table::GuildBadgeInfo& row, bool isOwned)
{
    constexpr vz::Size VELVET{260, 122};
    auto velvet = card.add<Node>({.at = {12, CARD.h - 12}, .anchor = {0, 1}}, VELVET);
    velvet->clips = true;
    velvet->add<vz::ColorRect>({.anchor = {0, 0}}, VELVET, vz::Color(isOwned ? 0x2a2860 : 0x22244e));
    float besideTag = row.member_add() ? 34 : 0;
    vz::Vec2 middle{VELVET.w / 2 + besideTag, VELVET.h / 2};
    auto light = velvet->add<vz::Sprite>({.at = middle}, "ui/light_round_violet");
    light->size = {330, 220};
    light->opacity = isOwned ? .8f : .35f;
    if (isOwned) {
        auto rays = velvet->add<vz::Sprite>({.at = middle}, "ui/fx_rays");
        rays->size = {260, 260};
        rays->opacity = .6f;
        rays->run(vz::forever(vz::rotateBy(360, 30)));
    }
    velvet->add<vz::Sprite>({.at = {middle.x, 8}}, "ui/shadow")->size = {84, 14};
    velvet->add<vz::Sprite>({.at = middle}, fmt::format("image/configImage/badgeIcon/{}.png", row.icon()))->size = {
        112, 112};
    roundCorners(*velvet, ON_PARCHMENT);
    if (row.member_add())
        kit::tag(card, {.at = {8, CARD.h - 34}, .anchor = {0, .5f}, .z = 1},
                 text(TEXT_MORE_MEMBERS, {row.member_add()}), "green");
}

/// Two lines, the second one after the comma.
void BadgePanel::showDescription(Node& card, const table::GuildBadgeInfo& row)
{
    constexpr std::string_view COMMA = "，";
    auto words = text(row.des());
    if (auto comma = words.find(COMMA); comma != std::string::npos)
        words.insert(comma + COMMA.size(), "\n");
    kit::label(card, {.at = {20, 56}, .anchor = {0, .5f}}, words, style::PAPER.sized(18))->shrinkTo(150, 12);
}

void BadgePanel::showState(Node& card, const table::GuildBadgeInfo& row, bool isOwned, bool isInUse)
{
    if (isInUse) {
        card.add<vz::Sprite>({.at = CORNER + vz::Vec2{0, 12}}, "ui/row_check_done")->size = {44, 44};
        kit::label(card, {.at = CORNER - vz::Vec2{0, 26}}, text(TEXT_IN_USE),
                   style::PAPER.sized(19).colored(style::GAIN));
    } else if (isOwned) {
        auto use = kit::button(
            card, {.at = CORNER}, text(TEXT_USE), kit::ButtonKind::Small,
            [entry = row.entry()] { app.GuildModel->requestSaveBadge(entry, SAME_FRAME); }, 104);
        use->setEnabled(app.GuildModel->may(MAY_WRITE)); // members who write the notice also choose the badge
    } else if (app.role().getVip() < row.vip_limit()) {
        card.add<vz::Sprite>({.at = CORNER + vz::Vec2{0, 16}}, "ui/func_lock")->size = {40, 40};
        kit::label(card, {.at = CORNER - vz::Vec2{0, 24}}, text(TEXT_VIP, {row.vip_limit()}),
                   style::PAPER.sized(17).colored(style::NOT_ENOUGH))
            ->shrinkTo(108, 11);
    } else {
        showBuyButton(card, row);
    }
}

/// Badges are bought in a fixed order: the button is grey until the guild has the one before.
void BadgePanel::showBuyButton(Node& card, const table::GuildBadgeInfo& row)
{
    auto buy = kit::button(
        card, {.at = CORNER}, "", kit::ButtonKind::SmallYellow,
        [entry = row.entry(), cost = row.cost()] {
            if (diamondEnoughJudge(cost))
                app.GuildModel->GuildBuyBadgeReq(entry);
        },
        108);
    kit::price(*buy->face(), {.at = buy->center()}, displayInfo(ITEM_DIAMOND_ENTRY).picture, std::to_string(row.cost()),
               style::YELLOW_BUTTON.sized(19));
    auto before = row.pre_entry() ? app.configUtils->getGuildBadgeConfig(row.pre_entry()) : nullptr;
    buy->setEnabled(!before || app.GuildModel->isHaveFormInventory(before->item_entry()));
}

}
