#include "app/views/common/voice.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "vz/Audio.h"
#include "vz/Random.h"

void speak(int64_t image)
{
    auto row = app.configUtils->getModelHeight(image); // the table of figures' heights also has their voices
    auto voices = row ? Setting(row->style_sound()).parts(',') : Setting::Texts();
    if (!voices.empty() && !voices[0].empty())
        vz::Audio::get().play(
            voices[static_cast<size_t>(vz::Random::get().between(0, static_cast<int64_t>(voices.size()) - 1))]);
}

vz::Button* voiceButton(vz::Node& on, const vz::Place& place, const table::HeroInfo& hero)
{
    constexpr int64_t TEXT_VOICE = 91100490;
    auto actor = text(hero.caster());
    auto button = on.add<vz::Button>(place, vz::Button::Options{.picture = "ui/name", .size = {150, 38}, .sound = ""});
    kit::label(*button->face(), {.at = {75, 19}}, fmt::format("{}：{}", text(TEXT_VOICE), actor),
               style::LABEL.sized(16))
        ->shrinkTo(130, 10);
    button->onClick = [image = hero.image_id()] { speak(image); };
    return button;
}
