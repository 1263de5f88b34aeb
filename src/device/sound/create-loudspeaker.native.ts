/*
 * Plays each sound by writing it to a cache file and giving that file its own player. A call to
 * `play` waits on a promise that the player's status or `stop` settles, and then removes player
 * and file, whatever the outcome.
 */
import { createAudioPlayer } from "expo-audio";
import { File, Paths } from "expo-file-system";
import { createDeferred } from "@/base/deferred";
import { newId } from "@/base/random";
import type { Loudspeaker } from "./loudspeaker";
import { toSoundFile, type AudioPlaybackSource } from "./sound-file";

/** Phones play files only. */
async function writeFile(sound: AudioPlaybackSource): Promise<File> {
  const bytes = new Uint8Array(await toSoundFile(sound));
  // "audio/mpeg" gives "mp3". Bare samples with a rate do not match and get "wav", which is what
  // `toSoundFile` has made of them.
  const [, format = "wav"] = /^audio\/(?!pcm)(\w+)/.exec(sound.type) ?? [];
  const file = new File(Paths.cache, `ruvak-${newId()}.${format === "mpeg" ? "mp3" : format}`);
  await file.write(bytes);
  return file;
}

class NativeLoudspeaker implements Loudspeaker {
  #sounding = new Set<() => void>();

  async play(sound: AudioPlaybackSource): Promise<void> {
    const sounding = this.#sounding;
    const file = await writeFile(sound);
    const { promise, resolve, reject } = createDeferred();
    const player = createAudioPlayer({ uri: file.uri });
    try {
      // Stopped before it began.
      if (sounding !== this.#sounding) return;
      player.addListener("playbackStatusUpdate", ({ didJustFinish, error }) => {
        if (didJustFinish) resolve();
        if (error) reject(new Error(error));
      });
      sounding.add(resolve);
      player.play();
      await promise;
    } finally {
      sounding.delete(resolve);
      player.remove();
      file.delete();
    }
  }

  stop(): void {
    const sounding = this.#sounding;
    // A new set, not a cleared one: a `play` still writing its file sees that its set was
    // replaced, and ends without a sound.
    this.#sounding = new Set();
    for (const stop of sounding) stop();
  }

  async close(): Promise<void> {
    this.stop();
  }
}

export const createLoudspeaker = (): Loudspeaker => new NativeLoudspeaker();
