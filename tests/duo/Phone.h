#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <sys/types.h>

namespace duo {

/// A client of the game in a process of its own. Time passes there only with the command "step".
class Phone
{
public:
    struct Options
    {
        std::string account;
        std::string home;     // folder of the device's settings
        std::string service;  // address of the operators' web service
        uint16_t network = 0; // port to which all other connections go
        int64_t time = 0;
        uint64_t seed = 0;
        int width = 0; // of the screen; 0: nothing is drawn
    };
    /// Starts the game.
    explicit Phone(const Options& options);
    /// Ends it like a phone whose battery is empty.
    ~Phone();
    Phone(const Phone&) = delete;

    /// Does something in the game and returns what the command answers. Throws an exception when it can't be done.
    std::string call(std::string_view command, std::string_view argument = "");
    /// The same in two parts, so that both phones can work at the same time.
    void begin(std::string_view command, std::string_view argument = "");
    std::string finish();

    /// The phone's process: answers commands until the other end is closed.
    static int serve(char** arguments);
    static constexpr std::string_view ARGUMENT = "--phone"; // starts this program as a phone

private:
    pid_t process_ = 0;
    int socket_ = -1;
};

}
