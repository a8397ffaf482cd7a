// The style of a text and its rich form, as they stand in a record.
#pragma once
#include "figure/fwd.h"
#include "files/text_cursor.h"

#include <string>
#include <string_view>

namespace tirva {

struct TErec;

void write_run_info(const object* obj, TErec& text, std::string& out);
void read_run_info(text_cursor& in, TErec& text);

// An RTF text on one line: line ends are escaped and listed behind it.
void _append_rtf_info(std::string_view rtf, std::string& out);
std::string _read_rtf(text_cursor& in);  // from its opening brace on; empty when it isn't whole

}  // namespace tirva
