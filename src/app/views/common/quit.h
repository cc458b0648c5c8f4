#pragma once

/// Asks whether to quit the game. If the publisher's SDK has a question of its own, it is used instead.
void askToQuit();
/// Whether the question is open. Asking again closes it.
bool isAskingToQuit();
