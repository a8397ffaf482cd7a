// What a text shows: its source with live values in place of the marks, exponents raised, laid out
// in its frame. All of it is made when first needed and again only when something changed.
#pragma once
#include "figure/text_record.h"

#include <functional>
#include <string>
#include <vector>

namespace tirva {

inline constexpr int TEXT_MARGIN = 5;  // between the sides of a text's frame and its lines
inline constexpr int LEAST_WIDTH = 30, LEAST_HEIGHT = 21;  // of a frame
inline constexpr int STEPPER_WIDTH = 15;                   // beside a number that is typed

int wrap_width(const object* obj);  // of its lines; 0 when the frame follows the words
// Any words in the alignment of a text.
std::shared_ptr<const text_layout> lay_out_for(const TErec& te, const rich_text& words, int width);

// The style or the RTF was changed: source and what is shown are made again when next needed.
void textNeedsRegen(TErec& te);
// Makes the source from the RTF or the plain text when it is missing; true when it did.
bool regenrtfFromFileInfoStringTextIfNec(TErec& te);

// Brings what a text shows up to date, the objects shown inside it first.
void refreshAllNeededDatas(object* obj);

// For laying out: the letters of a shown number stay on one line.
void keep_together(const object* value, int start, int end, rich_text& shown);

struct text_reference {         // a mark of a text's source
    int start = 0, length = 0;  // bytes
    insert_object* included = nullptr;
};
std::vector<text_reference> ListOfRangesAndObjects(object* obj);
// Takes an object, or the one at a place from 1, out of a text; the marks behind it count on.
void suppObjectFromText(object* text, const object* obj, int place);
// Some of the objects shown in a text leave it; what they show now stays as words.
void spell_out_values(object* text, const std::function<bool(const object*)>& leaves);
// The kernel's text after its source was changed; computes the object again.
void refreshHtext(object* obj);

// Exponent codes are single bytes in a kernel text and "\2 " in a source.
std::string prepareReplaceExponents(const std::string& text);
// Raises the "\2 " of a text in place. one_digit: "x\25" is x²5, as formulas are computed.
void replaceExponents(rich_text& text, bool one_digit = false);
// Interface texts: "\2" becomes a superscript two.
std::string replaceExponentsString(std::string text);

}  // namespace tirva
