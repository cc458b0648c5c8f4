#include "app/views/guild/GuildNpcItem.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "table/functions.pb.h"
#include "vz/Figure.h"

namespace guild {

namespace {

constexpr float BODY = 150; // height of a figure at scale 1

/// The image of an NPC, by the effect named in its row.
int64_t imageOf(const std::string& effect)
{
    static const std::map<std::string, int64_t, std::less<>> KEEPERS{
        {"effect_guildnpc_instance", 2071}, {"effect_guildnpc_hall", 6021},     {"effect_guildnpc_tech", 1011},
        {"effect_guildnpc_shop", 8071},     {"effect_guildnpc_exchange", 3281}, {"effect_guildnpc_redpacket", 3151},
        {"effect_guildnpc_sit1", 3211},     {"effect_guildnpc_stand1", 3101},   {"effect_guildnpc_war", 4201},
    };
    constexpr int64_t ANYBODY = 1031;
    auto found = KEEPERS.find(effect);
    return found == KEEPERS.end() ? ANYBODY : found->second;
}

/// NPCs further down are nearer, so they are larger.
float scaleAt(int64_t y)
{
    return 1.62f / (1 + (static_cast<float>(y) + 64) / 300) + .18f;
}

}

GuildNpcItem::GuildNpcItem(const table::GuildNpcInfo& row) : Node(vz::Size{120, BODY}), row_(row)
{
    anchor = {.5f, 0};
}

void GuildNpcItem::build()
{
    float zoom = scaleAt(row_.npc_pos_y()) * static_cast<float>(row_.npc_scale()) / 100;
    npcRole = add<Role>({.at = {size.w / 2, 0}, .anchor = {.5f, 0}}, imageOf(row_.effect()), zoom);
    npcRole->onClick = [this] { clickCall(); };
    constexpr int64_t TOWN_MIDDLE = 1136;
    row_.npc_pos_x() < TOWN_MIDDLE ? npcRole->faceRight() : npcRole->faceLeft();
    // The other NPCs only stand around.
    bool opensFeature = row_.fuc() != 0;
    if (opensFeature)
        showSign();
}

float GuildNpcItem::signHeight() const
{
    return npcRole->size.h * 1.04f + 24;
}

void GuildNpcItem::showSign()
{
    constexpr float ICON = 38, HEIGHT = 46;
    auto function = app.configUtils->getFunctionByEntry(row_.fuc());
    auto words = vz::make<vz::Label>(function ? text(function->name()) : "", style::LABEL.sized(20));
    vz::Size board{words->size.w + ICON + 38, HEIGHT};
    auto button = add<vz::Button>({.at = {size.w / 2, signHeight()}, .z = 2},
                                  vz::Button::Options{.picture = "ui/row_list_blue", .size = board});
    button->onClick = [this] { clickCall(); };
    auto icon = fmt::format("image/configImage/functionIcon/{}.png", function ? function->icon() : 0);
    button->face()->add<vz::Sprite>({.at = {12 + ICON / 2, HEIGHT / 2}}, icon)->size = {ICON, ICON};
    button->face()->add({.at = {16 + ICON, HEIGHT / 2}, .anchor = {0, .5f}}, words);
    button->gray = !app.roleModel->isOpen(row_.fuc());
    sign_ = button;
    dot_ = kit::dot(*button);
    showDot();
}

void GuildNpcItem::showDot()
{
    if (dot_)
        dot_->visible = app.roleModel->getRedPointState(row_.fuc()) > 0;
}

void GuildNpcItem::clickCall()
{
    Door::open(row_.fuc());
}

void GuildNpcItem::playNpcAction(std::string_view name, bool loops, std::function<void()> ended)
{
    npcRole->playAction(name, loops, std::move(ended));
}

}
