/*
 * Runs a game in a process of its own and controls it by text commands over a socket pair. Phone
 * starts this same program again, whose serve() builds the game, reports that it is ready and then
 * answers one request after the other from COMMANDS. A request is the command's name, a newline
 * and the argument; an answer is one letter for success or failure and then its text. Each process
 * has its own clock, storage and stage, so two phones don't disturb each other. Every begin()
 * needs one finish(), as answers carry no name and are matched by their order alone.
 */
#include "Phone.h"
#include "../client_state.h"
#include "../screen.h"
#include "Network.h"
#include "app/manager/App.h"
#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/scenes/MyApp.h"
#include "vz/Clock.h"
#include "vz/Http.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/ScrollView.h"
#include "vz/Storage.h"
#include <csignal>
#include <map>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace duo {

// --- Texts between both processes, each after its length

static void sendText(int socket, std::string_view text)
{
    // The length goes in the machine's own byte order, as both ends are on the same machine.
    // "back\n" has five bytes and makes a packet of nine.
    auto size = static_cast<uint32_t>(text.size());
    std::string packet(reinterpret_cast<const char*>(&size), sizeof size);
    packet += text;
    for (std::string_view left = packet; !left.empty();) {
        auto sent = send(socket, left.data(), left.size(), MSG_NOSIGNAL);
        if (sent <= 0)
            return; // the other end tells why when it is read
        left.remove_prefix(static_cast<size_t>(sent));
    }
}

/// Empty when the other end has gone.
static std::optional<std::string> receiveText(int socket)
{
    uint32_t size = 0;
    if (recv(socket, &size, sizeof size, MSG_WAITALL) != sizeof size)
        return {};
    std::string text(size, 0);
    // A text of length 0 is valid and comes back as an empty string, unlike the missing value for
    // a closed socket.
    if (size && recv(socket, text.data(), size, MSG_WAITALL) != static_cast<ssize_t>(size))
        return {};
    return text;
}

constexpr char FAILED = '!', DONE = '.'; // the first letter of an answer

// --- The test's side

constexpr int PHONE_SOCKET = 3;

Phone::Phone(const Options& options)
{
    // serve() reads these by position, counting from the account as 0: the network's port is its
    // 3, the width its 6. Both lists must change together.
    std::string texts[] = {"/proc/self/exe",
                           std::string(ARGUMENT),
                           options.account,
                           options.home,
                           options.service,
                           std::to_string(options.network),
                           std::to_string(options.time),
                           std::to_string(options.seed),
                           std::to_string(options.width)};
    std::vector<char*> arguments;
    for (auto& text : texts)
        arguments.push_back(text.data());
    arguments.push_back(nullptr);
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets))
        throw std::runtime_error("there is no room for another socket");
    process_ = fork();
    if (!process_) {
        // The copy lacks the close-on-exec flag, so it outlives execv(); everything above it is
        // closed. If execv() fails, the child exits and the parent's finish() throws. The parent
        // closes its copy of the child's end, or it would wait forever for an answer from a dead
        // process.
        dup2(sockets[1], PHONE_SOCKET);
        closefrom(PHONE_SOCKET + 1);
        execv(arguments[0], arguments.data());
        _exit(1);
    }
    ::close(sockets[1]);
    socket_ = sockets[0];
    // Waits for the answer that serve() sends unasked once the game is built.
    finish();
}

Phone::~Phone()
{
    // The kill gives the game no chance to save anything. Waiting for the process then keeps it
    // from remaining as a zombie.
    kill(process_, SIGKILL);
    waitpid(process_, nullptr, 0);
    ::close(socket_);
}

void Phone::begin(std::string_view command, std::string_view argument)
{
    sendText(socket_, fmt::format("{}\n{}", command, argument));
}

std::string Phone::finish()
{
    auto answer = receiveText(socket_);
    if (!answer)
        throw std::runtime_error("the client has crashed");
    // The first letter is the mark of success or failure. A failure on the phone is thrown again
    // here, with its message, in the test's process.
    auto text = answer->substr(1);
    if (answer->front() == FAILED)
        throw std::runtime_error(text);
    return text;
}

std::string Phone::call(std::string_view command, std::string_view argument)
{
    begin(command, argument);
    return finish();
}

// --- The phone's side

/// Prefers a label with exactly this text.
static vz::Node* findText(const std::string& text)
{
    // Otherwise a search for 好 could hit a label such as 好友 that lies above the button.
    auto exact = screen::topmost([&](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == text;
    });
    return exact ? exact : screen::topmost(screen::shows(text));
}

/// Takes two lines: a name, and the text of a label. Finds the nearest such label, first of all in the name's row.
static vz::Node* findBeside(const std::string& nameAndText)
{
    constexpr float ROW = 10; // how much less it counts to be further away in the same row
    auto end = nameAndText.find('\n');
    auto name = findText(nameAndText.substr(0, end));
    auto text = nameAndText.substr(end + 1);
    if (!name)
        return nullptr;
    auto at = name->onScreen(name->center());
    vz::Node* nearest = nullptr;
    float least = 0;
    // Used only to visit the nodes: the function returns false even for a match, so the search
    // goes on to the end.
    screen::topmost([&](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        if (!label || label->text() != text)
            return false;
        auto away = node.onScreen(node.center()) - at;
        // A label 200 to the right in the same row counts 200, one that is 30 lower in the same
        // column counts 300, so the first wins. This keeps a tap in the row of its name.
        float distance = std::abs(away.x) + ROW * std::abs(away.y);
        if (!nearest || distance < least)
            std::tie(nearest, least) = std::pair(&node, distance);
        return false;
    });
    return nearest;
}

/// Scrolls a list if the node is in a part of it that isn't shown.
static std::string tap(const vz::Node* node)
{
    // Goes through all lists around the node, from the inside out, and looks again at where its
    // center is now, since an inner list may have moved it.
    for (auto parent = node ? node->parent() : nullptr; parent; parent = parent->parent()) {
        auto list = dynamic_cast<vz::ScrollView*>(parent);
        if (list &&
            !vz::Rect{0, 0, list->size.w, list->size.h}.contains(list->fromScreen(node->onScreen(node->center()))))
            list->scrollToChild(*node);
    }
    if (node)
        screen::tap(*node);
    return node ? "tapped" : "";
}

// Set by serve() before it reads the first request; the commands rely on it.
static MyApp* game = nullptr;
static std::string errors;

static std::string isHttpPending()
{
    return vz::Http::get().pending() ? "http" : "";
}

/// An empty answer means no.
static const std::map<std::string_view, std::string (*)(const std::string& argument)> COMMANDS{
    {"step",
     [](const std::string& seconds) {
         // The exception becomes a failure answer, so the test stops with this message.
         if (!game->step(std::stod(seconds)))
             throw std::runtime_error("the game has ended");
         return isHttpPending();
     }},
    {"step http",
     [](const std::string&) {
         // Moves only the requests on, not the game, so that the test can wait for them while
         // simulated time stands still.
         vz::Http::get().step();
         return isHttpPending();
     }},
    {"sleep",
     [](const std::string&) {
         game->enterBackground();
         return std::string();
     }},
    {"wake",
     [](const std::string& seconds) {
         // The game got no steps while it slept, so its clocks are behind by that time, 20 for a
         // sleep of 20 seconds. They are put right before the game comes to the foreground and
         // looks at them.
         auto& clock = vz::Clock::get();
         clock.setDeviceTime(clock.deviceTime() + std::stoll(seconds));
         clock.skip(std::stod(seconds));
         game->enterForeground();
         return std::string();
     }},
    {"find", [](const std::string& text) { return std::string(findText(text) ? "found" : ""); }},
    {"find picture",
     [](const std::string& path) { return std::string(screen::topmost(screen::showsPicture(path)) ? "found" : ""); }},
    {"find beside", [](const std::string& texts) { return std::string(findBeside(texts) ? "found" : ""); }},
    {"tap beside", [](const std::string& texts) { return tap(findBeside(texts)); }},
    {"tap", [](const std::string& text) { return tap(findText(text)); }},
    {"tap picture", [](const std::string& path) { return tap(screen::topmost(screen::showsPicture(path))); }},
    {"type",
     [](const std::string& text) {
         screen::type(text);
         return std::string();
     }},
    {"back",
     [](const std::string&) {
         vz::Stage::get().key(vz::KEY_BACK);
         return std::string();
     }},
    {"open", [](const std::string& function) { return std::string(Door::open(std::stoll(function)) ? "open" : ""); }},
    {"texts", [](const std::string&) { return screen::texts(); }},
    {"view",
     [](const std::string&) {
         // Stays empty until the role is loaded, so no view counts as reached before the sign-in
         // is complete.
         return app.roleModel && app.roleModel->isInitSuccess() ? app.scene->getTopViewName() : "";
     }},
    {"dialog", [](const std::string&) { return std::string(app.dialogs->getDialogOpened() ? "open" : ""); }},
    {"state", [](const std::string&) { return clientState(); }},
    {"errors", [](const std::string&) { return std::exchange(errors, {}); }},
    {"save", [](const std::string& file) { return std::string(game->save(file) ? "saved" : ""); }},
};

int Phone::serve(char** arguments)
{
    std::string account = arguments[0], home = arguments[1], service = arguments[2];
    // Must come before the game is built, so that its connections take the network. The service's
    // own port, 8080 for an address ending in ":8080", is exempt, so those requests aren't delayed
    // or cut.
    useNetwork(static_cast<uint16_t>(std::stoi(arguments[3])),
               static_cast<uint16_t>(std::stoi(service.substr(service.rfind(':') + 1))));
    vz::onLog([](auto tag, auto line) {
        if (tag == "error")
            errors += fmt::format("{}\n", line);
    });
    vz::showLogTag("error", false);
    vz::showLogTag("info", false);
    vz::Clock::get().setDeviceTime(std::stoll(arguments[4]));
    vz::Random::get().seed(std::stoull(arguments[5]));
    auto& storage = vz::Storage::get();
    storage.open(home + "/settings.json");
    // Written at each start, over whatever the last run has left in the file.
    storage.setItem("GUIDE_ABLE", false);
    storage.setItem("cgPlayed", true);
    storage.setItem("username", account);
    int width = std::stoi(arguments[6]);
    MyApp app(MyApp::Options{.picture = width ? MyApp::Picture::Hidden : MyApp::Picture::None,
                             .width = width,
                             .sound = false,
                             .home = home,
                             .service = service});
    game = &app;
    sendText(PHONE_SOCKET, std::string(1, DONE));
    // Ends when the test's side closes its socket.
    while (auto request = receiveText(PHONE_SOCKET)) {
        auto end = request->find('\n');
        try {
            // Only the first newline separates, so an argument may have lines of its own: "tap
            // beside" gets the name and the text as two. An unknown command makes at() throw and
            // is answered as a failure, after which the loop goes on.
            sendText(PHONE_SOCKET, DONE + COMMANDS.at(request->substr(0, end))(request->substr(end + 1)));
        } catch (const std::exception& error) {
            sendText(PHONE_SOCKET, FAILED + std::string(error.what()));
        }
    }
    return 0;
}

}
