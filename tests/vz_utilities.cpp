#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/HttpServer.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/Storage.h"
#include "vz/Text.h"
#include "vz/bits.h"
#include "vz/calendar.h"
#include <filesystem>
#include <gmock/gmock.h>
#include <unistd.h>

using namespace vz;
using namespace std::string_literals;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// A folder that is deleted at the end of the test.
struct TemporaryFolder
{
    std::string path = testing::TempDir() + "vz-" + std::to_string(getpid());

    TemporaryFolder() { std::filesystem::remove_all(path), std::filesystem::create_directories(path); }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
};

/// Collects the lines that are logged while this exists.
struct LogLines
{
    std::vector<std::string> lines;

    LogLines()
    {
        onLog([this](auto, auto line) { lines.emplace_back(line); });
    }
    ~LogLines() { onLog({}); }
};

}

TEST(Text, CountsAndCutsLetters)
{
    EXPECT_EQ(countLetters("星芒 a😀"), 5u);
    EXPECT_EQ(cutLetters("星芒旅記", 1, 2), "芒旅");
    EXPECT_EQ(cutLetters("星芒", 0, 9), "星芒");
    EXPECT_EQ(cutLetters("星芒", 5, 1), "");
    EXPECT_EQ(letters("é\xffz\xe6\x98"), U"é?z??");
    EXPECT_THAT(split(";a;;b;", ";"), ElementsAre("", "a", "", "b", ""));
    EXPECT_THAT(split("", ";"), ElementsAre(""));
}

TEST(Text, FormatsNumbers)
{
    for (auto [number, text] : std::vector<std::pair<double, std::string>>{{0.1 + 0.2, "0.3"},
                                                                           {12, "12"},
                                                                           {-0.0, "0"},
                                                                           {1e14, "100000000000000"},
                                                                           {-2.50, "-2.5"},
                                                                           {1 / 3.0, "0.33333333333333"}})
        EXPECT_EQ(numberText(number), text);
    EXPECT_EQ(formatThousands(-1234567), "-1,234,567");
    EXPECT_EQ(formatThousands(-123), "-123");
    EXPECT_EQ(formatThousands(1000), "1,000");
    EXPECT_EQ(numberSwitch(12.5 + .5), "13");
    EXPECT_EQ(numberSwitch(12.4 + .5), "12");
    for (auto& [number, text] : std::vector<std::pair<double, std::string>>{{9999.9, "9999"},
                                                                            {98760, "98,760"},
                                                                            {200000, "20萬"},
                                                                            {200001, "200,001"},
                                                                            {1239999.9, "123萬"},
                                                                            {123456789, "1.23億"},
                                                                            {-5e8, "-5億"}})
        EXPECT_EQ(numberSwitch(number), text);
    EXPECT_EQ(toNumber(" 12.5 "), 12.5);
    for (auto text : {"", " ", "12a", "+-1", "nan", "1e999"})
        EXPECT_EQ(toNumber(text), std::nullopt) << text;
}

TEST(Text, FormatsPatternsFromUntrustedData)
{
    EXPECT_EQ(format("%s: %d/%02d, %0.1f%%", "勝", 3, 7, 12.34), "勝: 3/07, 12.3%");
    EXPECT_EQ(format("[%-4d][%4s][%+d][%05d]", 7, "星", 3, -42), "[7   ][   星][+3][-0042]");
    EXPECT_EQ(format("%d %s", 3.0, 0.5), "3 0.5");

    LogLines log;
    EXPECT_EQ(format("%d and %d", "three"), "three and ");
    EXPECT_EQ(format("%s", 1, 2), "1");
    EXPECT_EQ(log.lines.size(), 2u);
    EXPECT_EQ(format("%n%p 100%", std::vector<Argument>{}), "%n%p 100%");
    EXPECT_EQ(format("%999999999999d", 1).size(), 100u);
}

TEST(Text, ParsesAndFormatsColours)
{
    EXPECT_EQ(colorText({1, 16, 255}), "#0110ff");
    EXPECT_EQ(toColor("#0110ff"), Color(1, 16, 255));
    EXPECT_EQ(toColor("0110ff80"), Color(1, 16, 255, 128));
    for (auto text : {"#12", "", "#gggggg", "-12345", "0110ff8"})
        EXPECT_EQ(toColor(text), std::nullopt) << text;
}

TEST(Digest, ComputesMd5AndBase64)
{
    EXPECT_EQ(md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(md5("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    for (auto [bytes, text] : std::vector<std::pair<std::string, std::string>>{
             {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"\0\xff\xfe"s, "AP/+"}}) {
        EXPECT_EQ(toBase64(bytes), text);
        EXPECT_EQ(fromBase64(text), bytes);
    }
    EXPECT_EQ(fromBase64("Zg"), "f");
    for (auto text : {"Z", "Zg=", "Z=g=", "Zm8*", "="})
        EXPECT_EQ(fromBase64(text), std::nullopt) << text;
}

TEST(Json, LogsMalformedTextOnce)
{
    LogLines log;
    EXPECT_EQ(textIn(readJson(R"( {"id": 9007199254740993, "name": "a"})"), "id"), "9007199254740993");
    EXPECT_EQ(numberIn(readJson(R"({"status": "2"})"), "status"), 2);
    EXPECT_EQ(numberIn(readJson("[1]"), "status", -1), -1);
    EXPECT_TRUE(readJson("").is_null());
    EXPECT_TRUE(log.lines.empty());
    for (int i = 0; i < 2; i++)
        EXPECT_TRUE(readJson("{\"a\": ").is_null());
    EXPECT_EQ(log.lines.size(), 1u);
}

TEST(Storage, RestoresItsCopyWhenTheFileIsDamaged)
{
    TemporaryFolder folder;
    std::string file = folder.path + "/settings.json";
    Storage storage;
    storage.open(file);
    storage.setItem("name", "小\"明\"\n");
    storage.setItem("MUSIC", true);
    storage.setItem("count", 0.5);
    storage.setItem("gone", "x");
    storage.removeItem("gone");

    Storage next;
    next.open(file);
    EXPECT_EQ(next.getItem("name"), "小\"明\"\n");
    EXPECT_TRUE(next.isOn("MUSIC"));
    EXPECT_EQ(next.getNumber("count"), 0.5);
    EXPECT_EQ(next.getItem("gone"), "");

    std::string whole = *readFile(file);
    writeFile(file, whole.substr(0, whole.size() / 2));
    LogLines log;
    next.open(file);
    next.open(file); // once more, before anything new is stored
    EXPECT_EQ(next.getItem("name"), "小\"明\"\n") << "the copy is used";
    EXPECT_EQ(log.lines.size(), 1u);
    next.setItem("name", "new");
    next.open(file);
    EXPECT_EQ(next.getItem("name"), "new");
    EXPECT_EQ(readFile(file + ".broken"), whole.substr(0, whole.size() / 2));
    std::filesystem::remove(file); // as after writing the new file has failed
    next.open(file);
    EXPECT_EQ(next.getItem("name"), "new");
}

TEST(Storage, MergesChangesOfTwoProcesses)
{
    TemporaryFolder folder;
    std::string file = folder.path + "/settings.json";
    Storage one, other;
    one.open(file);
    one.setItem("sound", false);
    other.open(file);
    one.setItem("team of one", "1,2");
    one.removeItem("sound");
    other.setItem("team of the other", "3,4");
    one.setItem("language", "tw");

    Storage next;
    next.open(file);
    EXPECT_EQ(next.getItem("team of one") + next.getItem("team of the other"), "1,23,4");
    EXPECT_EQ(next.getItem("sound"), "");
}

TEST(Files, StayWithinTheirFolder)
{
    TemporaryFolder scratch;
    Folder folder(scratch.path + "/inside/");
    EXPECT_TRUE(folder.write("a/b.bin", "\0\r\n\xff"s));
    EXPECT_EQ(folder.read("a/b.bin"), "\0\r\n\xff"s);
    EXPECT_EQ(folder.read("a/../a/b.bin"), "\0\r\n\xff"s);
    EXPECT_TRUE(folder.hasFolder("a"));
    EXPECT_FALSE(folder.has("a"));

    writeFile(scratch.path + "/secret", "s");
    std::filesystem::create_directory(scratch.path + "/inside2");
    std::filesystem::create_symlink(scratch.path, scratch.path + "/inside/link");
    for (auto name : {"../secret", "a/../../secret", "link/secret", "../inside2/x", "/tmp/x"}) {
        EXPECT_EQ(folder.read(name), std::nullopt) << name;
        EXPECT_FALSE(folder.write(name, "x")) << name;
        EXPECT_FALSE(folder.remove(name)) << name;
    }
    EXPECT_EQ(readFile(scratch.path + "/secret"), "s");
    EXPECT_FALSE(folder.remove("a/.."));
    EXPECT_TRUE(folder.remove("a"));
    EXPECT_FALSE(folder.hasFolder("a"));

    Files files;
    files.addSearchPath(scratch.path);
    EXPECT_EQ(files.find("secret"), scratch.path + "/secret");
    folder.write("secret", "newer");
    files.addSearchPath(folder.path());
    EXPECT_EQ(files.find("secret"), folder.path() + "/secret");
    files.removeSearchPath(folder.path());
    EXPECT_EQ(files.find("secret"), scratch.path + "/secret");
}

TEST(Date, HandlesDaylightSavingTime)
{
    const char* zone = std::getenv("TZ");
    std::string before = zone ? zone : "";
    setenv("TZ", "Europe/Berlin", 1);
    tzset();
    int64_t noon = 1774782000; // 29 March 2026, 13:00, the day on which the clocks go forward
    EXPECT_EQ(dateText("%Y-%m-%d %X", localDate(noon)), "2026-03-29 13:00:00");
    EXPECT_EQ(localDate(noon).week, 0);
    EXPECT_EQ(noon - startOfDay(noon), 12 * 3600);
    EXPECT_EQ(daysBetween(noon - 13 * 3600, noon), 1);
    EXPECT_EQ(daysBetween(noon, noon + 86400), 1);
    EXPECT_EQ(dateText("%x %H:%M 100%", dateAt(noon, 8)), "03/29/26 19:00 100%");
    zone ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
    tzset();
}

/// In some time zones clocks change at midnight, which then comes twice or not at all.
TEST(Date, FindsTheStartOfEachDay)
{
    auto home = timeZone();
    ASSERT_TRUE(setTimeZone("America/Havana"));
    for (auto [day, first, hours] : {std::tuple(8, 1772946000, 23), {9, 1773028800, 24}}) // March 2026
        for (int hour = 0; hour < hours; hour++)
            EXPECT_EQ(startOfDay(first + hour * HOUR + 1), first) << day << " March " << hour;
    int64_t november = 1793505600; // 1 November, on which an hour comes twice
    for (int hour = 0; hour < 25; hour++)
        EXPECT_EQ(startOfDay(november + hour * HOUR), november) << hour;
    EXPECT_EQ(startOfDay(november + 25 * HOUR), november + 25 * HOUR);
    EXPECT_EQ(midnightOf(2026, 10, 32), november);
    EXPECT_FALSE(setTimeZone("Nowhere/Here"));
    EXPECT_TRUE(setTimeZone(home));
}

TEST(Date, KeepsEachDateWhenTheTimeZoneChanges)
{
    constexpr int64_t NINTH = 1780963200; // midnight UTC of June 9
    auto home = timeZone();
    // The new time zone, the offset of the former one in hours, and the hour of the change.
    for (auto [zone, former, change] :
         {std::tuple("Asia/Taipei", 0, 24), {"Pacific/Auckland", 0, 24}, {"America/Los_Angeles", 8, 31}}) {
        SCOPED_TRACE(zone);
        ASSERT_TRUE(setTimeZone(zone));
        setFormerOffsets({{NINTH + change * HOUR, former * HOUR}});
        std::vector<int64_t> midnights;
        for (int64_t time = NINTH; time < NINTH + 5 * DAY + 12 * HOUR; time += HOUR / 2)
            if (midnights.empty() || startOfDay(time) != midnights.back())
                midnights.push_back(startOfDay(time));
        ASSERT_EQ(midnights.size(), 6u);
        for (size_t i = 0; i < midnights.size(); i++) {
            int day = static_cast<int>(i) + 9;
            EXPECT_EQ(localDate(midnights[i]).day, day);
            EXPECT_EQ(midnightOf(2026, 6, day), midnights[i]);
            EXPECT_EQ(dayAfter(midnights[0] + HOUR, day - 9), midnights[i]);
            EXPECT_EQ(daysBetween(midnights[i], midnights[5]), 14 - day);
            auto evening = localDate(momentOn(midnights[i], 20 * HOUR));
            EXPECT_EQ(evening.day, day);
            EXPECT_EQ(evening.hour, 20);
        }
    }
    setFormerOffsets({});
    setTimeZone(home);
}

TEST(Random, RepeatsWithItsSeedAndStaysInRange)
{
    Random one(7), two(7);
    std::map<int64_t, int> drawn;
    for (int i = 0; i < 3000; i++) {
        int64_t value = one.between(-1, 1);
        EXPECT_EQ(value, two.between(-1, 1));
        drawn[value]++;
    }
    EXPECT_EQ(drawn.size(), 3u);
    for (auto [value, times] : drawn)
        EXPECT_NEAR(times, 1000, 150) << value;
    EXPECT_EQ(one.between(5, 5), 5);
}

TEST(Bits, CountFromOne)
{
    EXPECT_FALSE(hasBit(-1, 0));
    EXPECT_TRUE(hasBit(INT64_MIN, 64));
    EXPECT_FALSE(hasBit(-1, 65));
    EXPECT_EQ(withBit(0, 3), 4);
}

// --- HTTP

namespace {

struct HttpTest : testing::Test
{
    HttpServer::Request last;
    HttpServer::Response reply;
    HttpServer server{0, [this](const HttpServer::Request& request) {
                          last = request;
                          return reply;
                      }};
    Http http;
    Owner screen;
    std::optional<HttpResponse> answer;

    void ask(Http::Request request)
    {
        answer.reset();
        http.send(request, screen.ownerRef(), [this](const HttpResponse& received) { answer = received; });
        EXPECT_FALSE(answer) << "must not answer within the call";
    }
    void run(int count = 2000)
    {
        while (count-- && http.pending())
            http.step(), server.step();
    }
};

}

TEST_F(HttpTest, SendsRequestsAndUnpacksAnswers)
{
    reply = {206, "{\"data\": []}"};
    ask({server.address() + "server/list.php?id=7", "POST", {"X-Game: 星"}, "name=" + urlEncode("a&b=小 明") + "&n=1"});
    run();
    ASSERT_TRUE(answer);
    EXPECT_TRUE(answer->succeeded());
    EXPECT_EQ(answer->body, "{\"data\": []}");
    EXPECT_EQ(last.method + " " + last.path, "POST /server/list.php");
    EXPECT_EQ(last.value("name") + last.value("n") + last.value("id"), "a&b=小 明17");
    EXPECT_EQ(last.headers["x-game"], "星");

    std::string zipped = *fromBase64("H4sIAAAAAAAAA8tIzcnJVyjPL8pJAQCFEUoNCwAAAA==");
    reply = {200, zipped, "text/plain", "Content-Encoding: gzip\r\n"};
    ask({server.address()});
    run();
    EXPECT_EQ(answer->body, "hello world");
    EXPECT_EQ(last.method, "GET");
}

TEST_F(HttpTest, ParsesOnlyShortForms)
{
    std::string fields;
    for (int i = 0; i < 100000; i++)
        fields += fmt::format("{}=&", i);
    ask({server.address(), "POST", {}, fields});
    run();
    EXPECT_EQ(last.body, fields);
    EXPECT_TRUE(last.form.empty()) << "thirty such requests would block the server for seconds";
}

TEST_F(HttpTest, ReportsFailures)
{
    reply.status = 207;
    ask({server.address()});
    run();
    EXPECT_FALSE(answer->succeeded());

    ask({"file:///etc/passwd"});
    run();
    EXPECT_FALSE(answer->succeeded());
    EXPECT_EQ(answer->body, "");

    ask({.address = server.address(), .timeout = 5});
    http.step();
    Clock::get().step(5.1);
    run();
    EXPECT_FALSE(answer->succeeded());
}

TEST_F(HttpTest, CallsNoHandlersOfDeletedOwners)
{
    bool called = false;
    {
        Owner brief;
        http.send({server.address()}, brief.ownerRef(), [&](auto&) { called = true; });
    }
    run();
    EXPECT_EQ(http.pending(), 0u);
    EXPECT_FALSE(called);

    // A handler may send another request.
    int answers = 0;
    std::function<void(const HttpResponse&)> again = [&](auto&) {
        if (++answers < 3)
            http.send({server.address()}, screen.ownerRef(), again);
    };
    again({});
    run();
    EXPECT_EQ(answers, 3);
}
