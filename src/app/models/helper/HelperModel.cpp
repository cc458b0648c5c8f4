#include "app/models/helper/HelperModel.h"
#include "app/config/localized.h"
#include "app/config/texts.h"
#include "app/manager/VantorSdk.h"
#include "app/manager/colors.h"
#include "app/manager/constants/words.h"
#include "app/manager/service.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/UserModel.h"
#include "app/rules/Codec.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/pictureKind.h"

namespace {

enum Text : int64_t {
    TEXT_SUBMITTED = 1272,
    TEXT_REJECTED,
    TEXT_SHOWN,
    TEXT_SOLVED = 1276,
    TEXT_WHY_REJECTED,
    TEXT_ABOUT_SHOWN,
    TEXT_ABOUT_ADOPTED,
    TEXT_ABOUT_SOLVED,
    TEXT_SENT,
    TEXT_NOT_SENT,
    TEXT_BAD_LINE = 2583,
};

std::string base()
{
    return getGMURL("issue"); // ends in "/"
}

HelperQuestion read(const vz::Json& record)
{
    auto number = [&](const char* name) { return static_cast<int64_t>(vz::numberIn(record, name)); };
    auto content = vz::textIn(record, "content");
    return {.id = number("id"),
            .nickname = vz::textIn(record, "nickname"),
            .avatar = number("avatar"),
            .level = number("level"),
            .kind = vz::textIn(record, "class"),
            .content = number("robot") ? localized(content) : content,
            .images = vz::textIn(record, "images"),
            .created = number("created"),
            .up = number("up"),
            .down = number("down"),
            .status = number("status")};
}

using ReplyCall = std::function<void(const vz::Json& reply)>;

/// The board answers with JSON: whether it has accepted the request and, if it hasn't, maybe the reason.
void handleAnswer(const vz::HttpResponse& answer, const ReplyCall& accepted, const ReplyCall& refused)
{
    if (!answer.succeeded()) {
        vz::logError("no answer of the feedback board: {} {}", answer.status, answer.error);
        toast(std::to_string(answer.status)); // the player can report this number
        return toast(TEXT_BAD_LINE);
    }
    constexpr int ACCEPTED = 1;
    auto reply = vz::readJson(answer.body);
    if (vz::numberIn(reply, "status") == ACCEPTED) {
        if (accepted)
            accepted(reply);
        return;
    }
    vz::logTag("feedback", "refused: {}", answer.body);
    toast(TEXT_BAD_LINE); // asks the player to try again
    if (auto reason = vz::textIn(reply, "data"); !reason.empty())
        toast(localized(reason));
    if (refused)
        refused(reply);
}

}

// --- requests

std::string HelperModel::toHttpString(const Form& form)
{
    std::string body;
    for (auto& [key, value] : form)
        body += (body.empty() ? "" : "&") + vz::urlEncode(key) + "=" + vz::urlEncode(value);
    return body;
}

HelperModel::Form HelperModel::identityForm() const
{
    return {{"user_id", std::to_string(app.role().getRoleId())},
            {"district_id", std::to_string(app.role().getDistrict())},
            {"ticket", feedbackTicket(app.userModel->getToken())}};
}

void HelperModel::endWait()
{
    waiting_.stop();
    sign_.close();
}

void HelperModel::httpReq(const std::string& path, const std::string& body, const Call& accepted, const Call& refused,
                          const std::vector<std::string>& headers)
{
    constexpr double LONGEST_WAIT = 3;
    endWait();
    sign_.show();
    waiting_ = after(LONGEST_WAIT, [this] { endWait(); });
    auto answered = [this, accepted, refused](const vz::HttpResponse& answer) {
        endWait();
        handleAnswer(answer, accepted, refused);
    };
    vz::Http::get().send({.address = base() + path, .method = "POST", .headers = headers, .body = body}, ownerRef(),
                         answered);
}

void HelperModel::reportQuestion(Kind kind, const std::string& content, const std::string& images)
{
    auto& role = app.role();
    Form form = identityForm();
    form.insert(form.end(), {{"avatar", std::to_string(role.getAvatar())},
                             {"nickname", role.getNickName()},
                             {"level", std::to_string(role.getRoleLevel())},
                             {"vip", std::to_string(role.getVip())},
                             {"class", kind == Bug ? "bug" : "suggestion"},
                             {"content", content},
                             {"version", app._version},
                             {"device", "linux"},
                             {"images", images}});
    httpReq(
        "report.php", toHttpString(form),
        [kind, content, images](const vz::Json&) {
            toast(TEXT_SENT);
            app.events.dispatch(SUBMIT_QUESTION_SUCCESS_EVENT, {kind, content, images});
        },
        [](const vz::Json& reply) {
            if (vz::textIn(reply, "data").empty()) // otherwise the reason is shown instead
                toast(TEXT_NOT_SENT);
        });
}

void HelperModel::requestList(const std::string& path, const Form& form, const vz::Event<HelperQuestions>& event)
{
    httpReq(path, toHttpString(form), [this, event](const vz::Json& reply) {
        HelperQuestions questions;
        if (auto& list = vz::partOf(reply, "data"); list.is_array())
            for (auto& record : list)
                questions.push_back(read(record));
        for (auto& question : questions) // a player votes only once for a question: then both of its buttons are used
            question.hadUp = question.hadDown = voted_.contains(question.id);
        app.events.dispatch(event, questions);
    });
}

void HelperModel::requestMyQuestionInfo()
{
    requestList("my.php", identityForm(), HELPER_GET_MY_QUESTION_INFO_EVENT);
}

void HelperModel::requestShowList()
{
    requestList("show.php", identityForm(), HELPER_GET_SHOW_LIST_EVENT);
}

/// Requests a page of the questions that the operators have adopted.
void HelperModel::acceptReq(int page)
{
    Form form = identityForm();
    form.emplace_back("page", std::to_string(page));
    requestList("accept.php", form, HELPER_GET_ACCEPT_INFO_EVENT);
}

void HelperModel::upOrDownReq(int64_t question, Vote vote)
{
    voted_.insert(question); // counts at once, whatever the reply says
    Form form = identityForm();
    form.emplace_back("id", std::to_string(question));
    form.emplace_back("op", vote == Vote::Up ? "up" : "down");
    const Call nothingToDo;
    httpReq("op.php", toHttpString(form), nothingToDo); // the vote is already shown
}

// --- pictures

void HelperModel::uploadImg(const std::string& file)
{
    // Much like a web page's form, but lines end with "\n" alone, as the server expects.
    const std::string boundary = "-----------------------------HelperModel";
    auto bytes = vz::readFile(file);
    if (!bytes)
        return vz::logError("{} can't be read", file);
    auto type = file.substr(file.rfind('.') + 1);
    auto head = "Content-Disposition: form-data; name=\"img\"; filename=\"" + file + "\"\nContent-Type: image/" + type;
    auto body = "--" + boundary + "\n" + head + "\n\n" + *bytes + "\n--" + boundary + "--\n";
    httpReq("upload_img.php?" + toHttpString(identityForm()), body,
            [file](const vz::Json& reply) {
                app.events.dispatch(HELPER_UPLOAD_IMG_EVENT, {vz::textIn(reply, "data"), file});
            },
            nullptr, {"Content-Type: multipart/form-data;boundary=" + boundary});
}

void HelperModel::loadImg(const std::string& name, PictureSize size, std::function<void(const std::string&)> call)
{
    constexpr const char* FOLDERS[] = {"uploads/thumb50/", "uploads/thumb500/", "uploads/img/"};
    std::string file = std::to_string(size);
    std::ranges::copy_if(name, std::back_inserter(file), [](char c) { return c != '/'; });
    auto& folder = vz::Files::get().writable();
    auto path = folder.path(file);
    if (!path) // a name that leads out of the folder
        return;
    if (folder.has(file))
        return call(*path);
    vz::Http::get().send({.address = base() + FOLDERS[size - 1] + name}, ownerRef(),
                         [file, path = *path, call = std::move(call)](const vz::HttpResponse& answer) {
                             bool isPicture = answer.succeeded() && vz::kindOfPicture(answer.body);
                             if (isPicture && vz::Files::get().writable().write(file, answer.body))
                                 call(path);
                         });
}

// --- looks

HelperModel::RenderInfo HelperModel::getRenderInfoByStatus(int64_t status)
{
    constexpr float ROW = 117, ROW_WITH_DESCRIPTION = 180, NO_ROW = 0; // heights in the list
    switch (status) {
    case HelperQuestion::Submitted:
        return {text(TEXT_SUBMITTED), colors::BLUE7, ROW, ""};
    case HelperQuestion::Shown:
        return {text(TEXT_SHOWN), colors::LABEL_TEXT_BROWN, ROW_WITH_DESCRIPTION, text(TEXT_ABOUT_SHOWN)};
    case HelperQuestion::Adopted:
        return {text(WORD_ADOPTED), colors::GREEN3, ROW_WITH_DESCRIPTION, text(TEXT_ABOUT_ADOPTED)};
    case HelperQuestion::Solved:
        return {text(TEXT_SOLVED), colors::GREEN3, ROW_WITH_DESCRIPTION, text(TEXT_ABOUT_SOLVED)};
    case HelperQuestion::Rejected:
        return {text(TEXT_REJECTED), colors::RED3, ROW_WITH_DESCRIPTION, text(TEXT_WHY_REJECTED)};
    default: // a status that doesn't exist yet
        return {"", colors::WHITE, NO_ROW, ""};
    }
}
