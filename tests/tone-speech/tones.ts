/**
 * A language of tones, for tests that speak: each word is two tones at once, with a pause behind it. A piece of sound
 * that got lost, came twice or has the wrong pitch makes other words of it, or none.
 */
const low = [420, 560, 700, 840];
const high = [1200, 1500, 1800, 2100];
const words = "zero one two three four five six seven eight nine ten stop go yes no hello".split(" ");

const TONE = 0.2;
const PAUSE = 0.12;
/** How finely the listener looks, in seconds. */
const STEP = 0.01;

/** A word that the language lacks is spoken as another one, by its length. */
function toWord(word: string): string {
  const known = word.toLowerCase().replace(/\W/g, "");
  return words.includes(known) ? known : words[word.length % words.length]!;
}

/** What `listen` will hear of this text. */
export function translate(text: string): string {
  return text.split(/\s+/).filter(Boolean).map(toWord).join(" ");
}

/** One channel, 16 bits little-endian. */
export function speak(text: string, rate: number): Buffer {
  const said = translate(text).split(" ").filter(Boolean);
  const pcm = Buffer.alloc(Math.round(said.length * (TONE + PAUSE) * rate) * 2);
  said.forEach((word, place) => {
    const number = words.indexOf(word);
    const start = Math.round(place * (TONE + PAUSE) * rate);
    for (let at = 0; at < TONE * rate; at += 1) {
      const time = (2 * Math.PI * at) / rate;
      const wave = Math.sin(low[number >> 2]! * time) + Math.sin(high[number & 3]! * time);
      pcm.writeInt16LE(Math.round(6000 * wave), (start + at) * 2);
    }
  });
  return pcm;
}

/** "?" stands for what is no word. */
export function listen(pcm: Buffer, rate: number): string {
  const size = Math.round(STEP * 2 * rate);
  const heard: { word: string; steps: number }[] = [];
  for (let at = 0; at + size * 2 <= pcm.length; at += Math.round(STEP * rate) * 2) {
    const word = hear(
      Array.from({ length: size }, (_, index) => pcm.readInt16LE(at + index * 2)),
      rate,
    );
    const last = heard.at(-1);
    if (last?.word === word) last.steps += 1;
    else heard.push({ word, steps: 1 });
  }
  const expected = TONE / STEP;
  return heard
    .filter(({ word, steps }) => word && steps > 3)
    .map(({ word, steps }) => (Math.abs(steps - expected) <= 5 ? word : "?"))
    .join(" ");
}

/** The two strongest tones of a moment; an empty text for silence. */
function hear(samples: number[], rate: number): string {
  const power = samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length;
  if (power < 200 ** 2) return "";
  const strengthOf = (frequency: number) => {
    let [real, imaginary] = [0, 0];
    samples.forEach((sample, at) => {
      const angle = (2 * Math.PI * frequency * at) / rate;
      real += sample * Math.cos(angle);
      imaginary += sample * Math.sin(angle);
    });
    return (real * real + imaginary * imaginary) / samples.length ** 2 / power;
  };
  const strongest = (tones: number[]) => {
    const strengths = tones.map(strengthOf);
    const best = Math.max(...strengths);
    return best > 0.08 ? strengths.indexOf(best) : -1;
  };
  const [first, second] = [strongest(low), strongest(high)];
  return first < 0 || second < 0 ? "?" : words[first * 4 + second]!;
}
