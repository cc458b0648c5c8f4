#include "app/manager/colors.h"
#include "app/views/cg/StoryScript.h"
#include "app/views/common/kit.h"
#include "vz/Effect.h"
#include "vz/Figure.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Text.h"

/// Pictures, figures and texts over a story. Each has its own animations for appearing, staying and disappearing.
namespace cg {

using vz::ActionPtr;
using vz::numberIn;
using vz::Size;
using vz::textIn;
using vz::Vec2;

vz::Color colorOf(const vz::Json& record, const char* key, vz::Color fallback)
{
    constexpr size_t OPAQUE = 6, WHOLE = 8;
    auto digits = textIn(record, key);
    if ((digits.size() != OPAQUE && digits.size() != WHOLE) ||
        digits.find_first_not_of("0123456789abcdefABCDEF") != std::string::npos)
        return fallback;
    auto all = static_cast<uint32_t>(std::stoul(digits, nullptr, 16));
    return digits.size() == OPAQUE ? vz::Color(all) : vz::Color(all >> 8, static_cast<uint8_t>(all & 0xff));
}

namespace {

constexpr int PHASE = 34265, TYPING = 5208, TINT = 5209, SHAKE = 5210; // tags

float number(const StoryStep& step, const std::string& key, float fallback = 0)
{
    return static_cast<float>(numberIn(step, key, fallback));
}

/// The colour of a text: eight digits, of which the last two are the opacity. Anything else means white, even a colour
/// without opacity, which `colorOf` would read: stored stories have always been shown like that.
vz::Color textColorOf(const StoryStep& step, const char* key)
{
    constexpr size_t DIGITS = 8;
    constexpr auto WHITE = colors::LABEL_TEXT_WHITE;
    return textIn(step, key).size() == DIGITS ? colorOf(step, key, WHITE) : WHITE;
}

/// Steps also write "0" for no text or picture.
bool isGiven(const std::string& value)
{
    return !value.empty() && value != "0";
}

/// What changes gradually while a display appears or disappears.
enum Style { Fade = 1, Move, Scale };

/// How a display appears and disappears: the names of the fields in its step begin with this name, those of the state
/// that it leads to with this letter.
struct Phase
{
    const char* name;
    char state;
    float usualScale;
    size_t animation;
};
constexpr Phase SHOW{.name = "show", .state = 'd', .usualScale = 1, .animation = 0};
constexpr Phase HIDE{.name = "hide", .state = 'h', .usualScale = 0, .animation = 2};
constexpr char START = 's';   // the state before it appears
constexpr size_t STAYING = 1; // the animation between them

/// How a display shakes while it stays.
struct Shake
{
    enum Style { Across = 1, Up, Jitter, Pulse } style;
    float step, distance, seconds, delay;
};

class Display : public vz::Node
{
public:
    explicit Display(StoryStep step) : step_(std::move(step)) {}
    void build() override;
    /// Seconds until it has disappeared.
    float seconds() const { return phaseSeconds(SHOW) + staySeconds() + phaseSeconds(HIDE); }
    bool belongsToTalk() const { return step_.contains("untilTalk"); }
    void hide();

private:
    void addContent();
    Size givenSize(Size own, Vec2 factor) const;
    void addPicture(const std::string& url, Vec2 factor);
    void addMoving(const std::string& url, bool isArmature);
    void addWords();
    float beyondEdge(char state) const;
    Vec2 placeOf(char state, Vec2 scale) const;
    Vec2 scaleOf(char state, float fallback) const;
    std::vector<int> styles(const Phase& phase) const;
    float phaseSeconds(const Phase& phase) const;
    float staySeconds() const;
    void playTransition(const Phase& phase, std::function<void()> next);
    void stay();
    void type();
    void shake(const Shake& how);
    ActionPtr shakeCycle(const Shake& how) const;
    void darken();
    void playAnimation(size_t number);

    StoryStep step_;
    vz::Node* content_ = nullptr;
    vz::Label* label_ = nullptr;
    bool hides_ = false;
};

void Display::build()
{
    anchor = {.5f, .5f};
    addWords();
    addContent();
    scale = scaleOf(START, 1);
    position = placeOf(START, scale);
    opacity = number(step_, "sAlpha");
    darken();
    playTransition(SHOW, [this] { stay(); });
}

/// Adds the display's text, which the step gives as words or as the id of a text.
void Display::addWords()
{
    constexpr int LEFT = 1;
    auto words = textIn(step_, "text");
    if (!isGiven(words))
        return;
    float width = number(step_, "textWidth");
    bool isLeft = numberIn(step_, "textAlign", LEFT) == LEFT;
    auto outline = step_.contains("strokeColor") ? textColorOf(step_, "strokeColor") : vz::Color(0);
    vz::TextStyle letters{.size = number(step_, "textSize", 20),
                          .color = textColorOf(step_, "textColor"),
                          .outline = 2,
                          .outlineColor = outline,
                          .align = isLeft ? vz::Align::Left : vz::Align::Center,
                          .width = width > 0 ? width : vz::Stage::get().size.w};
    label_ = add<vz::Label>({.anchor = {.5f, .5f}, .z = 1}, storyText(step_["text"]), letters);
}

/// Pictures are made for the usual screen. Enlarged by this factor they cover wider screens, too, and a little more.
static float coveringScale()
{
    constexpr Size PICTURE{1136, 768};
    constexpr float MORE = 1.1f;
    auto& screen = vz::Stage::get().size;
    return std::max(1.f, MORE * std::max(screen.w / PICTURE.w, screen.h / PICTURE.h));
}

/// The edges of a picture that aren't stretched. The step gives them by four numbers in `scale9`: left, upper, width
/// and height of the middle part.
static std::optional<vz::Insets> edgesOf(const StoryStep& step, Size picture)
{
    auto parts = vz::split(textIn(step, "scale9"), ",");
    if (parts.size() != 4)
        return {};
    auto number = [&](size_t i) { return static_cast<float>(vz::toNumber(parts[i]).value_or(0)); };
    float left = number(0), upper = number(1), width = number(2), height = number(3);
    return vz::Insets{left, picture.w - left - width, upper, picture.h - upper - height};
}

/// The size that the step gives to a picture: its own, times a factor, or that of the screen or the words. A negative
/// width or height mirrors the picture.
Size Display::givenSize(Size own, Vec2 factor) const
{
    enum Measure { Own, Screen, Words };
    constexpr float BEYOND_SCREEN = 50, AROUND_WORDS = 20;
    int measure = static_cast<int>(number(step_, "imageSizeStyle"));
    auto& screen = vz::Stage::get().size;
    if (measure == Screen)
        return {screen.w + BEYOND_SCREEN, screen.h + BEYOND_SCREEN};
    if (measure == Words && label_)
        return {label_->size.w + AROUND_WORDS, label_->size.h + AROUND_WORDS};
    return {own.w * factor.x, own.h * factor.y};
}

/// Adds a picture, or a frame that is stretched to the given size.
void Display::addPicture(const std::string& url, Vec2 factor)
{
    auto picture = vz::make<vz::Sprite>(url);
    Size own = picture->pictureSize(), given = givenSize(own, factor);
    size = {std::abs(given.w), std::abs(given.h)};
    if (auto edges = edgesOf(step_, own)) { // a frame around words: like them, it isn't enlarged on large screens
        content_ = add<vz::NinePatch>({.at = center()}, url, size, *edges);
        return;
    }
    content_ = add({.at = center()}, picture);
    bool isLoaded = own.w > 0 && own.h > 0;
    // Large screens enlarge all pictures alike, so that those of a scene keep fitting together. `size` stays as given:
    // it decides where the display is at an edge of the screen.
    if (isLoaded)
        picture->scale = Vec2{given.w / own.w, given.h / own.h} * coveringScale();
}

/// Adds what moves by itself: particles, or an `Armature`, which is the effect with this name or else a figure.
void Display::addMoving(const std::string& url, bool isArmature)
{
    auto path = isArmature ? fmt::format("effects/{}/skeleton", url) : url;
    if (isArmature && !vz::Effect::exists(path)) {
        content_ = add<vz::Figure>({}, url);
        return;
    }
    auto effect = add<vz::Effect>({}, path);
    if (!isArmature) // `playAnimation` plays those of an armature
        effect->play("effect", vz::LOOPS);
    content_ = effect;
}

void Display::addContent()
{
    enum Kind { Picture, Armature, Particles };
    auto url = textIn(step_, "url");
    if (!isGiven(url))
        return;
    Vec2 factor{number(step_, "imageScaleX", 1), number(step_, "imageScaleY", 1)};
    int kind = static_cast<int>(number(step_, "nodeType"));
    if (kind == Picture) {
        addPicture(url, factor);
    } else if (kind == Armature || kind == Particles) {
        addMoving(url, kind == Armature);
        content_->scale = factor * coveringScale();
    }
    if (label_)
        label_->position = center();
}

/// How far the display's middle lies beyond the edge of the screen, in parts of its own size: half of it if the display
/// is outside, minus half of it if it is inside, and 0 if it is on the edge.
float Display::beyondEdge(char state) const
{
    enum Edge { Outside, Inside, On };
    auto field = std::string(1, state) + "LayShow";
    bool isInside = vz::partOf(step_, field) == true; // some steps say so instead of giving the number
    int edge = isInside ? Inside : static_cast<int>(number(step_, field));
    return edge == Inside ? -.5f : edge == On ? 0 : .5f;
}

/// The position for a state: in the middle of the screen, or at one or two of its edges. A state is the first letter of
/// its fields in the step: s at the start, d while displayed, h when hidden.
Vec2 Display::placeOf(char state, Vec2 scale) const
{
    auto key = [&](const char* name) { return std::string(1, state) + name; };
    auto layout = textIn(step_, key("Layout"));
    std::ranges::transform(layout, layout.begin(), [](char letter) { return static_cast<char>(std::tolower(letter)); });
    auto& screen = vz::Stage::get().size;
    Vec2 at = screen.center(), beyond = Vec2{size.w, size.h} * scale * beyondEdge(state);
    if (layout.ends_with("left"))
        at.x = -beyond.x;
    else if (layout.ends_with("right"))
        at.x = screen.w + beyond.x;
    if (layout.starts_with("top"))
        at.y = screen.h + beyond.y;
    else if (layout.starts_with("bottom"))
        at.y = -beyond.y;
    return at + Vec2{number(step_, key("Offx")), number(step_, key("Offy"))};
}

Vec2 Display::scaleOf(char state, float fallback) const
{
    return {number(step_, std::string(1, state) + "ScaleX", fallback),
            number(step_, std::string(1, state) + "ScaleY", fallback)};
}

/// A number that the step has as such or as a text; 0 for anything else.
static int wholeNumber(const vz::Json& value)
{
    if (value.is_number())
        return value.get<int>();
    return value.is_string() ? static_cast<int>(vz::toNumber(value.get<std::string>()).value_or(0)) : 0;
}

/// The styles of a phase, each a `Style`. The step has one or a list.
std::vector<int> Display::styles(const Phase& phase) const
{
    auto& given = vz::partOf(step_, std::string(phase.name) + "Style");
    std::vector<int> all;
    auto add = [&](const vz::Json& one) {
        int style = wholeNumber(one);
        if (style >= Fade && style <= Scale)
            all.push_back(style);
    };
    if (!given.is_array())
        add(given);
    else
        for (auto& one : given)
            add(one);
    return all;
}

float Display::phaseSeconds(const Phase& phase) const
{
    return styles(phase).empty() ? 0 : std::max(0.f, number(step_, std::string(phase.name) + "Time", 1));
}

/// "4,0.034,7,0.5,0", in the order of the fields of `Shake`.
static std::optional<Shake> shakeOf(const StoryStep& step)
{
    constexpr size_t FIELDS = 5;
    auto fields = vz::split(textIn(step, "shakeStyle"), ",");
    if (fields.size() != FIELDS)
        return {};
    auto field = [&](size_t i, double fallback) {
        return static_cast<float>(vz::toNumber(fields[i]).value_or(fallback));
    };
    int style = static_cast<int>(field(0, 0));
    if (style < Shake::Across || style > Shake::Pulse)
        return {};
    return Shake{static_cast<Shake::Style>(style), std::max(.001f, field(1, .034)), field(2, 7), field(3, .5),
                 field(4, 0)};
}

float Display::staySeconds() const
{
    auto how = shakeOf(step_);
    return std::max(number(step_, "stayTime"), how ? how->delay + how->seconds : 0);
}

/// How a phase speeds up or slows down.
static vz::Ease easeOf(const StoryStep& step, const Phase& phase)
{
    constexpr std::pair<std::string_view, vz::Ease> EASES[] = {{"sineIn", vz::Ease::SineIn},
                                                               {"sineOut", vz::Ease::SineOut},
                                                               {"backIn", vz::Ease::BackIn},
                                                               {"backOut", vz::Ease::BackOut}};
    auto name = textIn(step, std::string(phase.name) + "Ease");
    for (auto& [known, ease] : EASES)
        if (known == name)
            return ease;
    return vz::Ease::Linear;
}

/// Leads the display to the state of the phase: gradually in what the phase's styles name, in everything else at the
/// end.
void Display::playTransition(const Phase& phase, std::function<void()> next)
{
    auto ease = easeOf(step_, phase);
    float seconds = phaseSeconds(phase),
          alpha = std::clamp(number(step_, std::string(1, phase.state) + "Alpha", 1), 0.f, 1.f);
    Vec2 newScale = scaleOf(phase.state, phase.usualScale), to = placeOf(phase.state, newScale);
    std::vector<ActionPtr> all;
    for (int style : styles(phase))
        all.push_back(style == Fade   ? vz::fadeTo(alpha, seconds, ease)
                      : style == Move ? vz::moveTo(to, seconds, ease)
                                      : vz::scaleTo(newScale, seconds, ease));
    playAnimation(phase.animation);
    auto arrive = [this, newScale, to, alpha, next = std::move(next)] {
        scale = newScale;
        position = to;
        opacity = alpha;
        next();
    };
    if (seconds <= 0)
        return arrive();
    run(vz::seq(vz::together(std::move(all)), vz::call(arrive)), PHASE);
}

/// Plays the animation of a phase: 0 while the display appears, 1 while it stays, 2 while it disappears. Figures and
/// effects have the name and repetition of each in the field that holds the edges of a picture:
/// "move,true,skill0,true,move,true".
void Display::playAnimation(size_t number)
{
    auto parts = vz::split(textIn(step_, "scale9"), ",");
    size_t name = 2 * number, repetition = name + 1; // their places in the field
    if (parts.size() <= repetition || parts[name].empty())
        return;
    std::string action(parts[name]);
    bool loops = parts[repetition] == "true" || parts[repetition] == "1";
    if (auto figure = dynamic_cast<vz::Figure*>(content_))
        figure->play(action, loops);
    else if (auto effect = dynamic_cast<vz::Effect*>(content_))
        effect->play(action, loops);
}

void Display::stay()
{
    playAnimation(STAYING);
    type();
    if (auto how = shakeOf(step_))
        shake(*how);
    run(vz::seq(vz::wait(staySeconds()), vz::call([this] { hide(); })), PHASE);
}

void Display::hide()
{
    if (std::exchange(hides_, true))
        return;
    playTransition(HIDE, [this] { remove(); });
}

void Display::type()
{
    float interval = number(step_, "textInterval");
    if (!label_ || interval <= 0)
        return;
    auto whole = label_->text();
    int count = static_cast<int>(vz::countLetters(whole));
    auto shown = std::make_shared<int>(1);
    label_->setText(std::string(vz::cutLetters(whole, 0, 1)));
    auto showNext = [this, whole, shown] {
        label_->setText(std::string(vz::cutLetters(whole, 0, static_cast<size_t>(++*shown))));
    };
    label_->run(vz::repeat(std::max(0, count - 1), vz::seq(vz::wait(interval), vz::call(showNext))), TYPING);
}

/// The movement that is repeated while the display shakes. Stored stories have always shaken with these different times
/// and numbers of moves.
ActionPtr Display::shakeCycle(const Shake& how) const
{
    float step = how.step, by = how.distance;
    if (how.style == Shake::Across)
        return vz::seq(vz::moveBy({by, 0}, step), vz::moveBy({-1.5f * by, 0}, step), vz::moveBy({.5f * by, 0}, step));
    if (how.style == Shake::Up)
        return vz::seq(vz::moveBy({0, by}, step), vz::moveBy({0, -1.5f * by}, 1.5f * step),
                       vz::moveBy({0, .5f * by}, .5f * step));
    const std::vector<Vec2> ways{{by, 0}, {0, by}, {by, by}, {0, 0}, {-by, 0}, {0, -by}, {-by, -by}};
    const std::vector<float> sizes{1.01f, .99f, 1};
    constexpr int JITTER_MOVES = 13, PULSE_MOVES = 15; // before the same ones follow again
    bool pulses = how.style == Shake::Pulse;
    int moveCount = pulses ? PULSE_MOVES : JITTER_MOVES;
    std::vector<ActionPtr> moves;
    auto& random = vz::Random::get();
    for (int i = 0; i < moveCount; i++)
        moves.push_back(vz::spawn(vz::moveTo(position + random.oneOf(ways), step),
                                  vz::scaleTo(scale * (pulses ? random.oneOf(sizes) : 1), step)));
    return vz::sequence(std::move(moves));
}

void Display::shake(const Shake& how)
{
    delay(how.delay, [this, how] {
        Vec2 home = position, size = scale;
        run(vz::forever(shakeCycle(how)), SHAKE);
        delay(how.seconds, [this, home, size] {
            stop(SHAKE);
            position = home;
            scale = size;
        });
    });
}

/// Changes the brightness: "1,0.5;0,1" means half as bright for a second, then normal.
void Display::darken()
{
    std::vector<ActionPtr> all;
    for (auto entry : vz::split(textIn(step_, "dark"), ";")) {
        auto fields = vz::split(entry, ",");
        auto field = [&](size_t i) {
            return i < fields.size() ? static_cast<float>(vz::toNumber(fields[i]).value_or(0)) : 0;
        };
        if (entry.empty())
            continue;
        auto light = static_cast<uint8_t>(std::clamp(field(1), 0.f, 1.f) * 255);
        all.push_back(vz::call([this, light] {
            for (auto& child : children())
                child->tint = {light, light, light};
        }));
        if (field(0) > 0)
            all.push_back(vz::wait(field(0)));
    }
    if (!all.empty())
        run(vz::sequence(std::move(all)), TINT);
}

class Mask : public vz::NinePatch
{
public:
    Mask(Size size, bool darkens) : NinePatch("image/common/border/maskBg.png", size), darkens(darkens) {}
    bool darkens;
};

}

float showDisplay(StoryScript& story, const StoryStep& step)
{
    auto made = vz::make<Display>(step);
    made->z = static_cast<int>(number(step, "level"));
    return story.props().attach(made)->seconds();
}

void hideTalkPictures(vz::Node& props)
{
    auto all = props.children();
    for (auto& child : all)
        if (auto display = dynamic_cast<Display*>(child.get()); display && display->belongsToTalk())
            display->hide();
}

static void removeDarkMasks(vz::Node& props)
{
    auto all = props.children();
    for (auto& child : all)
        if (auto mask = dynamic_cast<Mask*>(child.get()); mask && mask->darkens)
            mask->remove();
}

/// Darkens the stage, or brightens it again. Stories keep it dark for longer than they need, and then brighten it: a
/// mask that fades away takes the place of the dark one.
float showMask(StoryScript& story, const StoryStep& step)
{
    constexpr int FADE = 1;
    auto& screen = vz::Stage::get().size;
    bool darkens = static_cast<int>(number(step, "hide")) == 0;
    float seconds = std::max(0.f, number(step, "actionTime", 1)), holds = std::max(0.f, number(step, "showTime"));
    if (!darkens)
        removeDarkMasks(story.props());
    auto mask = story.props().add<Mask>({.at = screen.center(), .anchor = {.5f, .5f}},
                                        Size{screen.w + 10, screen.h + 10}, darkens);
    mask->opacity = number(step, "fromAlpha", darkens ? 0 : 1);
    mask->run(vz::seq(vz::fadeTo(darkens ? 1 : 0, seconds), vz::wait(holds), vz::removeSelf()), FADE);
    return seconds + holds;
}

}
