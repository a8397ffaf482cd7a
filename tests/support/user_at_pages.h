// The application with a host that opens and closes pages, and a user who answers its questions
// and works its dialogs.
#pragma once
#include "app/engine.h"
#include "app/view.h"
#include "app/web_document.h"
#include "base/strings.h"
#include "commands/dispatcher.h"
#include "figure/figure.h"
#include "panels/dialog.h"
#include "platform/commands.h"
#include "platform/languages.h"
#include "platform/messages.h"
#include "qt/qt_system.h"
#include "support/figure_fixture.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"
#include "toolbox/menus.h"

#include <algorithm>

namespace tirva {

struct UserAtPages : testing::Test, TMGeoApplication, FigureBuilder {
    UserAtPages() {
        asking = &install_qt_system();
        asking->unattended = true;
        app = this;
        windows.ToolbarWindow = this;
        EXPECT_TRUE(MacOpenLanguageFile());
        init_operations();
        init_constructions_methods();
        load_menu();
        create_new_figure_window({});
    }
    ~UserAtPages() override {
        while (!pages.empty()) closeWindow(pages.back()->figureView());
        run_deferred();
        app = &no_application;
    }

    TMFigureView* create_new_figure_window(const std::string& path) override {
        QWidget& window = *tops.emplace_back(std::make_unique<QWidget>());
        auto* area = new QWidget(&window);
        area->setObjectName("ChildView");
        area->setGeometry(0, 0, 600, 500);
        window.show();
        PluginView* page =
            pages.emplace_back(PluginView::create(&window, area->geometry(), nullptr));
        page->setUrl(path, path);
        return page->figureView();
    }
    void closeWindow(TMFigureView* closed) override {
        auto page = std::ranges::find(pages, closed, &PluginView::figureView);
        (*page)->webPlugInDestroy();
        pages.erase(page);
    }
    // The real items, without a window round them. Ends with OK when `work` got that accepted.
    int runDialog(dialog_id id, dialog_proc proc, page_procs) override {
        const auto table = dialog_table();
        Form form(std::ranges::find(table, id, &dialog_layout::id)->rows);
        form.start(proc);
        return work && std::exchange(work, {})(form) ? IDOK : IDCANCEL;
    }
    static bool push(Form& form, int item) { return form.tell(WM_COMMAND, item); }

    void command(int number, std::deque<std::string> answers = {}) {
        asking->answers = std::move(answers);
        asking->unanswered.clear();
        commandeMenu(number);
    }
    // The questions and messages of the last command that had no answer.
    const std::vector<std::string>& told() const { return asking->unanswered; }

    std::function<bool(Form&)> work;  // in the next dialog
    QtSystem* asking;
    std::vector<std::unique_ptr<QWidget>> tops;
    std::vector<PluginView*> pages;
    temporary_folder folder;
};

}  // namespace tirva
