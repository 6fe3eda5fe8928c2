/*
 * Tests sequences of saved scenes on two levels: the plain slide show that steps through its
 * entries, and the manager that plays, stores and finds sequences of scene files. The fixture
 * builds a sequence through the same calls an editor would need, in the order create, add scenes,
 * name, save. Loading takes time, so the playing test waits until the loading screen is closed
 * before it takes the next step.
 */
#include "scenes/WorkSpaceSceneSequenceManager.h"

#include "core/Session.h"
#include "engine/files/Files.h"
#include "tests/scenes/WorkspaceTest.h"

using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

TEST(SlideShow, ReportsWhereItStandsAndStaysAtItsEnds) {
    SlideShow<std::string> show;
    Texts heard;
    show.ActionOnSequenceIndex = [&](const std::string& position) { heard.push_back(position); };
    show.CurrentElementIsFirst = [&] { heard.push_back("first"); };
    show.CurrentElementIsLast = [&] { heard.push_back("last"); };
    // Starting or stepping an empty show must call none of the callbacks; the first text expected
    // below is already the "a" of the filled show.
    show.StartSlideShow(); // of nothing
    show.NextSlide();
    std::vector<SlideShow<std::string>::Entry> entries;
    for (const char* name : {"a", "b", "c"}) {
        entries.push_back(std::make_shared<SlideShowElement<std::string>>());
        entries.back()->Element = name;
        entries.back()->Play = [&](const std::string& played) { heard.push_back(played); };
        entries.back()->OnMovedToNext = [&] { heard.push_back("moved"); };
        show.AddElementToSlideShow(entries.back());
    }
    show.StartSlideShow();
    // Three steps for two remaining slides: the third one, at "3/3", has to stay silent.
    for (int i = 0; i < 3; ++i)
        show.NextSlide();
    EXPECT_EQ(heard, (Texts{"a", "1/3", "first", "b", "2/3", "c", "3/3", "last"}));

    heard.clear();
    show.MoveElementNext(entries[2]); // it's the last one
    // The order becomes b, a, c while c is still the current one, so the step back lands on a and
    // reports "2/3".
    show.MoveElementNext(entries[0]);
    show.PreviousSlide();
    EXPECT_EQ(heard, (Texts{"moved", "a", "2/3"}));
    show.RemoveElementFromSlideShow(entries[1]);
    EXPECT_EQ(show.EnumerateSequenceElements(), (Texts{"a", "c"}));
}

class WorkSpaceSceneSequenceTest : public WorkspaceTest {
protected:
    static WorkSpaceSceneSequenceManager& Sequences() { return *WorkSpaceSceneSequenceManager::Instance(); }
    static std::filesystem::path Folder() { return Brantor::Session::Current()._UserPath + "/Sequences"; }
    // Scenes are added by file path, not by name. The name is set on the sequence being edited, so
    // it must be there before SaveSequence.
    static void Keep(const std::string& name, const Texts& scenes) {
        Sequences().CreateNewSequence();
        for (const std::string& scene : scenes)
            Sequences().AddSceneToSequence(FileOf(scene)._FilePath);
        Sequences()._SelectectedSequenceForEdit()->_Name = name;
        EXPECT_TRUE(Sequences().SaveSequence());
    }
    static Texts Names() {
        Texts names;
        for (const auto& sequence : Sequences()._WorkSpaceSceneSequences())
            names.push_back(sequence->_Name);
        return names;
    }
};

TEST_F(WorkSpaceSceneSequenceTest, ScenesFollowEachOther) {
    // Raised on opening and lowered on closing, so 0 also proves that each opening was matched by
    // a closing.
    int isCovered = 0;
    Texts loaded;
    Sequences().OpenLoadingScreen = [&] { ++isCovered; };
    Sequences().CloseLoadingScreen = [&] { --isCovered; };
    Scenes().onFileLoaded.Add([&](const std::string& name) { loaded.push_back(name); });
    const auto wait = [&] { ASSERT_TRUE(WaitUntil([&] { return isCovered == 0; })); };
    Save("Lesson 1");
    Save("Lesson 1.2");
    Keep("Tour", {"Lesson 1.2", "Lesson 1"});
    Sequences().SelectAndPlaySequence(Sequences()._WorkSpaceSceneSequences()[0]);
    EXPECT_EQ(isCovered, 1);
    // Has to be ignored while the first scene is loading; otherwise the list of loaded names below
    // would differ.
    Sequences().NextScene(); // too early
    wait();
    Sequences().NextScene();
    wait();
    EXPECT_EQ(loaded, (Texts{"Lesson 1.2", "Lesson 1"}));

    ASSERT_TRUE(Scenes().DeleteLocalFile("Lesson 1.2"));
    // With "Lesson 1.2" gone, its ".2" is taken for an extension and "Lesson 1" is loaded in its
    // place.
    Sequences().PreviousScene(); // older files name scenes with an extension
    wait();
    EXPECT_EQ(loaded.back(), "Lesson 1");
    ASSERT_TRUE(Scenes().DeleteLocalFile("Lesson 1"));
    Sequences().NextScene();
    EXPECT_EQ(isCovered, 0) << "there is nothing to wait for";
}

TEST_F(WorkSpaceSceneSequenceTest, SequencesAreFoundAgain) {
    Save("A scene with a long name", SaveAs::New, {"Exam"});
    Save("B");
    EXPECT_EQ(Sequences().EnumarateFilteredScenes({"Exam"}), Texts{"A scene with a long name"});
    Keep("Tour", {"A scene with a long name", "B", "B"});
    // Saving under a name already in use replaces the earlier sequence, so one "Tour" is left and
    // it holds just "B".
    Keep("Tour", {"B"});
    EXPECT_EQ(Names(), Texts{"Tour"});
    for (const char* name : {"", "../Tour", "Tour.metadata", ".."}) {
        Sequences().CreateNewSequence();
        Sequences()._SelectectedSequenceForEdit()->_Name = name;
        EXPECT_FALSE(Sequences().SaveSequence()) << name;
        EXPECT_TRUE(Sequences()._SelectectedSequenceForEdit()) << "it isn't lost";
    }
    const std::string file = *ReadFile(Folder() / "Tour");
    EXPECT_TRUE(file.ends_with("</SequenceXml>") || file.ends_with("</SequenceXml>\n")) << file;
    // Sound content under a metadata name and a document cut after 50 characters: neither may turn
    // up in the list after entering again.
    ASSERT_TRUE(WriteFile(Folder() / "Tour.metadata", file));
    ASSERT_TRUE(WriteFile(Folder() / "Broken", file.substr(0, 50)));

    ExitToLobby();
    EnterBody();
    EXPECT_EQ(Names(), Texts{"Tour"});
    const auto tour = Sequences()._WorkSpaceSceneSequences()[0];
    EXPECT_EQ(tour->EnumerateSequenceElements(), Texts{FileOf("B")._FilePath});
    EXPECT_TRUE(Sequences().DeleteSequence(tour));
    EXPECT_FALSE(std::filesystem::exists(Folder() / "Tour"));
}
