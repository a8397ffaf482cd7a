// One open figure and its file: opening, saving, reverting, and the question before it is closed.
#pragma once
#include "figure/figure.h"
#include "platform/application.h"
#include "platform/fwd.h"

#include <memory>
#include <string>
#include <vector>

namespace tirva {

class FigureView;
class ImageFetcher;

class TMGeoDocument {
public:
    explicit TMGeoDocument(FigureView& view);
    ~TMGeoDocument();
    TMGeoDocument(const TMGeoDocument&) = delete;

    static const std::vector<TMGeoDocument*>& openDocuments();
    static TMGeoDocument* currentDocument();  // of the view in front, or null
    static TMGeoDocument* FindDocumentWith(const TMFigureView* view);
    static TMGeoDocument* FindDocumentWith(const tirva_win_info* figure);

    // Puts an empty figure or a file's into the view. A file from elsewhere gives its bytes through
    // a local copy and has no path to be saved to, nor has one of a later edition. Answers why the
    // file can't be shown, or an empty text; of a damaged one the sound part is shown, without a
    // path, after a message. The view comes to the front for a file that holds a figure, and for no
    // other.
    void newFigure();
    std::string readFromFile(const std::string& path, const std::string& local_copy);

    how_much_read replaceFigure(const std::string& bytes,
                                const std::string& path);  // by a session's step

    void windowDidBecomeMain();  // its figure becomes the current one
    void windowDidResignMain();
    void close();  // no longer among the open ones; lives on with its view, which may be at work

    bool saveDocument();    // to its own file, or asks for one
    bool saveDocumentAs();  // false when nothing was written
    bool writeToURL(const std::string& path);
    void revertDocumentToSaved();
    bool mayClose();

    std::string title() const;  // ends in " *" while there are changes to save

    // Number texts: from the user's language to the form of files, and back.
    void convertUSproc();
    void convertLanguageproc();

    FigureView& figureView;

private:
    // Reads a figure in place of the one shown. When that fails the former one stays, unless a part
    // will do. With menus a situation replaces the user's tools, in all figures.
    bool read(const std::string& bytes, const std::string& path, bool part_will_do,
              bool with_menus = true);
    void show(std::unique_ptr<tirva_win_info> fresh);
    void settle();
    void fetchImages(const std::string& address);

    std::unique_ptr<ImageFetcher> fetcher;
    bool unreadable = false;  // an empty figure takes the place of its file, once it is in front
};

}  // namespace tirva
