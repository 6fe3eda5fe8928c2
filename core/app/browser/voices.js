"use strict";
// Where the browser takes and gives sound, on its own thread: between a microphone or speakers and the samples that
// engine/voice/browser/VoiceDevice.cpp shares with it.

class SharedSamples extends AudioWorkletProcessor {
    constructor({processorOptions: {memory, place, size}}) {
        super();
        this.counts = new Uint32Array(memory, place, 2); // written and taken so far
        this.samples = new Float32Array(memory, place + 8, size);
    }

    get written() { return Atomics.load(this.counts, 0); }
    get taken() { return Atomics.load(this.counts, 1); }
    get waiting() { return (this.written - this.taken) >>> 0; }
}

registerProcessor("microphone", class extends SharedSamples {
    process([[heard]]) {
        const {samples, written} = this;
        if (heard && this.waiting + heard.length <= samples.length) {
            heard.forEach((sample, i) => samples[(written + i) % samples.length] = sample);
            Atomics.store(this.counts, 0, written + heard.length);
        }
        return true;
    }
});

registerProcessor("speakers", class extends SharedSamples {
    process(_, [[played]]) {
        const {samples, taken} = this;
        if (this.waiting >= played.length) {
            for (let i = 0; i < played.length; ++i)
                played[i] = samples[(taken + i) % samples.length];
            Atomics.store(this.counts, 1, taken + played.length);
        }
        return true;
    }
});
