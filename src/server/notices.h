#pragma once
#include "vz/HttpServer.h"
#include <string_view>

namespace server {

/// A picture that the players' clients fetch once, by its name after a slash.
vz::HttpServer::Response noticePicture(std::string_view path);

}
