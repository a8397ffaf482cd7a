// What stands in a page: the figure view among its bars, and the figure's document.
#pragma once
#include <QWidget>

#include <memory>
#include <string>

class QBoxLayout;
class QLabel;

namespace tirva {

class Bar;
class DescriptionPanel;
class FigureView;
class TMGeoDocument;

class PluginView : public QWidget {
public:
    static bool webPlugInInitialize();  // starts the application; once per process

    // Looks in a window for the page's own widget of this size and place, and lays the view into
    // it. Null when there is none. The instance is what the page calls the figure by.
    static PluginView* create(QWidget* top, const QRect& frame, void* instance);
    ~PluginView() override;

    void setClip(const QRect& frame, const QRect& clip);           // both in the top window
    void setUrl(const std::string& url, const std::string& file);  // the figure has arrived; once
    void webPlugInDestroy();  // the page is done with it; deletes the view when nothing runs in it

    void activate();
    bool save(const std::string& path);
    bool mayClose();
    std::int64_t pixels() const;  // held by the view's layers and the figure, objects included
    bool busy() const;            // the user is in the middle of something here
    std::string title() const;
    std::string path() const;  // empty without a file
    bool modified() const;
    const std::string& failure() const { return failure_; }  // why there is no figure

    TMGeoDocument* document() { return geoDoc.get(); }
    FigureView* figureView() { return view; }
    QString statusMessage() const;
    void setStatusMessage(const QString& text);
    void toggleFigureDescription();
    bool figureDescriptionVisible() const;

    void* const instance;
    Bar *topBar, *sideBar;                    // tools, settings
    DescriptionPanel* description = nullptr;  // until it is first shown

protected:
    bool focusNextPrevChild(bool next) override;  // round the figure and its bars
    void keyPressEvent(QKeyEvent* event) override;

private:
    PluginView(QWidget* parent, void* instance);

    FigureView* view;
    QBoxLayout* middle;  // settings, figure, description
    QLabel* statusField;
    std::unique_ptr<TMGeoDocument> geoDoc;
    std::string failure_;
};

}  // namespace tirva
