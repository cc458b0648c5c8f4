#pragma once
#include <string>
#include <string_view>

namespace server {

class Server;

/// Runs a command that an operator has typed, and returns the answer:
///
///     say 今晚十點維修，大約半小時       runs across everybody's screen and stands in the chat
///     posts                             what players have written and nobody has judged yet
///     post 12 show                      or adopt, solve, reject: what its author and the others then see
///     zone Asia/Taipei                  where it is midnight when a day begins; the answer says from when on. Without
///                                       a name it only answers
std::string runCommand(Server& server, std::string_view line);

}
