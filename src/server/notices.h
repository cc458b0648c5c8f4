#pragma once
#include "vz/HttpServer.h"
#include <string_view>

namespace server {

/// A picture that the players' clients fetch once, by its name after a slash. Its words are in the player's language.
vz::HttpServer::Response noticePicture(std::string_view path, std::string_view language);
}
