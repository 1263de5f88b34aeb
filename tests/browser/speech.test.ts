/*
 * Tests dictation and voice mode with sound that really passes through the browser. Words are
 * turned into tones, played to a fake microphone from a file, and understood by a speech service
 * that knows the same tones. Patches in the page record its microphones and sounds, so the tests
 * can tell whether a microphone is still open and what was heard. The browser is shared by the
 * tests of this file, while each page gets its own patches.
 */
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { chromium, type Page } from "playwright-core";
import { inject, vi } from "vitest";
import { Speech } from "../../daemon/world/speech/speech.ts";
import { quietChromium } from "../../scripts/find-chromium.ts";
import { buildWavFile } from "../../src/base/wav-file.ts";
import { toneSpeech } from "../tone-speech/commands.ts";
import { listen, speak, translate } from "../tone-speech/tones.ts";
import { appTest } from "./page-test.ts";

const said = "one two three four five six";

/** A busy machine records gaps, which cost a word here and there. A piece lost on every way costs nearly all. */
const isUnderstood = (text: string) => said.split(" ").filter((word) => text.includes(word)).length >= 4;

/** In a browser whose microphone hears these words each time it is opened, and then nothing. */
const speechTest = appTest.extend({
  browser: [
    // oxlint-disable-next-line no-empty-pattern -- the runner reads the names of the fixtures that are needed
    async ({}, give) => {
      const folder = await mkdtemp(join(tmpdir(), "ruvak-"));
      const recording = join(folder, "said.wav");
      const rate = 48_000;
      // At two bytes a sample this is 24,000 samples, or half a second. One such piece goes before
      // the words and two after them.
      const silence = Buffer.alloc(rate);
      await writeFile(recording, buildWavFile(Buffer.concat([silence, speak(said, rate), silence, silence]), rate));
      // The flags grant the microphone without asking and feed it from the file. The ending
      // "%noloop" plays the file once, or the words would come again and again.
      const browser = await chromium.launch({
        executablePath: inject("chromium"),
        args: [
          ...quietChromium,
          "--use-fake-ui-for-media-stream",
          "--use-fake-device-for-media-stream",
          `--use-file-for-fake-audio-capture=${recording}%noloop`,
        ],
      });
      await give(browser);
      await browser.close();
      // Removed after the browser has closed, since that reads the recording from here.
      await rm(folder, { recursive: true });
    },
    { scope: "file" },
  ],
});

interface Heard {
  microphones: MediaStreamTrack[];
  sounds: AudioBuffer[];
}

/** Remembers what the page records with, and what it plays. */
async function listenToPage(page: Page) {
  // Whoever talks with an agent keeps the screen awake.
  await page.context().grantPermissions(["microphone", "screen-wake-lock"]);
  // Runs before the page's own scripts at every load, so the app can't get hold of the unpatched
  // functions. A reload starts with empty lists.
  await page.addInitScript(() => {
    const heard: Heard = { microphones: [], sounds: [] };
    Object.assign(globalThis, { heard });
    const { mediaDevices } = navigator;
    // Bound, because the browser's function fails when it is called without its object.
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      heard.microphones.push(...stream.getTracks());
      return stream;
    };
    const play = AudioBufferSourceNode.prototype;
    const start = Object.getOwnPropertyDescriptor(play, "start")!.value as typeof play.start;
    // No arrow function, as "this" must be the node that is played. The original start gets the
    // same arguments, so the sound is still played on time.
    play.start = function (...times) {
      if (this.buffer) heard.sounds.push(this.buffer);
      start.apply(this, times);
    };
  });
  return {
    countOpenMicrophones: () =>
      page.evaluate(() => {
        // This function runs in the page and can't reach variables of the test, so it fetches the
        // list from the global object.
        const { heard } = globalThis as unknown as { heard: Heard };
        // A track that was stopped reads "ended", so "live" counts the microphones still open.
        return heard.microphones.filter(({ readyState }) => readyState === "live").length;
      }),
    /** What has been played since this was asked last. */
    hearSounds: async () => {
      const sounds = await page.evaluate(() => {
        const { heard } = globalThis as unknown as { heard: Heard };
        // Taking the sounds out of the list is what makes the next call start from here.
        return heard.sounds.splice(0).map((sound) => {
          // Samples run from -1 to 1 and become 16-bit numbers: 1 gives 32,767, and 0.5 gives
          // 16,384. As text in Base64 the bytes can leave the page.
          const pcm = Int16Array.from(sound.getChannelData(0), (sample) => Math.round(sample * 32_767));
          return { rate: sound.sampleRate, pcm: new Uint8Array(pcm.buffer).toBase64() };
        });
      });
      return sounds.map(({ rate, pcm }) => listen(Buffer.from(pcm, "base64"), rate));
    },
  };
}

speechTest("a person dictates a message, and the microphone closes", async ({ page, daemon, address, expect }) => {
  const speech = (daemon.host.world.speech = new Speech(toneSpeech));
  // The spy still calls the real method. It lets the test wait until speech has been handed over
  // for understanding.
  const understand = vi.spyOn(speech, "toText");
  const { countOpenMicrophones } = await listenToPage(page);
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  const field = page.locator("[data-composer-input]");
  await field.fill("Count:");
  await page.getByRole("button", { name: "Start dictation" }).click();
  // Reached while the dictation is still running, so the microphone must be open on the next line.
  await expect.poll(() => understand.mock.calls.length).toBeGreaterThan(0);
  expect(await countOpenMicrophones()).toBe(1);
  await page.getByRole("button", { name: "Insert transcription", exact: true }).click();
  await expect.poll(async () => isUnderstood(await field.inputValue())).toBe(true);
  const text = await field.inputValue();
  // The words go behind what was already in the field, with one space between: "Count: one two".
  expect(text).toMatch(/^Count: \S/);
  await expect.poll(countOpenMicrophones).toBe(0);

  await page.getByRole("button", { name: "Start dictation" }).click();
  // Elsewhere Enter takes the text.
  await page.getByRole("button", { name: "Cancel dictation" }).press("Enter");
  await expect.poll(countOpenMicrophones).toBe(0);
  // A cancelled dictation leaves the text as it was.
  expect(await field.inputValue()).toBe(text);
});

speechTest("a person talks with an agent and hears its answer", async ({ page, daemon, address, expect }) => {
  const { world } = daemon.host;
  world.speech = new Speech(toneSpeech);
  const { countOpenMicrophones, hearSounds } = await listenToPage(page);
  await page.goto(address);
  await page.getByRole("button", { name: /^newer-node/ }).click();
  await page.getByRole("button", { name: "Enable Voice mode" }).click();
  await page.getByRole("button", { name: "Mute microphone" }).waitFor();
  // Voice mode doesn't tell the test which agent it talks with, so the one whose timeline holds
  // the spoken words is looked for.
  const findPartner = () =>
    world.agents.all.find(({ timeline }) =>
      timeline.rows.some(({ item }) => item.type === "user_message" && isUnderstood(item.text)),
    );
  await expect.poll(findPartner).toBeDefined();
  // Tones have their own words, so the agent's last message is translated before the comparison. A
  // part of it is enough, as an answer may be played in pieces.
  const isAnswer = (words: string) => words !== "" && translate(findPartner()!.lastMessage ?? "").includes(words);
  // Each round hears just what was played since the last, and one matching piece will do. Speaking
  // and listening take real time, hence two minutes.
  await expect.poll(async () => (await hearSounds()).some(isAnswer), { timeout: 120_000 }).toBe(true);

  // On another screen the open microphone is still shown.
  await page.getByRole("button", { name: /^handbook/ }).click();
  await page.getByTestId("voice-out-of-sight").getByRole("button", { name: "Stop voice mode" }).click();
  await page.getByTestId("voice-out-of-sight").waitFor({ state: "detached" });
  // Stopping from another screen has to close the microphone as well, not just take the notice
  // away.
  await expect.poll(countOpenMicrophones).toBe(0);
});
