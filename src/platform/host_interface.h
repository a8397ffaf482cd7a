/* What a host of our own offers and may ask beyond the plug-in interface: menus, saving, pages
   for further figures, and the test driver's clock and answers. Texts are UTF-8. */
#pragma once
#include "platform/plugin_interface.h"

#ifdef __cplusplus
extern "C" {
#endif

/* clang-format off */
enum { TIRVA_LANGUAGES = 50001, TIRVA_ABOUT, TIRVA_SPLASH };  /* commands beside the kernel's own */
enum { MENU_FILE = 50010, MENU_EDIT, MENU_NUMBER, MENU_VIEW, MENU_SESSION, MENU_OPTIONS };  /* menus, to be named like commands */
enum { HOST_LOADING, HOST_NOT_FOUND, HOST_TOO_LARGE, HOST_NO_ANSWER, HOST_REFUSED, HOST_TOO_HEAVY, HOST_TOO_MANY_PIXELS };  /* texts */

typedef struct {                                   /* the host's side; any function may be null */
    void (*menu_text)(int command, const char* text);
    void (*menu_enabled)(int command, int enabled);
    void (*menu_checked)(int command, int checked);
    void (*changed)(NPP);                          /* title or modified mark of the figure that the menus act on, or which one it is */
    NPP (*open)(const char* path);                 /* a figure or web page in a new tab; empty: a new figure; null without a figure */
    void (*show)(NPP);                             /* brings its page to the front */
    int (*may_close)(NPP);                         /* asks about each figure of its page; 0 keeps them all open */
    void (*close)(NPP);                            /* closes its page with all figures, asks nothing */
    int (*loading)(NPP);                           /* 1 while more figures come to its page */
    void (*quit)(void);                            /* closes everything, asking as it does on its own */
} TirvaHost;

typedef struct {                                   /* the plug-in's side */
    int (*command)(int command);                   /* runs a menu command on the figure in front; 0 when there is none of that number */
    void (*choose_tool)(uint32_t tool);            /* menu << 16 | item, from 1 */
    uint32_t (*tool_named)(const char* name);      /* its place, as above; 0 when no menu holds it */
    void (*activate)(NPP);                         /* its figure comes to the front */
    void (*open)(const char* path);                /* as File > Open does: one that is open comes to the front */
    int (*open_tools)(const char* path);           /* as File > Open does with a macro or tool menus; 0 when it's no such file */
    int (*busy)(NPP);                              /* 1 while the user is in the middle of something in this figure */
    int64_t (*pixels)(NPP);                        /* as much as it holds in memory */
    int (*save)(NPP, const char* path);            /* 1 when it is written */
    int (*may_close)(NPP);                         /* asks about unsaved changes; 0 keeps the figure open */
    const char* (*title)(NPP);                     /* valid until the next call */
    const char* (*path)(NPP);                      /* of its file; empty without one */
    int (*modified)(NPP);
    const char* (*failure)(NPP);                   /* why its file could not be read, or an empty text */
    const char* (*text)(int which);                /* HOST_, in the language in use; valid until the next call */
    void (*answer)(const char* text);              /* the next question takes it: a button, an item or its number, a path; null drops all */
    const char* (*fault)(NPP);                     /* what is wrong with the figure's records, or an empty text; for tests */
    const char* (*difference)(NPP was, NPP is);    /* what the second figure has otherwise, or an empty text; for tests */
    int (*draw)(NPP, const char* path);            /* what its view shows of the figure alone, into a PNG file; 0 when that fails; for tests */
    int (*taken_apart_at_saving)(void);            /* how often a figure would not have opened as it was; for tests */
    const char* (*place)(NPP, int object);         /* where a click means the nth object: plugin/object_places.h; for tests */
    void (*advance_clock)(int ms);                 /* from the first call on time stands still but for these steps */
    void (*print_to)(const char* path);            /* the next printing goes into this PDF file without a question */
} TirvaPlugin;

__attribute__((visibility("default"))) const TirvaPlugin* TirvaHostInterface(const TirvaHost*);
/* clang-format on */

#ifdef __cplusplus
}
#endif
