#include "app/views/common/countDown.h"
#include "app/views/common/lines.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/GridView.h"
#include "vz/PageView.h"
#include "vz/ProgressBar.h"
#include "vz/RichText.h"
#include "vz/Shield.h"
#include "vz/Slider.h"
#include "vz/Stage.h"
#include "vz/TabGroup.h"
#include "vz/TextField.h"
#include "vz/Window.h"
#include <SDL_image.h>
#include <fmt/format.h>
#include <gmock/gmock.h>
#include <unistd.h>

using namespace vz;
using testing::ElementsAre;

namespace {

struct Widgets : testing::Test
{
    Stage& stage = Stage::get();
    Node& root = *stage.root;

    ~Widgets() override { stage.clear(); }

    void wait(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += 1 / 30.0)
            stage.step(1 / 30.0);
    }
    void drag(Vec2 from, Vec2 to)
    {
        stage.touch(Touch::Began, from);
        for (int i = 1; i <= 10; i++) {
            stage.touch(Touch::Moved, from + (to - from) * (static_cast<float>(i) / 10));
            stage.step(1 / 30.0);
        }
        stage.touch(Touch::Ended, to);
    }
    static Ptr<Button> button(std::function<void()> click, Size size = {100, 40})
    {
        auto result = make<Button>(Button::Options{.size = size});
        result->onClick = std::move(click);
        return result;
    }
};

}

TEST_F(Widgets, SendTapsToTheTopmostOnceWithinTheCoolDown)
{
    int above = 0, below = 0;
    root.add({.at = {200, 200}}, button([&] { below++; }));
    auto top = root.add({.at = {200, 200}}, button([&] { above++; }));
    stage.tap({200, 200});
    stage.tap({200, 200});
    EXPECT_EQ(above, 1);
    EXPECT_EQ(below, 0);

    top->visible = false;
    wait(.5);
    stage.tap({200, 200});
    EXPECT_EQ(below, 1);

    top->visible = true;
    wait(.5);
    top->onClick = [&] { top->remove(); };
    stage.tap({200, 200}); // removes itself in its own handler
    EXPECT_EQ(root.children().size(), 1u);
}

/// The screen is built anew after the first tap. The second tap of a double tap would hit whatever is there then.
TEST_F(Widgets, IgnoreADoubleTapOnTheButtonBefore)
{
    int paid = 0;
    auto first = root.add({.at = {200, 200}}, button([] {}));
    stage.tap({200, 200});
    first->remove();
    auto second = root.add({.at = {210, 200}}, button([&] { paid++; }));
    root.add({.at = {400, 200}}, button([&] { paid += 10; }));
    wait(.2);
    stage.tap({200, 200});
    EXPECT_EQ(paid, 0);
    stage.tap({400, 200});
    EXPECT_EQ(paid, 10) << "a button elsewhere";
    wait(.2);
    stage.tap({200, 200});
    EXPECT_EQ(paid, 11);
    second->remove();
    root.add({.at = {200, 200}}, button([&] { paid += 100; }))->click();
    EXPECT_EQ(paid, 111) << "the tutorial has already gone on";

    root.add({.at = {600, 200}}, button([&] { root.add({.at = {610, 200}}, button([&] { paid += 1000; })); }));
    stage.tap({600, 200});
    wait(.2);
    stage.tap({600, 200});
    EXPECT_EQ(paid, 111) << "a dialog that the first tap has opened";
}

/// He taps on every .35 seconds. What comes under his finger only takes a tap once he has had time to see it, unless it
/// is the same offer again.
TEST_F(Widgets, TakeNoTapsForWhatWasThereBefore)
{
    constexpr double PAUSE = .35, SIGHT = .9;
    struct
    {
        const char *first, *next;
        double late; // seconds until the reply, during which the game takes no taps
        double earliest;
    } cases[] = {{"確定", "召喚1次", 0, SIGHT},
                 {"確定", "召喚1次", 1.5, SIGHT},
                 {"免費", "30", 0, SIGHT},
                 {"再掃蕩10次", "再掃蕩5次", 0, PAUSE}};
    for (auto& [first, next, late, earliest] : cases) {
        SCOPED_TRACE(std::string(first) + " " + next);
        double now = 0, came = -1, paid = -1;
        auto before = root.add({.at = {200, 200}}, button([] {}));
        before->setTitle(first);
        before->onClick = [&, late = late] { stage.takesTouches = late == 0; };
        for (; paid < 0 && now < 5; now += PAUSE) {
            stage.tap({200, 200});
            wait(PAUSE);
            if (came < 0 && now >= late) {
                before->remove();
                auto after = root.add({.at = {200, 200}}, button([&] { paid = now; }));
                after->setTitle(next);
                stage.takesTouches = true;
                came = now + PAUSE;
                wait(0);
            }
        }
        EXPECT_GE(paid, came + earliest - PAUSE);
        EXPECT_LT(paid, came + earliest + PAUSE);
        root.removeChildren();
        wait(1);
    }

    bool isPaid = false;
    root.add({.at = {200, 200}}, button([&] { root.removeChildren(); }))->setTitle("確定");
    stage.tap({200, 200});
    root.add({.at = {200, 200}}, button([&] { isPaid = true; }))->setTitle("召喚1次");
    wait(.2);
    drag({200, 200}, {200, 300});
    stage.tap({200, 200});
    EXPECT_TRUE(isPaid) << "who scrolls has looked";

    int changes = 0;
    auto speed = root.add({.at = {500, 200}}, button([] {}));
    speed->onClick = [&] { speed->setPicture(++changes % 2 ? "ui/close" : "ui/plus"); };
    for (int i = 0; i < 4; i++) {
        stage.tap({500, 200});
        wait(PAUSE);
    }
    EXPECT_EQ(changes, 4) << "its picture only shows what the last tap has set";

    // Below a window that he closes are an icon, and a button that gives him something.
    for (const char* title : {"", "領取"}) {
        bool isTaken = false;
        auto below = root.add({.at = {800, 200}}, button([&] { isTaken = true; }));
        below->setTitle(title);
        below->isFree = *title;
        auto window = root.add({.at = {800, 200}}, button([] {}));
        window->setTitle("確定");
        window->onClick = [&] { window->remove(); };
        for (int i = 0; i < 2; i++) {
            stage.tap({800, 200});
            wait(PAUSE);
        }
        EXPECT_TRUE(isTaken) << title;
        below->remove();
        wait(1);
    }
}

/// The reply to each tap builds the button anew. Only of quick taps every second one is lost.
TEST_F(Widgets, TakeEachTapThatBuysTheSameAgain)
{
    for (auto [reply, pause, expected] : {std::tuple(.2, .35, 4), {.35, .5, 4}, {.03, .18, 2}}) {
        int bought = 0;
        for (int i = 0; i < 4; i++) {
            root.removeChildren();
            root.add({.at = {200, 200}}, button([&] { bought++; }))->setTitle("精煉");
            stage.takesTouches = true;
            wait(pause - reply);
            stage.tap({200, 200});
            stage.takesTouches = false;
            wait(reply);
        }
        EXPECT_EQ(bought, expected) << reply;
    }
}

/// On a slow line he taps on, since nothing happens. The reply builds the button anew just before one of these taps.
TEST_F(Widgets, TakeNoTapRightAfterALateReply)
{
    constexpr double REPLY = .7, AFTER = .1;
    int bought = 0;
    auto show = [&] { root.add({.at = {200, 200}}, button([&] { bought++; }))->setTitle("換貨"); };
    show();
    stage.tap({200, 200});
    stage.takesTouches = false;
    wait(REPLY / 2);
    stage.tap({200, 200});
    wait(REPLY / 2);
    root.removeChildren();
    show();
    stage.takesTouches = true;
    wait(AFTER);
    stage.tap({200, 200});
    EXPECT_EQ(bought, 1);
}

/// He hurries prizes away with both thumbs. One of them lies on the button that has paid for them.
TEST_F(Widgets, TakeNoTapsForWhatIsBelowPrizesThatTwoThumbsTapAway)
{
    constexpr double PAUSE = .2;
    int drawn = 0, taps = 0;
    root.add({.at = {800, 200}}, button([&] { drawn++; }))->setTitle("召喚10次");
    auto prizes = root.add({.anchor = {0, 0}, .z = 1}, make<Node>(stage.size));
    prizes->touchable = true;
    prizes->onTouch = [&](auto& touch) {
        if (touch.phase == Touch::Ended && ++taps == 4)
            prizes->remove();
        return true;
    };
    for (int i = 0; i < 8; i++) {
        wait(PAUSE);
        stage.tap(i % 2 ? Vec2{200, 300} : Vec2{800, 200});
    }
    EXPECT_EQ(taps, 4);
    EXPECT_EQ(drawn, 0);
}

/// One thumb confirms them. The other one lies on a list, on which its taps choose nothing, or taps on and on at an
/// option.
TEST_F(Widgets, TakeNoTapForWhatIsBelowPrizesWhileTheOtherThumbTapsElsewhere)
{
    constexpr double PAUSE = .3;
    constexpr Vec2 ONE{800, 200}, OTHER{200, 300};
    for (bool isOption : {false, true}) {
        int drawn = 0;
        root.add({.at = ONE}, button([&] { drawn++; }))->setTitle("召喚1次");
        auto confirm = root.add({.at = ONE}, button([] {}));
        confirm->setTitle("確定");
        confirm->onClick = [&] { confirm->remove(); };
        if (isOption) {
            root.add({.at = OTHER}, button([] {}))->setTitle("今天不再顯示");
            stage.tap(OTHER);
            wait(PAUSE);
        } else {
            root.add<ScrollView>({.at = OTHER - Vec2{50, 20}, .anchor = {0, 0}}, Size{100, 40});
        }
        for (auto thumb : {ONE, OTHER, ONE}) {
            stage.tap(thumb);
            wait(PAUSE);
        }
        EXPECT_EQ(drawn, 0) << isOption;
        root.removeChildren();
        wait(1);
    }
}

/// He closes a window, opens another page, and taps what that has brought where the window's cross was. Who has tapped
/// there while it slid in can't have seen it.
TEST_F(Widgets, TakeTapsOfWhoHasJustChosenSomethingElsewhere)
{
    constexpr double PAUSE = .5;
    for (bool tapsOn : {false, true}) {
        bool isTaken = false;
        auto cross = root.add({.at = {800, 200}}, button([] {}));
        cross->onClick = [&] { cross->remove(); };
        auto page = root.add({.at = {200, 200}}, button([&] {
                                 root.add({.at = {800, 200}}, button([&] { isTaken = true; }))->setTitle("使用");
                             }));
        page->setTitle("材料");
        for (float x : {800, 200}) {
            stage.tap({x, 200});
            wait(PAUSE);
        }
        if (tapsOn) {
            auto shield = root.add<Shield>({}, stage.size);
            stage.tap({800, 200});
            wait(PAUSE);
            shield->remove();
            wait(PAUSE);
        }
        stage.tap({800, 200});
        EXPECT_EQ(isTaken, !tapsOn);
        root.removeChildren();
        wait(1);
    }
}

/// A player changes fingers while holding a button that feeds or counts.
TEST_F(Widgets, StopRepeatingAfterTwoFingersHaveHeldAButton)
{
    int repeats = 0;
    auto held = root.add({.at = {200, 200}}, button([] {}));
    held->onHold = [&] { repeats++; };
    for (int finger : {0, 1}) {
        stage.touch(Touch::Began, {200, 200}, finger);
        wait(1);
    }
    EXPECT_GT(repeats, 10);
    for (int finger : {0, 1})
        stage.touch(Touch::Ended, {200, 200}, finger);
    repeats = 0;
    wait(1);
    EXPECT_EQ(repeats, 0);
}

TEST_F(Widgets, TakeTouchesWhenRotatedAndScaled)
{
    auto holder = root.add<Node>({.at = {300, 300}, .scale = 2}, Size{100, 100});
    holder->rotation = 90; // clockwise, so its content lies to the right and below
    int hits = 0;
    holder->add({.at = {50, 80}}, button([&] { hits++; }, {20, 20}));
    stage.tap({300 + 160, 300 - 100});
    EXPECT_EQ(hits, 1);
    stage.tap({300 + 100, 300 - 160});
    EXPECT_EQ(hits, 1);
}

TEST_F(Widgets, ScrollListsWithoutTappingCells)
{
    int taps = 0;
    GridOptions options{.view = {200, 100}, .cell = {200, 40}, .atOnce = 4};
    auto list = root.add<GridView<int>>({}, options, [&](const int&, int) {
        auto cell = button([&] { taps++; }, {200, 40});
        cell->anchor = {0, 0};
        return cell;
    });
    list->fill(std::vector<int>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    EXPECT_NE(list->cell(3), nullptr);
    EXPECT_EQ(list->cell(4), nullptr);
    wait(.5);
    EXPECT_NE(list->cell(9), nullptr);

    drag({100, 30}, {100, 80});
    EXPECT_EQ(taps, 0);
    EXPECT_GE(list->offset(), 30);
    wait(3);
    stage.tap({100, 50});
    EXPECT_EQ(taps, 1);

    stage.scroll({100, 50}, -100); // to the end
    EXPECT_EQ(list->offset(), 300);
    list->glides = false; // the guild's gates: one of them is always chosen, and in the middle
    stage.scroll({100, 50}, 1);
    EXPECT_EQ(list->offset(), 300);
    list->removeAt(0);
    EXPECT_EQ(list->offset(), 260);
    list->clear();
    wait(.1);
    EXPECT_EQ(list->content()->children().size(), 0u);
}

TEST_F(Widgets, TakeTapsForWhatTheMouseWheelHasBrought)
{
    constexpr double PAUSE = .3;
    constexpr float HEIGHT = 80; // of a row; the wheel scrolls as far
    int bought = 0;
    auto list = root.add<ScrollView>({.anchor = {0, 0}}, Size{200, HEIGHT});
    list->setContentSize({200, 3 * HEIGHT});
    for (int i = 0; i < 3; i++)
        list->content()->add({.at = {100, HEIGHT * (2.5f - static_cast<float>(i))}}, button([&] { bought++; }))->about =
            std::to_string(i);
    for (int i = 0; i < 3; i++) {
        stage.tap({100, HEIGHT / 2});
        wait(PAUSE);
        stage.scroll({100, HEIGHT / 2}, -1);
        wait(PAUSE);
    }
    EXPECT_EQ(bought, 3);
}

/// A finger that stops a gliding list means nothing to the cell beneath it.
TEST_F(Widgets, StopGlidingListsWithoutTappingCells)
{
    int taps = 0;
    GridOptions options{.view = {200, 100}, .cell = {200, 40}};
    auto list = root.add<GridView<int>>({}, options, [&](int, int) {
        auto cell = button([&] { taps++; }, {200, 40});
        cell->anchor = {0, 0};
        return cell;
    });
    list->fill(std::vector<int>(100));
    wait(2);
    drag({100, 10}, {100, 90});
    wait(.1);
    float before = list->offset();
    stage.tap({100, 50});
    wait(1);
    EXPECT_EQ(taps, 0);
    EXPECT_NEAR(list->offset(), before, 1);
    stage.tap({100, 50});
    EXPECT_EQ(taps, 1);
}

TEST_F(Widgets, KeepTheScrollPositionOfRefilledLists)
{
    GridOptions options{.view = {200, 100}, .cell = {200, 40}, .atOnce = 4};
    auto list = root.add<GridView<int>>({}, options, [](int, int) { return make<Node>(Size{200, 40}); });
    std::vector<int> records(100);
    list->refill(records);
    list->setOffset(2000);
    list->refill(records);
    EXPECT_EQ(list->offset(), 2000);
    for (int seen : {50, 51, 52})
        EXPECT_NE(list->cell(seen), nullptr) << "visible cells are created first";
    EXPECT_EQ(list->cell(0), nullptr);
    wait(4);
    EXPECT_NE(list->cell(49), nullptr);
    list->refill(std::vector<int>(10));
    EXPECT_EQ(list->offset(), 300) << "scrolled at most to the end";
    list->setOffset(2000);
    EXPECT_EQ(list->offset(), 300) << "scrolled at most to the end";
    list->fill(records);
    EXPECT_EQ(list->offset(), 0);
}

TEST_F(Widgets, EndCountdownsOnce)
{
    auto label = root.add<Label>({});
    int ends = 0;
    int64_t now = Clock::get().serverTime();
    countDown(*label, now + 90000, "left ");
    EXPECT_EQ(label->text(), "left 1天 01:00:00");
    countDown(*label, now + 2, "(%{1})", [&] { ends++; });
    EXPECT_EQ(label->text(), "(00:00:02)");
    wait(5);
    EXPECT_EQ(label->text(), "");
    EXPECT_EQ(ends, 1);
    countDown(*label, now, [&] { ends++; });
    wait(2);
    EXPECT_EQ(ends, 1) << "the time had already run out";
    countDown(*label, now + 100, [&] { ends++; });
    label->remove();
    wait(100);
    EXPECT_EQ(ends, 1);
}

TEST_F(Widgets, ChangeTabsOnlyIfAllowed)
{
    std::vector<int> chosen;
    auto tabs = root.add<TabGroup<int>>({}, TabGroup<int>::Options{}, [&](const int&, int) { return button(nullptr); });
    tabs->onChange = [&](int value) { chosen.push_back(value); };
    tabs->beforeChange = [](int value) { return value != 20; };
    tabs->fill({10, 20, 30});
    tabs->tab(1)->click();
    tabs->tab(2)->click();
    tabs->tab(2)->click();
    EXPECT_THAT(chosen, ElementsAre(10, 30));
    tabs->mark(0);
    EXPECT_EQ(tabs->chosen(), 0);
    EXPECT_EQ(chosen.size(), 2u);
}

TEST_F(Widgets, RunActionsInOrder)
{
    auto node = root.add<Node>({});
    std::vector<std::string> done;
    constexpr int TAG = 7;
    node->run(seq(vz::wait(.1f), call([&] { done.push_back("first"); }), call([&] { node->stop(TAG); }),
                  call([&] { done.push_back("never"); })),
              TAG);
    node->run(seq(moveTo({100, 0}, .2f), call([&] { done.push_back("there"); })));
    node->delay(0, [&] { done.push_back("next frame"); });
    EXPECT_TRUE(done.empty());
    wait(1);
    EXPECT_THAT(done, ElementsAre("next frame", "first", "there"));
    EXPECT_EQ(node->position.x, 100);
    EXPECT_EQ(stage.moving(), 0u);

    int rounds = 0;
    node->run(repeat(3, seq(vz::wait(.1f), call([&] { rounds++; }))));
    node->run(seq(vz::wait(10), call([&] { done.push_back("removed"); })));
    wait(1);
    EXPECT_EQ(rounds, 3);
    node->remove();
    wait(11);
    EXPECT_EQ(done.size(), 3u);
}

TEST_F(Widgets, KeepBarsAndSlidersInRange)
{
    auto bar = root.add<ProgressBar>({}, "", "", Size{100, 10});
    bar->setPercent(0.f / 0.f);
    EXPECT_EQ(bar->percent(), 0);
    int laps = 0;
    bar->runLaps(50, 300, 1000, [&](int) { laps++; });
    wait(.5);
    EXPECT_EQ(laps, 3);
    EXPECT_EQ(bar->percent(), 100);

    auto slider = root.add<Slider>({.at = {300, 300}}, Slider::Pictures{}, Size{100, 20});
    int calls = 0;
    slider->onChange = [&](int value) {
        calls++;
        slider->setValue(std::min(value, 6)); // must not call onChange again
    };
    slider->setMaximum(10);
    slider->setValue(3);
    EXPECT_EQ(calls, 0);
    drag({280, 300}, {349, 300});
    EXPECT_EQ(slider->value(), 6);
    slider->setMaximum(-5);
    EXPECT_EQ(slider->value(), 0);
}

TEST_F(Widgets, LimitTheTextOfFields)
{
    auto field = root.add<TextField>({.at = {300, 300}}, TextField::Options{.size = {200, 30}, .maxLength = 4});
    stage.tap({300, 300});
    ASSERT_TRUE(stage.textInput());
    stage.textInput()->typed("晴洲");
    stage.textInput()->composing("ㄉㄥ");
    stage.textInput()->typed("燈火夜");
    EXPECT_EQ(field->text(), "晴洲燈火");
    stage.textInput()->erased();
    EXPECT_EQ(field->text(), "晴洲燈");
    for (auto pasted : {"\n", "\t"}) {
        stage.textInput()->typed(pasted);
        EXPECT_EQ(field->text(), "晴洲燈 ") << "line breaks and tabs become blanks";
        stage.textInput()->erased();
    }
    field->remove();
    EXPECT_FALSE(stage.textInput());
}

/// The player sends a text whose last words the input method hasn't confirmed yet.
TEST_F(Widgets, CountWhatFieldsShow)
{
    auto field = root.add<TextField>({.at = {300, 300}}, TextField::Options{.size = {200, 30}});
    stage.tap({300, 300});
    int restarts = 0;
    stage.showKeyboard = [&](bool isShown) { restarts += isShown; };
    stage.textInput()->typed("測試");
    stage.textInput()->composing("旅團");
    EXPECT_EQ(field->text(), "測試旅團");
    field->setText("");
    EXPECT_EQ(field->text(), "");
    EXPECT_EQ(restarts, 1) << "else the input method would add its words again";
    stage.textInput()->composing("旅團");
    field->unfocus();
    EXPECT_EQ(field->text(), "旅團");

    root.add<TextField>({.at = {300, 400}}, TextField::Options{.size = {200, 30}});
    stage.tap({300, 300});
    stage.textInput()->composing("長");
    std::vector<bool> shown;
    stage.showKeyboard = [&](bool isShown) { shown.push_back(isShown); };
    stage.tap({300, 400});
    EXPECT_EQ(field->text(), "旅團長");
    EXPECT_TRUE(stage.textInput());
    EXPECT_FALSE(shown.front()) << "the input method ends before the other field gets its words";
    stage.showKeyboard = nullptr;
}

TEST_F(Widgets, ShowTheCursorBehindSeveralLines)
{
    auto field = root.add<TextField>({.at = {300, 300}}, TextField::Options{.size = {200, 60}, .isMultiline = true});
    field->focus();
    auto& cursor = *field->children().back();
    Vec2 before = cursor.position;
    for (auto more : {"晴洲", "燈火夜晴洲燈火夜", "\n", "燈\n火\n夜"}) {
        stage.textInput()->typed(more);
        Vec2 now = cursor.position;
        EXPECT_TRUE(now.x > before.x || now.y < before.y) << more;
        EXPECT_TRUE(now.x < field->size.w && now.y > 0) << more;
        before = now;
    }
}

TEST_F(Widgets, WrapRichTextAndIgnoreInvalidParts)
{
    auto text = root.add<RichText>({}, 120.f);
    text->setText(
        R"([{"Type":"TEXT","Text":"一二三四五六七八","FontSize":20,"Color":"#ff0000"},{"Type":"TEXT","Text":"#00ff00九#12"}])");
    // Six letters, two wrapped ones, and the green part with the number of an emoticon.
    EXPECT_EQ(text->children().size(), 3u);
    float twoLines = text->size.h;
    EXPECT_NEAR(twoLines, 52, 1);
    for (auto odd :
         {"", "[]", "[1,null,{}]", "no list", "{\"Type\":3}", R"([{"Type":"IMAGE"}])", "[{\"Text\":\"\xff\xfe\"}]"})
        text->setText(odd);
    text->setText(std::string(50, 'W')); // without a blank to wrap at
    EXPECT_LE(text->size.w, 121);
    text->setText("一行\n二行\n三行");
    EXPECT_NEAR(text->size.h, 78, 1);
}

/// What the window shows, as 32-bit pixels.
static std::shared_ptr<SDL_Surface> screenshot(vz::Window& window)
{
    auto file = fmt::format("{}screenshot-{}.png", testing::TempDir(), getpid());
    window.draw();
    if (!window.save(file))
        throw std::runtime_error("no picture");
    std::shared_ptr<SDL_Surface> any(IMG_Load(file.c_str()), SDL_FreeSurface);
    return {SDL_ConvertSurfaceFormat(any.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface};
}

static std::span<const uint8_t> rowOf(const SDL_Surface& picture, int y)
{
    return {static_cast<const uint8_t*>(picture.pixels) + y * picture.pitch, static_cast<size_t>(picture.w) * 4};
}

TEST(Labels, StayReadableWhenGrey)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    vz::Window window({.title = "test", .width = 200, .height = 100, .visible = false});
    auto& root = *vz::Stage::get().root;
    root.add<vz::Label>({.at = {0, 320}, .anchor = {0, .5f}}, "灰色",
                        vz::TextStyle{.size = 300, .color = vz::Color(0xff0000)});
    std::array<int, 2> red{}, grey{};
    for (int i : {0, 1}) {
        root.gray = i == 1;
        auto picture = screenshot(window);
        for (int y = 0; y < picture->h; y++) {
            auto row = rowOf(*picture, y);
            for (size_t x = 0; x < row.size(); x += 4) {
                red[i] += row[x] > 200;
                grey[i] += row[x] > 60 && row[x] == row[x + 1];
            }
        }
    }
    vz::Stage::get().clear();
    EXPECT_GT(red[0], 1000);
    EXPECT_EQ(red[1], 0);
    EXPECT_NEAR(grey[1], red[0], red[0] / 10);
}

/// How bright a colour looks, from 0 to 1.
static double brightness(vz::Color color)
{
    auto linear = [](uint8_t part) { return std::pow(part / 255., 2.2); };
    return .2126 * linear(color.r) + .7152 * linear(color.g) + .0722 * linear(color.b);
}

TEST(Labels, StandOutFromParchment)
{
    constexpr vz::Color PARCHMENT{0xf0dcb1};
    constexpr double CONTRAST = 3.5; // small letters can hardly be read below 3
    std::vector inks{style::INK, style::INK_LABEL, style::INK_RED, style::GAIN, style::COST};
    for (int quality = 1; quality <= 6; quality++)
        inks.push_back(style::qualityInk(quality));
    for (auto ink : inks)
        EXPECT_GT((brightness(PARCHMENT) + .05) / (brightness(ink) + .05), CONTRAST) << vz::colorText(ink);
}

TEST_F(Widgets, LieInTheMiddleOfAWindowThatIsTooHigh)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Window window({.title = "test", .width = 96, .height = 100, .visible = false});
    root.add<ColorRect>({.anchor = {0, 0}}, stage.size, Color(0xffffff));
    auto picture = screenshot(window);
    std::string rows;
    for (int y : {0, 17, 19, 50, 80, 82, 99})
        rows += rowOf(*picture, y)[0] == 0xff ? 'X' : '.';
    EXPECT_EQ(rows, "..XXX..");
}

/// Where the system was told that the player writes. The real function would only tell an input method.
static SDL_Rect placeOfText;
extern "C" void SDL_SetTextInputRect(const SDL_Rect* place)
{
    placeOfText = *place;
}

/// Else input methods would show their choices in the corner of the screen.
TEST_F(Widgets, TellTheSystemWhereThePlayerWrites)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Window window({.title = "test", .width = 960, .height = 740, .visible = false}); // 50 pixels are free above
    root.add<TextField>({.at = {300, 500}}, TextField::Options{.size = {200, 40}})->focus();
    EXPECT_THAT((std::array{placeOfText.x, placeOfText.y, placeOfText.w, placeOfText.h}),
                ElementsAre(200, 170, 200, 40));
}

/// One finger holds the joystick while the other taps. SDL also sends mouse events for the first finger, which must be
/// ignored.
TEST_F(Widgets, HandleTwoFingers)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Window window({.title = "test", .width = 400, .height = 200, .visible = false});
    float middle = stage.size.h / 2;
    std::vector<Touch::Phase> touches;
    auto stick = root.add<Node>({.at = {stage.size.w / 4, middle}, .anchor = {.5f, .5f}}, Size{100, 100});
    stick->touchable = true;
    stick->onTouch = [&](const Touch& touch) {
        touches.push_back(touch.phase);
        return true;
    };
    int taps = 0;
    root.add({.at = {stage.size.w * 3 / 4, middle}}, button([&] { taps++; }));
    auto sendFinger = [](uint32_t type, SDL_FingerID finger, float x) {
        SDL_Event event{};
        event.tfinger = {.type = type, .fingerId = finger, .x = x, .y = .5f};
        SDL_PushEvent(&event);
    };
    SDL_Event mouse{};
    mouse.button = {
        .type = SDL_MOUSEBUTTONDOWN, .which = SDL_TOUCH_MOUSEID, .button = SDL_BUTTON_LEFT, .x = 100, .y = 100};
    SDL_PushEvent(&mouse);
    sendFinger(SDL_FINGERDOWN, 71, .25f);
    sendFinger(SDL_FINGERDOWN, 90, .75f);
    sendFinger(SDL_FINGERUP, 90, .75f);
    sendFinger(SDL_FINGERMOTION, 71, .27f);
    window.pump();
    EXPECT_EQ(taps, 1);
    EXPECT_THAT(touches, ElementsAre(Touch::Began, Touch::Moved));
}

TEST_F(Widgets, CutNamesThatAreTooLongAtTheirSmallestSize)
{
    auto shown = [&](const char* name) {
        auto label = root.add<Label>({}, name, TextStyle{.size = 20});
        fitName(*label, 100, 12);
        EXPECT_LE(label->size.w, 100);
        return label->text();
    };
    EXPECT_EQ(shown("小明"), "小明");
    EXPECT_EQ(shown("八個字也剛好放下"), "八個字也剛好放下") << "smaller";
    EXPECT_EQ(shown("十二個字的名字再小也放不下"), "十二個字的名字…");
}
