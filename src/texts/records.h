// Text records, the objects shown inside a text and the marks that stand for them.
#pragma once
#include "figure/text_record.h"

#include <string>
#include <string_view>
#include <vector>

namespace tirva {

// A new text at a place of the figure.
TErec tenew(int h, int v, int width, int height, std::string text = {});
// Gives a table at least that many column widths; new ones are 0.
void check_size_of_columnwidth(TErec& te, int columns);

// Adds an object to those shown in a text and answers the number of its mark.
unsigned short new_insert_object(object* obj, std::vector<insert_object>& list);
// The first entry with this mark number or this object, or null.
insert_object* search_insert_obj(int number, const object* obj, std::vector<insert_object>& list);
const insert_object* search_insert_obj(int number, const object* obj,
                                       const std::vector<insert_object>& list);

std::string mark_object_str(int number);  // "$2$"
// Number and length of the mark that a text begins with; both 0 when it begins with none.
unsigned short index_object_mark(std::string_view text, int& length);
// What the mark at the beginning of a text names, or null.
const insert_object* is_insert_object(std::string_view text, const std::vector<insert_object>& list,
                                      int& length);

// The object that a hit designates: the one shown inside a text when the part says so.
object* included_object_selected(object* obj, unsigned short part);

bool my_iscntrl(char32_t c);

}  // namespace tirva
