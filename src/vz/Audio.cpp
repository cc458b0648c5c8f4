#include "vz/Audio.h"
#include "vz/Log.h"
#include <SDL.h>
#include <SDL_mixer.h>
#include <fstream>

namespace vz {

namespace {

constexpr int CHANNELS = 24;
constexpr int ANY_CHANNEL = -1, ALL_CHANNELS = -1, FOR_EVER = -1, ONCE = 0; // for the library
constexpr int FADE_IN = 400, FADE_OUT = 600; // milliseconds of the music's fade-in and fade-out
constexpr Uint32 MIN_PAUSE = 50;             // milliseconds without a call for a sound before it can start again

std::string bareName(std::string_view name)
{
    if (auto slash = name.rfind('/'); slash != std::string_view::npos)
        name.remove_prefix(slash + 1);
    if (auto dot = name.rfind('.'); dot != std::string_view::npos)
        name = name.substr(0, dot);
    return std::string(name);
}

}

struct Audio::Device
{
    std::string folder;
    std::unordered_map<std::string, std::string> files; // by name
    std::unordered_map<std::string, Mix_Chunk*> sounds; // by file
    std::unordered_map<Mix_Chunk*, Uint32> lastCalls;   // when `play` was last called for each, started or not
    Mix_Music* music = nullptr;
    std::unordered_map<std::string, double> interrupted; // by file: at which second another piece replaced it
    bool musicPaused = false, soundsPaused = false;

    ~Device()
    {
        Mix_HaltChannel(ALL_CHANNELS);
        Mix_HaltMusic();
        for (auto& [file, sound] : sounds)
            if (sound)
                Mix_FreeChunk(sound);
        if (music)
            Mix_FreeMusic(music);
        Mix_CloseAudio();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }

    std::string path(const std::string& name) const
    {
        auto file = files.find(name);
        return folder + "/" + (file == files.end() ? name : file->second) + ".ogg";
    }

    /// Reads a sound when it is first played. Null when there is none.
    Mix_Chunk* load(std::string_view name)
    {
        std::string file = path(bareName(name));
        auto [found, isNew] = sounds.try_emplace(file, nullptr);
        if (isNew) {
            found->second = Mix_LoadWAV(file.c_str());
            if (!found->second)
                logOnce(fmt::format("No sound {}", name));
        }
        return found->second;
    }
};

Audio& Audio::get()
{
    static Audio audio;
    return audio;
}

void Audio::open(const std::string& folder)
{
    close();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) || Mix_OpenAudio(44100, AUDIO_S16SYS, 2, 1024)) {
        logTag("audio", "No sound: {}", SDL_GetError());
        return;
    }
    Mix_AllocateChannels(CHANNELS);
    device_ = std::make_shared<Device>();
    device_->folder = folder;
    std::ifstream names(folder + "/names.tsv");
    for (std::string line; std::getline(names, line);)
        if (auto tab = line.find('\t'); tab != std::string::npos && !line.starts_with('#'))
            device_->files[line.substr(0, tab)] = line.substr(tab + 1);
}

void Audio::close()
{
    device_.reset();
}

int Audio::play(std::string_view name, bool loops)
{
    bool isNone = name.empty() || name == "0"; // the data tables write 0 for no sound
    if (!device_ || device_->soundsPaused || soundVolume_ <= 0 || isNone)
        return -1;
    auto sound = device_->load(name);
    if (!sound)
        return -1;
    Uint32 now = SDL_GetTicks();
    auto [last, isFirst] = device_->lastCalls.try_emplace(sound, now);
    if (!isFirst && !loops) { // while calls keep coming in quick succession, the sound isn't started again
        bool isTooSoon = now - last->second < MIN_PAUSE;
        last->second = now;
        if (isTooSoon)
            return -1;
    }
    int channel = Mix_PlayChannel(ANY_CHANNEL, sound, loops ? FOR_EVER : ONCE);
    if (channel >= 0)
        Mix_Volume(channel, static_cast<int>(soundVolume_ * MIX_MAX_VOLUME));
    return channel;
}

void Audio::stop(int id)
{
    if (device_ && id >= 0)
        Mix_HaltChannel(id);
}

void Audio::playMusic(std::string_view name)
{
    if (name == music_)
        return;
    auto before = std::exchange(music_, std::string(name));
    if (!device_)
        return;
    if (name.empty()) {
        Mix_FadeOutMusic(FADE_OUT);
        return;
    }
    auto file = device_->path(bareName(name)), last = device_->path(bareName(before));
    if (file == last) // another name of the same piece
        return;
    if (device_->music && !before.empty())
        device_->interrupted[last] = std::max(0., Mix_GetMusicPosition(device_->music));
    Mix_HaltMusic();
    if (device_->music)
        Mix_FreeMusic(device_->music);
    device_->music = Mix_LoadMUS(file.c_str());
    auto interrupted = device_->interrupted.extract(file); // a piece that was replaced earlier goes on from there
    if (device_->music)
        Mix_FadeInMusicPos(device_->music, FOR_EVER, FADE_IN, interrupted ? interrupted.mapped() : 0);
    else
        logOnce(fmt::format("No music {}", name));
    pauseMusic(device_->musicPaused); // otherwise a new piece would play though the music is paused
}

void Audio::pauseMusic(bool paused)
{
    if (!device_)
        return;
    device_->musicPaused = paused;
    paused ? Mix_PauseMusic() : Mix_ResumeMusic();
}

void Audio::pauseSounds(bool paused)
{
    if (!device_)
        return;
    device_->soundsPaused = paused;
    paused ? Mix_Pause(ALL_CHANNELS) : Mix_Resume(ALL_CHANNELS);
}

void Audio::setMusicVolume(float volume)
{
    if (device_)
        Mix_VolumeMusic(static_cast<int>(volume * MIX_MAX_VOLUME));
}

void Audio::setSoundVolume(float volume)
{
    soundVolume_ = volume;
}

}
