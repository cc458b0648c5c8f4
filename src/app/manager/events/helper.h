#pragma once
#include "vz/Events.h"
#include <string>
#include <vector>

/// A post of the feedback board.
struct HelperQuestion
{
    enum Status : int64_t { Submitted = 1, Shown, Adopted, Solved, Rejected };

    int64_t id = 0; // 0: just written, not loaded from the server yet
    std::string nickname;
    int64_t avatar = 0;
    int64_t level = 0;
    std::string kind; // "suggestion" or "bug"
    std::string content;
    std::string images; // names joined by ";"
    int64_t created = 0;
    int64_t up = 0;
    int64_t down = 0;
    int64_t status = Submitted;

    bool isSelf = false;
    bool hadUp = false;
    bool hadDown = false;
    bool notEnabled = false; // voting is closed
};
using HelperQuestions = std::vector<HelperQuestion>;

inline constexpr vz::Event<HelperQuestions> HELPER_GET_MY_QUESTION_INFO_EVENT{"HELPER_GET_MY_QUESTION_INFO_EVENT"};
inline constexpr vz::Event<HelperQuestions> HELPER_GET_SHOW_LIST_EVENT{"HELPER_GET_SHOW_LIST_EVENT"};
inline constexpr vz::Event<HelperQuestions> HELPER_GET_ACCEPT_INFO_EVENT{"HELPER_GET_ACCEPT_INFO_EVENT"};
/// A file that was dropped into the window.
inline constexpr vz::Event<std::string> FILE_DROPPED{"FILE_DROPPED"};
/// A picture that was uploaded: its name on the server, and the local file.
struct UploadedPicture
{
    std::string name, file;
};
inline constexpr vz::Event<UploadedPicture> HELPER_UPLOAD_IMG_EVENT{"HELPER_UPLOAD_IMG_EVENT"};
/// The player has voted on a post.
inline constexpr vz::Event<HelperQuestion> HELPER_DOWN_OR_UP_ONE_EVENT{"HELPER_DOWN_OR_UP_ONE_EVENT"};
inline constexpr vz::Event<> OPEN_SUBMIT_QUESTION_PANEL_EVENT{"OPEN_SUBMIT_QUESTION_PANEL_EVENT"};
inline constexpr vz::Event<> CLOSE_SUBMIT_QUESTION_PANEL_EVENT{"CLOSE_SUBMIT_QUESTION_PANEL_EVENT"};
struct SubmittedQuestion
{
    int typeNum = 1; // 1 suggestion, 2 bug
    std::string content;
    std::string images;
};
inline constexpr vz::Event<SubmittedQuestion> SUBMIT_QUESTION_SUCCESS_EVENT{"SUBMIT_QUESTION_SUCCESS_EVENT"};
