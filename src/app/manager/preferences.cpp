#include "app/manager/preferences.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "vz/Audio.h"
#include "vz/Storage.h"

namespace {

enum Text : int64_t { TEXT_SKIP_MOVIES = 2771, TEXT_SMOOTH = 2772, TEXT_NO_NOTICES = 2778 };

constexpr Preference PREFERENCES[]{
    {WORD_MUSIC, "MUSIC_BG_FLAG", true, [](bool on) { vz::Audio::get().pauseMusic(!on); }},
    {WORD_SOUNDS, "MUSIC_EFFECT_FLAG", true, [](bool on) { vz::Audio::get().pauseSounds(!on); }},
    {TEXT_NO_NOTICES, "PUSH_CLOSE_FLAG", false, [](bool) {}}, // checked before each notice
    {TEXT_SKIP_MOVIES, "SKIP_AOYI_FLAG", false, [](bool) {}}, // checked when a movie begins
    {TEXT_SMOOTH, "GAME_MODE_FLAG", false, [](bool on) { app.frameInterval = on ? 1 / 60. : 1 / 30.; }},
};

}

bool Preference::isOn() const
{
    return vz::Storage::get().getNumber(key, isOnByDefault) != 0;
}

void Preference::set(bool on) const
{
    vz::Storage::get().setItem(key, on);
    apply(on);
}

std::span<const Preference> preferences()
{
    return PREFERENCES;
}

void applyPreferences()
{
    for (auto& preference : PREFERENCES)
        preference.apply(preference.isOn());
}
