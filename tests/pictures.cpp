#include "vz/Pictures.h"
#include "vz/Effect.h"
#include "vz/Figure.h"
#include "vz/Files.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/Window.h"
#include "vz/pictureKind.h"
#include "vz/unpack.h"
#include <SDL.h>
#include <SDL_image.h>
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <gmock/gmock.h>
#include <lz4.h>
#include <unistd.h>

using namespace vz;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

/// A small folder like those that the art build makes.
class Art : public testing::Test
{
protected:
    std::string folder = fmt::format("{}art-{}-{}/", testing::TempDir(), getpid(),
                                     testing::UnitTest::GetInstance()->current_test_info()->name());

    Art()
    {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        // Name, page, area on the page, size, visible part, borders.
        write("index.tsv", "ui/gold\t0\t0\t0\t2\t1\t80\t80\t0\t0\t80\t80\t0\t0\n"
                           "ui/panel\t1\t4\t8\t360\t360\t180\t180\t0\t0\t180\t180\t64\t32\n");
        write("paths.tsv", "image/itemIcon/1\tui/gold\nimage/itemIcon/*\tui/panel\nimage/*\tui/gold\n"
                           "image/lost\tui/nobody\n");
        write("effects.tsv", "effects/sh1\teffect\t0.5\tui/gold\tx=0>10\neffects/sh*\teffect\t0.2\tui/gold\t\n");
        Pictures::get().open(folder);
    }
    ~Art() override
    {
        Stage::get().clear();
        Pictures::get().open("");
        std::filesystem::remove_all(folder);
    }
    void write(const std::string& name, std::string_view text) { std::ofstream(folder + name) << text; }
};

}

TEST_F(Art, FindsPicturesByPath)
{
    auto& pictures = Pictures::get();
    struct
    {
        const char* path;
        int page;
    } const cases[]{{"ui/gold", 0},
                    {"image/itemIcon/1.png", 0},
                    {"res/image/itemIcon/1.png", 0},
                    {"image/itemIcon/12", 1}, // the pattern with the longest prefix counts
                    {"image/bg/home.jpg", 0},
                    {"image/lost", -1},
                    {"sound/1", -1},
                    {"", -1}};
    for (auto& [path, page] : cases) {
        EXPECT_EQ(pictures.find(path).page, page) << path;
        EXPECT_EQ(pictures.has(path), page >= 0) << path;
    }
    auto& panel = pictures.find("ui/panel");
    EXPECT_EQ(panel.area, (Rect{4, 8, 360, 360}));
    EXPECT_EQ(panel.insets.right, 64);
    EXPECT_EQ(panel.insets.bottom, 32);
}

TEST_F(Art, LoadsPagesAndReplacesDamagedOnes)
{
    const std::string pixels = "\x01\x02\x03\x04\x05\x06\x07\x08";
    std::string packed(64, '\0');
    packed.resize(static_cast<size_t>(LZ4_compress_default(pixels.data(), packed.data(), 8, 64)));
    auto sized = [&](int32_t w, int32_t h) {
        return std::string(reinterpret_cast<char*>(&w), 4) + std::string(reinterpret_cast<char*>(&h), 4) + packed;
    };
    write("page_0", sized(2, 1));
    auto page = Pictures::get().load(0);
    EXPECT_EQ(page.w, 2);
    EXPECT_THAT(page.data, ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));

    for (auto& damaged : {std::string(), std::string("page"), sized(2, 1).substr(0, 12), sized(1, 1), sized(3, 3),
                          sized(-2, 1), sized(2'000'000'000, 2'000'000'000)}) {
        write("page_1", damaged);
        EXPECT_EQ(Pictures::get().load(1).data.size(), 4) << "a single transparent pixel instead";
    }
    EXPECT_EQ(Pictures::get().load(77).w, 1);
}

/// Checks pictures from outside before they are decoded.
TEST_F(Art, RefusesPicturesOfUnsafeSizeOrFormat)
{
    auto save = [this](const std::string& name, int w, int h) {
        std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(
            SDL_CreateRGBSurfaceWithFormat(0, w, h, 24, SDL_PIXELFORMAT_RGB24), SDL_FreeSurface);
        auto file = folder + name;
        name.ends_with("png")   ? IMG_SavePNG(picture.get(), file.c_str())
        : name.ends_with("jpg") ? IMG_SaveJPG(picture.get(), file.c_str(), 90)
                                : SDL_SaveBMP(picture.get(), file.c_str());
        return *readFile(file);
    };
    auto webp = [](const char* kind, const std::string& sides) {
        return "RIFF\x40\1\1\1WEBP" + std::string(kind) + std::string(4, '\1') + sides + std::string(40, '\0');
    };
    using namespace std::string_literals;
    auto jpeg = save("fair.jpg", 4096, 2);
    std::string exif = "\xff\xe1\x40\x02"s + std::string(0x4000, '\xff'); // as cameras write it before the picture
    struct
    {
        const char* what;
        std::string bytes;
        std::optional<PictureKind> kind;
    } const cases[]{
        {"PNG", save("fair.png", 2, 4096), PictureKind::Png},
        {"a wide PNG", save("wide.png", 4097, 1), {}},
        {"JPEG", jpeg, PictureKind::Jpeg},
        {"a photograph", jpeg.substr(0, 2) + exif + jpeg.substr(2), PictureKind::Jpeg},
        {"a tall JPEG", save("high.jpg", 1, 4097), {}},
        {"a truncated JPEG header", jpeg.substr(0, 40), {}},
        // The two highest bits aren't part of the size.
        {"WEBP", webp("VP8 ", "\0\0\0\x9d\1\x2a\0\x10\0\x50"s), PictureKind::Webp},
        {"a wide WEBP", webp("VP8 ", "\0\0\0\x9d\1\x2a\1\x10\0\x10"s), {}},
        {"lossless WEBP", webp("VP8L", "\x2f\xff\xcf\xff\3"s), PictureKind::Webp},
        {"a wide lossless WEBP", webp("VP8L", "\x2f\0\xd0\xff\3"s), {}},
        {"extended WEBP", webp("VP8X", "\0\0\0\0\xff\x0f\0\xff\x0f\0"s), PictureKind::Webp},
        {"a tall extended WEBP", webp("VP8X", "\0\0\0\0\xff\x0f\0\0\x10\0"s), {}},
        {"BMP", save("old.bmp", 9, 9), {}},
        {"SVG", "<svg width='9' height='9'></svg>                 ", {}},
        {"an empty file", "", {}},
    };
    for (auto& [what, bytes, kind] : cases)
        EXPECT_EQ(kindOfPicture(bytes), kind) << what;
    for (auto name : {"fair.png", "fair.jpg"})
        EXPECT_TRUE(Pictures::get().add(folder + name)) << name;
    for (auto name : {"wide.png", "high.jpg", "old.bmp", "index.tsv", "nobody"})
        EXPECT_FALSE(Pictures::get().add(folder + name)) << name;
}

TEST_F(Art, UnpacksDeliveredPagesOnce)
{
    namespace fs = std::filesystem;
    Files::get().open(folder + "files", folder + "cache");
    fs::create_directories(folder + "cache/pictures/last-year's"); // gets deleted
    auto picture = SDL_CreateRGBSurfaceWithFormat(0, 3, 2, 32, SDL_PIXELFORMAT_RGBA32);
    SDL_FillRect(picture, nullptr, SDL_MapRGBA(picture->format, 9, 8, 7, 255));
    IMG_SavePNG(picture, (folder + "page_0.webp").c_str()); // the format is recognised by the content
    SDL_FreeSurface(picture);
    Pictures::get().open("");
    Pictures::get().open(folder);

    auto first = Pictures::get().load(0);
    EXPECT_EQ(first.w, 3);
    EXPECT_EQ(first.h, 2);
    EXPECT_EQ(first.data[0], 9);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder + "cache/pictures"), {}), 1);
    fs::remove(folder + "page_0.webp");
    EXPECT_EQ(Pictures::get().loadAsync(0).get().data, first.data);
}

TEST_F(Art, ShowsAScreenWhenAllPicturesAreLoaded)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    Pixels page{1200, 1000, {}}; // too large to be uploaded in one frame
    for (int i = 0; i < page.w * page.h; i++)
        page.data.insert(page.data.end(), {200, 100, 0, 255});
    pack(page, folder + "page_0");
    write("index.tsv", "ui/wall\t0\t0\t0\t1200\t1000\t600\t500\t0\t0\t600\t500\t0\t0\n");
    Pictures::get().open("");
    Pictures::get().open(folder);
    Window window({.title = "test", .visible = false});
    auto& stage = Stage::get();
    auto wall = stage.root->add<Sprite>({.at = stage.center()}, "ui/wall");
    int moved = 0;
    wall->everyFrame([&](float) { moved++; });
    EXPECT_FALSE(window.draw());
    do {
        stage.step(.1);
        EXPECT_EQ(moved, 0); // animations wait until the picture is shown
    } while (!window.draw());
    stage.step(.1);
    EXPECT_EQ(moved, 1);

    using Rgb = std::array<int, 3>;
    constexpr Rgb ORANGE{200, 100, 0}, GRAY{114, 114, 114};
    for (auto& [scale, isGray] : {std::pair(1.f, false), {.3f, false}, {.15f, false}, {1.f, true}, {.3f, true}}) {
        wall->scale = {scale, scale};
        wall->gray = isGray;
        auto file = folder + "screen.png";
        ASSERT_TRUE(window.save(file));
        std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> any(IMG_Load(file.c_str()), SDL_FreeSurface);
        std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(
            SDL_ConvertSurfaceFormat(any.get(), SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
        auto middle =
            static_cast<const uint8_t*>(picture->pixels) + picture->h / 2 * picture->pitch + picture->w / 2 * 4;
        EXPECT_EQ((Rgb{middle[0], middle[1], middle[2]}), isGray ? GRAY : ORANGE) << scale;
    }
}

/// A hidden window isn't drawn.
TEST_F(Art, DoesNotDrawAHiddenWindow)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    struct Wall : Node
    {
        using Node::Node;
        int drawn = 0;
        void draw(Painter&) override { drawn++; }
    };
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    Window window({.title = "test"});
    auto wall = Stage::get().root->add<Wall>({}, Size{9, 9});
    auto shown = SDL_GetWindowFromID(1);
    for (bool isSeen : {true, false, true}) {
        isSeen ? SDL_ShowWindow(shown) : SDL_HideWindow(shown);
        wall->drawn = 0;
        EXPECT_TRUE(window.draw());
        EXPECT_EQ(wall->drawn, isSeen);
    }
}

/// Fights and recruitments wait for these callbacks. Without them they would stop.
TEST_F(Art, CallsBackAtTheEndOfEachAnimation)
{
    auto& stage = Stage::get();
    std::vector<std::string> ended;
    auto playing = [&](auto node, std::string name, bool loops = false) {
        stage.root->attach(node);
        node->play(name == "no action" ? "dance" : "effect", loops, [&ended, name] { ended.push_back(name); });
        return node;
    };
    playing(make<Effect>("effects/nothing/skeleton"), "no effect");
    playing(make<Effect>("effects/sh1/skeleton"), "no action");
    playing(make<Effect>("res/effects/sh7/skeleton"), "short");
    playing(make<Effect>("effects/sh1/skeleton"), "long");
    playing(make<Effect>("effects/sh1/skeleton"), "endless", true);
    auto replaced = playing(make<Effect>("effects/sh1/skeleton"), "replaced");
    replaced->play("effect");
    auto leaving = make<Effect>("effects/sh1");
    stage.root->attach(leaving);
    leaving->playAndRemove();
    playing(make<Figure>("nobody"), "figure without a rig");

    EXPECT_THAT(ended, ElementsAre());
    stage.step(1. / 30);
    EXPECT_THAT(ended, ElementsAre("no effect", "no action"));
    for (int frame = 0; frame < 60; frame++)
        stage.step(1. / 30);
    EXPECT_THAT(ended, UnorderedElementsAre("no effect", "no action", "short", "long", "figure without a rig"));
    EXPECT_FALSE(leaving->isInScene());
}
