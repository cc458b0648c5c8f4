/*
 * Collects the player's own guild, picks a fighter's figure, and draws guild plates and footer
 * labels for panels. The drawing functions add their nodes to the parent they get and return them,
 * so the caller can still change them.
 */
#include "app/views/guildwar/WarPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/rules/profile.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"

namespace guildwar {

msg::GvgGuild ownGuild()
{
    msg::GvgGuild guild;
    guild.set_id(app.role().getRoleStats().guild_id());
    guild.set_name(app.role().getRoleStats().guild_name());
    // Without guild info the badge keeps its default of 0, which `guildPlate` draws as badge 1.
    if (auto known = app.GuildModel->getGuildInfo())
        guild.set_badge(known->info.badge());
    return guild;
}

int64_t figureOf(const msg::GvgFighter& fighter)
{
    constexpr int64_t ANYBODY = 1031;
    auto model = app.configUtils->getHeroModelInfo(defaultModelOf(fighter.avatar()));
    return model ? model->image() : ANYBODY;
}

vz::Node* guildPlate(vz::Node& on, const msg::GvgGuild& guild, const std::string& words, bool isLeft)
{
    constexpr Size PLATE{262, 66};
    // Keeps the plate at the screen's edge: with a margin of 100, the left plate's centre moves
    // from 139 to 39.
    auto plate = on.add<Node>(
        {.at = {isLeft ? 139 - sceneMargin() : on.size.w - 139 + sceneMargin(), 529}, .anchor = {.5f, .5f}, .z = 3},
        PLATE);
    kit::row(*plate, {.at = plate->center()}, PLATE, kit::Row::Blue);
    // Mirrors the contents for the right side, where the badge's 36 becomes 262 - 36 = 226.
    auto x = [isLeft](float fromEdge) { return isLeft ? fromEdge : PLATE.w - fromEdge; };
    plate
        ->add<vz::Sprite>({.at = {x(36), 33}},
                          fmt::format("image/configImage/badgeIcon/{}", std::max<int64_t>(1, guild.badge())))
        ->size = {56, 56};
    Vec2 anchor{isLeft ? 0.f : 1.f, .5f};
    kit::label(*plate, {.at = {x(72), 45}, .anchor = anchor}, guild.name(),
               style::TITLE.sized(21).colored(isLeft ? BLUE : RED))
        ->shrinkTo(176, 12);
    kit::label(*plate, {.at = {x(72), 19}, .anchor = anchor}, words, style::LABEL.sized(17).colored(GOLD));
    return plate;
}

vz::Label* footerLabel(vz::Node& footer, float rightEdge)
{
    return kit::label(footer, {.at = {rightEdge, 34}, .anchor = {1, .5f}}, "", style::LABEL.sized(19).colored(PALE));
}

}
