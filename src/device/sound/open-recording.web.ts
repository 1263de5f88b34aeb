import { createDeferred } from "@/base/deferred";
import type { OpenRecording } from "./microphone";

/**
 * Runs beside the page, on the thread that records, so that a busy page loses no sound. Any message to it asks for what
 * is left, after which it says null.
 */
const recorder = `registerProcessor("recorder", class extends AudioWorkletProcessor {
  samples = new Float32Array(128 * Math.ceil(sampleRate / 16 / 128));
  length = 0;
  isRecording = true;
  constructor() {
    super();
    this.port.onmessage = () => {
      this.isRecording = false;
      this.send();
      this.port.postMessage(null);
    };
  }
  send() {
    if (this.length > 0) this.port.postMessage(this.samples.slice(0, this.length));
    this.length = 0;
  }
  process([[channel]]) {
    if (!this.isRecording || !channel) return this.isRecording;
    if (this.length + channel.length > this.samples.length) this.send();
    this.samples.set(channel, this.length);
    this.length += channel.length;
    return true;
  }
})`;

/** How long the recording thread may take to hand over the rest, in milliseconds. */
const LONGEST_FAREWELL = 500;

async function connectRecorder(context: AudioContext, stream: MediaStream): Promise<MessagePort> {
  const address = URL.createObjectURL(new Blob([recorder], { type: "text/javascript" }));
  try {
    await context.audioWorklet.addModule(address);
  } finally {
    URL.revokeObjectURL(address);
  }
  const node = new AudioWorkletNode(context, "recorder", { channelCount: 1, channelCountMode: "explicit" });
  context.createMediaStreamSource(stream).connect(node);
  // Nothing is heard of it, but browsers only run what is connected to the loudspeaker.
  node.connect(context.destination);
  return node.port;
}

export const openRecording: OpenRecording = async ({ onSamples, onEnd }) => {
  // Browsers keep it from pages that come over plain http from another machine.
  if (!("mediaDevices" in navigator)) throw new DOMException("This page may not record.", "SecurityError");
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true, autoGainControl: true },
  });
  // With larger pieces at a time a busy machine leaves no gaps.
  const context = new AudioContext({ latencyHint: "playback" });
  const close = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  try {
    const port = await connectRecorder(context, stream);
    const handedOver = createDeferred();
    port.addEventListener("message", ({ data }: MessageEvent<Float32Array | null>) => {
      if (data) onSamples(data, context.sampleRate);
      else handedOver.resolve();
    });
    port.start();
    stream.getAudioTracks()[0]?.addEventListener("ended", onEnd);
    return {
      async stop() {
        close();
        port.postMessage("stop");
        const timer = setTimeout(handedOver.resolve, LONGEST_FAREWELL);
        await handedOver.promise;
        clearTimeout(timer);
        port.close();
        await context.close();
      },
    };
  } catch (error) {
    close();
    await context.close();
    throw error;
  }
};
