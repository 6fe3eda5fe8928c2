"use strict";
// The browser's headset: "Enter VR" beside the program, and what the program asks of a session
// (engine/xr/browser/DeviceHeadset.cpp).

const EnterVr = document.getElementById("headset");

// The program takes them out again in the same order.
class Numbers extends Array {
    pose({position, orientation}) {
        this.push(position.x, position.y, position.z, orientation.x, orientation.y, orientation.z, orientation.w);
    }
    // Preceded by 1, or 0 alone where there is none.
    poseIfAny(pose) {
        this.push(pose ? 1 : 0);
        if (pose)
            this.pose(pose.transform);
    }
    text(text) {
        this.push(text.length, ...Array.from(text, letter => letter.charCodeAt(0)));
    }
}

class Headset {
    constructor(canvas) {
        this.canvas = canvas;
        this.mode = ""; // none: there is no headset
        this.isRoomUnfit = false; // to be shown
        this.session = null;
        this.frame = null; // only while it lasts
        this.viewer = null; // where the frame's eyes are; none: the head isn't seen
        this.planes = new WeakMap(); // their numbers
        this.lastPlane = 0;
        // Else the headset may hang on another graphics device than the program draws with.
        const getContext = canvas.getContext;
        canvas.getContext = (kind, wishes) => getContext.call(canvas, kind, {...wishes, xrCompatible: true});
        EnterVr.querySelector("button").onclick = () => this.enter();
    }

    // Once the program runs. Only a session that can show the user's own room does both; it can't be changed later.
    async offer() {
        navigator.xr.ondevicechange = () => this.offer();
        const offers = mode => navigator.xr.isSessionSupported(mode).catch(() => false);
        const [virtual, augmented] = await Promise.all(["immersive-vr", "immersive-ar"].map(offers));
        this.mode = !virtual ? "" : augmented && !this.isRoomUnfit ? "immersive-ar" : "immersive-vr";
        EnterVr.hidden = !this.mode || this.session !== null;
    }

    async enter() {
        const tell = sentence => EnterVr.querySelector("p").textContent = sentence;
        const button = EnterVr.querySelector("button");
        tell("");
        button.disabled = true;
        try {
            await this.begin(await this.request());
        } catch (failure) {
            tell(`The headset doesn’t show the atlas (${failure.message}).`);
        }
        button.disabled = false;
        this.canvas.focus();
    }

    async request() {
        const wishes = {requiredFeatures: ["local-floor"], optionalFeatures: ["hand-tracking", "plane-detection"]};
        const session = await navigator.xr.requestSession(this.mode, wishes);
        // Phones show the room on their screen, and some glasses can't cover it.
        if (this.mode === "immersive-vr" || (session.interactionMode !== "screen-space" && session.environmentBlendMode !== "additive"))
            return session;
        this.isRoomUnfit = true;
        await session.end();
        this.mode = "immersive-vr";
        return navigator.xr.requestSession(this.mode, wishes);
    }

    async begin(session) {
        try {
            const gl = this.gl = this.canvas.getContext("webgl2");
            await gl.makeXRCompatible();
            this.floor = await session.requestReferenceSpace("local-floor");
            this.floor.onreset = () => this.turns = true; // the user tells it where ahead is
            // The program's picture is finished, and can only be copied where there is one sample a pixel.
            this.layer = new XRWebGLLayer(session, gl, {antialias: false, depth: false, stencil: false});
            session.updateRenderState({baseLayer: this.layer, depthNear: 0.05, depthFar: 1000});
        } catch (failure) {
            session.end().catch(() => {});
            throw failure;
        }
        session.addEventListener("end", () => {
            this.session = null;
            this.offer();
        });
        this.session = session;
        EnterVr.hidden = true;
        session.requestAnimationFrame((time, frame) => this.step(frame));
    }

    // The program makes one of its frames.
    step(frame) {
        const {session} = this;
        if (!session)
            return;
        session.requestAnimationFrame((time, next) => this.step(next));
        this.frame = frame;
        this.viewer = frame.getViewerPose(this.floor);
        try {
            Module._MakeFrame();
        } finally {
            this.frame = null;
        }
    }

    // What is always known, and behind it what only a frame tells.
    read() {
        const {session, frame, viewer} = this, told = new Numbers();
        const turns = frame !== null && this.turns; // as if putting it on anew
        told.push(session.visibilityState !== "hidden" && !turns, session.visibilityState === "visible",
            session.environmentBlendMode === "alpha-blend", frame !== null);
        if (!frame)
            return told;
        this.turns = false;
        told.poseIfAny(viewer);
        const views = viewer?.views ?? [];
        told.push(views.length);
        for (const view of views) {
            const {width, height} = this.layer.getViewport(view);
            told.push(width, height);
            told.pose(view.transform);
            told.push(...view.projectionMatrix);
        }
        ["right", "left"].forEach(side => this.readHand(side, told));
        this.readPlanes(told);
        return told;
    }

    // Eyes that look and fingers that tap are no hands.
    sourceAt(side) {
        const sources = [...this.session.inputSources].filter(source => source.handedness === side && source.targetRayMode === "tracked-pointer");
        return sources.find(source => !source.hand) ?? sources[0];
    }

    readHand(side, told) {
        const source = this.sourceAt(side), {hand, gamepad} = source ?? {};
        told.push(!source ? 0 : hand ? 1 : 2);
        if (hand) {
            for (const joint of hand.values()) {
                const pose = this.frame.getJointPose(joint, this.floor);
                told.poseIfAny(pose);
                told.push(pose?.radius ?? 0);
            }
        } else if (source) {
            const aim = this.frame.getPose(source.targetRaySpace, this.floor);
            told.poseIfAny(aim);
            told.poseIfAny(source.gripSpace ? this.frame.getPose(source.gripSpace, this.floor) : aim);
            const buttons = gamepad?.buttons ?? [], axes = gamepad?.axes ?? [];
            const stick = axes.length >= 4 ? {axis: 2, button: 3} : {axis: 0, button: 2}; // or the pad in its place
            told.push(buttons[0]?.value ?? 0, buttons[1]?.value ?? 0, axes[stick.axis] ?? 0, axes[stick.axis + 1] ?? 0,
                ...[4, 5, stick.button].map(i => buttons[i]?.pressed ?? false));
        }
    }

    readPlanes(told) {
        const found = [...this.frame.detectedPlanes ?? []].map(plane => [plane, this.frame.getPose(plane.planeSpace, this.floor)])
            .filter(([, pose]) => pose);
        told.push(found.length);
        for (const [plane, pose] of found) {
            if (!this.planes.has(plane))
                this.planes.set(plane, ++this.lastPlane);
            told.push(this.planes.get(plane));
            told.pose(pose.transform);
            for (const axis of ["x", "z"]) {
                const places = plane.polygon.map(point => point[axis]);
                told.push(Math.min(...places), Math.max(...places));
            }
            told.text(plane.semanticLabel ?? "");
        }
    }

    // The program has bound its picture for reading: both eyes side by side, the top row first.
    show(width, height, isOverRoom) {
        const {gl, frame, layer, viewer} = this;
        if (!frame || !viewer)
            return;
        gl.bindFramebuffer(gl.DRAW_FRAMEBUFFER, layer.framebuffer);
        viewer.views.forEach((view, i) => {
            const to = layer.getViewport(view), share = width / viewer.views.length;
            gl.blitFramebuffer(i * share, 0, (i + 1) * share, height, to.x, to.y + to.height, to.x + to.width, to.y,
                gl.COLOR_BUFFER_BIT, gl.NEAREST);
        });
        if (isOverRoom || this.session.environmentBlendMode === "opaque")
            return;
        gl.colorMask(false, false, false, true);
        gl.clearBufferfv(gl.COLOR, 0, [0, 0, 0, 1]);
        gl.colorMask(true, true, true, true);
    }

    vibrate(side, strength, seconds) {
        this.sourceAt(side)?.gamepad?.hapticActuators?.[0]?.pulse(strength, seconds * 1000);
    }
}

if (navigator.xr && isHeadset)
    Module.headset = new Headset(Module.canvas);
