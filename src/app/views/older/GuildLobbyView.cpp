#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/guild.h"
#include "app/models/RoleBase.h"
#include "app/models/guild/GuildModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/guild/DonationPanel.h"
#include "app/views/guild/GuildHallView.h"
#include "app/views/guild/members.h"
#include "app/views/older/OlderScreen.h"

namespace guild {

namespace {

enum Text : int64_t { TEXT_LOBBY = 1249, TEXT_DONATE = 1251, TEXT_MANAGE };

/// Buttons for the officers' duties, and for what every member can do.
class GuildManagerPanel : public HallPage
{
public:
    struct Duty
    {
        int64_t title;
        std::function<void()> act;
    };
    explicit GuildManagerPanel(std::vector<Duty> duties) : duties_(std::move(duties)) {}
    void build() override
    {
        constexpr vz::Size CARD{280, 168};
        for (size_t i = 0; i < duties_.size(); i++) {
            float x = CARD.w / 2 + 302 * static_cast<float>(i % 3),
                  y = size.h - CARD.h / 2 - 190 * static_cast<float>(i / 3);
            auto card = kit::card(*this, {.at = {x, y}}, CARD);
            kit::button(*card, {.at = card->center()}, text(duties_[i].title), kit::ButtonKind::Blue, duties_[i].act,
                        220);
        }
    }

private:
    std::vector<Duty> duties_;
};

/// The applications for the guild, as a dialog.
class ApplyPanel : public LayerDialog
{
public:
    ApplyPanel() : LayerDialog(text(WORD_GUILD_APPROVAL), {HallPage::PAGE.w + 60, HallPage::PAGE.h + 80}) {}
    void build() override
    {
        LayerDialog::build();
        bg->add<GuildApprovePanel>({.at = {30, 28}, .anchor = {0, 0}});
    }
};

}

/// The older guild hall, with other tabs and a page for the duties.
class GuildLobbyView : public GuildHallView
{
private:
    int64_t title() const override { return TEXT_LOBBY; }

    std::vector<Page> pages() override
    {
        auto approve = [this] {
            if (app.GuildModel->may(MAY_APPROVE))
                vz::make<ApplyPanel>()->open(this);
            else
                app.GuildModel->guildApplyListReq(); // is refused with a message
        };
        auto duties = [this, approve] {
            show(vz::make<GuildManagerPanel>(std::vector<GuildManagerPanel::Duty>{
                {WORD_GUILD_SALARY, [] { app.GuildModel->GuildGetDailyAwardReq(); }},
                {WORD_GUILD_MASS_MAIL, [] { app.events.dispatch(GUILD_NOTICE_PANEL_MASS_MAIL); }},
                {WORD_GUILD_APPROVAL, approve},
                {WORD_GUILD_BADGE, [] { app.GuildModel->GuildBadgeBuyInfoReq(); }},
                {WORD_LEAVE_GUILD, [] { askToLeave(); }}}));
        };
        return {{.title = WORD_GUILD_MEMBERS, .open = shows<MemberListPanel>()},
                {.title = TEXT_DONATE, .open = shows<DonationPanel>(), .dot = "guild_donate"},
                {.title = TEXT_MANAGE, .open = duties, .dot = "red_guild_apply"},
                {.title = WORD_GUILD_LOG, .open = {}}}; // an empty page
    }

    std::vector<int64_t> resources(const Page&) const override
    {
        return {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY};
    }
};

/// The same with another background.
class GuildManagerView : public GuildLobbyView
{
public:
    void build() override
    {
        showBg("ui/backdrop");
        GuildLobbyView::build();
    }
};

static const vz::RegisterScreen<GuildLobbyView> lobbyRegistration{GUILD_LOBBY_VIEW};
static const vz::RegisterScreen<GuildManagerView> managerRegistration{GUILD_MANAGER_VIEW};
static std::function<void()> opens(const vz::Screen<>& screen)
{
    return [screen] { app.scene->pushView(app.role().isInGuild() ? screen : NO_GUILD_VIEW); };
}
static const OlderScreen olderLobby{"公會大廳", opens(GUILD_LOBBY_VIEW)};
static const OlderScreen olderManager{"公會管理", opens(GUILD_MANAGER_VIEW)};

}
