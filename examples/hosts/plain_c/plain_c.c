/* Runs the macro that is named on the command line, in plain C: orx.h is for C++, but its functions are C
   functions. A host declares those that it calls. */
#include <stdint.h>
#include <stdio.h>

#pragma pack(push, 1)
typedef struct { /* a text of a macro: `data` is its address, in 4 bytes */
    uint16_t flags, length;
    uint32_t data;
} ORX_DESCR;
typedef struct {
    int32_t module;
    uint16_t procedure, line;
    int16_t error;
    uint32_t text; /* likewise */
} ORX_ERROR_INFO;
#pragma pack(pop)

int16_t OrxInitiate(void** instance, uint32_t owner);
int16_t OrxSetUserIOCallBack(void* instance, int16_t (*show)(const ORX_DESCR* text, ORX_DESCR* reply));
int16_t OrxCompile(void* instance, const char* source, const char* module,
                   int16_t (*error)(int16_t kind, int16_t code, int32_t line, const char* file,
                                    const char* text),
                   void* unknown, const char* options, void* before);
int16_t OrxCreateThread(void* instance, void** thread);
int16_t OrxRun(void* thread, const char* module, const char* commandLine);
int16_t OrxGetErrorInfo(void* thread, ORX_ERROR_INFO* info, uint16_t size);
int16_t OrxTerminate(void* instance);

static int16_t showLine(const ORX_DESCR* text, ORX_DESCR* reply) {
    (void)reply; /* for Input */
    printf("%.*s\n", text->length, (const char*)(uintptr_t)text->data);
    return 0;
}

static int16_t showError(int16_t kind, int16_t code, int32_t line, const char* file, const char* text) {
    fprintf(stderr, "%s(%d) %s %d: %s\n", file, (int)line, kind == 20 ? "warning" : "error", code, text);
    return 0;
}

enum { notHandled = -1003 }; /* an error of the macro ended it */

int main(int count, char** arguments) {
    void *instance, *thread;
    int16_t error;
    if (count != 2 || OrxInitiate(&instance, 0)) return 2;
    OrxSetUserIOCallBack(instance, showLine);
    error = OrxCompile(instance, arguments[1], "macro.orb", showError, NULL, NULL, NULL);
    if (!error) error = OrxCreateThread(instance, &thread);
    if (!error) {
        error = OrxRun(thread, "macro.orb", "");
        if (error == notHandled) {
            ORX_ERROR_INFO info;
            OrxGetErrorInfo(thread, &info, sizeof info);
            showError(30, info.error, info.line, arguments[1], (const char*)(uintptr_t)info.text);
        } else if (error) {
            fprintf(stderr, "%s: error %d\n", arguments[1], error);
        }
    }
    OrxTerminate(instance);
    return error != 0;
}
