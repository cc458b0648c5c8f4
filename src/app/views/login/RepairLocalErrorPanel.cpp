#include "app/views/login/RepairLocalErrorPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/views/common/kit.h"
#include "vz/Files.h"
#include "vz/Storage.h"

namespace {

enum Text : int64_t { TEXT_CLEAR_CACHE = 48758, TEXT_SWITCH_LINE = 48759, TEXT_RESTART = 48760 };

}

RepairLocalErrorPanel::RepairLocalErrorPanel(Form form) : BaseDialog({530, 230}), form_(form) {}

void RepairLocalErrorPanel::build()
{
    BaseDialog::build();
    kit::panel(*this, {.at = center(), .z = -2}, size);
    kit::title(*this, {.at = {size.w / 2, size.h - 40}, .anchor = {.5f, 0}, .scale = .94f}, text(WORD_HELP));

    struct Offer
    {
        Text title;
        std::function<void()> act;
    };
    std::vector<Offer> offers{{TEXT_CLEAR_CACHE, clearCache}, {TEXT_RESTART, [] { app.restart(); }}};
    if (form_ == Form::Full) // no screen opens this form: the login screen opens the short one
        offers.insert(offers.begin() + 1, {TEXT_SWITCH_LINE, switchLine});
    vz::Vec2 first{size.w / 2 - 110, offers.size() > 2 ? 150.f : size.h / 2};
    for (size_t i = 0; i < offers.size(); i++)
        kit::button(*this, {.at = first + vz::Vec2{i % 2 * 220.f, i / 2 * -74.f}}, text(offers[i].title),
                    kit::ButtonKind::Blue, offers[i].act);
}

/// Deletes downloaded updates; the installed files remain.
void RepairLocalErrorPanel::clearCache()
{
    for (auto key : {"version", "Game_Res_File"})
        vz::Storage::get().removeItem(key);
    vz::Files::get().writable().remove("package");
}

/// Updates then come from the other address.
void RepairLocalErrorPanel::switchLine()
{
    auto& storage = vz::Storage::get();
    auto line = storage.getItem("updateDownURL");
    storage.setItem("updateDownURL", line.empty() || line == "main" ? "back" : "main");
    app.restart();
}
