#pragma once

class JoinEdit;
class UniverseWindows;

// Asks before a text that somebody wrote for a join gives way to one that follows from chosen columns. It
// shows both.
bool agreesToReplaceText(UniverseWindows& universe, const JoinEdit& edit);
