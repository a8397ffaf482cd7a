// The menus of the tool bar and the tools that build nothing.
#pragma once

namespace tirva {

void init_operations();          // fills bars.Toperation; once, before the classes
void init_operations_strings();  // their names and help, after each change of language
void load_menu();                // fills the bars, as they were left last time

}  // namespace tirva
