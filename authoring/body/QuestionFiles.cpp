/*
 * Reads tables of quiz questions from embedded files, ties their answers to the parts of a body
 * and writes one XML document for a language. `QuestionTables::Read` must come first: it checks
 * the English table and holds the others against it, and `MakeQuestionFiles` relies on that when
 * it looks up texts. `Asked` turns the English names of the answers into part ids by comparing
 * words, and `ElementOf` joins these ids with the texts and names of one language. From
 * `Candidates` on, the right answer has index 0 and the wrong ones follow in their written order.
 */
#include "authoring/body/QuestionFiles.h"

#include "authoring/body/BodyDocuments.h"
#include "authoring/body/Rows.h"
#include "engine/LetterCase.h"
#include "engine/files/Embedded.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <cctype>
#include <iterator>
#include <set>

using namespace Engine;

namespace Content {

namespace {

constexpr const char *Folder = "content/quiz/", *Original = "English", *PartsTable = "parts";
// `ElementOf` has places for one right answer and four wrong ones, so a larger `MostWrong` needs
// more fields in `QuestionElement` and more entries in `Answers`.
constexpr std::size_t FewestWrong = 3, MostWrong = 4;

// A row of the parts table: a name as the questions write it, and after it, separated by commas,
// what else the body's parts may be called.
struct OtherNames {
    std::string name, others;
    RECORD(OtherNames, name, others)
};

// The `Distractor` fields take part ids, the `TextDistractor` fields the names to read. With three
// wrong answers, the fourth pair stays empty.
struct QuestionElement {
    std::string QuestionID, RegionalID, BodySystemID, QuestionStem, QuestionLead;
    std::string DistractorCorrect, Distractor1, Distractor2, Distractor3, Distractor4;
    std::string TextDistractorCorrect, TextDistractor1, TextDistractor2, TextDistractor3, TextDistractor4;
    std::string Difficulty, Rationale;
    RECORD(QuestionElement, QuestionID, RegionalID, BodySystemID, QuestionStem, QuestionLead,
           DistractorCorrect, Distractor1, Distractor2, Distractor3, Distractor4, TextDistractorCorrect,
           TextDistractor1, TextDistractor2, TextDistractor3, TextDistractor4, Difficulty, Rationale)
};

struct QuestionDocument {
    Flat<std::vector<QuestionElement>> Question;
    RECORD(QuestionDocument, Question)
};

using Words = std::vector<std::string>;

/// Of a part's name, without those that one list writes and another leaves out: "Fifth lumbar vertebra (L5)",
/// "Scaphoid bone", "Distal phalanx of the thumb".
Words WordsOf(std::string_view name) {
    // Compared after `WithoutCase`, so these must be in small letters.
    constexpr std::string_view Filling[] = {"muscle", "muscles", "bone", "the"};
    Words words;
    for (const std::string_view part : Split(name, ' ')) {
        const std::string word = WithoutCase(part);
        // "Fifth lumbar vertebra (L5)" becomes fifth, lumbar, vertebra; "Scaphoid bone" becomes
        // scaphoid alone and so equals "Scaphoid".
        if (!word.empty() && word[0] != '(' && std::ranges::find(Filling, word) == std::end(Filling))
            words.push_back(word);
    }
    return words;
}

bool IsSide(const std::string& word) { return word == "left" || word == "right"; }

/// Tells whether a part is called like this: "Humerus", "Left atrium", "* of mitral valve".
class CalledLike {
public:
    explicit CalledLike(std::string_view name) : _words(WordsOf(name)) {
        // The star counts only as a word of its own at the start. It is taken out, so that
        // `_words` holds just the ending to look for.
        _isEnd = !_words.empty() && _words[0] == "*";
        if (_isEnd)
            _words.erase(_words.begin());
        _isSided = std::ranges::any_of(_words, IsSide);
    }

    // A name without a side fits the parts of both sides: "Humerus" finds "Left humerus" and
    // "Right humerus", whereas "Left atrium" finds the left one alone.
    bool operator()(const SourceItem& part) const {
        Words words = WordsOf(part.name);
        if (!_isSided)
            std::erase_if(words, IsSide);
        // An ending needs at least one more word before it: "* of mitral valve" has three words
        // and fits "Anterior leaflet of mitral valve" with five, but not a part called just "of
        // mitral valve". The comparison of sizes also keeps `std::equal` from running past the
        // shorter list.
        return _isEnd ? words.size() > _words.size() &&
                            std::equal(_words.rbegin(), _words.rend(), words.rbegin())
                      : words == _words;
    }

private:
    Words _words;
    bool _isEnd, _isSided;
};

// Entries lose the blanks around them, and empty ones are dropped: "a; ;b" gives two entries.
std::vector<std::string> ListOf(std::string_view text, char separator) {
    std::vector<std::string> list;
    for (const std::string_view entry : Split(text, separator)) {
        if (!Trimmed(entry).empty())
            list.emplace_back(Trimmed(entry));
    }
    return list;
}

std::string Joined(const std::vector<std::string>& texts) {
    std::string joined;
    for (const std::string& text : texts)
        joined += (joined.empty() ? "" : ",") + text;
    return joined;
}

/// The right one first.
std::vector<std::string> Candidates(const AuthoredQuestion& question) {
    std::vector<std::string> names = ListOf(question.wrong, ';');
    // Put in even when empty, so the list has at least one entry and `CheckOriginal` can subtract
    // one from its size.
    names.insert(names.begin(), question.right);
    return names;
}

// Stops at the first fault. What it ensures is needed later: `NameIn` reads the first letter of an
// answer, and `ElementOf` has room for five candidates.
Result<> CheckOriginal(const std::vector<AuthoredQuestion>& questions) {
    for (const AuthoredQuestion& question : questions) {
        const std::vector<std::string> names = Candidates(question);
        const std::size_t wrong = names.size() - 1;
        const std::vector<std::string> systems = ListOf(question.systems, ' ');
        const auto isSystem = [](const std::string& system) {
            return system.size() == 2 && ParseInt(system);
        };
        if (question.right.empty() || wrong < FewestWrong || wrong > MostWrong)
            return Error(question.id + " needs a right answer and three or four wrong ones");
        // This compares the spelling alone. Two different names for the same part come to light in
        // `Asked::PartsFor`, once there is a body.
        if (std::set<std::string>(names.begin(), names.end()).size() != names.size())
            return Error(question.id + " has the same answer twice");
        if (question.difficulty != "1" && question.difficulty != "2" && question.difficulty != "3")
            return Error(question.id + " has no difficulty from 1 to 3");
        if (systems.empty() || !std::ranges::all_of(systems, isSystem))
            return Error(question.id + " needs its systems, two digits each");
    }
    return {};
}

/// All questions of the original, each once, with their texts.
Result<> CheckTexts(const std::vector<AuthoredQuestion>& questions,
                    const std::vector<AuthoredQuestion>& original) {
    std::set<std::string> ids;
    for (const AuthoredQuestion& question : questions) {
        const auto other = std::ranges::find(original, question.id, &AuthoredQuestion::id);
        // With unknown and repeated ids refused here, the loop below has only to look for missing
        // ones.
        if (other == original.end() || !ids.insert(question.id).second)
            return Error("\"" + question.id + "\" is unknown or there twice");
        if (question.text.empty() || question.explanation.empty() ||
            question.question.empty() != other->question.empty())
            return Error(question.id + " lacks a text");
    }
    for (const AuthoredQuestion& question : original) {
        if (!ids.contains(question.id))
            return Error("it lacks " + question.id);
    }
    return {};
}

/// Empty where they have nothing in common, or not as many words.
std::string SharedWords(std::string_view left, std::string_view right) {
    // Compares words at the same place: "Left humerus" and "Right humerus" share "humerus".
    const std::vector<std::string_view> words = Split(left, ' '), others = Split(right, ' ');
    std::string shared;
    // The sizes are part of the condition, so lists of different length never enter the loop and
    // the result stays empty.
    for (std::size_t i = 0; words.size() == others.size() && i < words.size(); ++i) {
        if (words[i] == others[i])
            shared += (shared.empty() ? "" : " ") + std::string(words[i]);
    }
    return shared;
}

// Looks for the name as it stands, then for one made of its left and right forms, and falls back
// to the English name. A name that is listed but empty counts as missing.
std::string NameIn(const Names& names, const std::string& part) {
    const auto find = [&](const std::string& english) {
        const auto found = names.find(english);
        return found == names.end() ? std::string() : found->second;
    };
    const std::string name = find(part);
    if (!name.empty())
        return name;
    std::string inside = part;
    // `part` mustn't be empty. The cast is needed because `std::tolower` is undefined for negative
    // values, which a plain `char` may have.
    inside[0] = char(std::tolower(static_cast<unsigned char>(inside[0])));
    for (const std::string& sided : {inside, part}) { // "Left humerus", but "Left Achilles tendon"
        const std::string left = find("Left " + sided), right = find("Right " + sided);
        // One side alone won't do, since its name would still say which side it is.
        if (!left.empty() && !right.empty())
            return NameOfBoth(left, right);
    }
    return part;
}

/// The questions of one body.
class Asked {
public:
    // Keeps references, so the tables, source, shapes and views must outlive this object.
    Asked(const QuestionTables& tables, const BodySource& source, const BodyShapes& shapes,
          const std::vector<RegionalView>& views)
        : _tables(tables), _source(source), _shapes(shapes), _views(views) {}

    /// The parts for each candidate. None where the view doesn't show one of them.
    Result<std::vector<std::vector<std::string>>> PartsFor(const AuthoredQuestion& question) const {
        const auto view = std::ranges::find(_views, question.view, &RegionalView::id);
        if (view == _views.end())
            return Error("the body lacks the view " + question.view);
        std::vector<std::vector<std::string>> parts;
        std::set<std::string> taken;
        for (const std::string& name : Candidates(question)) {
            parts.push_back(PartsIn(*view, name));
            if (parts.back().empty())
                return Error(question.view + " doesn't show \"" + name + "\"");
            // One part inside the picture is enough; others of the same candidate may lie beside
            // it.
            if (std::ranges::none_of(parts.back(), [&](const std::string& part) {
                    return IsInPicture(*view, ShapesOf(part.substr(1), _shapes));
                }))
                return Error(question.view + " has \"" + name + "\" beside its picture");
            for (const std::string& part : parts.back()) {
                // Were "Humerus" right and "Left humerus" wrong, the left one would be both; such
                // a question is refused.
                if (!taken.insert(part).second)
                    return Error("\"" + name + "\" is also another answer");
            }
        }
        return parts;
    }

private:
    // In the order of the source's items, which decides the part that `ElementOf` takes for a
    // wrong answer.
    std::vector<std::string> PartsIn(const RegionalView& view, const std::string& name) const {
        std::vector<CalledLike> wanted{CalledLike(name)};
        if (const auto others = _tables.otherNames.find(name); others != _tables.otherNames.end())
            std::ranges::transform(others->second, std::back_inserter(wanted),
                                   [](const std::string& other) { return CalledLike(other); });
        std::vector<std::string> parts;
        for (const SourceItem& item : _source.Items()) {
            const auto isCalled = [&](const CalledLike& called) { return called(item); };
            if (!item.IsPart() || std::ranges::none_of(wanted, isCalled))
                continue;
            // The comma ends the id, so a longer id that begins alike doesn't match. Entries with
            // anything but "False" after it don't count.
            const std::string id = PartIdOf(item), solid = id + ",False";
            if (std::ranges::any_of(view.content.Parts,
                                    [&](const std::string& entry) { return entry.starts_with(solid); }))
                parts.push_back(id);
        }
        return parts;
    }

    const QuestionTables& _tables;
    const BodySource& _source;
    const BodyShapes& _shapes;
    const std::vector<RegionalView>& _views;
};

// `question` is the original, whose answers are in English; `texts` is the same question in the
// language of `names`.
QuestionElement ElementOf(const AuthoredQuestion& question, const AuthoredQuestion& texts,
                          const std::vector<std::vector<std::string>>& parts, const Names& names) {
    QuestionElement element;
    element.QuestionID = question.id;
    element.RegionalID = question.view;
    std::vector<std::string> systems = ListOf(question.systems, ' ');
    for (std::string& system : systems)
        system = "N" + system + "000000";
    element.BodySystemID = Joined(systems);
    element.QuestionStem = texts.text;
    element.QuestionLead = texts.question;
    element.Difficulty = question.difficulty;
    element.Rationale = texts.explanation;

    using Member = std::string QuestionElement::*;
    // In the order of `Candidates`, as the loop below uses one index for `Answers`, `parts` and
    // `candidates`.
    constexpr std::pair<Member, Member> Answers[] = {
        {&QuestionElement::DistractorCorrect, &QuestionElement::TextDistractorCorrect},
        {&QuestionElement::Distractor1, &QuestionElement::TextDistractor1},
        {&QuestionElement::Distractor2, &QuestionElement::TextDistractor2},
        {&QuestionElement::Distractor3, &QuestionElement::TextDistractor3},
        {&QuestionElement::Distractor4, &QuestionElement::TextDistractor4}};
    const std::vector<std::string> candidates = Candidates(question);
    for (std::size_t i = 0; i < parts.size(); ++i) {
        const auto& [id, text] = Answers[i];
        // `parts[i][0]` exists because `PartsFor` fails when a candidate has no part.
        element.*id = i == 0 ? Joined(parts[i]) : parts[i][0]; // only the right answer may be several parts
        element.*text = NameIn(names, candidates[i]);
    }
    return element;
}

} // namespace

Result<QuestionTables> QuestionTables::Read() {
    QuestionTables tables;
    for (const std::string& path : EmbeddedIn("content/quiz")) {
        const std::filesystem::path file(path);
        if (file.extension() != ".tsv")
            continue;
        const std::string text = ReadEmbedded(path).value_or("");
        if (file.stem() != PartsTable) {
            // The file's name without its extension is the language, and the same key later finds
            // the names in `MakeQuestionFiles`.
            tables.languages[file.stem().string()] = ReadRows<AuthoredQuestion>(text);
            continue;
        }
        for (const OtherNames& row : ReadRows<OtherNames>(text))
            tables.otherNames[row.name] = ListOf(row.others, ',');
    }
    const std::vector<AuthoredQuestion> original = tables.languages[Original];
    // `emplace` changes nothing if a table for Latin has been read.
    tables.languages.emplace("Latin", original); // there the answers alone are in Latin
    if (const Result<> sound = CheckOriginal(original); !sound)
        return Error(Folder + std::string(Original) + ".tsv: " + sound.Why());
    // The original goes through this as well, which finds repeated ids and missing texts in it.
    for (const auto& [language, questions] : tables.languages) {
        if (const Result<> sound = CheckTexts(questions, original); !sound)
            return Error(Folder + language + ".tsv: " + sound.Why());
    }
    return tables;
}

// Fails only without an English table. A question that doesn't suit the body is left out in all
// languages alike, and `lacking` says why.
Result<QuestionFiles> MakeQuestionFiles(const QuestionTables& tables, const BodySource& source,
                                        const BodyShapes& shapes, const std::vector<RegionalView>& views,
                                        const std::map<std::string, Names>& names) {
    const auto original = tables.languages.find(Original);
    if (original == tables.languages.end())
        return Error("There are no questions in English");
    QuestionFiles files;
    // A language gets its document with the first question that is kept; if none is,
    // `files.documents` stays empty.
    std::map<std::string, QuestionDocument> documents;
    const Asked asked(tables, source, shapes, views);
    for (const AuthoredQuestion& question : original->second) {
        const auto parts = asked.PartsFor(question);
        if (!parts) {
            files.lacking.push_back("Question " + question.id + " is left out: " + parts.Why());
            continue;
        }
        for (const auto& [language, questions] : tables.languages) {
            // Found for certain in tables that passed `CheckTexts`, hence no test before `*texts`.
            const auto texts = std::ranges::find(questions, question.id, &AuthoredQuestion::id);
            const auto known = names.find(language);
            // Without names for a language, `NameIn` gives the English ones.
            documents[language].Question.push_back(
                ElementOf(question, *texts, *parts, known == names.end() ? Names() : known->second));
        }
    }
    for (const auto& [language, document] : documents)
        files.documents[language] = ToXml(document, "Questions", {.indent = 1});
    return files;
}

// Keeps what the names of both sides share, clause by clause. "Band, am linken Knie" and "Band, am
// rechten Knie" give "Band, am Knie", since their second clauses end alike.
std::string NameOfBoth(std::string_view left, std::string_view right) {
    const std::vector<std::string_view> clauses = Split(left, ','), others = Split(right, ',');
    std::string name = clauses.size() == others.size() ? SharedWords(clauses[0], others[0]) : "";
    for (std::size_t i = 1; !name.empty() && i < clauses.size(); ++i) {
        // "Kahnbein der Hand, links": a clause that ends with the side tells nothing else.
        if (Split(clauses[i], ' ').back() == Split(others[i], ' ').back())
            name += ", " + SharedWords(clauses[i], others[i]);
    }
    // If the numbers of clauses differ or the first clauses share nothing, the left name serves
    // whole. Otherwise a capital is needed, as the first word may have gone: "humerus" becomes
    // "Humerus".
    return name.empty() ? std::string(left) : WithCapital(name);
}

} // namespace Content
