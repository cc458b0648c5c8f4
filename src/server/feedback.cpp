#include "server/feedback.h"
#include "app/rules/feedback.h"
#include "server/Server.h"
#include "vz/Digest.h"
#include "vz/Json.h"
#include "vz/Text.h"
#include "vz/pictureKind.h"
#include "vz/ranges.h"
#include "vz/rateLimit.h"
#include "vz/trim.h"

namespace server {

namespace {

using Answer = vz::HttpServer::Response;
using Request = vz::HttpServer::Request;
using Post = save::Feedback::Post;
using vz::Json;

enum Status { SUBMITTED = 1, SHOWN, ADOPTED, SOLVED, REJECTED };

int64_t numberIn(const Request& request, std::string_view name)
{
    return static_cast<int64_t>(vz::toNumber(request.value(name)).value_or(0));
}

Json describe(const Post& post)
{
    return {{"id", post.id()},         {"nickname", post.nickname()}, {"avatar", post.avatar()},
            {"level", post.level()},   {"class", post.kind()},        {"content", post.content()},
            {"images", post.images()}, {"created", post.created()},   {"up", post.up()},
            {"down", post.down()},     {"status", post.status()},     {"robot", isBot(post.author()) ? 1 : 0}};
}

/// A page of the posts that pass the test, the newest first.
template<class Test>
Json listPosts(const save::Feedback& board, Test test, int64_t page = 1)
{
    constexpr int64_t PER_PAGE = 20;
    Json posts = Json::array();
    int64_t passed = 0, wanted = std::max<int64_t>(page, 1); // a request without a page means the first one
    for (auto& post : board.posts() | std::views::reverse | std::views::filter(test)) {
        int64_t pageOfPost = 1 + passed++ / PER_PAGE;
        if (pageOfPost == wanted)
            posts.push_back(describe(post));
    }
    return posts;
}

Post& addPost(Server& server, save::Feedback& board, const std::string& content)
{
    auto& post = *board.add_posts();
    // One more than the post before it.
    post.set_id(board.posts_size() > 1 ? board.posts(board.posts_size() - 2).id() + 1 : 1);
    post.set_content(content);
    post.set_created(server.now());
    post.set_status(SUBMITTED);
    return post;
}

/// Some posts by bots, so that the board isn't empty at first.
void addFirstPosts(Server& server)
{
    auto& board = server.state.change<save::Feedback>();
    struct First
    {
        const char* kind;
        const char* content;
        Status status;
    };
    constexpr First FIRST[] = {{"suggestion", "希望市集可以多開一小時，我每次都睡過頭。", SHOWN},
                               {"suggestion", "想幫自己的燈換顏色！", ADOPTED},
                               {"bug", "石墩打完架會繼續睡，叫不醒。", SOLVED},
                               {"suggestion", "好友可以送年糕嗎？體力吃不飽。", SHOWN}};
    size_t author = 2; // any of the bots
    for (auto& first : FIRST) {
        auto& info = server.bots.all()[author]->info();
        auto& post = addPost(server, board, first.content);
        post.set_author(info.id());
        post.set_nickname(info.nickname());
        post.set_avatar(info.avatar());
        post.set_level(info.level());
        post.set_kind(first.kind);
        post.set_status(first.status);
        // Any numbers that look real will do.
        post.set_up(static_cast<int64_t>(author) * 7);
        post.set_down(static_cast<int64_t>(author));
        post.set_created(server.now() - vz::DAY * static_cast<int64_t>(author));
        author += 3;
    }
}

const save::Feedback& savedBoard(Server& server)
{
    if (server.state.get<save::Feedback>().posts().empty())
        addFirstPosts(server);
    return server.state.get<save::Feedback>();
}

save::Feedback& changeBoard(Server& server)
{
    savedBoard(server); // adds the first posts
    return server.state.change<save::Feedback>();
}

Json failure(const std::string& why)
{
    return {{"status", 0}, {"data", why}};
}

Json success(const Json& data = nullptr)
{
    return {{"status", 1}, {"data", data}};
}

/// The player who sends the request. Null without the ticket of the present session.
std::shared_ptr<Player> authorOf(Server& server, const Request& request)
{
    auto player = server.player(numberIn(request, "user_id"));
    auto ticket = request.value("ticket");
    return player && !ticket.empty() && player->ticket == ticket ? player : nullptr;
}

/// Whether the author has sent many posts that operators haven't read yet. Then the board takes no more from this
/// author, so that nobody fills it alone.
bool hasTooManyUnread(Server& server, int64_t author)
{
    constexpr int MAX_UNREAD = 20, DAYS = 7;
    auto isUnread = [&](auto& post) {
        return post.author() == author && post.status() == SUBMITTED && post.created() > server.now() - DAYS * vz::DAY;
    };
    return std::ranges::count_if(savedBoard(server).posts(), isUnread) >= MAX_UNREAD;
}

/// On a full board a new post takes the place of the oldest that operators haven't shown, adopted or solved.
void makeRoom(save::Feedback& board)
{
    constexpr int MAX_POSTS = 500;
    auto& posts = *board.mutable_posts();
    if (posts.size() < MAX_POSTS)
        return;
    auto oldest =
        std::ranges::find_if(posts, [](auto& post) { return post.status() == SUBMITTED || post.status() == REJECTED; });
    posts.erase(oldest == posts.end() ? posts.begin() : oldest);
}

Json publish(Server& server, Player& author, const Request& request)
{
    constexpr size_t MAX_LETTERS = 500;
    auto content = request.value("content");
    auto& info = author.info();
    if (content.empty() || vz::countLetters(content) > MAX_LETTERS)
        return failure("請寫一點內容，五百字以內。");
    if (hasTooManyUnread(server, info.id()))
        return failure("你寄來的我們還沒讀完，過幾天再寫吧。");
    auto& board = changeBoard(server);
    makeRoom(board);
    auto& post = addPost(server, board, content);
    post.set_author(info.id());
    post.set_nickname(info.nickname());
    post.set_avatar(info.avatar());
    post.set_level(info.level());
    post.set_kind(request.value("class") == "bug" ? "bug" : "suggestion");
    constexpr size_t MAX_NAMES = 500; // letters. The names of all pictures that a client can add are much shorter
    post.set_images(std::string(vz::cutLetters(request.value("images"), 0, MAX_NAMES)));
    return success();
}

/// Each player can vote once for a post.
Json vote(Server& server, int64_t voter, const Request& request)
{
    auto& posts = savedBoard(server).posts();
    auto asked = std::ranges::find(posts, numberIn(request, "id"), &Post::id);
    if (asked == posts.end())
        return failure("找不到這一則。");
    if (std::ranges::count(asked->voters(), voter))
        return failure("這一則你投過了。");
    auto& post = *changeBoard(server).mutable_posts(static_cast<int>(asked - posts.begin()));
    post.add_voters(voter);
    request.value("op") == "up" ? post.set_up(post.up() + 1) : post.set_down(post.down() + 1);
    return success();
}

/// Null when there is none of that name.
const save::FeedbackPicture* findPicture(Server& server, std::string_view name)
{
    for (int64_t number : server.state.keys<save::FeedbackPicture>())
        if (auto& picture = server.state.get<save::FeedbackPicture>(number); picture.name() == name)
            return &picture;
    return nullptr;
}

/// Deletes the oldest pictures when all together are too large.
void savePicture(Server& server, const std::string& name, const std::string& content)
{
    constexpr size_t MAX_BYTES = 50'000'000;
    auto& state = server.state;
    auto others = state.keys<save::FeedbackPicture>();
    auto& picture = state.change<save::FeedbackPicture>(others.empty() ? 1 : others.back() + 1);
    picture.set_name(name);
    picture.set_content(content);
    size_t bytes = content.size();
    for (int64_t number : others | std::views::reverse)
        if (bytes += state.get<save::FeedbackPicture>(number).content().size(); bytes > MAX_BYTES)
            state.remove<save::FeedbackPicture>(number);
}

/// Older worlds have the pictures in one message with the posts.
void splitOldMessage(Server& server)
{
    if (savedBoard(server).images().empty())
        return;
    for (auto& [name, content] : savedBoard(server).images())
        savePicture(server, name, content);
    changeBoard(server).clear_images();
}

/// Rate limit: six at once, then one every ten minutes, so that nobody fills the board alone.
bool maySendPicture(Player& author)
{
    constexpr double INTERVAL = 600; // seconds
    constexpr int AT_ONCE = 6;
    return vz::isWithinRate(author.pictureLimit, INTERVAL, AT_ONCE);
}

/// The content of the form's only part. It lies between an empty line and the boundary; the client ends lines with
/// "\n".
std::string_view uploadedIn(std::string_view form)
{
    constexpr std::string_view BEFORE = "\n\n", AFTER = "\n--";
    size_t emptyLine = form.find(BEFORE), boundary = form.rfind(AFTER);
    size_t begin = emptyLine + BEFORE.size();
    if (emptyLine == form.npos || boundary == form.npos || boundary < begin)
        return {};
    return form.substr(begin, boundary - begin);
}

Json upload(Server& server, Player& author, const Request& request)
{
    std::string bytes(uploadedIn(request.body));
    if (bytes.empty() || bytes.size() > MAX_FEEDBACK_PICTURE || !vz::kindOfPicture(bytes))
        return failure("這張圖片收不下。");
    if (!maySendPicture(author))
        return failure("圖片太多了，過一會兒再傳。");
    auto name = vz::md5(bytes) + ".png"; // also for other kinds: clients recognise them by their content
    if (!findPicture(server, name))
        savePicture(server, name, bytes);
    return success(name);
}

}

/// Control characters of a player could clear the operators' terminal, or make one post look like two.
static std::string withoutControls(std::string_view text)
{
    std::string clean;
    while (!text.empty()) {
        auto letter = vz::cutLetters(text, 0, 1);
        clean += vz::isInvisible(vz::letters(letter)[0]) ? " " : letter;
        text.remove_prefix(letter.size());
    }
    return clean;
}

std::string unreadFeedback(Server& server)
{
    std::string all;
    // A nickname has no control characters: the server refuses them when a player chooses it.
    for (auto& post : savedBoard(server).posts())
        if (post.status() == SUBMITTED)
            all += fmt::format("{} {} ({}): {}\n", post.id(), post.nickname(), post.kind(),
                               withoutControls(post.content()));
    return all;
}

bool judgeFeedback(Server& server, int64_t id, std::string_view verdict)
{
    constexpr std::string_view VERDICTS[] = {"show", "adopt", "solve", "reject"}; // as in `Status`, from SHOWN on
    auto status = std::ranges::find(VERDICTS, verdict);
    auto& posts = *changeBoard(server).mutable_posts();
    auto post = std::ranges::find(posts, id, &Post::id);
    if (status == std::end(VERDICTS) || post == posts.end())
        return false;
    post->set_status(SHOWN + (status - std::begin(VERDICTS)));
    return true;
}

/// Does what the page of that name is for. Some pages are only for players who have signed in.
static Json answerPage(Server& server, std::string_view page, const Request& request)
{
    constexpr std::string_view FOR_PLAYERS[] = {"report.php", "my.php", "op.php", "upload_img.php"};
    auto author = authorOf(server, request);
    int64_t player = author ? author->info().id() : 0;
    if (vz::contains(FOR_PLAYERS, page) && !author)
        return failure("意見箱不認得你，請重新登入。");
    if (page == "report.php")
        return publish(server, *author, request);
    if (page == "my.php")
        return success(listPosts(savedBoard(server), [player](auto& post) { return post.author() == player; }));
    if (page == "show.php")
        return success(listPosts(savedBoard(server), [](auto& post) { return post.status() == SHOWN; }));
    if (page == "accept.php") // the only list in which the client turns pages
        return success(listPosts(
            savedBoard(server), [](auto& post) { return post.status() == ADOPTED || post.status() == SOLVED; },
            numberIn(request, "page")));
    if (page == "op.php")
        return vote(server, player, request);
    if (page == "upload_img.php")
        return upload(server, *author, request);
    return failure("意見箱聽不懂。");
}

Answer feedback(Server& server, const Request& request)
{
    splitOldMessage(server);
    auto what = request.path.substr(request.path.find('/', 1) + 1); // "my.php" of "/issue/my.php"
    if (what.starts_with("uploads/")) {
        auto found = findPicture(server, what.substr(what.rfind('/') + 1));
        return found ? Answer{200, found->content(), "image/png"} : Answer{404};
    }
    return {200, vz::writeJson(answerPage(server, what, request))};
}

}
