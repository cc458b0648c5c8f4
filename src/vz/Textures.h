#pragma once
#include "vz/Painter.h"
#include "vz/Pictures.h"
#include <array>
#include <chrono>
#include <deque>
#include <future>
#include <map>
#include <unordered_map>

namespace vz {

/// How much of a picture of the screen was there: small things in it are sharp a little later.
enum class Drawn { InPart, Whole, Sharp };

/// The pictures that the card holds. They come by pages, read aside: while one that is to be drawn is missing, the last
/// picture of the whole screen stays. What is shown small or grey gets copies of its own.
class Textures
{
public:
    static Textures& get();

    /// Begins to read its page, while the screen is being built.
    void expect(const Picture& picture);
    /// Where the card has it, as it is drawn there; `stretch` is how much larger than its own size. Nothing while it is
    /// on its way.
    Region region(const Picture& picture, const Painter::State& state, float stretch = 1);
    /// Brings its page to the card before it is drawn, as long as there is room beside what is shown. Who needs it most
    /// comes first.
    void bring(const Picture& picture);
    /// The picture once its page is there; until then it is being brought.
    Region brought(const Picture& picture, const Painter::State& state);
    /// Drops what hasn't been drawn for a while. Called after each change of screens.
    void dropUnused();

    void use(SDL_Renderer* renderer);
    /// Ends a picture of the screen.
    Drawn nextFrame();

private:
    using Reading = std::shared_future<Pixels>;
    struct Copy
    {
        std::unique_ptr<Texture> texture;
        Reading pixels;   // until the card has it
        int64_t used = 0; // the last frame that needed it
        int wanted = 0;   // frames in a row
    };
    /// Whole, halved, halved twice: below that neighbours on the page would run together.
    using Sizes = std::array<Copy, 3>;
    using Place = std::array<int, 4>;
    struct Page
    {
        Reading pixels;
        int64_t asked = 0; // the last frame that did
        Sizes sizes;
        std::map<Place, Sizes> grays;
    };
    static constexpr int64_t KEPT_FRAMES = 300;
    static constexpr size_t MOST_BYTES = 140'000'000; // cheap phones end what takes more

    /// What a copy is made of.
    struct Form
    {
        int page;
        std::optional<Place> gray;
        int halvings = 0;
    };
    Reading read(int number);
    Reading make(const Form& form);
    /// Asks for it if it isn't.
    bool isThere(Copy& copy, const Form& form);
    bool send(Copy& copy, int number, bool waits);
    void bringSome();
    void forgetPixels(int64_t since);
    /// Drops the longest unused until so much more fits; never what was needed since that frame.
    void makeRoom(size_t more, int64_t since);
    void eachCopy(const std::function<void(Copy&)>& call);

    SDL_Renderer* renderer_ = nullptr;
    std::unordered_map<int, Page> pages_;
    int64_t frame_ = 0;
    Drawn drawn_ = Drawn::Sharp;
    bool isWaiting_ = false;                                     // the last picture wasn't whole
    size_t sent_ = 0;                                            // bytes in this frame
    std::optional<std::chrono::steady_clock::time_point> until_; // this frame waits for what is being read
    std::optional<int64_t> loaded_;                              // the last frame with something new
    std::deque<int> coming_;
    int64_t asked_ = 0; // the frame in which the first of them was asked for
};

}
