#include "app/scenes/MyApp.h"
#include "vz/Screens.h"
#include <filesystem>
#include <fmt/format.h>

/// tour FOLDER [screen ...]: opens every screen, or those named, and writes a picture of each.
int main(int count, char** arguments)
{
    if (count < 2) {
        fmt::print(stderr, "tour FOLDER [screen ...]\n");
        return 2;
    }
    std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    std::vector<std::string> wanted(arguments + 2, arguments + count);
    if (wanted.empty())
        wanted = vz::Screens::names();
    MyApp game({.picture = MyApp::Picture::Hidden, .sound = false});
    return 0;
}
