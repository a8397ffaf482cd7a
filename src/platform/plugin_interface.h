/* The interface between a page and the plug-in: plain C.
   The page loads the library once, never unloads it, and calls it on its main thread. */
#pragma once
#include <stdint.h>

#ifdef __cplusplus
extern "C" {
#endif

/* clang-format off */
enum { NPERR_NO_ERROR = 0, NPERR_GENERIC_ERROR = 1, NPERR_INCOMPATIBLE_VERSION_ERROR = 8 };
enum { NPPVpluginDrawingModel = 1000, NPNVsupportsCoreGraphicsBool = 2001 };  /* the latter fills one byte */
enum { NPDrawingModelCoreGraphics = 1 };
enum { NP_ASFILEONLY = 4 };                        /* stream type: hand the figure over once it is whole */
enum { UPDATE_EVENT = 6 };

typedef struct { void *pdata, *ndata; } NPP_t;     /* one figure in a page; the plug-in keeps pdata */
typedef NPP_t* NPP;

typedef struct { uint16_t top, left, bottom, right; } NPRect;
typedef struct { void* context; void* window; } NP_CGContext;  /* a QPainter while an event is handled; the top window, a QWidget */
typedef struct {                                   /* valid until the next one is given */
    NP_CGContext* window;
    int32_t x, y;                                  /* place in the top window, y downwards */
    uint32_t width, height;
    NPRect clip;
    int32_t type;
} NPWindow;
typedef struct { const char* url; uint32_t end; } NPStream;    /* url: an absolute path, or an address; empty for a new figure */
typedef struct { uint16_t what; } NPEvent;

typedef struct {                                   /* what the page answers; lives as long as the process */
    uint16_t size, version;
    const char* (*useragent)(NPP);                 /* a figure is shown when it holds "Firefox" */
    int16_t (*getvalue)(NPP, int32_t variable, void* value);
    int16_t (*setvalue)(NPP, int32_t variable, void* value);
} NPNetscapeFuncs;

typedef struct {
    uint16_t size, version;
    int16_t (*newp)(const char* type, NPP, uint16_t mode, int16_t argc, char* argn[], char* argv[], void* saved);
    int16_t (*destroy)(NPP, void** saved);
    int16_t (*setwindow)(NPP, NPWindow*);
    int16_t (*newstream)(NPP, const char* type, NPStream*, uint8_t seekable, uint16_t* stream_type);
    int16_t (*destroystream)(NPP, NPStream*, int16_t reason);
    void (*asfile)(NPP, NPStream*, const char* file);
    int32_t (*writeready)(NPP, NPStream*);
    int32_t (*write)(NPP, NPStream*, int32_t offset, int32_t count, void* bytes);
    void (*print)(NPP, void*);
    int16_t (*event)(NPP, void* event);
    void (*urlnotify)(NPP, const char* url, int16_t reason, void*);
    void* unused;
    int16_t (*getvalue)(NPP, int32_t variable, void* value);
    int16_t (*setvalue)(NPP, int32_t variable, void* value);
} NPPluginFuncs;

#pragma GCC visibility push(default)
int16_t NP_Initialize(NPNetscapeFuncs*);
int16_t NP_GetEntryPoints(NPPluginFuncs*);
void NP_Shutdown(void);
#pragma GCC visibility pop
/* clang-format on */

#ifdef __cplusplus
}
#endif
