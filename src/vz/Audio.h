#pragma once
#include "vz/Owner.h"
#include <string>
#include <string_view>

namespace vz {

/// Music and sounds. Nothing in the game waits for them; without a device they are silent.
class Audio
{
public:
    static Audio& get();

    /// Opens the device and the folder of sounds with its list of names.
    void open(const std::string& folder);
    void close();

    /// One shot. Names come with or without folder and ending: "sound/1011.mp3" is "1011".
    int play(std::string_view name, bool loops = false);
    void stop(int id);
    /// Replaces the music; the piece that plays already goes on.
    void playMusic(std::string_view name);
    const std::string& music() const { return music_; }
    void pauseMusic(bool paused);
    void pauseSounds(bool paused);

    /// 0 to 1.
    void setMusicVolume(float volume);
    void setSoundVolume(float volume);

private:
    struct Device;
    std::shared_ptr<Device> device_;
    std::string music_;
    float soundVolume_ = 1;
};

}
