#include "authoring/body/Surfaces.h"

#include <algorithm>
#include <cctype>

namespace Content {

namespace {

constexpr std::string_view OfSystems[] = {"bone",    "tendon", "muscle",  "artery", "vein",
                                          "lymph",   "nerve",  "heart",   "lung",   "gland",
                                          "stomach", "kidney", "genital", "eye",    "skin"};

constexpr std::string_view LiverPiece = "hepatovenous segment";

/// The first word that a name holds decides.
constexpr struct {
    std::string_view word, surface;
} ByName[] = {
    {" cavity of ", "chamber"},
    {"hair", "hair"},
    {"eyebrow", "hair"},
    {"external ear", "skin"},
    {"eyelid", "skin"},
    {" artery", "artery"},
    {" vein ", "vein"},
    {"epiglottis", "cartilage"},
    {"tooth", "enamel"},
    {"cartilage", "cartilage"},
    {"intervertebral", "cartilage"},
    {"meniscus", "cartilage"},
    {"disc of", "cartilage"},
    {"tendon", "tendon"},
    {"aponeurosis", "tendon"},
    {"fascia ", "tendon"},
    {"retinaculum", "tendon"},
    {"iliotibial", "tendon"},
    {"ligament", "tendon"},
    {" cornea ", "cornea"},
    {"anterior chamber", "cornea"},
    {"vitreous", "cornea"},
    {" iris ", "iris"},
    {" lens ", "pupil"},
    {"ventricles of the brain", "ventricle"},
    {"lateral ventricle", "ventricle"},
    {"third ventricle", "ventricle"},
    {"fourth ventricle", "ventricle"},
    {"cerebral aqueduct", "ventricle"},
    {"midbrain", "whitematter"},
    {"brain", "brain"},
    {"gyrus", "brain"},
    {"gyri ", "brain"},
    {"cuneus", "brain"},
    {"white matter", "whitefibres"},
    {"corpus callosum", "whitefibres"},
    {"fornix", "whitematter"},
    {"septum pellucidum", "brain"},
    {"lobe of cereb", "brain"},
    {"cerebell", "cerebellum"},
    {"medulla", "whitematter"},
    {" pons ", "whitematter"},
    {"thalam", "greymatter"},
    {"hippocampus", "greymatter"},
    {"amygdala", "greymatter"},
    {"insula ", "brain"},
    {"putamen", "greymatter"},
    {"pallidus", "greymatter"},
    {"mammillary", "brain"},
    {"occipital lobe", "brain"},
    {"parietal lobule", "brain"},
    {"internal capsule", "brain"},
    {"geniculate", "greymatter"},
    {"colliculus", "greymatter"},
    {"nucleus", "greymatter"},
    {"trachea", "airway"},
    {"bronch", "airway"},
    {"larynx", "airway"},
    {"biliary", "gallbladder"},
    {"hepatic duct", "gallbladder"},
    {"cystic duct", "gallbladder"},
    {"duct of caudate", "gallbladder"},
    {"liver", "liver"},
    {LiverPiece, "liver"},
    {"gallbladder", "gallbladder"},
    {"bile duct", "gallbladder"},
    {"intestin", "intestine"},
    {"colon", "colon"},
    {"duoden", "intestine"},
    {"jejun", "intestine"},
    {"ileum", "intestine"},
    {"rectum", "colon"},
    {"caecum", "colon"},
    {"appendix", "colon"},
    {"anal canal", "colon"},
    {" tongue ", "tongue"},
    {"pancreas", "gland"},
    {"salivary", "gland"},
    {"parotid", "gland"},
    {"spleen", "spleen"},
    {"thymus", "gland"},
    {"urinary bladder", "bladder"},
    {"ureter", "duct"},
    {" gland ", "gland"},
};

/// Wherever they run, they look like their system. Pieces of the liver stand among the veins.
bool IsVessel(const SourceItem& item, std::string_view name) {
    return item.id >= "04" && item.id < "06" && name.find(LiverPiece) == name.npos;
}

} // namespace

std::string SurfaceOf(const SourceItem& item) {
    if (!item.surface.empty())
        return item.surface;
    std::string name = " " + item.name + " ";
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    if (!IsVessel(item, name)) {
        for (const auto& [word, surface] : ByName) {
            if (name.find(word) != std::string::npos)
                return std::string(surface);
        }
    }
    return std::string(OfSystems[(item.id[0] - '0') * 10 + item.id[1] - '1']);
}

} // namespace Content
