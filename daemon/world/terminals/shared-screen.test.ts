/*
 * Plays random terminal sessions against `SharedScreen` and checks that each page ends with the
 * same picture as a terminal that got the output directly. The seed decides what is written, where
 * it is cut, when pages join and how slowly they read. Pages are compared once when the output has
 * paused, and again after a last piece. A separate test pins how output is gathered over time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { drawTerminalLine, drawTerminalState } from "../../../src/protocol/draw-terminal-state.ts";
import type { TerminalRestore } from "../../../src/protocol/terminal-messages.ts";
import type { TerminalState } from "../../../src/protocol/terminal-records.ts";
import { createDice } from "../../../tests/fakes/dice.ts";
import { Screen } from "./screen.ts";
import { SharedScreen } from "./shared-screen.ts";
import type { TerminalView } from "./viewer.ts";

/**
 * Seeds count up from `TERMINAL_SEED`, `TERMINAL_PLAYS` of them: 1 to 8 by default. A failure
 * names its seed, so 42 with one play repeats just the session of seed 42.
 */
const PLAYS = Number(process.env["TERMINAL_PLAYS"] ?? 8);
const FIRST_SEED = Number(process.env["TERMINAL_SEED"] ?? 1);
const STEPS = 5;

// Slow pages and gathered output wait on timers, which the tests move on by hand, so long waits
// cost no real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const size = { rows: 8, cols: 40 };
const scrollbackLines = 40;
/**
 * Each of these brings the 40 lines from above that are compared later: two ask for them, and
 * without a wish it is 1000. A `live` viewer starts without a picture, so it has no place here.
 */
const restores: (TerminalRestore | undefined)[] = [
  { mode: "full-snapshot", scrollbackLines },
  { mode: "visible-snapshot", scrollbackLines },
  undefined,
];
const newScreen = () => new Screen(size, () => {});

/** A viewer whose page reads slowly, with the emulator in that page. */
class Page {
  readonly screen = newScreen();
  readonly restore: TerminalRestore | undefined;
  readonly #readMs: number;

  constructor(restore: TerminalRestore | undefined, readMs: number) {
    this.restore = restore;
    this.#readMs = readMs;
  }

  /**
   * An arrow function, since it is handed on without its page and still needs `this`.
   */
  readonly show = (view: TerminalView, onRead: () => void): void => {
    const text = view.type === "snapshot" ? drawTerminalState(view.state) : view.text;
    // A snapshot or a restore takes the place of all that was there, so the emulator is reset
    // first. Output has to fit on what the page already shows.
    this.screen.write(view.type === "output" ? text : `\x1bc${text}`, () => {});
    setTimeout(onRead, this.#readMs);
  };
}

/** Nothing where both show the same. */
function findDifference(seen: TerminalState, wanted: TerminalState): string {
  if (JSON.stringify(seen) === JSON.stringify(wanted)) return "";
  // Lines are easier to read than cells.
  const [got, expected] = [seen, wanted].map(({ scrollback, grid }) => [...scrollback, ...grid].map(drawTerminalLine));
  const index = expected!.findIndex((line, at) => line !== got![at]);
  return `line ${index} is ${JSON.stringify(got![index])} instead of ${JSON.stringify(expected![index])}`;
}

/** What programs write. Some take the whole screen for a while. */
function writeAnything({ roll, pick }: ReturnType<typeof createDice>, mayTakeScreen: boolean): string {
  const words = () =>
    Array.from({ length: 1 + roll(4) }, () => pick(["make", "漢字漢", "😀", "-".repeat(roll(30)), " ", "qqx"])).join(
      "",
    );
  const lines = () => `${words()}\r\n${words()}\r\n`;
  const color = () => `\x1b[${pick(["0", "1", "31", "7", "38;5;200", "48;2;1;2;3", "22;39"])}m`;
  const place = () => `\x1b[${1 + roll(size.rows)};${1 + roll(size.cols)}H`;
  // Keep the order from usual to rare: the lower of two rolls picks, so the last of the eight
  // comes only when both rolls are 7.
  const anything = [
    lines,
    words,
    () => `\r${"=".repeat(size.cols)}`,
    color,
    () => `\x1b(0${words()}\x1b(B`,
    // It must not scroll: then the emulator finds the saved cursor only in a full buffer.
    () => `\x1b7\x1b[${1 + roll(5)};9H${color()}make\x1b[K\x1b8`,
    () => `\x1b[1;5r\x1b[5H${lines()}${color()}${lines()}\x1b[r\x1b[${size.rows}H`,
    () => (mayTakeScreen ? `\x1b[0m\x1b[?1049h\x1b[2J${place()}${words()}${place()}${lines()}\x1b[?1049l` : lines()),
  ];
  // The first ones, which are lines, come most often.
  return anything[Math.min(roll(anything.length), roll(anything.length))]!();
}

/** Lists where what a viewer sees differs from the terminal. */
async function play(seed: number): Promise<string[]> {
  const dice = createDice(seed);
  const { roll, pick } = dice;
  // `plain` gets each piece directly, and the pages are measured against it.
  const [plain, screen] = [newScreen(), newScreen()];
  const shared = new SharedScreen(screen);
  const pages: Page[] = [];
  /** Only viewers that ask for everything get what lies under a full-screen program. */
  const hasOnlookers = roll(2) === 0;
  let rest = "";
  const write = (text: string) => {
    plain.write(text, () => {});
    shared.write(text);
  };
  for (let step = 1; step <= STEPS; step += 1) {
    if (roll(3) === 0 || step === 1) {
      const page = new Page(hasOnlookers ? pick(restores) : restores[0], roll(200));
      pages.push(page);
      shared.attach({ client: page, restore: page.restore, show: page.show });
    }
    const text = Array.from({ length: 1 + roll(60) }, () => writeAnything(dice, !hasOnlookers)).join("");
    // A flood repeats itself, which is quickly made.
    rest += roll(5) === 0 || step === STEPS ? text.repeat(Math.ceil(700_000 / text.length)) : text;
    while (rest.length > 30) {
      // Of more than 30 characters at most 29 are held back here, so each turn takes some and the
      // loop ends. What stays goes out before the next step's text.
      let end = Math.min(1 + roll(20_000), rest.length - roll(30));
      // Sequences are cut anywhere, but never a character.
      if (/[\udc00-\udfff]/.test(rest[end] ?? "")) end += 1;
      write(rest.slice(0, end));
      rest = rest.slice(end);
      if (roll(20) === 0) await vi.advanceTimersByTimeAsync(roll(60));
    }
    await vi.advanceTimersByTimeAsync(roll(500));
  }
  const compare = async (when: string) => {
    await vi.advanceTimersByTimeAsync(5000);
    return pages.flatMap((page) => {
      const difference = findDifference(page.screen.read(scrollbackLines), plain.read(scrollbackLines));
      return difference ? `Seed ${seed}, ${when}, ${page.restore?.mode}: ${difference}` : [];
    });
  };
  const atRest = await compare("at rest");
  // The pages may have stopped inside a sequence, which the held-back end completes. Then `qqx`
  // shows whether colours and letter sets still agree, since q and x become lines in the
  // line-drawing set.
  write(`${rest}qqx\r\nqqx`);
  return [...atRest, ...(await compare("later"))];
}

test("however much comes out, everyone who looks has all of it in the end, and what follows does the same to it", async () => {
  const differences: string[] = [];
  for (let seed = FIRST_SEED; seed < FIRST_SEED + PLAYS; seed += 1) differences.push(...(await play(seed)));
  expect(differences).toEqual([]);
});

test("output is shown at once, and what follows closely comes as one piece", async () => {
  const shared = new SharedScreen(newScreen());
  const shown: string[] = [];
  const show = (view: TerminalView) => void shown.push("text" in view ? view.text : "");
  shared.attach({ client: {}, restore: { mode: "live" }, show });
  await vi.advanceTimersByTimeAsync(100);
  shared.write("a");
  await vi.advanceTimersByTimeAsync(0);
  expect(shown).toEqual(["a"]);
  for (const text of ["b", "c"]) {
    shared.write(text);
    await vi.advanceTimersByTimeAsync(1);
  }
  expect(shown).toEqual(["a"]);
  // The second piece waits until 4 ms after `a` went out. Two have passed by now, so three more
  // are enough for `b` and `c` to come together.
  await vi.advanceTimersByTimeAsync(3);
  expect(shown).toEqual(["a", "bc"]);
});
