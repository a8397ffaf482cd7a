// Reads and writes Rich Text Format.
#pragma once
#include "figure/text_record.h"

#include <string>
#include <string_view>

namespace tirva {

std::string rich_text_to_rtf(const rich_text& text, int align = 0);  // ALIGN_
void append_text(rich_text& to, const rich_text& more);  // so that several make one document

// The text and styles of an RTF document; line ends become CR LF. Whatever is damaged is left out.
rich_text rich_text_from_rtf(std::string_view rtf);
unsigned char rtf_alignment(std::string_view rtf);  // ALIGN_, of its first line

// The characters of an RTF text and a list of its style runs: "p: 0, Arial, S: 12, C: 40, Fa: 0".
// Positions count bytes of the plain text, whose line ends may be longer. styles_only: the list
// alone. Only tests call it.
std::string rtfConvert(std::string_view rtf, bool styles_only, std::string_view plain);

}  // namespace tirva
