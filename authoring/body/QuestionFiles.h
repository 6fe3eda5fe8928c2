#pragma once

#include "authoring/body/BodySource.h"
#include "authoring/body/NameTable.h"
#include "authoring/body/RegionalViews.h"

namespace Content {

/// A question of the quiz as its author writes it: a row in `content/quiz/English.tsv`. The tables of other
/// languages hold its id and its three texts.
struct AuthoredQuestion {
    std::string id;
    std::string difficulty; // "1", easy, to "3"
    std::string view;       // in which all candidates are seen
    std::string systems;    // under which it is asked, the first one its own: "03 14"
    /// Parts by their English names. One without a side stands for both sides, and either is right.
    std::string right;
    std::string wrong; // three or four, with ";" between them
    /// What has happened, and what is asked about it. A plain question stands in the first one alone.
    std::string text, question;
    std::string explanation;
    RECORD(AuthoredQuestion, id, difficulty, view, systems, right, wrong, text, question, explanation)
};

/// All tables in `content/quiz/`.
struct QuestionTables {
    std::map<std::string, std::vector<AuthoredQuestion>> languages; // by name
    /// What other bodies call a part, or the parts into which they divide it: "* head of biceps brachii".
    std::map<std::string, std::vector<std::string>> otherNames;

    /// Refuses a question that isn't whole in each of the languages.
    static Engine::Result<QuestionTables> Read();
};

struct QuestionFiles {
    std::map<std::string, std::string> documents; // by language, as the quiz reads them
    std::vector<std::string> lacking;             // a sentence for each question that the body can't answer
};

/// `names` are those of the answers, by language.
Engine::Result<QuestionFiles> MakeQuestionFiles(const QuestionTables& tables, const BodySource& source,
                                                const BodyShapes& shapes,
                                                const std::vector<RegionalView>& views,
                                                const std::map<std::string, Names>& names);

/// "Linker Oberschenkelknochen" and "Rechter Oberschenkelknochen" are both an "Oberschenkelknochen".
std::string NameOfBoth(std::string_view left, std::string_view right);

} // namespace Content
