#include "app/views/login/LoginControls.h"
#include "app/config/texts.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/views/common/kit.h"
#include "vz/Stage.h"

namespace {

enum Text : int64_t { TEXT_ENTER = 4331, TEXT_CHANGE_SERVER = 4333, TEXT_NOTICE = 48076, TEXT_ACCOUNT = 48077 };

constexpr double ENTER_COOL_DOWN = 1.5;
constexpr double OTHERS_COOL_DOWN = 4;

}

void LoginControls::build()
{
    size = vz::Stage::get().size;
    showServerStrip();
    showEnterButton();
    addSideButtons();
}

void LoginControls::showServerStrip()
{
    strip_ = add<vz::Button>({.at = {size.w / 2, 175}},
                             vz::Button::Options{.picture = "ui/row_list_blue", .size = {380, 62}, .zooms = false});
    strip_->onClick = actions_.servers;
    allButEnter_.push_back(strip_);
    auto& face = *strip_->face();
    float middle = face.size.h / 2;
    statusLight_ = face.add<vz::Sprite>({.at = {30, middle}}, "image/loginScene/gray_pot");
    number_ = kit::label(face, {.at = {52, middle}, .anchor = {0, .5f}}, "",
                         style::LABEL.sized(22).colored(vz::Color(0xffe98a)));
    name_ = kit::label(face, {.at = {face.size.w / 2, middle}}, "", style::LABEL.sized(24));
    auto change = kit::label(face, {.at = {358, middle + 1}, .anchor = {1, .5f}}, text(TEXT_CHANGE_SERVER),
                             style::LABEL.sized(19).colored(vz::Color(0xa8d8ff)));
    change->add<vz::ColorRect>({.at = {change->size.w / 2, 0}}, vz::Size{change->size.w, 1}, change->style().color);
}

void LoginControls::showEnterButton()
{
    constexpr vz::Size SIZE{288, 88};
    add<vz::Sprite>({.at = {size.w / 2, 88}}, "ui/login_glow");
    auto button =
        add<vz::Button>({.at = {size.w / 2, 88}}, vz::Button::Options{.picture = "ui/btn_yellow",
                                                                      .size = SIZE,
                                                                      .title = text(TEXT_ENTER),
                                                                      .style = {.size = 36,
                                                                                .color = style::CREAM,
                                                                                .face = vz::Face::Serif,
                                                                                .outline = 4,
                                                                                .outlineColor = vz::Color(0x7a2a0c)},
                                                                      .sound = UI_EFFECT_MUSIC::START_GAME_BUTTON,
                                                                      .coolDown = ENTER_COOL_DOWN});
    button->onClick = actions_.enter;
}

void LoginControls::addSideButtons()
{
    const struct
    {
        int64_t title;
        const char* icon;
        const std::function<void()>& click;
    } HELPERS[] = {{WORD_HELP, "ui/func_settings", actions_.repair}, // help for a damaged installation
                   {TEXT_ACCOUNT, "ui/func_friend", actions_.account},
                   {TEXT_NOTICE, "ui/func_mail", actions_.notice}};
    constexpr float FROM_EDGE = 46, STEP = 84;
    float y = 46;
    for (auto& helper : HELPERS) {
        auto button = add<vz::Button>({.at = {size.w - FROM_EDGE, y}}, vz::Button::Options{.picture = "ui/round"});
        button->onClick = helper.click;
        auto& face = *button->face();
        face.add<vz::Sprite>({.at = face.center() + vz::Vec2{0, 6}}, helper.icon)->size = {38, 38};
        kit::label(face, {.at = {face.center().x, 7}}, text(helper.title), style::LABEL.sized(16))
            ->shrinkTo(face.size.w + 10, 12);
        allButEnter_.push_back(button);
        y += STEP;
    }
    if (actions_.debug)
        kit::button(*this, {.at = {size.w - 44, y}}, "调试", kit::ButtonKind::Small, actions_.debug, 80);
}

/// Shows the chosen server with a light: green for new servers, red for others, grey for those that are closed.
void LoginControls::showServer(const ServerInfo& server)
{
    name_->setText(server.server_name);
    number_->setText(text(WORD_SERVER_NUMBER, {server.number()}));
    bool isNew = server.open_new || server.status == ServerInfo::New;
    bool isOpen = server.status == ServerInfo::Normal || server.status == ServerInfo::Busy;
    auto light = isNew    ? "image/loginScene/green_pot"
                 : isOpen ? "image/loginScene/red_pot"
                          : "image/loginScene/gray_pot";
    statusLight_->show(light);
}

void LoginControls::enableOtherButtons(bool enabled)
{
    coolDownTimer_.stop();
    for (auto button : allButEnter_)
        button->setEnabled(enabled);
    if (!enabled)
        coolDownTimer_ = after(OTHERS_COOL_DOWN, [this] { enableOtherButtons(true); });
}
