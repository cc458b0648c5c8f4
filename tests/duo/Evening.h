#pragma once
#include "Network.h"
#include "Phone.h"
#include "server/Server.h"
#include <array>
#include <fmt/format.h>
#include <memory>
#include <optional>
#include <vector>

namespace duo {

class Evening;

/// What happens to a friend in the middle of a scene.
enum class Trouble {
    None,
    LineCut,     // his connections break, and he is online again at once
    PhoneSleeps, // for some seconds
    GameCloses,  // and he starts it again
    COUNT
};

/// One of two players who play at the same time. Like a test's `Player`, he taps what he sees; whatever he does takes
/// time, which passes for both.
class Friend
{
public:
    Friend(Evening& evening, std::string name, uint64_t seed);

    /// Taps the topmost label with this text, or one that contains it. Waits up to three seconds for it to appear.
    Friend& taps(std::string_view text);
    /// Taps the topmost picture whose path ends with this: "ui/close".
    Friend& tapsPicture(std::string_view path);
    /// Taps the label with this text that is nearest to the name, as in a list.
    Friend& tapsBeside(std::string_view name, std::string_view text);
    Friend& types(std::string_view text);
    Friend& goesBack();
    /// Closes all screens and messages.
    Friend& goesHome();
    /// Goes to a function as by its icon.
    Friend& opens(int64_t function);
    Friend& waits(double seconds);
    Friend& waitsToSee(std::string_view text, double timeout = 20);
    /// Taps this if it can be seen, without letting time pass: for taps of both friends at the same moment.
    bool tapsAtOnce(std::string_view text);

    bool sees(std::string_view text);
    /// All texts on the screen, one a line.
    std::string reads();
    /// The name of the screen; empty until he has signed in.
    std::string view();

    /// The friend on the server.
    server::Player& role();
    /// Changes him on the server, which notifies his game.
    Friend& changes(const std::function<void(server::Player&)>& work);
    /// Sends a request as his game would, and returns the server's status.
    template<class Reply>
    int requests(const google::protobuf::Message& request, Reply* reply = nullptr)
    {
        Reply own;
        return answer(request, reply ? *reply : own);
    }

    void suffers(Trouble trouble);
    Friend& closesGame();
    Friend& startsGame();
    Friend& sleeps(double seconds);

    const std::string name;
    Network network;

private:
    friend class Evening;
    Friend& tap(std::string_view what, std::string_view kind);
    int answer(const google::protobuf::Message& request, google::protobuf::Message& reply);
    void signsIn();
    [[noreturn]] void fail(const std::string& why);

    Evening& evening_;
    uint64_t seed_;
    std::unique_ptr<Phone> phone_;
    std::optional<double> asleepSince_;
};

/// Two friends of one guild with a game each, against one server, in simulated time:
///
///     Evening evening({});
///     auto& [ann, ben] = evening.friends;
///     ann.opens(FUNCTION_LADDER_PVP).taps("開始配對");
class Evening
{
public:
    struct Options
    {
        uint64_t seed = 1;
        int64_t level = 80;
        double delay = 0;     // of each friend's network, in seconds; the second one's is half of it
        int width = 0;        // of the screens; 0: nothing is drawn
        std::string pictures; // the folder for them
    };
    explicit Evening(Options options);
    ~Evening();

    void step(double seconds);
    void waits(double seconds);
    /// False if the condition didn't come true in time.
    bool waitsFor(const std::function<bool()>& condition, double timeout = 20);
    /// Sets the clocks forward to that hour of today, or of tomorrow when it has passed. Both sign in again.
    void advancesTo(double hour);

    /// What will happen at the scene's worst moment, and to whom.
    void plan(Trouble trouble, size_t who) { trouble_ = {trouble, who}; }
    /// That moment.
    void trouble() { friends[trouble_.second].suffers(std::exchange(trouble_.first, Trouble::None)); }

    /// Notes a fault unless it is true.
    void expect(bool isTrue, const std::string& what);
    void expectEqual(const std::string& what, int64_t value, int64_t expected)
    {
        expect(value == expected, fmt::format("{} is {}, not {}", what, value, expected));
    }
    /// Both games must show the state that the server has saved.
    void compareWithServer();
    /// Saves a picture of both screens, if they are drawn.
    void takesPictures(const std::string& name);

    std::unique_ptr<server::Server> server;
    std::array<Friend, 2> friends;
    std::vector<std::string> faults;

private:
    friend class Friend;
    void makeFriends();

    Options options_;
    std::string folder_;
    std::pair<Trouble, size_t> trouble_;
};

}
