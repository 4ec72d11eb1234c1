#pragma once

#include "compiler/compiler_part.h"
#include "compiler/names/name_part.h"

class orxDialogType;

// Begin Dialog ... End Dialog: a record type, and the code that builds the dialog at run time.
class orxDialogDefinitions : public orxCompilerPart {
public:
    using orxCompilerPart::orxCompilerPart;

    orxDialogType* BeginDialogType(const char* name);
    void BeginDialogCode(orxDialogType* type, orxSavedOperand* x, orxSavedOperand* y, orxSavedOperand* width,
                         orxSavedOperand* height, orxSavedOperand* title, const char* function);
    // Absent operands are null; the high half of the kind is its style.
    void DialogControl(uint32_t kind, orxSavedOperand* x, orxSavedOperand* y, orxSavedOperand* width,
                       orxSavedOperand* height, orxSavedOperand* text, orxSavedOperand* value,
                       const char* field);
    void DialogControlError(uint32_t kind);
    void EndDialog();
    void ClearDialogType() { current = nullptr; }
    void ShowDialog(const char* name, orxOperand* result);  // the statement without a result

private:
    orxDialogType* current = nullptr;
};
