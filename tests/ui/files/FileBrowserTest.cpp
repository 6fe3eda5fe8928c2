/*
 * Opens a file browser over small folders written for the test and reads its rows back as texts.
 * Write comes first, then Choose opens the browser, and Click and Press act as the user would.
 * Both outcomes land in `answers`, as a path relative to the test's folder or as the word
 * "cancelled", so their order is checked along with their content. The helpers let 0.25 s pass
 * after an action, because the rows are to be read only once they have been filled again.
 */
#include "ui/files/FileBrowser.h"

#include "engine/files/Files.h"
#include "tests/ui/InterfaceTest.h"

using namespace Engine;
using std::filesystem::path;
using Texts = std::vector<std::string>;

namespace {

class FileBrowserTest : public InterfaceTest {
protected:
    void Write(std::initializer_list<const char*> files) {
        for (const char* file : files)
            EXPECT_TRUE(WriteFile(Folder() / "disc" / file, "x"));
    }
    /// Over "disc".
    void Choose(FileBrowser::Picks picks) {
        // One browser serves the whole test, so a second Choose also checks that it can be opened
        // again after an answer.
        if (!browser)
            browser = runtime->Assets()
                          .Template("FileBrowser")
                          .Instantiate<FileBrowser>(Scene(), &canvas->Transform());
        browser->Choose(
            {.picks = picks,
             .canOpen = FolderList::WithExtension({".dcm"}),
             .title = "QX0485",
             .folder = Folder() / "disc/"},
            [this](const path& chosen) { answers.push_back(chosen.lexically_relative(Folder())); },
            [this] { answers.push_back("cancelled"); });
        RunFor(0.25f);
    }
    std::vector<Handle<FileRow>> Rows() {
        std::vector<Handle<FileRow>> rows = browser->Object().FindAllInChildren<FileRow>();
        // A row's place among the children need not be its place in the list, so the rows are put
        // in order by their own index.
        std::ranges::sort(rows, {}, [](const Handle<FileRow>& row) { return row->index; });
        return rows;
    }
    Texts Shown() {
        Texts texts;
        // The count is added only where the row has one, as in "scan 10: 2" beside plain "Alps".
        for (const Handle<FileRow>& row : Rows())
            texts.push_back(row->_Name->Text() +
                            (row->_Count->Text().empty() ? "" : ": " + row->_Count->Text()));
        return texts;
    }
    void Click(const std::string& name) {
        // Only entries that have a row at the moment can be hit; in a long list the entry has to
        // be scrolled into view first.
        for (const Handle<FileRow>& row : Rows()) {
            if (row->_Name->Text() == name)
                row->_Button->Click();
        }
        RunFor(0.25f);
    }
    void Press(const char* button) {
        browser->Transform().Find(button)->Object().Get<Button>()->Click();
        RunFor(0.25f);
    }

    Handle<FileBrowser> browser;
    std::vector<path> answers;
};

} // namespace

TEST_F(FileBrowserTest, AFolderIsFoundByWhatItHolds) {
    Write(
        {"scan 10/README", "scan 10/IM1.DCM", "scan 9/notes.txt", "Alps/1.jpg", ".hidden/a.dcm", "list.txt"});
    Choose(FileBrowser::Picks::Folder);
    // Folders come before files, and numbers in names count by value, so 9 stands before 10. The 2
    // covers IM1.DCM in capitals and README without an extension, while .txt and .jpg count for
    // nothing. The hidden folder is left out.
    EXPECT_EQ(Shown(), (Texts{"Alps", "scan 9", "scan 10: 2", "list.txt"}));
    Click("list.txt"); // no folder
    Click("scan 10");
    EXPECT_EQ(Shown(), (Texts{"IM1.DCM", "README"}));
    Press("Buttons/Submit");
    EXPECT_EQ(answers, (std::vector<path>{"disc/scan 10"}));
    EXPECT_FALSE(browser->IsPanelActive());
}

TEST_F(FileBrowserTest, AFileHasToBeChosenAndOfItsKind) {
    Write({"a.dcm", "b.txt", "below/c.dcm"});
    Choose(FileBrowser::Picks::File);
    // Picking a file leaves out b.txt, which is of another kind, whereas list.txt was shown above
    // while a folder was being picked.
    EXPECT_EQ(Shown(), (Texts{"below: 1", "a.dcm"}));
    // Nothing is selected yet, so Submit gives no answer and the browser stays open for the click
    // that follows.
    Press("Buttons/Submit");
    EXPECT_TRUE(answers.empty());
    Click("a.dcm");
    Press("Buttons/Submit");
    Choose(FileBrowser::Picks::File);
    Press("Buttons/Cancel");
    EXPECT_EQ(answers, (std::vector<path>{"disc/a.dcm", "cancelled"}));
}

TEST_F(FileBrowserTest, WhatCannotBeReadLeavesTheWayBack) {
    Write({"a.dcm"});
    Choose(FileBrowser::Picks::Folder);
    const auto field = browser->Object().FindInChildren<InputField>();
    const Handle<Label> message = browser->Transform().Find("Message")->Object().Get<Label>();
    // The first name doesn't exist and the second is a file, so neither can be listed as a folder.
    // Both lead one step below "disc", and a single press of the arrow has to bring its list back.
    for (const char* typed : {"nowhere", "a.dcm"}) {
        field->OnSubmitted(typed);
        RunFor(0.25f);
        EXPECT_TRUE(Shown().empty());
        EXPECT_TRUE(message->Object().IsActive());
        EXPECT_EQ(message->Text(), "This folder can’t be read.");
        browser->Transform().Find("Path/arrow-up")->Object().Get<Button>()->Click();
        RunFor(0.25f);
        EXPECT_EQ(Shown(), (Texts{"a.dcm"}));
    }
}

TEST_F(FileBrowserTest, AFolderOfThousandsHasFewRows) {
    for (int number = 0; number < 3000; ++number)
        std::filesystem::create_directories(Folder() / "disc" / ("f" + std::to_string(number)));
    Choose(FileBrowser::Picks::Folder);
    // Rows are made for what is in view and not for all 3000 folders, so their number stays small.
    EXPECT_LT(Rows().size(), 40u);
    // A y of 0 is the end of the list, as the check below shows: the last row is then f2999, the
    // highest number.
    browser->Object().FindInChildren<ScrollView>()->SetPosition({0, 0});
    RunFor(0.25f);
    EXPECT_EQ(Shown().back(), "f2999");
}
