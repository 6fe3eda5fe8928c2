#pragma once

namespace Engine {

/// With 4 samples a pixel edges are smooth.
enum class Samples { One, Four };

/// Where meshes are drawn: a picture and a mask over the same depths.
class MeshTargets {
public:
    MeshTargets() = default;
    MeshTargets(const MeshTargets&) = delete;
    ~MeshTargets();

    void Resize(int width, int height);
    /// Its memory, which is the most that the device needs on fine screens.
    void Free();
    void BindPicture(Samples samples) { Bind(_picture, samples); }
    void BindMask(Samples samples);
    /// Puts the mean of the samples into the textures, within the present scissors.
    void ResolvePicture(Samples samples) { Resolve(_picture, samples); }
    void ResolveMask(Samples samples) { Resolve(_mask, samples); }
    /// So that shaders can read them while they draw here; of several samples one. Leaves another target
    /// bound.
    void CopyDepths(Samples samples);
    /// The same, for as long as the picture.
    void KeepDepths(Samples samples);
    /// Then there is nothing to copy.
    void SetHasDepths(bool hasDepths) { _hasDepths = hasDepths; }
    /// A clear picture for the rays through volumes, each of which stands for some pixels along both sides.
    /// The threads of a software driver take a square of 64 pixels each, and most would soon be idle, so it
    /// is kept in strips, one at the beginning of each row of squares.
    struct Strips {
        static constexpr int Apart = 64;
        int width, height; // of the whole picture
        /// Without one more of the neighbours at each side. In a large picture there are squares enough.
        int Rows() const { return (height <= 360 ? 16 : height <= 720 ? 32 : Apart) - 2; }
        int Count() const { return (height + Rows() - 1) / Rows(); }
        /// How far the rows of one lie from where they are in the whole.
        int RowsAside(int strip) const { return strip * (Apart - Rows()) + 1; }
    };
    /// Binds it, and copies the depths for it. For one sample only.
    Strips BindRays(int pixels);
    /// Binds the mean of several pictures. With the first one of them it begins as a copy of the picture.
    void BindMean(bool begins);
    /// Those copied last; 0 before.
    unsigned CopiedDepths() const { return _copiedDepths; }
    unsigned KeptDepths() const { return _keptCopy.texture; }
    unsigned Picture() const { return _picture.texture; }
    unsigned Rays() const { return _rays.texture; }
    unsigned Mean() const { return _mean.texture; }
    unsigned Mask() const { return _mask.texture; }

private:
    struct Layer {
        unsigned sampled = 0, samples = 0; // the framebuffer with 4 samples a pixel and its memory
        unsigned single = 0, texture = 0;
        bool hasDepths = false; // with one sample a pixel, which few devices need
    };
    void Make(Layer& layer, unsigned format);
    /// Without samples and depths.
    static void MakePlain(Layer& layer, unsigned format, int width, int height);
    void Bind(Layer& layer, Samples samples);
    void Resolve(const Layer& layer, Samples samples);
    /// A framebuffer over a texture for depths, made when first needed.
    struct Copy {
        unsigned framebuffer = 0, texture = 0;
        bool isClear = false;
    };
    void CopyDepths(unsigned from, Copy& copy, int width, int height);

    int _width = 0, _height = 0;
    unsigned _sampledDepths = 0, _depths = 0;
    Copy _copy, _roughCopy, _keptCopy;
    bool _hasDepths = true;
    int _pixelsOfRay = 0;
    unsigned _copiedDepths = 0; // one of their textures
    Layer _picture, _mask, _rays, _mean;
};

} // namespace Engine
