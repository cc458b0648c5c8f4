#include "app/views/develop/SettingDialog.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/manager/developer.h"
#include "app/manager/screens/login.h"
#include "app/manager/toast.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/common/FrameStatistics.h"
#include "vz/Audio.h"
#include "vz/GridView.h"
#include "vz/TextField.h"

static const vz::RegisterScreen<SettingDialog> settingsRegistration{SETTING_DIALOG};

namespace {

constexpr const char* DEBUG_ADDRESS = "debug_ip";

struct Switch
{
    std::string title;
    const char* key; // storage key; null for actions
    std::function<void(bool on)> change;
};

/// Clears the storage, except the secret that proves to the server that this device's accounts are the player's.
void forgetAll(bool)
{
    auto& storage = vz::Storage::get();
    auto secret = storage.getItem(DEVICE_SECRET);
    storage.removeAll();
    storage.setItem(DEVICE_SECRET, secret);
}

std::vector<Switch> switches()
{
    auto onlyStored = [](bool) {}; // fights, mines and the loading screen look at these keys when they need them
    return {
        {text(WORD_MUSIC), "MUSIC_BG_FLAG", [](bool on) { vz::Audio::get().pauseMusic(!on); }},
        {text(WORD_SOUNDS), "MUSIC_EFFECT_FLAG", [](bool on) { vz::Audio::get().pauseSounds(!on); }},
        {"新手引导", "GUIDE_ABLE", [](bool on) { app.guideModel->setEnabled(on); }},
        {"调试信息", "STATS_SHOW", &FrameStatistics::show},
        {"GM开关", "GM", onlyStored},
        {"开启剧情", "STORY", onlyStored},
        {"编辑剧情", "EDITOR_STORY", onlyStored},
        {"调整帧频", nullptr, [](bool on) { app.frameInterval = on ? 1 / 60. : 1 / 30.; }},
        {"连接Debug服务器", nullptr, [](bool) { vz::make<DebugInputDialog>()->openForce(); }},
        {"高清资源下载", nullptr, [=](bool) { toast(WORD_NOT_YET_AVAILABLE); }}, // no sharper pictures exist
        {"清空缓存变量", nullptr, &forgetAll},
        {"开启旧版读表", "__old_read_config__", onlyStored},
    };
}

/// Switches that were never used are shown as off, although music and sounds play then. Turns these off as well, so
/// that the dialog shows what is true.
void applyShownSounds()
{
    for (auto& entry : switches())
        if (entry.key && std::string_view(entry.key).starts_with("MUSIC"))
            entry.change(vz::Storage::get().isOn(entry.key));
}

}

SettingDialog::SettingDialog() : BaseDialog({520, 390}) {}

void SettingDialog::build()
{
    BaseDialog::build();
    constexpr int64_t TEXT_BASIC = 47;
    constexpr vz::Size INSIDE{484, 290}, CELL{220, 40};
    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 11}}, text(TEXT_BASIC));
    auto ground = kit::card(*this, {.at = {size.w / 2, INSIDE.h / 2 + 22}}, INSIDE);
    auto grid = ground->add<vz::GridView<Switch>>(
        {.at = ground->center(), .anchor = {.5f, .5f}},
        vz::GridOptions{.view = INSIDE, .cell = CELL, .columns = 2, .gap = {10, 5}, .margin = {20, 10, 10, 10}},
        [=](const Switch& entry, int) {
            auto cell = vz::make<vz::Node>(CELL);
            bool isOn = entry.key && vz::Storage::get().isOn(entry.key);
            kit::check(*cell, {.at = {0, CELL.h / 2}}, entry.title, isOn, [entry](bool on) {
                if (entry.key)
                    vz::Storage::get().setItem(entry.key, on);
                entry.change(on);
            });
            return cell;
        });
    grid->fill(switches());
    applyShownSounds();
}

DebugInputDialog::DebugInputDialog() : BaseDialog({447, 295}) {}

void DebugInputDialog::build()
{
    BaseDialog::build();
    constexpr int64_t TEXT_TITLE = 48435;
    constexpr const char* OWN_MACHINE = "127.0.0.1:9080";
    // Only its button closes it. That is always possible, since the field begins with a valid address.
    setOutClose(false);
    closeBtn()->visible = false;
    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 11}}, text(TEXT_TITLE));
    auto card = kit::card(*this, {.at = {size.w / 2, 181}}, {399, 132});
    kit::label(*card, {.at = {20, 101}, .anchor = {0, .5f}}, "ip：", style::PAPER.sized(22));
    auto box = card->add<vz::NinePatch>({.at = {card->size.w / 2, 53}}, "ui/input", vz::Size{367, 50});
    auto field = box->add<vz::TextField>({.at = box->center()},
                                         vz::TextField::Options{.size = {340, 45}, .style = style::PAPER.sized(18)});
    auto stored = vz::Storage::get().getItem(DEBUG_ADDRESS);
    field->setText(stored.empty() ? OWN_MACHINE : stored);
    kit::button(
        *this, {.at = {size.w / 2, 65}}, text(WORD_SIGN_IN), kit::ButtonKind::Yellow,
        [this, field] { connect(field->text()); }, 220);
}

/// Sends all further lines of the log to this address, "host:port", and keeps it for the next time.
void DebugInputDialog::connect(const std::string& address)
{
    constexpr int64_t TEXT_NO_HOST = 500000813, TEXT_NO_PORT = 500000592;
    auto parts = vz::split(address, ":");
    if (parts[0].empty())
        return toast(TEXT_NO_HOST);
    auto port = parts.size() > 1 ? vz::toNumber(parts[1]) : std::nullopt;
    if (port.value_or(0) < 1 || *port > UINT16_MAX)
        return toast(TEXT_NO_PORT);
    startSocketDebugFun(parts[0], parts[1]);
    vz::Storage::get().setItem(DEBUG_ADDRESS, address);
    close();
}
