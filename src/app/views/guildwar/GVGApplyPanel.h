#pragma once
#include "app/views/common/Role.h"
#include "app/views/guildwar/WarPanel.h"

namespace guildwar {

/// For signing up: the fighters of the guild stand around its lamp, which the player lights by joining them.
class GVGApplyPanel : public WarPanel
{
public:
    explicit GVGApplyPanel(GuildGVGModel& model) : WarPanel(model) {}
    void build() override;

private:
    void showFighters(const msg::GvgGuildJoinInfoRes& reply);
    Role* showFighter(const msg::GvgFighter& fighter, size_t slot);
    void showCount();
    void showFooter();
    void lightLamp();
    /// After the reply, the screen chooses the panel for the new state.
    void requestNewState() { model_.GvgEnterReq(); }

    vz::Sprite* lamp_ = nullptr;
    vz::Node *backLayer_ = nullptr, *frontLayer_ = nullptr, *count_ = nullptr, *footer_ = nullptr, *words_ = nullptr;
    bool isSignedUp_ = false;
};

}
