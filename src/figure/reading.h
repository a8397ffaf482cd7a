// The file being read.
#pragma once
#include "base/types.h"
#include "figure/fwd.h"

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace tirva {

struct bitmap_info;

// The objects of a figure by the numbers of the file being read; see indice2object_read.
struct RecordNumbers {
    std::vector<object*> listed;  // in list order; without intersection sets for earlier editions
    std::vector<std::size_t> rising;  // places of those with a higher number than all before
};

// What a record refers to by number until the whole figure is read.
struct record_references {
    std::uint32_t owner = 0;  // the record's own number
    std::vector<std::uint32_t> buttons;
    std::array<std::uint32_t, 3> color = {}, fill = {};
};
struct default_initial_object {
    const construct_method* method = nullptr;
    std::size_t place = 0;
    std::uint32_t number = 0;
};

// What one file may still ask for: figures come from web pages. What takes long to draw is all
// there, and so are loci, if coarser.
inline constexpr std::int64_t SIZE_OF_OBJECT = 100, MOST_OBJECTS = 200'000;
struct file_allowance {
    std::int64_t size = MOST_OBJECTS * SIZE_OF_OBJECT;
    std::int64_t work = 100'000'000;   // each time that the figure is computed: work_of its objects
    std::int64_t pixels = 40'000'000;  // of its images; below 0 once one was left out
    int macros = 5'000;                // each is a tool, too, which other figures look through
    bool holds_objects() const { return size >= 0 && work >= 0; }
};

struct ReadingState {
    bool en_lecture = false;           // a record is being read
    bool unseen = false;               // the file is only compared: no images, tools or preferences
    int file_version = 0;              // VERSION_
    int file_OS = 0;                   // OS_
    bool file_OS_MAC = false;          // this program wrote the file
    double file_version_nb = 0;        // edition number
    int index_fichier_lu = 0;          // number of this reading
    double DocumentPixelPerCm = 0;     // resolution the file states, 0 for none
    TMPOINT saved_origin, saved_size;  // where the file wants the view
    bool move_origin = false;          // and that it is still to go there
    object* obj_dep_macro = nullptr;   // results of the last macro application: next unclaimed one
    object* obj_complete_beginning = nullptr;  // and the first
    bool reconstruit_pt_sur_grid = true;       // off while records are read
    RecordNumbers numbers;
    std::vector<std::uint32_t>
        gaps;  // records after which numbers are missing: hidden sets stood there
    std::vector<record_references> references;
    std::vector<default_initial_object> default_objects;  // of macros
    // These begin anew with each file: identificateur_fichier.
    file_allowance allowance;
    std::string complaint;  // why the reading ended, where the format has words of its own for it
    std::unordered_set<std::uint32_t> used_numbers;                   // of records
    std::map<std::string, std::shared_ptr<bitmap_info>> images;       // unpacked so far, by name
    std::unordered_map<std::string, construct_class*> applied;        // found so far, by name
    std::unordered_map<const construct_class*, std::size_t> digests;  // of macros that were there
    std::size_t classes_before = 0;                                   // the file brought the others
};
inline ReadingState reading;

// Readers need not count: what is built for a record charges the file by itself.
inline void charge_file(std::int64_t size, std::int64_t work = 0) {
    if (!reading.en_lecture) return;
    reading.allowance.size -= size;
    reading.allowance.work -= work;
}
// No more objects are built for it: the reading ends.
inline bool file_asks_too_much() {
    return reading.en_lecture && !reading.allowance.holds_objects();
}

}  // namespace tirva
