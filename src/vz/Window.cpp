#include "vz/Window.h"
#include "vz/Fonts.h"
#include "vz/Log.h"
#include "vz/Painter.h"
#include "vz/Textures.h"
#include <SDL_image.h>

namespace vz {

/// Starts the library's video part. If that fails, `SDL_GetError` says why.
static bool startVideo(bool isVisible)
{
    // Always the same renderer: the software one draws tilted parts with jagged edges.
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengl");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1"); // otherwise a driver that is chosen by name doesn't batch
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    if (!isVisible)
        SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
        return false;
    // Without a display the library falls back to drawing off the screen. A player needs an error instead.
    bool isDriverChosen = SDL_GetHint(SDL_HINT_VIDEODRIVER) != nullptr;
    if (!isDriverChosen && SDL_GetCurrentVideoDriver() == std::string_view("offscreen")) {
        SDL_SetError("there is no display");
        return false;
    }
    return true;
}

/// Opens the window. Without a picture nobody can play, so a failure ends the game; off the screen it is only logged.
Window::Window(const Options& options) : isOffscreen_(!options.visible)
{
    auto giveUp = [&options](const char* what) {
        auto why = fmt::format("No {}: {}", what, SDL_GetError());
        if (options.visible)
            throw std::runtime_error(why);
        logError("{}", why);
    };
    if (!startVideo(options.visible)) {
        giveUp("window");
        return;
    }
    uint32_t flags = SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (options.visible ? 0 : SDL_WINDOW_HIDDEN);
    window_ = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width,
                               options.height, flags);
    for (auto kind : {SDL_RENDERER_ACCELERATED, SDL_RENDERER_SOFTWARE}) // jagged edges are better than no picture
        if (window_ && !renderer_)
            renderer_ = SDL_CreateRenderer(window_, -1, kind | SDL_RENDERER_TARGETTEXTURE);
    if (!renderer_) {
        giveUp("picture");
        return;
    }
    Textures::get().setRenderer(renderer_);
    fit();
    Stage::get().showKeyboard = [this](bool isShown) {
        if (!isShown)
            return SDL_StopTextInput();
        // Input methods show their choices beside this place, and a phone's keyboard doesn't cover it.
        auto place = toSystem(Stage::get().textInput()->node());
        SDL_SetTextInputRect(&place);
        SDL_StartTextInput();
    };
    SDL_StopTextInput();
}

Window::~Window()
{
    Stage::get().showKeyboard = nullptr;
    Fonts::get().use(nullptr, 1);
    Textures::get().setRenderer(nullptr);
    Window::fitting_ = {1136, 640}; // static: later screens are built for this size, as without a window
    if (Stage::get().root->children().empty())
        Stage::get().size = fitting_;
    if (renderer_)
        SDL_DestroyRenderer(renderer_);
    if (window_)
        SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Window::fit()
{
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(renderer_, &width, &height);
    if (width == width_ && height == height_)
        return;
    width_ = width;
    height_ = height;
    // The stage is always 640 points high. Its width follows the window, within the limits of the screens' layouts.
    constexpr float NARROWEST = 960, WIDEST = 1560;
    auto& stage = Stage::get();
    fitting_ = {std::clamp(std::round(static_cast<float>(width) * stage.size.h / static_cast<float>(height)), NARROWEST,
                           WIDEST),
                stage.size.h};
    if (stage.root->children().empty()) // a screen keeps the size for which it was built
        stage.size = fitting_;
    place();
}

/// Fits the whole stage into the window, centred.
void Window::place()
{
    auto size = Stage::get().size;
    shownWidth_ = size.w;
    pixels_ = std::min(static_cast<float>(width_) / size.w, static_cast<float>(height_) / size.h);
    view_.w = std::min(width_, static_cast<int>(std::ceil(size.w * pixels_)));
    view_.h = std::min(height_, static_cast<int>(std::ceil(size.h * pixels_)));
    view_.x = (width_ - view_.w) / 2;
    view_.y = (height_ - view_.h) / 2;
    Fonts::get().use(renderer_, pixels_); // letters are drawn anew for this size
}

/// From the system's coordinates, which can be coarser than pixels, to the stage's points.
Vec2 Window::toPoints(int x, int y) const
{
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    auto pixel = [](int at, int all, int pixels) {
        return static_cast<float>(at) * static_cast<float>(pixels) / static_cast<float>(all);
    };
    return {(pixel(x, width, width_) - static_cast<float>(view_.x)) / pixels_,
            Stage::get().size.h - (pixel(y, height, height_) - static_cast<float>(view_.y)) / pixels_};
}

/// Where a node is shown, in the system's coordinates.
SDL_Rect Window::toSystem(const Node& node) const
{
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    auto toSystem = [&](Vec2 point) {
        float x = static_cast<float>(view_.x) + point.x * pixels_;
        float y = static_cast<float>(view_.y) + (Stage::get().size.h - point.y) * pixels_;
        return SDL_Point{static_cast<int>(x) * width / width_, static_cast<int>(y) * height / height_};
    };
    auto from = toSystem(node.onScreen({0, node.size.h})), to = toSystem(node.onScreen({node.size.w, 0}));
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

/// Handles the keys for editing: backspace, return and paste.
static void edit(Stage::TextInput& input, const SDL_Keysym& key)
{
    if (key.sym == SDLK_BACKSPACE)
        input.erased();
    else if (key.sym == SDLK_RETURN)
        input.confirmed();
    else if (key.sym == SDLK_v && (key.mod & KMOD_CTRL))
        input.typed(std::unique_ptr<char, void (*)(void*)>(SDL_GetClipboardText(), SDL_free).get());
}

/// Handles touches of several fingers. Each gets the first free number; the mouse is number 0, too.
void Window::touch(const SDL_TouchFingerEvent& event)
{
    auto finger = std::ranges::find(fingers_, event.fingerId);
    bool isNew = event.type == SDL_FINGERDOWN && finger == fingers_.end();
    if (isNew) {
        finger = std::ranges::find(fingers_, NOBODY);
        if (finger == fingers_.end()) // no number is free
            finger = fingers_.insert(finger, NOBODY);
    }
    if (finger == fingers_.end()) // moved or lifted, but the window doesn't know that it came down
        return;
    int width = 1, height = 1;
    SDL_GetWindowSize(window_, &width, &height);
    auto at = toPoints(static_cast<int>(event.x * static_cast<float>(width)),
                       static_cast<int>(event.y * static_cast<float>(height)));
    auto number = static_cast<int>(finger - fingers_.begin());
    *finger = event.type == SDL_FINGERUP ? NOBODY : event.fingerId;
    Stage::get().touch(event.type == SDL_FINGERDOWN ? Touch::Began
                       : event.type == SDL_FINGERUP ? Touch::Ended
                                                    : Touch::Moved,
                       at, number);
}

bool Window::pump()
{
    auto& stage = Stage::get();
    SDL_Event event;
    while (SDL_PollEvent(&event)) { // touches also come as mouse events, from SDL_TOUCH_MOUSEID
        switch (event.type) {
        case SDL_QUIT:
            return false;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                fit();
            break;
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                stage.touch(Touch::Began, toPoints(event.button.x, event.button.y));
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT && event.button.which != SDL_TOUCH_MOUSEID)
                stage.touch(Touch::Ended, toPoints(event.button.x, event.button.y));
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.state & SDL_BUTTON_LMASK && event.motion.which != SDL_TOUCH_MOUSEID)
                stage.touch(Touch::Moved, toPoints(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEWHEEL:
            stage.scroll(toPoints(event.wheel.mouseX, event.wheel.mouseY), event.wheel.preciseY);
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION:
            touch(event.tfinger);
            break;
        case SDL_TEXTINPUT:
            if (auto input = stage.textInput())
                input->typed(event.text.text);
            break;
        case SDL_TEXTEDITING:
            if (auto input = stage.textInput())
                input->composing(event.edit.text);
            break;
        case SDL_KEYDOWN:
            if (auto input = stage.textInput())
                edit(*input, event.key.keysym);
            break;
        case SDL_KEYUP:
            if (event.key.keysym.sym == SDLK_ESCAPE || event.key.keysym.sym == SDLK_AC_BACK)
                stage.key(KEY_BACK);
            break;
        default:
            break;
        }
        if (onEvent)
            onEvent(event);
    }
    return true;
}

bool Window::isShown() const
{
    return isOffscreen_ || !(SDL_GetWindowFlags(window_) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
}

bool Window::draw()
{
    if (!renderer_)
        return true;
    if (!isShown()) {
        Textures::get().nextFrame(); // frees pixels that were read but not drawn
        return true;
    }
    bool isMissingPictures = paint() == FrameState::Incomplete;
    if (isMissingPictures)
        Stage::get().skipNextStep(); // the last frame stays on the screen, so nothing may move on unseen
    return !isMissingPictures;
}

FrameState Window::paint()
{
    if (Stage::get().size.w != shownWidth_)
        place();
    SDL_RenderSetViewport(renderer_, nullptr);
    SDL_RenderSetClipRect(renderer_, nullptr);
    SDL_SetRenderDrawColor(renderer_, 0x14, 0x12, 0x3a, 255); // dark blue, around the stage
    SDL_RenderClear(renderer_);
    SDL_RenderSetViewport(renderer_, &view_);
    FrameState drawn;
    { // the painter sends everything to the card when it is destroyed
        Painter painter(renderer_, pixels_, view_.h);
        Stage::get().root->paint(painter);
        drawn = Textures::get().nextFrame();
        if (drawn == FrameState::Incomplete)
            painter.discard();
    }
    if (drawn != FrameState::Incomplete)
        SDL_RenderPresent(renderer_);
    return drawn;
}

bool Window::save(const std::string& file)
{
    if (!renderer_)
        return false;
    // Draws the frame again: the content of the window may be lost after it was shown.
    SDL_Texture* target =
        SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width_, height_);
    SDL_SetRenderTarget(renderer_, target);
    // Waits for all pictures, and a while longer for sharper copies: without enough memory some never come.
    int patience = 100; // frames
    auto isDone = [&patience](FrameState drawn) {
        return drawn == FrameState::Sharp || (drawn == FrameState::Complete && patience-- <= 0);
    };
    while (!isDone(paint()))
        SDL_Delay(1);
    SDL_RenderSetViewport(renderer_, nullptr); // otherwise only the stage's part of the window would be read
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width_, height_, 32, SDL_PIXELFORMAT_RGBA32);
    bool saved = !SDL_RenderReadPixels(renderer_, nullptr, SDL_PIXELFORMAT_RGBA32, surface->pixels, surface->pitch) &&
                 !IMG_SavePNG(surface, file.c_str());
    SDL_FreeSurface(surface);
    SDL_SetRenderTarget(renderer_, nullptr);
    SDL_DestroyTexture(target);
    return saved;
}

void openUrl(const std::string& address)
{
    if (!address.starts_with("https://") && !address.starts_with("http://"))
        return logError("{} is no address of a page", address);
    if (SDL_OpenURL(address.c_str()) != 0)
        logError("{} can't be shown: {}", address, SDL_GetError());
}

}
