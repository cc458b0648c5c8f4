#pragma once

namespace server {

class Server;

/// Notes who stands where, once it is over. To be called before a day begins, too: whoever was away that evening, with
/// the server or without it, keeps the place that he had.
void endPowerRace(Server& server);

}
