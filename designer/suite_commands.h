#pragma once

class DesignerMainFrame;
class CommandTarget;

// The commands that need a login at a repository, or other programs of the suite. They are hidden while these
// are missing.
void addSuiteCommands(DesignerMainFrame& frame, CommandTarget& commands);
