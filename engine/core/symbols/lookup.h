#pragma once

#include <string_view>

#include "core/symbols/name_scopes.h"

class orxTypeDescriptor;

enum class orxAskHost { No, Yes };

// Search the running procedure's names, the module's, those registered for this compile and the permanent
// ones; then ask the host, which may register the name now. Null when nobody knows the name.
orxSymbol* LookupSymbol(std::string_view name, orxInstance& instance, orxAskHost ask = orxAskHost::Yes);
orxTypeDescriptor* LookupType(std::string_view name, orxInstance& instance, orxAskHost ask = orxAskHost::Yes);
// The type that a name stands for, 0 for none. A hidden class answers only when `alsoHidden` says so.
ORX_DATATYPE GetNamedTypeWord(orxInstance& instance, std::string_view name, bool alsoHidden);
orxSymbol* FindRegisteredSymbol(std::string_view name, orxInstance& instance);  // for this compile
orxSymbol* FindBuiltinSymbol(std::string_view name, orxInstance& instance);     // permanent

orxTypeDescriptor* DescriptorFromTypeHandle(orxInstance& instance, uint16_t handle);
orxClass* ClassFromType(orxInstance& instance, ORX_DATATYPE type);  // null for any other type

// How many parents lie between the two; -1 when `derived` does not come from `base`. Handle 0, an object of
// no known class, comes from all.
int orxDerivationSteps(orxInstance& instance, uint16_t derived, uint16_t base);
bool IsDerivedFrom(orxInstance& instance, uint16_t derived, uint16_t base);
uint16_t CommonBaseClass(orxInstance& instance, uint16_t first, uint16_t second);
bool AllowsCheckedObjectConversion(orxInstance& instance, uint16_t from, uint16_t to);
bool HasClassFlag(orxInstance& instance, ORX_DATATYPE type, uint16_t flag);

void DeclareMe(ORX_DATATYPE classType, orxInstance& instance);
