// One figure: its objects, lists, view-independent state and undo copy.
#pragma once
#include "base/file_stamp.h"
#include "figure/object.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

namespace tirva {

struct TracesDevice;

// clang-format off
enum figure_change : unsigned char { UNCHANGED, ONLY_MOVED, WORKED_ON };  // since it was saved; a zoom only moves
struct object_block { object cell[10]; };
struct tirva_win_info {                              // one figure
    std::string name, path;
    int file_format = 0;                             // SAVE_
    figure_change modified = UNCHANGED;
    figure_change modified_before = UNCHANGED;       // without the construction in progress, which may be given up
    bool has_file = false;
    file_stamp on_disk;                              // its file as it was read or written last
    bool is_new = false;                             // made by New: gives way to a figure that is opened
    bool animate_on_open = false;
    bool images_beside = false;                      // images are files beside the figure
    std::string password;
    bool password_given = false;
    bool password_came_along = false;                // with its file: only who knows it may change it
    std::vector<std::unique_ptr<object_block>> blocks;
    object *first = nullptr, *last = nullptr;        // creation order
    object* free_cells = nullptr;                    // chained by next
    std::vector<object*> numbered;                   // by index, from 1; the store's, read it through ind2ptr
    std::uint32_t count = 0;                         // of objects; the highest index
    std::uint32_t loci = 0;                          // how many of them are loci, which share their work
    object* active_text = nullptr;                   // text, number or label being edited
    object* axes = nullptr;
    object* edited_table = nullptr;                  // its one table
    dyn_array_object constituents;                   // parents chosen for the construction in progress
    dyn_array_object initial_objects, final_objects; // of the macro being defined
    dyn_array_object own_selection;
    dyn_array_object* selection = &own_selection;    // what acts as the selection: another list while a tool or menu lends it
    std::map<const construct_method*, std::vector<picked>> method_slots;  // macros: the initial objects they take by default
    std::shared_ptr<bitmap_info> background_image;
    TMCOLOR background_color = 0xFFFFFF;
    std::shared_ptr<TracesDevice> traces;            // what marked objects left behind
    std::unique_ptr<tirva_win_info> undo_copy;       // Undo exchanges the two; the copy has none itself
    bool undo_affichee = true;                       // the menu offers Undo, not Redo
    std::unique_ptr<tirva_win_info> before_construction;  // becomes the undo copy when the construction in progress ends
    tirva_win_info() = default;
    tirva_win_info(const tirva_win_info&) = delete;  // duplicate_struct copies
};
// clang-format on

}  // namespace tirva
