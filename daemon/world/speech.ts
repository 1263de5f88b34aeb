/** Samples have 16 bits and come 24,000 a second. */
const sampleRate = 24_000;
const loudness = 8000;
const secondsPerWord = 0.1;

/** Whether somebody speaks in a piece of sound with samples of 16 bits. */
export function hasSpeech(pcm: Buffer): boolean {
  for (let at = 0; at + 1 < pcm.length; at += 2) if (Math.abs(pcm.readInt16LE(at)) > loudness / 10) return true;
  return false;
}

/** In place of a voice: a tone for each word, higher and lower. */
export function say(text: string): Buffer {
  const words = text.split(/\s+/).slice(0, 20);
  const length = Math.round(sampleRate * secondsPerWord);
  const pcm = Buffer.alloc(words.length * length * 2);
  words.forEach((word, index) => {
    const frequency = 200 + 20 * (word.length % 10);
    for (let sample = 0; sample < length; sample += 1) {
      const fade = Math.sin((Math.PI * sample) / length);
      const wave = Math.sin((2 * Math.PI * frequency * sample) / sampleRate);
      pcm.writeInt16LE(Math.round(loudness * fade * wave), (index * length + sample) * 2);
    }
  });
  return pcm;
}
