#pragma once
#include "vz/Owner.h"
#include <string>
#include <string_view>

namespace vz {

/// Music and sounds. Without an audio device they are silent, and nothing else changes.
class Audio
{
public:
    static Audio& get();

    /// Opens the audio device and reads the folder's list of sounds, names.tsv.
    void open(const std::string& folder);
    void close();

    /// Plays a sound and returns an id for `stop`, or -1. Names can have a folder and an extension: "sound/1011.mp3" is
    /// "1011".
    int play(std::string_view name, bool loops = false);
    void stop(int id);
    /// Replaces the music. Does nothing if this piece is playing already.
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
