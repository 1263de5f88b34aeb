import { createDeferred } from "@/base/deferred";
import type { Loudspeaker } from "./loudspeaker";
import { toSoundFile, type AudioPlaybackSource } from "./sound-file";

/** How long before its end a sound is done, in seconds: enough to prepare the next one. */
const HEAD_START = 0.08;
/** How long the browser may take to let the page sound, in milliseconds. */
const LONGEST_WAKING = 1000;

class WebLoudspeaker implements Loudspeaker {
  #context: AudioContext | null = null;
  #sounding = new Set<() => void>();
  /** In the context's time. */
  #endsAt = 0;

  async play(sound: AudioPlaybackSource): Promise<void> {
    const context = (this.#context ??= new AudioContext());
    const sounding = this.#sounding;
    const [source] = await Promise.all([toSource(context, sound), wake(context)]);
    // Stopped before it began.
    if (sounding !== this.#sounding) return;
    const { promise, resolve } = createDeferred();
    const startsAt = Math.max(context.currentTime, this.#endsAt);
    this.#endsAt = startsAt + (source.buffer?.duration ?? 0);
    // Pages in the background have slow timers, but a silent sound of the right length ends in time.
    const timer = new ConstantSourceNode(context, { offset: 0 });
    timer.addEventListener("ended", () => resolve());
    timer.connect(context.destination);
    timer.start(startsAt);
    timer.stop(Math.max(startsAt, this.#endsAt - HEAD_START));
    source.connect(context.destination);
    source.start(startsAt);
    const stop = () => {
      source.stop();
      resolve();
    };
    sounding.add(stop);
    source.addEventListener("ended", () => sounding.delete(stop));
    await promise;
  }

  stop(): void {
    const sounding = this.#sounding;
    this.#sounding = new Set();
    this.#endsAt = 0;
    for (const stop of sounding) stop();
  }

  async close(): Promise<void> {
    this.stop();
    const context = this.#context;
    this.#context = null;
    await context?.close();
  }
}

async function toSource(context: AudioContext, sound: AudioPlaybackSource): Promise<AudioBufferSourceNode> {
  return new AudioBufferSourceNode(context, { buffer: await context.decodeAudioData(await toSoundFile(sound)) });
}

/** Browsers play no sound in a page that was not touched yet, and keep it waiting without an error. */
async function wake(context: AudioContext): Promise<void> {
  if (context.state === "running") return;
  const { promise, reject } = createDeferred<never>();
  const refuse = () => reject(new Error("The browser plays no sound before the page has been touched."));
  const timer = setTimeout(refuse, LONGEST_WAKING);
  await Promise.race([context.resume(), promise]).finally(() => clearTimeout(timer));
}

export const createLoudspeaker = (): Loudspeaker => new WebLoudspeaker();
