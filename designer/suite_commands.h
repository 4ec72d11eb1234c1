#pragma once

class DesignerMainFrame;
class CommandTarget;

// The commands that need a login at a repository or other programs of a suite. They aren't in the menus while
// these are missing.
void addSuiteCommands(DesignerMainFrame& frame, CommandTarget& commands);
