#include "app/views/guildwar/GVGApplyPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/sounds.h"
#include "app/models/RoleBase.h"
#include "app/views/common/ReportPanel.h"
#include "app/views/common/countDown.h"
#include "app/views/common/speech.h"
#include "app/views/guildwar/WarPanel.h"
#include "app/views/guildwar/texts.h"
#include "message/login.pb.h"
#include "vz/Audio.h"

namespace guildwar {

namespace {

/// Places around the lamp; the first is the player's own.
struct Slot
{
    Vec2 feet;
    float zoom;
    bool isBehind;
};
constexpr Slot SLOTS[] = {{{348, 100}, 1.16f, false}, {{786, 100}, 1.16f, false}, {{196, 88}, 1.12f, false},
                          {{384, 204}, .84f, true},   {{752, 204}, .84f, true},   {{262, 182}, .9f, true},
                          {{878, 178}, .9f, true}};
constexpr size_t OWN_SLOT = 0;
constexpr int64_t CAPTAIN = 6021;
constexpr Vec2 LAMP{568, 310};
constexpr Size LAMP_SIZE{316, 448};

}

void GVGApplyPanel::build()
{
    isSignedUp_ = model_.scoreMatch().is_join();
    lamp_ = add<vz::Sprite>({.at = LAMP, .z = 1}, "ui/gvg_lamp_blue");
    lamp_->size = LAMP_SIZE;
    backLayer_ = add<Node>({.anchor = {0, 0}, .z = 0}, size);
    frontLayer_ = add<Node>({.anchor = {0, 0}, .z = 2}, size);
    add<Role>({.at = {946, 88}, .z = 3}, CAPTAIN, 1.22f)->faceLeft();
    int64_t place = model_.getGVGInfo().last_place();
    guildPlate(*this, ownGuild(), place ? text(TEXT_LAST_PLACE, {place}) : text(TEXT_NO_LAST_PLACE));
    count_ = add<Node>({.at = {404, 80}, .anchor = {0, 0}, .z = 4}, Size{328, 36});
    footer_ = add<Node>({.at = {sceneMargin(), 0}, .anchor = {0, 0}, .z = 4}, Size{size.w, 84});
    showCount();
    showFooter();
    listen(app.events, GuildGVGModel::GVG_GUILD_JOIN_INFO_RES, &GVGApplyPanel::showFighters);
    listen(app.events, GuildGVGModel::GVG_APPLY_NUM_CHANGE, [this] { showCount(); });
    listen(app.events, GuildGVGModel::GVG_JOIN_RES, &GVGApplyPanel::lightLamp);
    model_.GvgGuildJoinInfoReq();
}

Role* GVGApplyPanel::showFighter(const msg::GvgFighter& fighter, size_t slot)
{
    auto& where = SLOTS[slot];
    auto role =
        (where.isBehind ? backLayer_ : frontLayer_)->add<Role>({.at = where.feet}, figureOf(fighter), where.zoom);
    role->faceAt(LAMP.x);
    return role;
}

void GVGApplyPanel::showFighters(const msg::GvgGuildJoinInfoRes& reply)
{
    backLayer_->removeChildren();
    frontLayer_->removeChildren();
    size_t slot = OWN_SLOT + 1;
    for (auto& fighter : reply.members()) {
        if (fighter.id() == app.role().getRoleId())
            showFighter(fighter, OWN_SLOT);
        else if (slot < std::size(SLOTS))
            showFighter(fighter, slot++);
    }
}

/// A row of lamps, lit in proportion to the members who have signed up.
void GVGApplyPanel::showCount()
{
    constexpr int LAMPS = 10;
    auto& guild = model_.scoreMatch().score_join_info().my_guild();
    // Rounded up: the first member who signs up lights a lamp.
    int64_t lit =
        guild.member_count() ? (guild.member_join() * LAMPS + guild.member_count() - 1) / guild.member_count() : 0;
    count_->removeChildren();
    count_->add<vz::NinePatch>({.at = count_->center()}, "ui/name", count_->size);
    for (int i = 0; i < LAMPS; i++)
        count_
            ->add<vz::Sprite>({.at = {24 + 19 * static_cast<float>(i), 18}},
                              i < lit ? "ui/gvg_lamp_gold" : "ui/gvg_lamp_off")
            ->size = {21, 30};
    kit::label(*count_, {.at = {268, 18}}, text(TEXT_SIGNED_UP, {guild.member_join(), guild.member_count()}),
               style::LABEL.sized(18).colored(GOLD));
}

void GVGApplyPanel::showFooter()
{
    struct Texts
    {
        Text button, countdown, speech;
    };
    constexpr Texts SIGNED_UP{TEXT_IS_SIGNED_UP, TEXT_FIGHTS_IN, TEXT_YOU_GUARD};
    constexpr Texts OPEN{TEXT_SIGN_UP, TEXT_SIGN_UP_LEFT, TEXT_WHO_COMES};
    constexpr Texts TOO_LATE{TEXT_TOO_LATE, TEXT_NEXT_SIGN_UP, TEXT_COME_EARLIER};
    bool canJoin = !isSignedUp_ && model_.scoreMatch().can_join();
    auto& texts = isSignedUp_ ? SIGNED_UP : canJoin ? OPEN : TOO_LATE;
    footer_->removeChildren();
    auto button = kit::button(
        *footer_, {.at = {964, 44}}, text(texts.button), kit::ButtonKind::Yellow, [this] { model_.GvgJoinReq(); }, 312);
    button->setEnabled(canJoin);
    if (isSignedUp_)
        button->add<vz::Sprite>({.at = {44, 34}, .z = 2}, "ui/row_check_done")->size = {38, 38};
    // Right after the player has signed up, the model doesn't know yet when the fights begin. It still has the time
    // when signing up ends, so there is no countdown until the server has sent the new state.
    bool isTimeKnown = isSignedUp_ == model_.scoreMatch().is_join();
    constexpr float BEFORE_BUTTON = 782;
    if (isTimeKnown)
        countDown(*footerLabel(*footer_, BEFORE_BUTTON), model_.getGVGInfo().until(), text(texts.countdown),
                  [this] { requestNewState(); });
    if (words_)
        words_->remove();
    words_ = speech(*this, {.at = {975, 300}, .z = 4}, text(texts.speech));
}

void GVGApplyPanel::lightLamp()
{
    constexpr float FROM = -80, SPEED = 900;
    if (isSignedUp_)
        return; // his figure stands there already
    isSignedUp_ = true;
    msg::GvgFighter self;
    self.set_avatar(app.role().getAvatar());
    auto role = showFighter(self, OWN_SLOT);
    role->position.x = FROM;
    role->moveTo(SLOTS[OWN_SLOT].feet, SPEED, [this] {
        vz::Audio::get().play(UI_EFFECT_MUSIC::MODE_LAMP_LIT);
        lamp_->run(seq(vz::scaleTo({1.06f, 1.1f}, .12f), vz::scaleTo(1, .25f, vz::Ease::BackOut),
                       vz::call([this] { requestNewState(); }))); // which says when the fights begin
    });
    showFooter();
}

}
