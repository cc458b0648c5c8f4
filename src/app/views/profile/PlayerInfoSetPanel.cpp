#include "app/views/profile/PlayerInfoSetPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/home.h"
#include "app/manager/events/role.h"
#include "app/manager/preferences.h"
#include "app/manager/screens/login.h"
#include "app/manager/screens/profile.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/home/Door.h"
#include "app/rules/profile.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/profile/ChangeNameDialog.h"
#include "app/views/profile/choosers.h"
#include "message/login.pb.h"
#include "table/heroes.pb.h"
#include "table/player.pb.h"
#include "vz/Text.h"
#include "vz/zip.h"

namespace profile {

static const vz::RegisterScreen<PlayerInfoSetPanel> registration{PLAYER_INFO_SET_PANEL};
static const Door door{FUNCTION_TEAM_INFO, [] { app.scene->openPanel(PLAYER_INFO_SET_PANEL); }};

namespace {

enum Text : int64_t {
    TEXT_TITLE = 2761,
    TEXT_SERVER = 2765,
    TEXT_NUMBER = 2766,
    TEXT_NO_GUILD = 2768,
    TEXT_ENERGY = 2769,
    TEXT_VITALITY = 2770,
};

constexpr vz::Size WINDOW{780, 520};
constexpr vz::Size STAGE{222, 400};
constexpr vz::Size PERSON{470, 250};

}

PlayerInfoSetPanel::PlayerInfoSetPanel() : LayerDialog(text(TEXT_TITLE), WINDOW) {}

void PlayerInfoSetPanel::build()
{
    LayerDialog::build();
    auto field = kit::field(*bg, {.at = {36, 56}, .anchor = {0, 0}}, STAGE);
    stage_ = field->add<vz::Node>({.anchor = {0, 0}}, STAGE);
    stage_->clips = true;
    kit::button(
        *field, {.at = {STAGE.w / 2, 36}, .z = 2}, text(WORD_CHANGE_FIGURE), kit::ButtonKind::Small,
        [this] { model_.requestModelInfo(); }, 150);
    auto card = kit::card(*bg, {.at = {274, 206}, .anchor = {0, 0}}, PERSON);
    person_ = card->add<vz::Node>({.anchor = {0, 0}}, PERSON);
    showFigure();
    showPerson();
    showPreferences();
    nextFrame([this] { moveIntoScreen(); }); // when it has been opened, which comes after `build`

    listen(app.events, PLAYER_HEAD_INFO_CHANGE_EVENT, &PlayerInfoSetPanel::showPerson);
    listen(app.events, PLAYER_NICK_NAME_CHANGE_SUCCES_EVENT, &PlayerInfoSetPanel::showPerson);
    listen(app.events, PLAYER_INFO_CHANGED, &PlayerInfoSetPanel::showPerson);
    listen(app.events, GUILD_INFO_CHANGE_NOTIFY, &PlayerInfoSetPanel::showPerson);
    listen(app.events, CLOSE_PLAYER_MODEL_DETAIL_PANEL, &PlayerInfoSetPanel::showFigure);
    listen(app.events, OPEN_PLAYER_HEAD_DETAIL_PANEL_EVENT,
           [this](const msg::QueryAvatarRes& owned) { vz::make<HeadChooser>(model_, owned)->open(this); });
    listen(app.events, OPEN_PLAYER_MODEL_DETAIL_PANEL,
           [this](const msg::QueryPlayerModelRes&) { vz::make<FigureChooser>(model_)->open(this); });
}

/// A panel that is opened from a dialog lies above all dialogs. So this one would cover those that it opens itself,
/// such as the one for a new name. On the screen it lies below them.
void PlayerInfoSetPanel::moveIntoScreen()
{
    if (auto view = app.scene->getTopView())
        moveTo(*view);
}

void PlayerInfoSetPanel::showFigure()
{
    stage_->removeChildren();
    auto& role = app.role();
    auto model = app.configUtils->getHeroModelInfo(role.getPlayerModel());
    if (!model) // nothing chosen yet: the avatar's hero
        model = app.configUtils->getHeroModelInfo(defaultModelOf(role.getAvatar()));
    constexpr vz::Vec2 FEET{STAGE.w / 2, 132};
    auto light = stage_->add<vz::Sprite>({.at = FEET + vz::Vec2{0, 84}}, "ui/light_round_blue");
    light->size = {330, 360};
    auto pedestal = stage_->add<vz::Sprite>({.at = FEET + vz::Vec2{0, 30}, .anchor = {.5f, 1}}, "ui/ranking_pedestal");
    pedestal->size = {196, 93};
    if (model)
        stage_->add<Role>({.at = FEET}, model->image(), zoomToFit(STAGE.h - FEET.y - 10, model->image(), 1.35f));
}

static constexpr float TEXT_LEFT = 148; // left edge of the texts beside the avatar

void PlayerInfoSetPanel::showPerson()
{
    person_->removeChildren();
    showHead();
    showName();
    showFacts();
    showExperience();
}

void PlayerInfoSetPanel::showHead()
{
    auto head = person_->add({.at = {74, 178}}, PlayerHeadIcon::mine(104));
    head->onClick = [this] { model_.requestHeadInfo(); };
    kit::button(
        *person_, {.at = {74, 92}}, text(WORD_CHANGE_HEAD), kit::ButtonKind::Small,
        [this] { model_.requestHeadInfo(); }, 120);
}

void PlayerInfoSetPanel::showName()
{
    auto& role = app.role();
    kit::label(*person_, {.at = {TEXT_LEFT, 218}, .anchor = {0, .5f}}, role.getNickName(),
               {.size = 25, .color = style::INK, .face = vz::Face::Serif})
        ->shrinkTo(PERSON.w - TEXT_LEFT - 112, 13);
    if (role.getVip())
        kit::tag(*person_, {.at = {PERSON.w - 56, 178}}, fmt::format("VIP {}", role.getVip()));
    kit::button(
        *person_, {.at = {PERSON.w - 56, 218}}, text(WORD_RENAME), kit::ButtonKind::Small,
        [this] { vz::make<ChangeNameDialog>(model_)->open(); }, 88);
}

void PlayerInfoSetPanel::showFacts()
{
    auto& role = app.role();
    float y = 176;
    auto line = [&](const std::string& caption, const std::string& value) {
        kit::label(*person_, {.at = {TEXT_LEFT, y}, .anchor = {0, .5f}}, caption,
                   style::PAPER.colored(style::INK_LABEL));
        kit::label(*person_, {.at = {TEXT_LEFT + 74, y}, .anchor = {0, .5f}}, value, style::PAPER.sized(20))
            ->shrinkTo(PERSON.w - TEXT_LEFT - 90, 12);
        y -= 30;
    };
    line(text(WORD_POWER), vz::formatThousands(role.getTotalAbility()));
    auto& guild = role.getRoleStats().guild_name();
    line(text(WORD_GUILD_NAME), guild.empty() ? text(TEXT_NO_GUILD) : guild);
    line(text(TEXT_SERVER), role.getServerName());
    line(text(TEXT_NUMBER), std::to_string(role.getRoleId()));
}

void PlayerInfoSetPanel::showExperience()
{
    auto& role = app.role();
    auto level = app.configUtils->getPlayerInfo(role.getRoleLevel());
    int64_t needed = level ? level->need_exp() : 0; // 0: the highest level
    auto bar = kit::bar(*person_, {.at = {PERSON.w / 2, 48}}, kit::Bar::Experience, {PERSON.w - 36, 20});
    bar->setPercent(needed ? 100 * static_cast<float>(role.getRoleExp()) / static_cast<float>(needed) : 100);
    kit::label(*bar, {.at = bar->center(), .z = 3}, needed ? fmt::format("{} / {}", role.getRoleExp(), needed) : "max",
               style::LABEL.sized(15));
    auto minutes = [](const char* setting) { return app.configUtils->getVariable(setting).number() / 60; };
    kit::label(*person_, {.at = {PERSON.w / 2, 20}},
               text(TEXT_ENERGY, {minutes("ENERGY_RECOVERY_TIME")}) + "　" +
                   text(TEXT_VITALITY, {minutes("POWER_RECOVERY_TIME")}),
               style::PAPER.sized(15).colored(style::INK_LABEL));
}

void PlayerInfoSetPanel::showPreferences()
{
    auto field = kit::field(*bg, {.at = {274, 104}, .anchor = {0, 0}}, {PERSON.w, 94});
    constexpr std::array<vz::Vec2, 5> PLACES{{{20, 68}, {130, 68}, {240, 68}, {20, 26}, {200, 26}}};
    auto all = preferences();
    for (auto [preference, place] : vz::zip(all, PLACES)) {
        auto change = [setting = preference](bool on) { setting.set(on); };
        kit::check(*field, {.at = place}, text(preference.name), preference.isOn(), change, style::LABEL);
    }
    kit::button(
        *bg, {.at = {274 + PERSON.w * .28f, 74}}, text(LANG_SET), kit::ButtonKind::Small,
        [] { app.scene->openPanel(LANG_SET_DIALOG); }, 160);
    kit::button(
        *bg, {.at = {274 + PERSON.w * .72f, 74}}, text(WORD_GIFT_CODE), kit::ButtonKind::Small,
        [] { app.scene->openPanel(EXCHANGE_AWARD_CODE_DIALOG); }, 160);
}

}
