/*
 * Checks `Screen` mainly by comparison: one screen gets a program's output, a second gets only
 * what the first draws of itself, and both must then read the same. The later tests pin single
 * rules, such as how much a cell holds and how far a huge count goes. Every write is awaited,
 * since the emulator may show text later than the call.
 */
import { expect, test } from "vitest";
import { Screen } from "./screen.ts";

const size = { rows: 3, cols: 8 };
const show = (screen: Screen, text: string) => new Promise<void>((resolve) => screen.write(text, resolve));

test.each([
  ["colours and styles", "a\x1b[1;3;38;5;200;48;2;1;2;3mbc\x1b[0md \x1b[7m \x1b[0m"],
  ["lines above the screen, and long ones", "1\r\n2\r\n123456789abc\r\n4\r\n\r\n"],
  ["a long line that goes on as a space, or in another colour", "12345678 \r\n12345678x\x1b[3;1H\x1b[41mx\x1b[0m"],
  ["wide characters", "漢字漢字漢 e\u0301 👨‍👩‍👧😀"],
  ["a moved and hidden cursor", "abc\x1b[2;3H\x1b[?25l\x1b[5 q"],
  ["a full-screen program, and what is under it", "under\r\n\x1b[?1049h\x1b[2J\x1b[Hover"],
])("another terminal can be made to show the same: %s", async (_what, text) => {
  const [screen, other] = [new Screen(size, () => {}), new Screen(size, () => {})];
  await show(screen, text);
  await show(other, screen.draw(100));
  expect(other.read(100)).toEqual(screen.read(100));
  // Leaving a full-screen program brings the normal buffer into sight, so this also compares what
  // `draw` has put underneath.
  const leave = "\x1b[?1049l";
  await Promise.all([show(screen, leave), show(other, leave)]);
  expect(other.readLines(true)).toEqual(screen.readLines(true));
});

test.each([
  ["a colour", "\x1b[31m", "red"],
  ["a sequence", "\x1b[3", "1mred"],
  ["a full line", "12345678", "9"],
  ["rows that scroll by themselves", "1\r\n2\r\n3\x1b[1;2r\x1b[2H", "a\r\nb"],
  ["letters for lines", "\x1b(0", "qq\x1b(Bq"],
  ["a cursor that was saved", "\x1b[2;3H\x1b[32m\x1b7\x1b[0m\x1b[H", "1\x1b82"],
])("another terminal goes on in the same way in the middle of %s", async (_what, text, next) => {
  const [screen, other] = [new Screen(size, () => {}), new Screen(size, () => {})];
  // However small the pieces are in which it comes.
  for (const letter of text) await show(screen, letter);
  // The modes have to come last: in the row with half a sequence they leave the other terminal
  // inside it, where a picture would not be drawn as one.
  await show(other, screen.draw(100) + screen.drawModes());
  await Promise.all([show(screen, next), show(other, next)]);
  expect(other.read(100)).toEqual(screen.read(100));
});

test("a full-screen program that has got a narrower window is drawn as wide as that is", async () => {
  const [screen, other] = [new Screen(size, () => {}), new Screen({ rows: 3, cols: 4 }, () => {})];
  await show(screen, "\x1b[?1049h12345678\r\n123漢字\r\nabcdefgh");
  screen.resize(other.size);
  await show(other, screen.draw(100) + screen.drawModes());
  // The wide 漢 would need the fourth and the fifth cell, so at 4 columns it is dropped whole and
  // the line ends after `123`.
  expect(other.readLines(false)).toEqual(["1234", "123", "abcd"]);
  expect(other.read(100)).toEqual(screen.read(100));
});

test("a cell takes in few accents of many, and what follows stands where it would", async () => {
  const screen = new Screen(size, () => {});
  for (const letter of ["a", "b"]) await show(screen, `\x1b[H${letter}${"\u0301".repeat(10_000)}`);
  await show(screen, "\u{1f44d}\u{1f3fd}c");
  // Each letter is written from the top left corner, so `b` has replaced `a`. It keeps 31 of its
  // 10,000 accents. The empty string after the emoji is the second of its two cells.
  const [first, ...others] = screen.read(0).grid[0]!.map(({ char }) => char);
  expect(first).toMatch(/^b\u0301{31}$/);
  expect(others.slice(0, 3)).toEqual(["\u{1f44d}\u{1f3fd}", "", "c"]);
});

test("no count makes it work on for more than the screen can hold", async () => {
  const screen = new Screen(size, () => {});
  await show(screen, "1\r\n2\r\n3");
  for (const final of "LMSTIZ") await show(screen, `\x1b[2147483647${final}`);
  expect(screen.readLines(false)).toEqual(["", "", ""]);
  // The repeats are cut to whole rows of 8, so together with the first x one is left over for the
  // last line.
  await show(screen, "\x1b[Hx\x1b[2147483647b");
  expect(screen.readLines(false).slice(-3)).toEqual(["xxxxxxxx", "xxxxxxxx", "x"]);
});

test("tells what programs expect of keys and the mouse, as long as they do", async () => {
  const screen = new Screen(size, () => {});
  await show(screen, "\x1b[?1;2004h\x1b[?1000h\x1b[?1006h\x1b[?12h\x1b=\x1b[?2004l");
  expect(screen.drawModes()).toBe("\x1b[?1h\x1b[?1000h\x1b[?1006h\x1b=");
  await show(screen, "\x1bc");
  expect(screen.drawModes()).toBe("");
});

test("an emoji takes two cells, however it is put together, and programs that ask are answered", async () => {
  const answers: string[] = [];
  const screen = new Screen(
    size,
    () => {},
    (answer) => answers.push(answer),
  );
  await show(screen, "😀👨‍👩‍👧x\x1b[6n\x1b]11;?\x07");
  // Two cells for each emoji and one for the x make column 5, counted from zero. The answer counts
  // from one and says 6. The question about the background colour gets none.
  expect(screen.read(0).cursor.col).toBe(5);
  expect(answers).toEqual(["\x1b[1;6R"]);
});

test("a window that has become lower since the screen was drawn for it loses no line", async () => {
  const [screen, lower] = [new Screen({ rows: 5, cols: 8 }, () => {}), new Screen({ rows: 4, cols: 8 }, () => {})];
  await show(screen, "one\r\ntwo");
  // The exclamation mark shows where the cursor was left: right behind `two`, so the empty fifth
  // row has made nothing scroll.
  await show(lower, `${screen.draw(10)}!`);
  expect(lower.readLines(false)).toEqual(["one", "two!", "", ""]);
});
