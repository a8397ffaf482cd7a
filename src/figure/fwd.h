// Names of the kernel's records.
#pragma once

namespace tirva {

// clang-format off
struct object; struct object_type; struct construct_class; struct construct_method; struct macro_def;
struct tirva_win_info; struct DisplayDevice; struct tir_EventRecord;
struct locus_samples;                                // conics/: the cached samples of a locus
struct inter_info;                                   // crossings and their numbers
enum ptsurcode : int;
// clang-format on

}  // namespace tirva
