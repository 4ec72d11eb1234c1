#pragma once

class orxInstance;

// The map from declared calling conventions to those that calls use, as a new instance has it.
void setDefaultConventions(orxInstance& instance);
