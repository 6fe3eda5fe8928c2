#pragma once

#include "scenes/SceneXML.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// A question about a workspace: which of its parts are right answers.
struct AnatomyQuestionData {
    std::vector<std::string> _PossibleAnswers; // their ids
    SceneXML _SceneXml;
    RECORD(AnatomyQuestionData, _PossibleAnswers, _SceneXml)
};

/// What lists show of a question.
struct AnatomyQuestionMetaData {
    std::string _QuestionName;
    std::vector<std::uint8_t> _ImageBytes; // a PNG
    RECORD(AnatomyQuestionMetaData, _QuestionName, _ImageBytes)
};

/// An error as for scenes.
Engine::Result<AnatomyQuestionData> ReadQuestion(std::string_view document);

} // namespace Brantor::Anatomy
