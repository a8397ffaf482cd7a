// Buttons that hide and show.

#include "figure/object_type.h"
#include "support/figure_fixture.h"
#include "support/pictures.h"

namespace tirva {
namespace {

using Buttons = FigureTest;

TEST_F(Buttons, AreRaisedOrPressed) {
    object* button = make(classe_button, {});
    button->values[0] = {4, 4};
    button->texts.resize(1);
    button->text()->size = {4, 2};
    button->settings.Color = NOIR;
    button->settings.FillColor = BLANC;
    const_obj(button);
    auto picture = [&] {
        SmallDevice device(12, 10, false);
        button->type->draw(&device, button);
        return device.text();
    };
    EXPECT_EQ(picture(),
              "############\n"
              "#..........#\n"
              "#.........x#\n"
              "#.........x#\n"
              "#.........x#\n"
              "#.........x#\n"
              "#.........x#\n"
              "#.........x#\n"
              "#.xxxxxxxxx#\n"
              "############\n");
    button->display_flags |= DISPLAY_PRESSED;
    EXPECT_EQ(picture(),
              "############\n"
              "#xxxxxxxxxx#\n"
              "#x.........#\n"
              "#x.........#\n"
              "#x.........#\n"
              "#x.........#\n"
              "#x.........#\n"
              "#x.........#\n"
              "#x.........#\n"
              "############\n");
}

}  // namespace
}  // namespace tirva
